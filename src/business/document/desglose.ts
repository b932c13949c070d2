import { redondear2 } from '#data/database/valores'
import type { DocumentoVenta } from './DocumentoVenta'
import { cobraIva, etiquetaIva } from './textosDocumento'

type Importes = Pick<
  DocumentoVenta,
  'subtotal' | 'ivaMonto' | 'ivaPorcentaje' | 'descuentoMonto' | 'total' | 'items'
>

/** The VAT in what was paid: on what a discount has left. */
export function ivaPagado({ subtotal, ivaMonto, total }: Omit<Importes, 'items'>): number {
  const bruto = subtotal + ivaMonto
  return redondear2(bruto ? (ivaMonto * total) / bruto : 0)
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
