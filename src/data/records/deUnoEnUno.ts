import { crearTurnoVigilado } from '#data/database/turnoVigilado'

/** `deUnoEnUno` for the methods of a class. */
export const turnoDeCuentas = crearTurnoVigilado('Un cambio de cuentas no termina')

/**
 * For what works out from debts, balances, receipts or a drawer what it writes: one call after the other, so that a second press, or another
 * change of the same record, sees what the first one has saved. Nothing in it asks the user, or calls another one of these: both
 * would wait for ever.
 */
export const deUnoEnUno =
  <A extends unknown[], R>(hacer: (...de: A) => Promise<R>) =>
  (...de: A): Promise<R> =>
    turnoDeCuentas(() => hacer(...de))
