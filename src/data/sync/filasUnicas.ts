import { esRegistro } from '#data/access/quienDecide'
import { uuidDeNombre } from '#data/database/ids'
import { leerTexto } from '#data/database/valores'
import type { BaseAbierta } from '#platform/BaseSqlite'
import type { CambioFila } from './filasPendientes'
import { guardarEnEquipo } from './operaciones'

/** Settings of which a business has one row, whoever wrote it first. The key of any other entry ends in its own UUID. */
export const esFilaUnica = ({ tabla, id, campos }: CambioFila) =>
  tabla === 'configuracion' && leerTexto(campos.clave) !== '' && !esRegistro(id, campos.clave)

/** What every station of a business calls the row of such a setting. */
export const idFilaUnica = (negocio: string, clave: string) =>
  uuidDeNombre(`tiendorapv:configuracion:${negocio}:${clave}`)

/**
 * The row of such a setting that holds, by key: the one that the cloud took last. Rows of this device alone come after
 * those of the cloud.
 */
export async function filasPorClave(
  base: BaseAbierta,
  { deNube = false } = {},
): Promise<Map<string, string>> {
  const filas = await base.consultar<{ id: string; clave: string }>(
    `SELECT id, json ->> '$.clave' clave FROM sync_hecho
     WHERE tabla = 'configuracion' AND borradoEn IS NULL AND (? = 0 OR json ->> '$.actualizado_en' IS NOT NULL)
     ORDER BY json ->> '$.actualizado_en', id DESC`,
    [Number(deNube)],
  )
  return new Map(filas.map(({ id, clave }) => [clave, id]))
}

/**
 * Two stations that were set up before anybody signed in have each made such a row. Before it leaves it gets the UUID of
 * the one that is there, else one that every station of the business gives it.
 */
export async function conFilasUnicas(
  base: BaseAbierta,
  negocio: string,
  filas: readonly CambioFila[],
): Promise<readonly CambioFila[]> {
  if (!filas.some(esFilaUnica)) return filas
  const conocidas = await filasPorClave(base, { deNube: true })
  const sobran: string[] = []
  const unicas = filas.map(fila => {
    if (!esFilaUnica(fila)) return fila
    const clave = leerTexto(fila.campos.clave)
    const id = conocidas.get(clave) ?? idFilaUnica(negocio, clave)
    if (id !== fila.id) sobran.push(fila.id)
    return { ...fila, id }
  })
  if (sobran.length)
    await guardarEnEquipo(tx => {
      for (const id of sobran) tx.borrar('sync_hecho', { tabla: 'configuracion', id })
    }, base)
  return unicas
}
