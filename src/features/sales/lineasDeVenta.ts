import { cuentaComoVendida, type DetalleVenta } from '#business/document/DocumentoVenta'
import type { LineaDocumento } from '#business/document/LineaDocumento'
import { textoVisibleLinea } from '#business/document/textosDocumento'
import { importesConIva } from '#business/document/totales'
import { buscarLocalId } from '#data/database/ids'
import { redondear2 } from '#data/database/valores'

/** One line of a sale as reports add it up. */
export interface LineaVendida {
  /** UUID of the product; empty for a free line. */
  readonly articulo: string
  readonly nombre: string
  readonly sku: string
  readonly cantidad: number
  /** What the customer paid for it, its share of the ticket's discount taken off. */
  readonly pagado: number
  /** What of that was VAT. */
  readonly iva: number
  /** What the goods had cost, without VAT; nothing where nobody knows. */
  readonly costo?: number
  /** What it would have cost without offer, level or a typed price. */
  readonly deLista: number
  readonly promocion: string
  readonly lote: string
  readonly vendedor: string
}

const costoDe = (linea: LineaDocumento, deHoy: (idArticulo: number) => number | undefined) =>
  linea.costoUnitario ??
  linea.costoLote ??
  linea.costoVariante ??
  (linea.idArticulo && deHoy(linea.idArticulo))

/**
 * A sale taken apart: what its lines were paid adds up to what was charged, to the cent. One that doesn't count has none.
 * `deHoy` knows today's cost, for lines of a time when nobody kept it.
 */
export function lineasDeVenta(
  venta: DetalleVenta,
  deHoy: (idArticulo: number) => number | undefined = () => undefined,
): LineaVendida[] {
  if (!cuentaComoVendida(venta)) return []
  const { items, total, nombreUsuarioCreador } = venta
  if (!items.length) {
    // Its lines are still on their way here.
    const sinDatos = { articulo: '', nombre: '', sku: '', cantidad: 0, promocion: '', lote: '' }
    return [{ ...sinDatos, pagado: total, iva: 0, deLista: total, vendedor: nombreUsuarioCreador }]
  }
  const importes = importesConIva(items, venta)
  const bruto = importes.reduce((suma, importe) => suma + importe, 0)
  let hasta = 0
  let repartido = 0
  return items.map((linea, i): LineaVendida => {
    hasta += importes[i]!
    // From the sum up to here, so that the cents of rounding never add up.
    const pagado = redondear2((bruto ? (hasta * total) / bruto : 0) - repartido)
    repartido = redondear2(repartido + pagado)
    const tasa = venta.ivaPorcentaje > 0 ? (linea.tasaIva ?? venta.ivaPorcentaje) : 0
    const costo = costoDe(linea, deHoy)
    return {
      articulo: (linea.idArticulo && buscarLocalId('articulo', linea.idArticulo)) || '',
      nombre: textoVisibleLinea(linea),
      sku: linea.sku.trim(),
      cantidad: linea.cantidad,
      pagado,
      iva: redondear2(pagado - pagado / (1 + tasa / 100)),
      costo: costo === undefined ? undefined : redondear2(costo * linea.cantidad),
      deLista: Math.max(
        importes[i]!,
        redondear2((linea.precioLista ?? 0) * linea.cantidad * (1 + tasa / 100)),
      ),
      promocion: linea.idPromocion ?? '',
      lote: linea.idLote ?? '',
      vendedor: linea.vendedor || nombreUsuarioCreador,
    }
  })
}
