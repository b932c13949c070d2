import { exigirBase } from '#data/database/BaseLocal'
import { leerJson, leerObjeto, redondear3 } from '#data/database/valores'
import type { FilaSql, ValorSql } from '#platform/BaseSqlite'
import { buscar, buscarOpcional } from '#registry'
import { CON_LUGAR } from './cuentasDeArticulo'

/**
 * How what a branch has follows from the sums of the ledger: all there is, times `todo`, and what these branches have, times
 * `parte`. The first branch has what the others don't.
 */
export interface Reparto {
  readonly todo: 0 | 1
  readonly parte: 1 | -1
  readonly sucursales: readonly string[]
}

export const TODO: Reparto = { todo: 1, parte: 1, sucursales: [] }

/** What this till sees of such an account. */
export const repartoDeCuenta = (cuenta: string): Reparto =>
  (CON_LUGAR.includes(cuenta) && buscarOpcional('ListaSucursales')?.reparto) || TODO

/** Ends when it is known how many branches there are. */
export const conSucursales = async () => buscarOpcional('ListaSucursales')?.carga

/** `suma` as SQL, as far as it is in the branch; `de` names the product there, with its table. */
export function soloDeSucursal(
  cuenta: string,
  suma: string,
  de: string,
  { todo, parte, sucursales } = repartoDeCuenta(cuenta),
): { sql: string; args: ValorSql[] } {
  if (!sucursales.length) return { sql: suma, args: [] }
  const deEllas = `SELECT SUM(p.suma) FROM libro_sucursales p
    WHERE p.cuenta = '${cuenta}' AND p.de = ${de} AND p.sucursal IN (SELECT value FROM json_each(?))`
  return {
    sql: `ROUND(COALESCE(${suma}, 0) * ? + ? * COALESCE((${deEllas}), 0), 6)`,
    args: [todo, parte, JSON.stringify(sucursales)],
  }
}

/** What there is of a product, a size or a batch in a branch, as a query in brackets; `de` names it. */
export function stockDeSucursal(de: string, reparto?: Reparto, cuenta = 'articulo') {
  const { sql, args } = soloDeSucursal(cuenta, 's.suma', 's.de', reparto)
  return { sql: `(SELECT ${sql} FROM libro_sumas s WHERE s.cuenta = '${cuenta}' AND s.de = ${de})`, args }
}

/** What each branch has of a row of `libro_sumas`; nobody counts the first. */
export const PARTES = `(SELECT json_group_object(p.sucursal, p.suma) FROM libro_sucursales p
  WHERE p.cuenta = libro_sumas.cuenta AND p.de = libro_sumas.de) partes`

/** How much of it is in a branch. */
export function deSucursal({ suma, partes }: FilaSql, { todo, parte, sucursales }: Reparto): number {
  const suyas = sucursales.length ? leerObjeto(leerJson(partes)) : {}
  return sucursales.reduce((total, id) => total + parte * (Number(suyas[id]) || 0), Number(suma) * todo)
}

/** How much of each of these products (UUID), or sizes, or batches, every branch has: ask the answer. */
export async function existenciasPorSucursal(articulos: readonly string[], cuenta = 'articulo') {
  const sucursales = buscar('ListaSucursales')
  await sucursales.carga
  const filas = await exigirBase().consultar(
    `SELECT de, suma, ${PARTES} FROM libro_sumas
     WHERE cuenta = ? AND de IN (SELECT value FROM json_each(?))`,
    [cuenta, JSON.stringify(articulos)],
  )
  const porArticulo = new Map(filas.map(fila => [fila.de, fila]))
  return (articulo: string, idSucursal: string): number => {
    const fila = porArticulo.get(articulo)
    return fila ? redondear3(deSucursal(fila, sucursales.repartoDe(idSucursal))) : 0
  }
}

/** The same in all branches together. */
export async function existenciasEnTotal(de: readonly string[], cuenta = 'articulo') {
  const filas = await exigirBase().consultar(
    'SELECT de, suma FROM libro_sumas WHERE cuenta = ? AND de IN (SELECT value FROM json_each(?))',
    [cuenta, JSON.stringify(de)],
  )
  const sumas = new Map(filas.map(({ de, suma }) => [de, Number(suma)]))
  return (uno: string): number => redondear3(sumas.get(uno) ?? 0)
}

export interface FaltanteEnSucursal {
  /** UUIDs. */
  readonly articulo: string
  readonly sucursal: string
  readonly stock: number
}

/** Of which products the other branches have less than none: something was sold there that nobody had received. */
export async function negativosEnOtras(): Promise<readonly FaltanteEnSucursal[]> {
  const sucursales = buscarOpcional('ListaSucursales')
  await sucursales?.carga
  if (!sucursales) return []
  const otras = sucursales.activas.filter(({ idUuid }) => idUuid !== sucursales.aqui.idUuid)
  if (!otras.length) return []
  const filas = await exigirBase().consultar(
    `SELECT de, suma, ${PARTES} FROM libro_sumas WHERE cuenta = 'articulo'
     AND (suma < 0 OR de IN (SELECT de FROM libro_sucursales WHERE cuenta = 'articulo'))`,
  )
  return filas.flatMap(fila =>
    otras.flatMap(({ idUuid: sucursal }) => {
      const stock = redondear3(deSucursal(fila, sucursales.repartoDe(sucursal)))
      return stock < 0 ? { articulo: String(fila.de), sucursal, stock } : []
    }),
  )
}
