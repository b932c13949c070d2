/**
 * What a row may say of its goods beside their product: each of these is an account of the ledger, with a stock of its own in
 * each branch. The triggers of `esquemaLibro.ts` name them, too.
 */
export const PARTES_ARTICULO = { variante: 'id_variante', lote: 'id_lote' } as const

/** Accounts whose goods lie somewhere. */
export const CON_LUGAR: readonly string[] = ['articulo', ...Object.keys(PARTES_ARTICULO)]

/** The same for SQL: `cuenta IN (…)`. */
export const cuentasConLugar = CON_LUGAR.map(cuenta => `'${cuenta}'`).join(', ')

/** Columns with what else the movement `id` says of its goods, for a query of `libro`: `variante`, `lote`. */
export const partesDeLibro = (id: string) =>
  Object.keys(PARTES_ARTICULO)
    .map(cuenta => `(SELECT p.de FROM libro p WHERE p.id = ${id} AND p.cuenta = '${cuenta}') ${cuenta}`)
    .join(', ')
