import { type BaseAbierta, ErrorBaseDanada } from '#platform/BaseSqlite'

/** Row by row: sums of all would be made again for each part of a long list. */
const AFRESCO = '(SELECT cuenta, de, cantidad * vale suma FROM libro)'

const halladas = new WeakMap<BaseAbierta, Promise<string>>()

/**
 * What a query reads stock and debts from, by `SUM(suma)`. A damaged sum must hide no product: then the ledger is added up
 * afresh. All lists ask at the start, and one look does for them.
 */
export function tablaSumas(base: BaseAbierta): Promise<string> {
  const sabida = halladas.get(base)
  if (sabida) return sabida
  const nueva = hallar(base)
  halladas.set(base, nueva)
  nueva.catch(() => halladas.delete(base))
  return nueva
}

async function hallar(base: BaseAbierta): Promise<string> {
  try {
    await base.consultar('SELECT SUM(suma) FROM libro_sumas')
    return 'libro_sumas'
  } catch (error) {
    if (error instanceof ErrorBaseDanada) return AFRESCO
    throw error
  }
}
