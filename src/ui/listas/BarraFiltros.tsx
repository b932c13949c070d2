/*
 * Draws the row of filter chips and choices that belongs to a filtered list. The state stays in
 * `lista`: the bar reads it while rendering, taps call its methods, and `observer` renders again
 * when something that was read changes. `Tira` is the bare scrolling row, exported for use
 * elsewhere.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import { Boton } from '#ui/campos/Boton'
import { BotonIcono } from '#ui/campos/BotonIcono'
import { porTema } from '#ui/porTema'
import { EleccionesLista, PeriodoYOrden } from './EleccionesLista'
import { FichaFiltro } from './FichaFiltro'
import type { ListaFiltrada } from './ListaFiltrada'

/** A row that scrolls sideways where it has no room. */
export const Tira = styled('div')(
  porTema(({ palette }) => ({
    display: 'flex',
    alignItems: 'center',
    gap: 6,
    flexShrink: 0,
    minHeight: 36,
    minWidth: 0,
    // Room for the focus ring.
    padding: 2,
    margin: '-2px -2px -4px',
    overflowX: 'auto',
    scrollbarWidth: 'none',
    fontSize: 13,
    color: palette.text.secondary,
    '& > *': { flexShrink: 0 },
  })),
)

interface PropsBarra<T extends object, O extends string> {
  lista: ListaFiltrada<T, O>
  /** On a phone, where they have no room beside the search. */
  conPeriodo: boolean
  /**
   * Adds the button that switches the list to marking.
   */
  marcable: boolean
  controles?: ReactNode
}

/** The filters that are one tap away, each with what it would show. */
export const BarraFiltros = observer(function Barra<T extends object, O extends string>({
  lista,
  conPeriodo,
  marcable,
  controles,
}: PropsBarra<T, O>) {
  const { filtros, conteos, opciones, otros } = lista
  // Period and order are drawn only if asked for and if the list offers at least one of the two.
  const elige = conPeriodo && (opciones.fecha || opciones.ordenes)
  // Keeps an empty toolbar off the page. A new kind of control needs its condition here too, or it
  // stays hidden whenever it would stand alone.
  if (!filtros.length && !lista.elecciones.length && !otros.length && !elige && !marcable && !controles)
    return null
  // Counts are left out while `lista.hayMas` is true. `lista.limpiar` is handed over without its
  // object, so it has to work without a `this` from the call.
  return (
    <Tira role="toolbar" aria-label="Filtros">
      {filtros.map(filtro => (
        <FichaFiltro
          key={filtro.clave}
          etiqueta={filtro.etiqueta}
          icono={filtro.icono}
          cuenta={lista.hayMas ? undefined : conteos.get(filtro.clave)}
          activo={lista.tiene(filtro)}
          alCambiar={() => lista.alternar(filtro)}
        />
      ))}
      {otros.map(({ etiqueta, quitar }) => (
        <FichaFiltro key={etiqueta} etiqueta={etiqueta} activo seQuita alCambiar={quitar} />
      ))}
      {controles}
      <EleccionesLista lista={lista} />
      {elige && <PeriodoYOrden lista={lista} />}
      {lista.filtrada && (
        <Boton
          variante="texto"
          icono="filter_alt_off_outlined"
          etiqueta="Limpiar"
          alPresionar={lista.limpiar}
        />
      )}
      {marcable && (
        <BotonIcono
          icono="checklist"
          etiqueta="Marcar varios"
          tamano={20}
          alPresionar={() => lista.fijarMarcando(true)}
        />
      )}
    </Tira>
  )
}) as <T extends object, O extends string>(props: PropsBarra<T, O>) => ReactNode
