import type { FilaSql, ValorSql } from '#platform/BaseSqlite'
import { leerJson, leerLista, leerTexto } from './valores'

type Preguntar = (sql: string, args?: readonly ValorSql[]) => Promise<FilaSql[]>

/** Stands in no key. */
const ENTRE_CLAVES = '\u001f'

/**
 * What a query answers in its columns `clave` and `valor`, without rows that have no value. Tens of thousands come to the page
 * several times sooner so than row by row, and their keys as one text sooner than as a list of texts in quotes.
 */
export async function enMapa<V extends string | number>(
  preguntar: Preguntar,
  sql: string,
  args?: readonly ValorSql[],
): Promise<Map<string, V>> {
  const [fila] = await preguntar(
    `SELECT group_concat(clave, char(31)) claves, json_group_array(valor) valores FROM (${sql}) WHERE valor IS NOT NULL`,
    args,
  )
  const claves = leerTexto(fila?.claves).split(ENTRE_CLAVES)
  const mapa = new Map<string, V>()
  // A pair for each of them would be as much again to throw away.
  for (const [i, valor] of leerLista(leerJson(fila?.valores)).entries()) mapa.set(claves[i]!, valor as V)
  return mapa
}
