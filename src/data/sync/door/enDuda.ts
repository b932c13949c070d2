import { leerDocumento } from '#data/database/leerDocumento'
import { isoLocal } from '#data/database/tiempo'
import { leerObjetos } from '#data/database/valores'
import type { BaseAbierta, Sentencia } from '#platform/BaseSqlite'
import type { CambioFila } from '../filasPendientes'

/**
 * What nobody named of rows that went whole to the cloud: it waits here until they come back, and show whether it was kept. Each row
 * lies by itself, with all that was told of it since: a shop may sell for days before it reads anything.
 */
const EN_DUDA = 'en_duda '

type Dicho = Pick<CambioFila, 'campos' | 'antes'>

const TODAS = `tabla BETWEEN '${EN_DUDA}' AND '${EN_DUDA}~'`

/** For a cloud that has none of them, or none any more. */
export const olvidarEnDuda: Sentencia = { sql: `DELETE FROM sync_hecho WHERE ${TODAS}` }

/** By table, how many rows wait. */
export async function contarDudas(base: BaseAbierta): Promise<Map<string, number>> {
  const filas = await base.consultar<{ tabla: string; cuantas: number }>(
    `SELECT substr(tabla, ${EN_DUDA.length + 1}) tabla, count(*) cuantas FROM sync_hecho
     WHERE ${TODAS} GROUP BY 1`,
  )
  return new Map(filas.map(({ tabla, cuantas }) => [tabla, cuantas]))
}

/** What was told of these rows, in its order. */
export async function leerDudas(
  base: BaseAbierta,
  tabla: string,
  ids: readonly string[],
): Promise<CambioFila[]> {
  const filas = await base.consultar<{ id: string; json: string }>(
    'SELECT id, json FROM sync_hecho WHERE tabla = ? AND id IN (SELECT value FROM json_each(?))',
    [`${EN_DUDA}${tabla}`, JSON.stringify(ids)],
  )
  return filas.flatMap(({ id, json }) =>
    leerObjetos(leerDocumento('sync_hecho', id, json)?.dichos).map(dicho => ({
      tabla,
      id,
      ...(dicho as unknown as Dicho),
    })),
  )
}

export const anotarDudas = (base: BaseAbierta, filas: readonly CambioFila[]) =>
  base.ejecutar(
    `INSERT INTO sync_hecho (tabla, id, json, updatedAt)
     SELECT value ->> 0, value ->> 1, json_object('dichos', json_array(json(value -> 2))), ? FROM json_each(?) WHERE true
     ON CONFLICT DO UPDATE SET json = json_insert(json, '$.dichos[#]', json_extract(excluded.json, '$.dichos[0]'))`,
    [
      isoLocal(),
      JSON.stringify(
        filas.map(({ tabla, id, campos, antes }) => [`${EN_DUDA}${tabla}`, id, { campos, antes }]),
      ),
    ],
  )

export const olvidarDudas = (base: BaseAbierta, tabla: string, ids: readonly string[]) =>
  base.ejecutar('DELETE FROM sync_hecho WHERE tabla = ? AND id IN (SELECT value FROM json_each(?))', [
    `${EN_DUDA}${tabla}`,
    JSON.stringify(ids),
  ])
