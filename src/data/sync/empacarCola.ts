import { baseLocalAbierta } from '#data/database/BaseLocal'
import { isoLocal } from '#data/database/tiempo'
import type { BaseAbierta } from '#platform/BaseSqlite'
import { buscarOpcional } from '#registry'
import { sinMasa } from './enMasa'
import { hayAlguien } from './hayAlguien'
import { tablasMensuales } from './tablas'

/**
 * A shop without an account keeps in its queue all that it ever sold: should it get one some day, the cloud has to learn of
 * it. What has waited for a day is packed there, which changes nothing of what it says or how it goes up.
 */

const MS_SIN_EMPACAR = 86_400_000
/** Some milliseconds of the database's time. */
const POR_PASO = 10
const MS_ENTRE_PASOS = 100
const MS_CON_ALGUIEN = 2000
const MS_ENTRE_VUELTAS = 3600_000

/** Tables that grow with every day of work. Of the others the queue holds no more than the shop has records. */
const EMPACADAS: readonly string[] = [...tablasMensuales, 'configuracion']

interface Larga {
  tabla: string
  clave: string
  indice: string
  /** Rows `f` of an entry that somebody may ask SQL for: with one of them it stays a text. */
  seBuscan: string
  ademas?: string
}

const LARGAS: readonly Larga[] = [
  {
    tabla: 'outbox',
    clave: 'id',
    indice: 'idx_outbox_larga',
    // Of an edit it must be known what stood there before.
    seBuscan: `f.value -> 'antes' IS NOT NULL OR f.value ->> 'tabla' NOT IN ('${EMPACADAS.join("', '")}')`,
    ademas: "estado = 'pendiente' AND entityType = 'sync_op'",
  },
  {
    tabla: 'lan_operaciones',
    clave: 'seq',
    indice: 'idx_lan_operaciones_larga',
    // What others tell late is compared with all that was changed since.
    seBuscan: "f.value -> 'antes' IS NOT NULL OR f.value -> 'nueva' IS NULL",
  },
]

/** Packed entries that wait tell of these tables, and no others. */
export async function tablasEmpacadas(base: BaseAbierta): Promise<readonly string[]> {
  const filas = await base.consultar(
    "SELECT 1 FROM outbox WHERE estado IN ('pendiente', 'error') AND typeof(payloadJson) = 'blob' LIMIT 1",
  )
  return filas.length ? EMPACADAS : []
}

/** The next few after `desde`, in one step that happens or doesn't. The answer is where to go on. */
async function empacarAlgunas(base: BaseAbierta, larga: Larga, desde: number): Promise<number | undefined> {
  const { tabla, clave, indice, seBuscan, ademas = 'true' } = larga
  const antes = isoLocal(new Date(Date.now() - MS_SIN_EMPACAR))
  const filas = await base.consultar<{ clave: number }>(
    `SELECT ${clave} clave FROM ${tabla} INDEXED BY ${indice}
     WHERE typeof(payloadJson) = 'text' AND ${clave} > ? AND createdAt < ? AND ${ademas} ORDER BY ${clave} LIMIT ${POR_PASO}`,
    [desde, antes],
  )
  if (!filas.length) return undefined
  await base.transaccion([
    {
      // Changed in its place, a row would leave the room that it no longer needs to nobody.
      sql: `UPDATE ${tabla} SET ${clave} = -${clave}, payloadJson = empacar(payloadJson)
     WHERE ${clave} IN (SELECT value FROM json_each(?)) AND typeof(payloadJson) = 'text' AND json_valid(payloadJson) AND ${ademas}
       AND iif(json_valid(payloadJson), payloadJson ->> '$.ajena', 1) IS NULL
       AND NOT EXISTS (SELECT 1 FROM json_each(iif(json_valid(payloadJson), payloadJson, '{}'), '$.filas') f WHERE ${seBuscan})`,
      args: [JSON.stringify(filas.map(fila => fila.clave))],
    },
    { sql: `UPDATE ${tabla} SET ${clave} = -${clave} WHERE ${clave} < 0` },
  ])
  return filas.at(-1)!.clave
}

/** All that has waited long enough. `descansar` runs between two steps; false ends it. */
export async function empacarCola(
  base: BaseAbierta,
  descansar: () => Promise<boolean> = async () => true,
): Promise<void> {
  for (const larga of LARGAS)
    for (let desde: number | undefined = 0; desde !== undefined; ) {
      if (!(await descansar())) return
      desde = await empacarAlgunas(base, larga, desde)
    }
}

const esperar = (ms: number) => new Promise<void>(seguir => setTimeout(seguir, ms))

/** From now on, while nobody works here. */
export async function cuidarLargoDeCola(): Promise<void> {
  for (;;) {
    const base = baseLocalAbierta()
    const descansar = async () => {
      await esperar(MS_ENTRE_PASOS)
      while (hayAlguien()) await esperar(MS_CON_ALGUIEN)
      await sinMasa()
      return baseLocalAbierta() === base
    }
    try {
      if (base) await empacarCola(base, descansar)
    } catch (traza) {
      const mensaje = 'No se pudo empacar lo que espera a la nube'
      if (baseLocalAbierta() === base)
        buscarOpcional('ConsolaSistema')?.logWarn({ fuente: 'SyncOutbox', mensaje: `${mensaje}: ${traza}` })
    }
    await esperar(MS_ENTRE_VUELTAS)
  }
}
