import { cuentasConLugar } from '#data/ledger/cuentasDeArticulo'
import type { Sentencia } from '#platform/BaseSqlite'
import { MATRIZ } from './matriz'

/** The first branch has what the others don't have: nobody needs to count it, and a shop with one branch counts nothing twice. */
export const enOtra = (de: string, cuentas: string) =>
  `${de}.sucursal <> '${MATRIZ}' AND ${de}.cuenta IN (${cuentas})`

/** What of each sum lies in those. */
export const partes = (cuentas: string) => `INSERT INTO libro_sucursales
  SELECT l.cuenta, l.de, l.sucursal, ROUND(SUM(l.cantidad * l.vale), 6) FROM libro l WHERE ${enOtra('l', cuentas)} GROUP BY 1, 2, 3`

/** All sums afresh. */
export const sumarLibro: Sentencia[] = [
  'DELETE FROM libro_sumas',
  `INSERT INTO libro_sumas SELECT cuenta, de, ROUND(SUM(cantidad * vale), 6), 0 FROM libro GROUP BY cuenta, de`,
  'DELETE FROM libro_sucursales',
  partes(cuentasConLugar),
].map(sql => ({ sql }))
