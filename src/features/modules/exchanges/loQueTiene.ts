import { type DetalleVenta, vendedorDe } from '#business/document/DocumentoVenta'
import type { LineaDocumento } from '#business/document/LineaDocumento'
import { nombreLineaConDetalle } from '#business/document/textosDocumento'
import { importesConIva, importesPagados, rebajaDe } from '#business/document/totales'
import type { Mercancia } from '#business/goods/moverMercancia'
import { buscarLocalId } from '#data/database/ids'
import { redondear2, redondear3, redondear6 } from '#data/database/valores'
import { nombreConClave } from '#features/autoparts/nombreConClave'
import { type Cambio, type LineaCambio, obtenerCambios } from './ListaCambios'

/** Something of a ticket that its customer has, and may bring back. */
export interface Pieza extends LineaCambio {
  /** What goes back on the shelf with one of it: a kit is all its parts. */
  readonly mercancia: readonly (Mercancia & { readonly parteDelPrecio?: number })[]
}

const uuidDe = (idArticulo: number | undefined) => (idArticulo && buscarLocalId('articulo', idArticulo)) || ''

function mercanciaDe({ componentesKit, cantidad, ...linea }: LineaDocumento): Pieza['mercancia'] {
  const partes = componentesKit?.map(({ cantidad: piezas, ...parte }) => ({
    ...parte,
    cantidad: piezas / cantidad,
  })) ?? [{ ...linea, costo: linea.costoUnitario, cantidad: 1, parteDelPrecio: undefined }]
  return partes.flatMap(
    ({ idArticulo, idVariante: variante, idLote: lote, costo, cantidad, parteDelPrecio }) => {
      const articulo = uuidDe(idArticulo)
      return articulo ? [{ articulo, cantidad, lote, costo, parteDelPrecio, variante }] : []
    },
  )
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
  const importes = importesConIva(venta.items, venta)
  const vendidas = venta.items.flatMap((linea, i): Pieza[] => {
    const { cantidad, cascoDe, costoUnitario: costo = 0 } = linea
    if (cascoDe || cantidad <= 0) return []
    // Of seven for $69.00 all cost $69.00, not 7 × $9.86.
    const precio = redondear6((pagados[i] ?? 0) / cantidad)
    const tasa = venta.ivaPorcentaje > 0 ? (linea.tasaIva ?? venta.ivaPorcentaje) : 0
    const suya = { articulo: uuidDe(linea.idArticulo), variante: linea.idVariante ?? '' }
    const sinIva = precio / (1 + tasa / 100)
    const deSuVenta = {
      vendedor: linea.vendedor || vendedorDe(venta),
      promocion: linea.idPromocion ?? '',
      rebajado: rebajaDe(linea, { tasa, importe: importes[i]! }) / cantidad,
    }
    const mercancia = mercanciaDe(linea)
    // He has one in M and one in G, and brings back the G.
    const nombre = nombreConClave({ idUuid: suya.articulo, nombre: nombreLineaConDetalle(linea) })
    return [
      { ...suya, ...deSuVenta, de: `${i}`, nombre, cantidad, precio, sinIva, costo, lotes: [], mercancia },
    ]
  })
  const cambiadas = cambios.flatMap(({ idUuid, salio }) =>
    salio.map((linea, i): Pieza => {
      const { articulo, variante, costo, lotes } = linea
      const partes = lotes.length ? lotes : [{ lote: '', cantidad: linea.cantidad, costo }]
      const mercancia = partes.flatMap(({ lote, cantidad, ...parte }) =>
        articulo
          ? {
              articulo,
              cantidad: cantidad / linea.cantidad,
              costo: parte.costo,
              variante: variante || undefined,
              lote: lote || undefined,
            }
          : [],
      )
      return { ...linea, de: `${idUuid}:${i}`, mercancia }
    }),
  )
  const volvieron = cambios.flatMap(({ entro }) => entro)
  return [...vendidas, ...cambiadas].flatMap(pieza => {
    const suyas = volvieron.filter(({ de }) => de === pieza.de)
    const cantidad = redondear3(suyas.reduce((queda, vuelta) => queda - vuelta.cantidad, pieza.cantidad))
    return cantidad > 0 ? [{ ...pieza, ...precioDeResto(pieza, suyas, cantidad), cantidad }] : []
  })
}

/** Of seven for $69.00, given back one by one, the last ones cost some cents less than $9.86: he gets $69.00. */
function precioDeResto(pieza: Pieza, vueltas: readonly LineaCambio[], quedan: number) {
  const debido = vueltas.reduce((suma, vuelta) => {
    const entero = pieza.precio * vuelta.cantidad
    const dado = redondear2(vuelta.precio * vuelta.cantidad)
    // Who got less for a worn one doesn't get more for the others.
    return suma + (Math.abs(dado - entero) < 0.011 ? dado : entero)
  }, 0)
  const precio = redondear6((pieza.precio * pieza.cantidad - debido) / quedan)
  return { precio, sinIva: pieza.precio ? (pieza.sinIva * precio) / pieza.precio : pieza.sinIva }
}
