import { type BaseAbierta, ErrorBaseDanada } from '#platform/BaseSqlite'

const AFRESCO = '(SELECT cuenta, de, SUM(cantidad * vale) suma FROM libro GROUP BY cuenta, de)'

/** What a query reads stock and debts from. A damaged sum must hide no product: then the ledger is added up afresh. */
export async function tablaSumas(base: BaseAbierta): Promise<string> {
  try {
    await base.consultar('SELECT SUM(suma) FROM libro_sumas')
    return 'libro_sumas'
  } catch (error) {
    if (error instanceof ErrorBaseDanada) return AFRESCO
    throw error
  }
}
