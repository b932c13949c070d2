/*
 * Draws the toolbar for working on several records at once: a box that marks all, the count, the
 * actions and a way out. The marks live in `lista`, and each action gets the marked records as
 * they were at the last render. Leaving, by the close button or after an action that reports
 * success, goes through `fijarMarcando(false)`.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import { Boton } from '../fields/Boton'
import { BotonIcono } from '../fields/BotonIcono'
import { Casilla } from '../fields/Casilla'
import { type Acciones, accionesDe } from '../pages/accionesEncabezado'
import { porTema } from '../porTema'
import type { ListaFiltrada } from './ListaFiltrada'
import { contar, type NombreRegistros } from './NombreRegistros'

export interface AccionMarcados<T> {
  icono: string
  etiqueta: string
  /** True, or a promise of it: done, and the marks go. */
  alPresionar: (registros: readonly T[]) => unknown
  /**
   * Filled and in the destructive style, where other actions are only outlined.
   */
  destructiva?: boolean
  /** Shown disabled for these. */
  puede?: (registros: readonly T[]) => boolean
}

/**
 * The actions scroll beneath the last child, which therefore needs a background of its own.
 * Whatever is placed last gets this fixed spot, so the close button must remain at the end.
 */
const Barra = styled('div')(
  porTema(({ breakpoints, palette }) => ({
    display: 'flex',
    alignItems: 'center',
    gap: 8,
    flexShrink: 0,
    height: 36,
    margin: '0 0 -2px',
    padding: '0 4px 0 10px',
    borderRadius: 12,
    background: palette.marca.suave,
    color: palette.marca.enSuave,
    fontSize: 14,
    overflowX: 'auto',
    scrollbarWidth: 'none',
    '& > *': { flexShrink: 0 },
    '& > .cuantos': { flex: '1 0 auto', fontVariantNumeric: 'tabular-nums' },
    [breakpoints.down('sm')]: { '& > .cuantos': { display: 'grid', fontSize: 13, lineHeight: 1.2 } },
    // However much stands before it on a phone, the way out is in sight.
    '& > :last-child': { position: 'sticky', right: 0, background: palette.marca.suave },
    '& .MuiButton-root': { minHeight: 32, paddingTop: 2, paddingBottom: 2 },
  })),
)

interface PropsMarcados<T extends object, O extends string> {
  lista: ListaFiltrada<T, O>
  /**
   * The entry at index 1 completes the "Marca …" hint shown while nothing is marked.
   */
  registros: NombreRegistros
  acciones: Acciones<AccionMarcados<T>>
  /**
   * Extra text beside the count, asked for only when something is marked.
   */
  pie?: (registros: readonly T[]) => ReactNode
}

/** What can be done with the marked records, in place of the filters. */
export const BarraMarcados = observer(function Marcados<T extends object, O extends string>({
  lista,
  registros,
  acciones,
  pie,
}: PropsMarcados<T, O>) {
  const { marcadas } = lista
  const hacer = async (accion: AccionMarcados<T>) => {
    // Only a strict `true` ends the marking. An action that returns nothing, for instance because
    // it was cancelled, or one that throws, leaves the marks for another try.
    if ((await accion.alPresionar(marcadas)) === true) lista.fijarMarcando(false)
  }
  // With 3 of 10 marked the box is partial; with none it is empty. Without marks each action is
  // disabled before `puede` is asked, so neither `puede` nor `alPresionar` gets an empty list from
  // here. An action without `puede` stays enabled, as only an explicit `false` disables it.
  return (
    <Barra role="toolbar" aria-label="Con los marcados">
      <Casilla
        solo
        etiqueta={lista.todosMarcados ? 'Desmarcar todos' : lista.rotuloMarcar}
        valor={lista.todosMarcados}
        parcial={marcadas.length > 0 && !lista.todosMarcados}
        alCambiar={lista.marcarTodos}
      />
      <span className="cuantos" aria-live="polite">
        {marcadas.length ? <strong>{contar(marcadas.length, registros)}</strong> : `Marca ${registros[1]}`}{' '}
        {marcadas.length > 0 && <span>{pie?.(marcadas)}</span>}
      </span>
      {accionesDe(acciones).map(accion => (
        <Boton
          key={accion.etiqueta}
          variante={accion.destructiva ? 'relleno' : 'contorno'}
          destructivo={accion.destructiva}
          icono={accion.icono}
          etiqueta={accion.etiqueta}
          deshabilitado={!marcadas.length || accion.puede?.(marcadas) === false}
          alPresionar={() => hacer(accion)}
        />
      ))}
      <BotonIcono
        icono="close"
        etiqueta="Quitar marcas (Esc)"
        tamano={20}
        alPresionar={() => lista.fijarMarcando(false)}
      />
    </Barra>
  )
}) as <T extends object, O extends string>(props: PropsMarcados<T, O>) => ReactNode
