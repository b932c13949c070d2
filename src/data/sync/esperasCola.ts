import { isoLocal } from '#data/database/tiempo'
import type { BaseAbierta } from '#platform/BaseSqlite'
import { BORRADO, SE_JUNTAN } from './disputas'
import { tablasEmpacadas } from './empacarCola'
import { vencidas } from './Subida'

/** What in the queue has to wait before it goes up, and for what. */

/** What goes up at once is no older. */
const MS_RECIENTE = 5000
const MS_DE_ESPERA = { ediciones: 30_000, ajenas: 60_000 }
const MS_DE_PACIENCIA = 86_400_000
export const SIN_LEER = 'No se pudo leer lo que otros cambiaron'
const EN_ESPERA = `${SIN_LEER}: se subirá después`

const haceMs = (ms: number) => isoLocal(new Date(Date.now() - ms))

const cambia = (columna: string) => `json_type(f.value, '$.antes.${columna}') IS NOT NULL`

/** Whoever wrote the same text a moment ago on another device, or worked on what is deleted here, must not lose it, however quick the line is. */
const SE_JUNTA = [
  cambia(BORRADO),
  ...Object.entries(SE_JUNTAN).flatMap(([tabla, columnas]) =>
    columnas.map(columna => `f.value ->> 'tabla' = '${tabla}' AND ${cambia(columna)}`),
  ),
].join(' OR ')

/** What every till makes by itself when its day has come, as `esUnico` tells: another one may have made it, and somebody changed it since. */
const DE_TODOS = "f.value -> 'nueva' IS NOT NULL AND substr(f.value ->> 'id', 15, 1) <> '7'"

/** Rows that changed something, or that the cloud may have by now: it waited, the answer got lost, another till did it. */
const QUIZA_ALLA = `(o.createdAt < ? OR o.updatedAt <> o.createdAt OR o.fechaCliente <> o.createdAt OR ${SE_JUNTA} OR ${DE_TODOS})
  AND COALESCE(f.value -> 'antes', f.value -> 'nueva') IS NOT NULL`

/**
 * Where changes have waited, may have got there without an answer, or are those of another till, others may have changed the
 * same since: that must be known before they go up. Only what was done here just now goes at once.
 */
export async function tablasDisputadas(base: BaseAbierta): Promise<string[]> {
  const filas = await base.consultar<{ tabla: string }>(
    `SELECT DISTINCT f.value ->> 'tabla' tabla FROM outbox o, json_each(iif(json_valid(o.payloadJson), o.payloadJson, '{}'), '$.filas') f
     WHERE o.estado IN ('pendiente', 'error') AND ${QUIZA_ALLA}`,
    [haceMs(MS_RECIENTE)],
  )
  return [...new Set([...filas.map(({ tabla }) => tabla), ...(await tablasEmpacadas(base))])]
}

/**
 * An old message could undo a newer one there: it waits until that can be told, and says so. Only a sale of this till gets
 * there all the same in the end, should the cloud never tell its sales again; whatever is packed is of that kind.
 */
export function aplazarEdiciones(base: BaseAbierta, tablas: readonly string[]) {
  const luego = isoLocal(new Date(Date.now() + MS_DE_ESPERA.ediciones))
  // A time further away was set before the clock was put back, and is none: it would go up at once.
  const [, ultimo] = vencidas()
  return base.ejecutar(
    `UPDATE outbox AS o SET error = ?, siguienteIntentoEn = iif(siguienteIntentoEn BETWEEN ? AND ?, siguienteIntentoEn, ?)
     WHERE estado IN ('pendiente', 'error') AND EXISTS (
       SELECT 1 FROM json_each(iif(json_valid(payloadJson), payloadJson, '{}'), '$.filas') f
       WHERE f.value ->> 'tabla' IN (SELECT value FROM json_each(?)) AND ${QUIZA_ALLA}
         AND NOT (f.value -> 'nueva' IS NOT NULL AND o.payloadJson ->> '$.ajena' IS NULL AND o.createdAt < ?))`,
    [EN_ESPERA, luego, ultimo!, luego, JSON.stringify(tablas), haceMs(MS_RECIENTE), haceMs(MS_DE_PACIENCIA)],
  )
}

/** The line is back for all tills at once: first each tells what it did itself. */
export const aplazarAjenas = (base: BaseAbierta) =>
  base.ejecutar(
    `UPDATE outbox SET siguienteIntentoEn = ? WHERE estado = 'pendiente' AND json_valid(payloadJson)
       AND payloadJson ->> '$.ajena' IS NOT NULL`,
    [isoLocal(new Date(Date.now() + MS_DE_ESPERA.ajenas))],
  )
