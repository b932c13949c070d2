import { type DetalleVenta, estaCancelada, vendedorDe } from '#business/document/DocumentoVenta'
import type { RenglonVendido } from '#business/document/RenglonVendido'
import { textoVisibleLinea } from '#business/document/textosDocumento'
import { buscarLocalId, fechaDeUuid } from '#data/database/ids'
import { leerCantidad, leerTexto, redondear2 } from '#data/database/valores'
import { fechaIso } from '#ui/text/formato'

type Json = Readonly<Record<string, unknown>>

/**
 * A deposit that went back to whoever brought his old part was no sale after all: it leaves sales and VAT on that day, and earns
 * as little as when it was charged. What he didn't get back, for one that is broken, is the shop's now. `cascos` are the old
 * parts (rows of the cloud) that belong to the sale.
 */
export function depositosDevueltos(
  venta: DetalleVenta,
  cascos: readonly Json[],
): (RenglonVendido & { readonly dia: string })[] {
  if (estaCancelada(venta) && !venta.folioUnion.trim()) return []
  return cascos.flatMap(casco => {
    const pagado = 0 - leerCantidad(casco.importe_reembolsado)
    // Without any money back it has only the step that took it in.
    const recibido = leerTexto(casco.id_reembolso) || leerTexto(casco.id_movimiento_origen)
    const linea = venta.items.find(
      ({ cascoDe }) => cascoDe && buscarLocalId('articulo', cascoDe) === casco.id_producto,
    )
    if (!linea || !recibido || casco.tipo === 'pendiente_devolver') return []
    const tasa = venta.ivaPorcentaje > 0 ? (linea.tasaIva ?? venta.ivaPorcentaje) : 0
    const sinIva = (monto: number) => redondear2(monto / (1 + tasa / 100))
    return {
      articulo: '',
      nombre: textoVisibleLinea(linea),
      sku: linea.sku.trim(),
      cantidad: -leerCantidad(casco.cantidad),
      pagado,
      iva: redondear2(pagado - sinIva(pagado)),
      costo: 0 - sinIva(leerCantidad(casco.importe_deposito)),
      deLista: pagado,
      rebajado: 0,
      promocion: '',
      lote: '',
      vendedor: linea.vendedor || vendedorDe(venta),
      dia: fechaIso(fechaDeUuid(recibido)),
    }
  })
}
