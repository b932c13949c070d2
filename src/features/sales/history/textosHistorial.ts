import { formatearDinero } from '#ui/textos/formato'
import { estaCancelada, estaTimbrada, esVenta, type ResumenVenta } from '../DocumentoVenta'

export const nombresEstado: Readonly<Record<string, string>> = {
  ABIERTA: 'Abiertas',
  CERRADA: 'Cerradas',
  CANCELADA: 'Canceladas',
}

/** A cash sale is "CONTADO" where it was made and "EFECTIVO" where the cloud tells of it. */
const FORMAS: Readonly<Record<string, string>> = {
  CONTADO: 'Efectivo',
  EFECTIVO: 'Efectivo',
  TARJETA: 'Tarjeta',
  TRANSFERENCIA: 'Transferencia',
  MIXTO: 'Mixto',
  CREDITO: 'Crédito',
}

/** How a sale was paid; a quote wasn't. */
export const formaDePago = (venta: ResumenVenta): string =>
  esVenta(venta) ? (FORMAS[venta.formaPago.trim().toUpperCase()] ?? venta.formaPago.trim()) : ''

/** How a document stands, in a word or two. */
export function estadoVenta(venta: ResumenVenta): string {
  if (estaCancelada(venta)) return 'Cancelada'
  if (!esVenta(venta)) return 'Cotización'
  if (venta.saldoPendiente > 0.009) return `Debe ${formatearDinero(venta.saldoPendiente)}`
  return estaTimbrada(venta) ? `${formaDePago(venta)} · Facturada` : formaDePago(venta)
}
