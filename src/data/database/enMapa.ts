import type { FilaSql, ValorSql } from '#platform/BaseSqlite'
import { leerJson, leerLista } from './valores'

type Preguntar = (sql: string, args?: readonly ValorSql[]) => Promise<FilaSql[]>

/**
 * What a query answers in its columns `clave` and `valor`, without rows that have no value. Tens of thousands come to the page
 * several times sooner so than row by row.
 */
export async function enMapa<V extends string | number>(
  preguntar: Preguntar,
  sql: string,
  args?: readonly ValorSql[],
): Promise<Map<string, V>> {
  const [fila] = await preguntar(
    `SELECT json_group_array(clave) claves, json_group_array(valor) valores FROM (${sql})`,
    args,
  )
  const valores = leerLista(leerJson(fila?.valores))
  const mapa = new Map<string, V>()
  leerLista(leerJson(fila?.claves)).forEach((clave, i) => {
    if (valores[i] !== null) mapa.set(String(clave), valores[i] as V)
  })
  return mapa
}
