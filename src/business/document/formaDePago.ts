import { esVenta, type ResumenVenta } from './DocumentoVenta'
import { anticipoDe } from './EncargoVenta'

/** A cash sale is "CONTADO" where it was made and "EFECTIVO" where the cloud tells of it. */
const FORMAS: Readonly<Record<string, string>> = {
  CONTADO: 'Efectivo',
  EFECTIVO: 'Efectivo',
  TARJETA: 'Tarjeta',
  TRANSFERENCIA: 'Transferencia',
  MIXTO: 'Mixto',
  CREDITO: 'Crédito',
  SALDO_FAVOR: 'Saldo a favor',
}

/** As people name them, the usual ones first. */
export const FORMAS_DE_PAGO: readonly string[] = [...new Set(Object.values(FORMAS))]

/** A layaway is mostly paid by the time it is taken home: no cash came in with the sale, unless somebody says how it was paid. */
const conAnticipo = (venta: ResumenVenta, forma: string) =>
  forma === 'Efectivo' && venta.total > 0 && anticipoDe(venta) >= venta.total

/** How a sale was paid; a quote wasn't. */
export function formaDePago(venta: ResumenVenta): string {
  if (!esVenta(venta)) return ''
  const forma = FORMAS[venta.formaPago.trim().toUpperCase()] ?? venta.formaPago.trim()
  return conAnticipo(venta, forma) ? 'Anticipo' : forma
}
