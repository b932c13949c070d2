import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { type ReactNode, useRef } from 'react'
import { avisoPrimeraDescarga } from '#data/sync/avisoCatalogo'
import { MarcoDialogo } from '../dialogs/MarcoDialogo'
import { Boton } from '../fields/Boton'
import { CampoBuscador } from '../fields/CampoBuscador'
import { conDedo } from '../pantalla'
import { BarraFiltros } from './BarraFiltros'
import { FilasCompletas } from './FilaLista'
import type { ListaFiltrada } from './ListaFiltrada'
import { ListaVirtual } from './ListaVirtual'
import type { ManejoLista } from './ManejoLista'
import { ALTO_FILA_DEDO } from './medidasLista'

export interface PropsSelectorRegistro<T extends object> {
  titulo: string
  icono?: string
  lista: ListaFiltrada<T>
  /** Names one record, for screen readers and letter hints. */
  nombre: (registro: T) => string
  /** Draws one, mostly with `FilaLista`. */
  dibujar: (registro: T) => ReactNode
  /** What tells one from the next is long: each row is as high as its text. */
  completas?: boolean
  pista?: string
  /** "Nuevo proveedor", and how one is made; what it answers is chosen. */
  crear?: string
  alCrear?: (busqueda: string) => Promise<T | undefined>
  cerrar: (registro?: T) => void
}

const Busqueda = styled('div')({ display: 'grid', gap: 8, padding: '0 20px 10px' })
const Nada = styled('div')(({ theme }) => ({
  padding: 24,
  textAlign: 'center',
  color: theme.palette.text.secondary,
  '& p': { margin: '0 0 12px' },
}))
const Fila = styled('div')(({ theme: { palette } }) => ({
  height: '100%',
  padding: '0 16px',
  '&.crece': { height: 'auto' },
  // Each is the last one in its own row.
  '&&.crece > :last-child': { minHeight: 46, borderBottom: `1px solid ${palette.divider}` },
}))

/** Picks one record: type, and Enter takes the one that is marked. */
export const SelectorRegistro = observer(function Selector<T extends object>({
  titulo,
  icono,
  lista,
  nombre,
  dibujar,
  completas = false,
  pista = 'Buscar',
  crear = 'Agregar',
  alCrear,
  cerrar,
}: PropsSelectorRegistro<T>) {
  const manejo = useRef<ManejoLista>(null)
  const buscado = lista.busqueda.trim()
  // Before it is known who is there, somebody would be added once more.
  const { cargando, falla } = lista
  const seSabe = !cargando && !falla
  const crearlo = async () => {
    const creado = await alCrear?.(buscado)
    if (creado) cerrar(creado)
  }
  return (
    <MarcoDialogo
      titulo={titulo}
      icono={icono}
      ancho={560}
      sinMargen
      cancelar="Cancelar"
      cerrar={() => cerrar()}
      // The empty list has the same button in its middle.
      otras={
        alCrear && lista.visibles.length > 0 ? [{ etiqueta: crear, icono: 'add', alPresionar: crearlo }] : []
      }
    >
      <Busqueda>
        <CampoBuscador
          valor={lista.busqueda}
          alCambiar={lista.buscar}
          pista={pista}
          lista={manejo}
          alEnviar={buscado && alCrear && seSabe && lista.visibles.length === 0 ? crearlo : undefined}
          autoFocus
        />
        <BarraFiltros lista={lista} />
      </Busqueda>
      <ListaVirtual
        ref={manejo}
        etiqueta={titulo}
        guiada
        elementos={lista.visibles}
        clave={lista.clave}
        nombre={nombre}
        alto={conDedo() ? ALTO_FILA_DEDO : 46}
        medir={completas}
        separacion={0}
        altoMaximo="min(420px, 55dvh)"
        reiniciarCon={lista.vuelta}
        alAbrir={cerrar}
        dibujar={registro => (
          <Fila className={completas ? 'crece' : undefined}>
            <FilasCompletas value={completas}>{dibujar(registro)}</FilasCompletas>
          </Fila>
        )}
        vacio={
          <Nada>
            <p>
              {cargando
                ? 'Cargando…'
                : (falla ??
                  avisoPrimeraDescarga() ??
                  (buscado ? `Nada coincide con «${buscado}».` : 'Aún no hay nada aquí.'))}
            </p>
            {alCrear && seSabe && (
              <Boton
                variante="tonal"
                icono="add"
                etiqueta={buscado ? `Agregar «${buscado}»` : crear}
                alPresionar={crearlo}
              />
            )}
          </Nada>
        }
      />
    </MarcoDialogo>
  )
}) as <T extends object>(props: PropsSelectorRegistro<T>) => ReactNode
