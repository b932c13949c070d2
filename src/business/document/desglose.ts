import { redondear2 } from '#data/database/valores'
import type { DocumentoVenta } from './DocumentoVenta'
import { cobraIva, etiquetaIva } from './textosDocumento'
import { ivaExacto } from './totales'

type Importes = Pick<
  DocumentoVenta,
  'subtotal' | 'ivaMonto' | 'ivaPorcentaje' | 'descuentoMonto' | 'total' | 'items'
>

/** The VAT in what was paid: on what a discount has left, to the cent that an invoice of it says. */
export function ivaPagado(documento: Importes): number {
  const { subtotal, ivaMonto, total, items } = documento
  const bruto = redondear2(subtotal + ivaMonto)
  if (!bruto || total === bruto) return bruto && ivaMonto
  return redondear2((ivaExacto(items, documento) * total) / bruto)
}

/** How a document comes to its total, in the order in which it is read: each paper and the detail show these figures. */
export function desgloseDocumento(documento: Importes): [etiqueta: string, monto: number][] {
  const { subtotal, ivaMonto, descuentoMonto, total } = documento
  const descuento: [string, number][] = descuentoMonto > 0 ? [['Descuento', descuentoMonto]] : []
  if (!cobraIva(documento)) return [['Subtotal', subtotal], ...descuento]
  if (!descuento.length)
    return [
      ['Subtotal', subtotal],
      [etiquetaIva(documento), ivaMonto],
    ]
  const iva = ivaPagado(documento)
  return [
    ['Importe', redondear2(subtotal + ivaMonto)],
    ...descuento,
    ['Subtotal', redondear2(total - iva)],
    [etiquetaIva(documento), iva],
  ]
}
