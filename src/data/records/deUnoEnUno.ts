import { exigirBase } from '#data/database/BaseLocal'
import { enCuentas } from '#data/database/enCuentas'
import { exigirMismaBase } from './exigirMismaBase'

/** `deUnoEnUno` for the methods of a class. */
export async function turnoDeCuentas<T>(paso: () => Promise<T>): Promise<T> {
  const base = exigirBase()
  return enCuentas(async () => {
    exigirMismaBase(base)
    return paso()
  })
}

/**
 * For what works out from debts, balances, receipts or a drawer what it writes: one call after the other, so that a second press, or another
 * change of the same record, sees what the first one has saved. No other business is opened meanwhile. Nothing in it asks the user, or
 * calls another one of these: everybody else's money would wait for a minute.
 */
export const deUnoEnUno =
  <A extends unknown[], R>(hacer: (...de: A) => Promise<R>) =>
  (...de: A): Promise<R> =>
    turnoDeCuentas(() => hacer(...de))
