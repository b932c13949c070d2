/*
 * Offers in a dialog what is on the shelf in place of one part, and resolves to the choice or to
 * undefined. PiezasVenta opens it for a part among the results and for one on the ticket, and
 * decides itself whether the choice is added or takes a line's place.
 */
import type { Articulo } from '#business/article/Articulo'
import { existenciaDe } from '#business/goods/apartadas'
import { obtenerRefacciones } from '#features/autoparts/IndiceRefacciones'
import { textoFitPieza } from '#features/autoparts/puertas'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { Boton } from '#ui/fields/Boton'
import { FilaLista } from '#ui/lists/FilaLista'
import { formatearDinero } from '#ui/text/formato'
import type { PiezasVenta } from './PiezasVenta'

/**
 * Used for the part itself in the subtitle and for each alternative in its row.
 */
const existencia = (articulo: Articulo) => (articulo.esServicio ? 'Sin inventario' : existenciaDe(articulo))

interface PropsHoja {
  piezas: PiezasVenta
  articulo: Articulo
  /**
   * Without an article it means that he keeps what he had.
   */
  cerrar: (elegido?: Articulo) => void
}

/**
 * The rows keep the order of sustitutosDe: what may fit the customer's vehicle first, then the
 * cheapest. They aren't cut to a number.
 */
const HojaAlternativasCompatibles = ({ piezas, articulo, cerrar }: PropsHoja) => (
  <MarcoDialogo
    titulo={`Alternativas compatibles para ${articulo.nombre}`}
    subtitulo={`Existencia actual: ${existencia(articulo)}. Elige un equivalente disponible:`}
    icono="swap_horiz"
    ancho={600}
    cerrar={() => cerrar()}
  >
    {piezas.sustitutosDe(articulo).map(({ articulo: otro, motivo }) => {
      // Many parts have no record or no maker, and then the name stands alone.
      const marca = obtenerRefacciones().fichaDe(otro)?.marca_pieza
      return (
        <FilaLista
          key={otro.idUuid}
          completa
          icono="swap_horiz"
          titulo={marca ? `${marca} · ${otro.nombre}` : otro.nombre}
          datos={[
            textoFitPieza(piezas.busqueda.fit.de(otro)),
            motivo,
            `Stock: ${existencia(otro)}`,
            otro.ubicacion.trim() && `Gaveta: ${otro.ubicacion}`,
          ]}
          final={
            <Boton
              variante="tonal"
              etiqueta={formatearDinero(piezas.pagaPor(otro))}
              alPresionar={() => cerrar(otro)}
            />
          }
        />
      )
    })}
  </MarcoDialogo>
)

/** What is there in place of a part that is sold out. */
export const elegirSustituto = (piezas: PiezasVenta, articulo: Articulo): Promise<Articulo | undefined> =>
  abrirDialogo<Articulo>(
    cerrar => <HojaAlternativasCompatibles piezas={piezas} articulo={articulo} cerrar={cerrar} />,
    'sustitutos',
  )
