/*
 * Shows the movements of a history as a list with a row for each, under a heading for each day.
 * The history brings the list, the names, the labels and the reading of older movements; the
 * caller decides what counts as money coming in and what a tap does. The panel keeps no state of
 * its own and follows the history as an observer.
 */
import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import { FilaLista } from '#ui/lists/FilaLista'
import { PanelLista } from '#ui/lists/PanelLista'
import type { PropsEstadoVacio } from '#ui/lists/TarjetaEstadoVacio'
import { encabezadoDia, formatearDinero, formatearHora } from '#ui/text/formato'
import type { HistorialMovimientos, MovimientoHistorial } from './HistorialMovimientos'
import { sinSuDia } from './tape/leerCargo'

const porDia = {
  // Leaves out the time, so 09:10 and 18:40 of one local day give the same key. Movements without
  // a date share undefined.
  de: ({ fecha }: MovimientoHistorial) => fecha?.toDateString(),
  dibujar: ({ fecha }: MovimientoHistorial) => <strong>{encabezadoDia(fecha)}</strong>,
}

export interface PropsHistorial {
  historial: HistorialMovimientos
  pista: string
  /** Above the list: what it is for. */
  nota?: string
  /** Beside the filters. */
  controles?: ReactNode
  /** Money that comes in is green; what is owed has no colour. */
  entra: (movimiento: MovimientoHistorial) => boolean
  alAbrir: (movimiento: MovimientoHistorial) => unknown
  /**
   * Spread after the history icon, so an icon given here replaces it.
   */
  vacio: Partial<PropsEstadoVacio> & { mensaje: string }
}

/** What moved in all accounts of a kind, day by day. A tap leads to the account. */
export const PanelHistorial = observer((props: PropsHistorial) => {
  const { historial, pista, nota, controles, entra, alAbrir, vacio } = props
  // The same functions with which the list searches, so a row can be found by the name and label
  // it shows.
  const { nombre, etiqueta } = historial
  // The sign is written apart from the absolute amount: -250 gets a minus before 250, and zero
  // gets a plus. Being annulled is asked before `entra`, so such a row is never green.
  return (
    <PanelLista
      lista={historial.lista}
      registros={['movimiento', 'movimientos']}
      pista={pista}
      bajoBuscador={nota && <small>{nota}</small>}
      controles={controles}
      nombre={uno => `${nombre(uno.de)} ${formatearDinero(uno.cantidad)}`}
      dibujar={uno => (
        <FilaLista
          titulo={[nombre(uno.de), sinSuDia(uno.concepto, uno.fecha)].filter(Boolean).join(' · ')}
          datos={[
            etiqueta(uno),
            uno.archivado ? `${uno.grupo} (archivado)` : uno.grupo,
            formatearHora(uno.fecha),
            uno.automatico && 'cargo automático',
            uno.usuario,
            uno.anulacion && `Anulado ${uno.anulacion}`,
          ]}
          cifra={`${uno.cantidad < 0 ? '-' : '+'}${formatearDinero(Math.abs(uno.cantidad))}`}
          estado={uno.anulado && 'Anulado'}
          anulada={uno.anulado}
          tono={uno.anulado ? 'error' : entra(uno) ? 'exito' : 'normal'}
        />
      )}
      grupos={porDia}
      alAbrir={alAbrir}
      alFinal={historial.traerMas}
      vacio={{ icono: 'history', ...vacio }}
    />
  )
})
