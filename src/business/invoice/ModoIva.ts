/**
 * How an invoice treats goods with VAT that were sold without it: on top of what was paid, taken out of it, or none.
 * "…_SALDO" invoices only what is still owed.
 */
export type ModoIva = 'AGREGAR' | 'DESGLOSAR' | 'SIN_IVA' | 'AGREGAR_SALDO' | 'DESGLOSAR_SALDO'

const MODOS: readonly string[] = ['AGREGAR', 'DESGLOSAR', 'SIN_IVA', 'AGREGAR_SALDO', 'DESGLOSAR_SALDO']

export const leerModoIva = (valor: unknown): ModoIva | undefined =>
  MODOS.includes(String(valor)) ? (valor as ModoIva) : undefined

/** Whether the customer pays more than the sale came to. */
export const agregaIva = (modo: ModoIva | undefined): boolean => modo?.startsWith('AGREGAR') === true
