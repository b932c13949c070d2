import { type BaseAbierta, ErrorBaseDanada } from '#platform/BaseSqlite'

/** Row by row: sums of all would be made again for each part of a long list. */
const AFRESCO = '(SELECT cuenta, de, cantidad * vale suma FROM libro)'

/** What a query reads stock and debts from, by `SUM(suma)`. A damaged sum must hide no product: then the ledger is added up afresh. */
export async function tablaSumas(base: BaseAbierta): Promise<string> {
  try {
    await base.consultar('SELECT SUM(suma) FROM libro_sumas')
    return 'libro_sumas'
  } catch (error) {
    if (error instanceof ErrorBaseDanada) return AFRESCO
    throw error
  }
}
