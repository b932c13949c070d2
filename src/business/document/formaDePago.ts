import { esVenta, type ResumenVenta } from './DocumentoVenta'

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

/** How a sale was paid; a quote wasn't. */
export const formaDePago = (venta: ResumenVenta): string =>
  esVenta(venta) ? (FORMAS[venta.formaPago.trim().toUpperCase()] ?? venta.formaPago.trim()) : ''
