import type { DetalleVenta } from '#business/document/DocumentoVenta'
import type { LineaDocumento } from '#business/document/LineaDocumento'
import { importesPagados } from '#business/document/totales'
import type { Mercancia } from '#business/goods/moverMercancia'
import { buscarLocalId } from '#data/database/ids'
import { redondear3, redondear6 } from '#data/database/valores'
import { type Cambio, type LineaCambio, obtenerCambios } from './ListaCambios'

/** Something of a ticket that its customer has, and may bring back. */
export interface Pieza extends LineaCambio {
  /** What goes back on the shelf with one of it: a kit is all its parts. */
  readonly mercancia: readonly (Mercancia & { readonly parteDelPrecio?: number })[]
}

const uuidDe = (idArticulo: number | undefined) => (idArticulo && buscarLocalId('articulo', idArticulo)) || ''

function mercanciaDe({ componentesKit, cantidad, ...linea }: LineaDocumento): Pieza['mercancia'] {
  const partes = componentesKit?.map(({ idArticulo, idLote, costo, parteDelPrecio, cantidad: piezas }) => ({
    ...{ idArticulo, idLote, costo, parteDelPrecio },
    cantidad: piezas / cantidad,
  })) ?? [{ ...linea, costo: linea.costoUnitario, cantidad: 1, parteDelPrecio: undefined }]
  return partes.flatMap(({ idArticulo, idLote: lote, costo, cantidad, parteDelPrecio }) => {
    const articulo = uuidDe(idArticulo)
    return articulo ? [{ articulo, cantidad, lote, costo, parteDelPrecio, variante: linea.idVariante }] : []
  })
}

/**
 * What there is left of a ticket by now: what was sold, less what came back, and what he got for that. Each piece for what he paid,
 * a discount on the whole included.
 */
export function loQueTiene(
  venta: DetalleVenta,
  cambios: readonly Cambio[] = obtenerCambios().por('venta', venta.idUuid),
): Pieza[] {
  const pagados = importesPagados(venta.items, venta)
  const vendidas = venta.items.flatMap((linea, i): Pieza[] => {
    const { cantidad, nombreArticulo: nombre, cascoDe, costoUnitario: costo = 0 } = linea
    if (cascoDe || cantidad <= 0) return []
    // Of seven for $69.00 all cost $69.00, not 7 × $9.86.
    const precio = redondear6((pagados[i] ?? 0) / cantidad)
    const tasa = venta.ivaPorcentaje > 0 ? (linea.tasaIva ?? venta.ivaPorcentaje) : 0
    const suya = { articulo: uuidDe(linea.idArticulo), variante: linea.idVariante ?? '' }
    const sinIva = precio / (1 + tasa / 100)
    const mercancia = mercanciaDe(linea)
    return [{ ...suya, de: `${i}`, nombre, cantidad, precio, sinIva, costo, lotes: [], mercancia }]
  })
  const cambiadas = cambios.flatMap(({ idUuid, salio }) =>
    salio.map((linea, i): Pieza => {
      const { articulo, variante, costo, lotes } = linea
      const partes = lotes.length ? lotes : [{ lote: '', cantidad: linea.cantidad, costo }]
      const mercancia = partes.flatMap(({ lote, cantidad, ...parte }) =>
        articulo
          ? {
              ...{ articulo, cantidad: cantidad / linea.cantidad, costo: parte.costo },
              ...{ variante: variante || undefined, lote: lote || undefined },
            }
          : [],
      )
      return { ...linea, de: `${idUuid}:${i}`, mercancia }
    }),
  )
  const volvieron = cambios.flatMap(({ entro }) => entro)
  return [...vendidas, ...cambiadas].flatMap(pieza => {
    const vueltas = volvieron.reduce(
      (suma, { de, cantidad }) => (de === pieza.de ? suma + cantidad : suma),
      0,
    )
    const cantidad = redondear3(pieza.cantidad - vueltas)
    return cantidad > 0 ? [{ ...pieza, cantidad }] : []
  })
}
