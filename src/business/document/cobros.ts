import { redondear2 } from '#data/database/valores'
import { formatearDinero } from '#ui/text/formato'
import { esCredito, normalizarFormaPago, type ResumenVenta } from './DocumentoVenta'
import type { PartePago } from './FormaPagoElegida'

/** In the drawer, or on its way to the bank. */
export type FormaCobro = 'EFECTIVO' | 'TARJETA' | 'TRANSFERENCIA'

/** Under which column the cloud keeps each part of a mixed sale. */
export const COLUMNAS_PAGO: readonly [forma: FormaCobro, columna: string][] = [
  ['EFECTIVO', 'pago_efectivo'],
  ['TARJETA', 'pago_tarjeta'],
  ['TRANSFERENCIA', 'pago_transferencia'],
]

/** "TARJETA_DEBITO" is a card, a deposit is a transfer, and what isn't known is cash. */
export function formaDeCobro(texto: string): FormaCobro {
  const forma = texto.trim().toUpperCase()
  if (forma.startsWith('TARJETA')) return 'TARJETA'
  return forma === 'TRANSFERENCIA' || forma === 'DEPOSITO' ? 'TRANSFERENCIA' : 'EFECTIVO'
}

export const sumarPartes = (partes: readonly PartePago[], forma: FormaCobro): number =>
  redondear2(
    partes.reduce(
      (suma, { tipoCobro, monto }) => (formaDeCobro(tipoCobro) === forma ? suma + monto : suma),
      0,
    ),
  )

/** "MIXTO: efectivo $100.00 · tarjeta $82.00", any other form by its word. */
export function textoFormaPago({ formaPago, partes }: ResumenVenta): string {
  const montos = COLUMNAS_PAGO.flatMap(([forma]) => {
    const monto = sumarPartes(partes ?? [], forma)
    return monto > 0 ? `${forma.toLowerCase()} ${formatearDinero(monto)}` : []
  })
  return montos.length > 0 ? `${formaPago}: ${montos.join(' · ')}` : formaPago
}

/** How much of a sale was not paid at once. */
export const fiado = (venta: ResumenVenta): number =>
  venta.montoCredito ?? (esCredito(venta) ? venta.total : 0)

/** What was paid at once in that form. */
export function cobradoEn(venta: ResumenVenta, forma: FormaCobro): number {
  if (venta.partes) return sumarPartes(venta.partes, forma)
  const suya = formaDeCobro(normalizarFormaPago(venta.formaPago))
  return suya === forma ? redondear2(venta.total - fiado(venta)) : 0
}
