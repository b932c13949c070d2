import type { Sentencia } from '#platform/BaseSqlite'

export const CURSOR = 'cursor.'
/** How far this table has come. */
export const claveCursor = (tabla: string) => CURSOR + tabla

/** The next pass brings all rows of these tables, or of all, once more. */
export const olvidarCursores = (tablas?: readonly string[]): Sentencia => ({
  sql: `DELETE FROM sync_estado WHERE clave LIKE '${CURSOR}%' AND (? IS NULL OR clave IN (SELECT value FROM json_each(?)))`,
  args: Array(2).fill(tablas ? JSON.stringify(tablas.map(t => CURSOR + t)) : null),
})
