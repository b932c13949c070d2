import { type DetalleVenta, estaCancelada, vendedorDe } from '#business/document/DocumentoVenta'
import type { RenglonVendido } from '#business/document/RenglonVendido'
import { textoVisibleLinea } from '#business/document/textosDocumento'
import { buscarLocalId, fechaDeUuid } from '#data/database/ids'
import { leerCantidad, leerTexto, redondear2 } from '#data/database/valores'
import { fechaIso } from '#ui/text/formato'

type Json = Readonly<Record<string, unknown>>

/**
 * A deposit that went back to whoever brought his old part was no sale after all: it leaves sales and VAT on that day, and earns
 * as little as when it was charged. `cascos` are the old parts (rows of the cloud) that belong to the sale.
 */
export function depositosDevueltos(
  venta: DetalleVenta,
  cascos: readonly Json[],
): (RenglonVendido & { readonly dia: string })[] {
  if (estaCancelada(venta) && !venta.folioUnion.trim()) return []
  return cascos.flatMap(casco => {
    const pagado = -leerCantidad(casco.importe_reembolsado)
    const devuelto = leerTexto(casco.id_reembolso)
    const linea = venta.items.find(
      ({ cascoDe }) => cascoDe && buscarLocalId('articulo', cascoDe) === casco.id_producto,
    )
    if (!linea || !pagado || !devuelto) return []
    const tasa = venta.ivaPorcentaje > 0 ? (linea.tasaIva ?? venta.ivaPorcentaje) : 0
    const sinIva = redondear2(pagado / (1 + tasa / 100))
    return {
      articulo: '',
      nombre: textoVisibleLinea(linea),
      sku: linea.sku.trim(),
      cantidad: -leerCantidad(casco.cantidad),
      pagado,
      iva: redondear2(pagado - sinIva),
      costo: sinIva,
      deLista: pagado,
      rebajado: 0,
      promocion: '',
      lote: '',
      vendedor: linea.vendedor || vendedorDe(venta),
      dia: fechaIso(fechaDeUuid(devuelto)),
    }
  })
}
