import type { MovimientoLibro } from '#data/ledger/leerLibro'

const TIPOS: Readonly<Record<string, string>> = {
  COMPRA: 'Compra a crédito',
  CANCELACION_COMPRA: 'Compra cancelada',
  PAGO: 'Pago',
  ABONO: 'Pago',
  CARGO: 'Deuda',
  AJUSTE: 'Ajuste',
  INICIAL: 'Saldo anterior',
}
export const nombreMovimiento = ({ tipo }: MovimientoLibro): string => TIPOS[tipo] ?? tipo

/** What was typed here can be taken back here; a purchase is cancelled where it was received. */
export const seAnula = ({ tipo, anulado }: MovimientoLibro): boolean =>
  !anulado && ['PAGO', 'ABONO', 'CARGO', 'AJUSTE'].includes(tipo)
