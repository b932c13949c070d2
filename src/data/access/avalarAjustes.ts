import { comoEnNube } from '#data/database/comoEnNube'
import { esAjuste } from '#data/database/indices'
import { leerJson, leerObjeto } from '#data/database/valores'
import type { BaseAbierta } from '#platform/BaseSqlite'
import { acceso } from './acceso'
import { claveDeAjuste } from './quienDecide'

interface Fila {
  tabla: string
  id: string
  campos: Readonly<Record<string, unknown>>
}

/** What of these rows settles something for the shop, by the keys of `quienDecide`. */
export async function ajustesEntre(
  base: BaseAbierta,
  filas: readonly Fila[],
): Promise<{ clave: string; campos: Fila['campos'] }[]> {
  const suyas = filas.filter(({ tabla }) => tabla === 'configuracion' || tabla === 'sucursales')
  // A change names only some of the columns.
  const sinClave = suyas.flatMap(({ tabla, id, campos }) =>
    tabla === 'sucursales' || 'clave' in campos ? [] : [id],
  )
  const guardadas = sinClave.length
    ? await base.consultar<{ id: string; clave: string }>(
        `SELECT id, iif(json_valid(json), json ->> '$.clave', NULL) clave FROM sync_hecho
         WHERE tabla = 'configuracion' AND id IN (SELECT value FROM json_each(?))`,
        [JSON.stringify(sinClave)],
      )
    : []
  const claves = new Map(guardadas.map(({ id, clave }) => [id, clave]))
  return suyas.flatMap(({ tabla, id, campos }) => {
    const clave = claveDeAjuste(tabla, id, campos.clave ?? claves.get(id))
    return clave ? [{ clave, campos }] : []
  })
}

/** Whoever works here decides what these rows settle for the shop; where he may not, this fails, and nothing is saved. */
export async function avalarAjustes(
  base: BaseAbierta,
  filas: readonly Fila[],
  deAntes = false,
): Promise<void> {
  for (const { clave, campos } of await ajustesEntre(base, filas))
    await acceso().avalar(comoEnNube(clave), comoEnNube(campos), deAntes)
}

/**
 * What was set without an account goes into its owner's first one, or with `deAntes` to the tills that join this one: from now on it is
 * his word.
 */
export async function avalarLoDeAqui(base: BaseAbierta, deAntes = false): Promise<void> {
  const filas = await base.consultar<{ tabla: string; id: string; json: string }>(
    `SELECT tabla, id, json FROM sync_hecho WHERE tabla = 'configuracion' AND ${esAjuste} AND borradoEn IS NULL
     UNION ALL SELECT tabla, id, json FROM sync_hecho WHERE tabla = 'sucursales' AND borradoEn IS NULL ORDER BY id`,
  )
  // What he can't decide, as the rights that he had as an employee, keeps nothing else back.
  for (const { tabla, id, json } of filas)
    await avalarAjustes(base, [{ tabla, id, campos: leerObjeto(leerJson(json)) }], deAntes).catch(() => {})
}
