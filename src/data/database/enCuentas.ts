import { crearTurnoVigilado } from './turnoVigilado'

/**
 * The turn of whatever works out from debts, balances, receipts or a drawer what it writes, see `deUnoEnUno`. Nothing takes a minute,
 * unless it waits for a person, or for a turn of its own: then money goes on all the same.
 */
export const enCuentas = crearTurnoVigilado('Un cambio de cuentas no termina', { alMas: 60_000 })
