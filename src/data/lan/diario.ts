import { baseLocalAbierta } from '#data/database/BaseLocal'
import { CON_CARGA, cargaSql } from '#data/database/empacado'
import { leerEstado } from '#data/database/estadoSync'
import { nuevoUuid } from '#data/database/ids'
import { isoLocal } from '#data/database/tiempo'
import { leerJson, leerObjeto, leerTexto } from '#data/database/valores'
import type { BaseAbierta, FilaSql } from '#platform/BaseSqlite'
import { buscarOpcional } from '#registry'
import type { CambiosEnTransaccion } from '../sync/Cambios'
import type { CargaOperacion } from '../sync/EntradaOutbox'
import type { OrigenOperacion } from './ConfigRedLocal'

/**
 * What was done in the shop, in the order in which this device learnt of it. Stations keep what they hear from their
 * server, too: should it lose something, or another one take its place, nobody misses anything.
 */
export interface OperacionLan {
  seq: number
  uuid: string
  tipo: string
  folio: string
  origenCanal: string
  ramaVersion: string
  origenEquipoId: string
  origenNombre: string
  payloadJson: string
  estadoNube: string
  createdAt: string
}

export const PENDIENTE = 'pendiente'
/** The server has it. */
export const ENTREGADA = 'servidor'
/** Another till did it, and this one sees to it that the cloud learns of it. */
export const EN_COLA = 'en_cola'
/** The same, heard as the server of the shop: should another one take its place, that must be told, too. */
export const RECIBIDA = 'recibida'

const CLAVE_EN_NUBE = 'lan.en_nube'
const CLAVE_DIARIO = 'lan.diario'

/** Whatever of the journal comes after it, the cloud may not know. */
export async function leerEnNube(base: BaseAbierta): Promise<number> {
  return Number((await leerEstado(base, CLAVE_EN_NUBE)) ?? 0)
}

/** What other tills did, and of which nobody here knows yet whether it got to the cloud. */
const SIN_SABER = `FROM lan_operaciones WHERE seq > ? AND origenEquipoId <> ? AND estadoNube NOT IN ('${EN_COLA}', '${RECIBIDA}')`

const sinSaber = async (base: BaseAbierta) => [
  await leerEnNube(base),
  buscarOpcional('ServicioRedLocal')?.origenActual.origenEquipoId ?? '',
]

/** The first ones of them. */
export const leerSinSaber = async (base: BaseAbierta, cuantas: number): Promise<OperacionLan[]> => {
  const sql = `SELECT ${CON_CARGA} ${SIN_SABER} ORDER BY seq LIMIT ?`
  return (await base.consultar(sql, [...(await sinSaber(base)), cuantas])).map(leerOperacionLan)
}

/** To be called when the queue has gone up: all that was done until now can be had from the cloud. */
export const anotarEnNube = async (base: BaseAbierta) =>
  base.ejecutar(
    `INSERT OR REPLACE INTO sync_estado (clave, valor) SELECT ?, seq
     FROM (SELECT seq FROM lan_operaciones ORDER BY seq DESC LIMIT 1)
     WHERE NOT EXISTS (SELECT 1 FROM outbox WHERE estado IN ('pendiente', 'procesando', 'error', 'conflicto'))
       AND NOT EXISTS (SELECT 1 ${SIN_SABER})`,
    [CLAVE_EN_NUBE, ...(await sinSaber(base))],
  )

/** The journal's own UUID: it names a place in it at which no operation stands. */
export async function leerUuidDiario(base: BaseAbierta): Promise<string> {
  await base.ejecutar('INSERT OR IGNORE INTO sync_estado (clave, valor) VALUES (?, ?)', [
    CLAVE_DIARIO,
    nuevoUuid(),
  ])
  return (await leerEstado(base, CLAVE_DIARIO))!
}

/** Those that don't stand in the journal of this device. */
export async function sinConocidas(
  base: BaseAbierta,
  operaciones: readonly OperacionLan[],
): Promise<OperacionLan[]> {
  const conocidas = await base.consultar<{ uuid: string }>(
    'SELECT uuid FROM lan_operaciones WHERE uuid IN (SELECT value FROM json_each(?))',
    [JSON.stringify(operaciones.map(({ uuid }) => uuid))],
  )
  const uuids = new Set(conocidas.map(({ uuid }) => uuid))
  return operaciones.filter(({ uuid }) => !uuids.has(uuid) && uuids.add(uuid))
}

/** So many milliseconds our clock is ahead of another device's, which shows `suAhora` now. */
export const desfaseDe = (suAhora: unknown): number => Date.now() - new Date(leerTexto(suAhora)).getTime()

/**
 * Another device's clock may be wrong by hours: its times as ours would have told them. Where it has been put right since, something may
 * seem to be done later still: nothing was.
 */
export function aNuestraHora(operaciones: readonly OperacionLan[], desfase: number): OperacionLan[] {
  return operaciones.map(operacion => {
    const hecha = Math.min(new Date(operacion.createdAt).getTime() + desfase, Date.now())
    return Number.isFinite(hecha) ? { ...operacion, createdAt: isoLocal(new Date(hecha)) } : operacion
  })
}

/** The latest that our clock has shown since a journal was looked through. */
const ultimaHora = new WeakMap<BaseAbierta, number>()

/** What was done here while our own clock ran ahead would hold over all that anybody does until then. */
export async function corregirHoras(base: BaseAbierta): Promise<void> {
  const ahora = Date.now()
  const adelante = ahora >= (ultimaHora.get(base) ?? Number.POSITIVE_INFINITY)
  ultimaHora.set(base, ahora)
  if (adelante) return
  const hora = isoLocal(new Date(ahora))
  await base.ejecutar('UPDATE lan_operaciones SET createdAt = ? WHERE createdAt > ?', [hora, hora])
}

export const leerOperacionLan = (fila: FilaSql): OperacionLan => ({
  seq: Number(fila.seq ?? 0),
  uuid: leerTexto(fila.uuid),
  tipo: leerTexto(fila.tipo),
  folio: leerTexto(fila.folio),
  origenCanal: leerTexto(fila.origenCanal),
  ramaVersion: leerTexto(fila.ramaVersion),
  origenEquipoId: leerTexto(fila.origenEquipoId),
  origenNombre: leerTexto(fila.origenNombre),
  payloadJson: leerTexto(fila.payloadJson) || '{}',
  estadoNube: leerTexto(fila.estadoNube) || PENDIENTE,
  createdAt: leerTexto(fila.createdAt),
})

/** As others read it: with its contents decoded, where they can be. */
export function operacionAJson({ payloadJson, estadoNube, createdAt, ...resto }: OperacionLan) {
  let payload: unknown = payloadJson
  try {
    payload = JSON.parse(payloadJson)
  } catch {
    // It stays a text.
  }
  return { ...resto, payload, estadoNube, createdAt }
}

/** An operation as a station sends it, or nothing where it has no identity. */
export function operacionDeJson(json: Record<string, unknown>): OperacionLan | undefined {
  const uuid = leerTexto(json.uuid).trim()
  const { payload = {} } = json
  const texto = (clave: string, enSuLugar = '') => (json[clave] == null ? enSuLugar : leerTexto(json[clave]))
  return uuid
    ? {
        seq: Number(json.seq) || 0,
        uuid,
        tipo: texto('tipo', 'venta.crear'),
        folio: texto('folio'),
        origenCanal: texto('origenCanal', 'estacion_lan'),
        ramaVersion: texto('ramaVersion', 'servidor_local'),
        origenEquipoId: texto('origenEquipoId'),
        origenNombre: texto('origenNombre'),
        payloadJson: typeof payload === 'string' ? payload : JSON.stringify(payload ?? {}),
        estadoNube: PENDIENTE,
        createdAt: texto('createdAt', isoLocal()),
      }
    : undefined
}

/** So many of the last ones are looked at: among them is the latest. */
const ULTIMAS = 100

/**
 * Whatever the clock shows, nothing is done before what this device knows already. Where it was behind and is put right before the others
 * hear of it, they would take the change for an older one, and keep theirs.
 */
const TRAS_LO_SABIDO = `UPDATE lan_operaciones SET createdAt = ultima
  FROM (SELECT max(createdAt) ultima FROM (SELECT createdAt FROM lan_operaciones ORDER BY seq DESC LIMIT ${ULTIMAS}))
  WHERE uuid = ? AND createdAt < ultima`

/** What is done on a device that works with others of the shop is written down for them, in the same transaction. */
export function anotarEnDiario(
  tx: CambiosEnTransaccion,
  registro: string,
  { filas, ...carga }: CargaOperacion,
): void {
  const red = buscarOpcional('ServicioRedLocal')
  if (!filas.length || !red || red.config.modo === 'nubeDirecto') return
  const { origenCanal, ramaVersion, origenEquipoId, origenNombre } = red.origenActual
  const base = baseLocalAbierta()
  const antes = base && ultimaHora.get(base)
  if (antes) ultimaHora.set(base, Math.max(antes, Date.now()))
  tx.insertarSiFalta('lan_operaciones', {
    uuid: carga.opUuid,
    tipo: carga.tipo,
    folio: filas.map(({ campos }) => leerTexto(campos.folio)).find(Boolean) ?? '',
    origenCanal,
    ramaVersion,
    origenEquipoId,
    origenNombre,
    payloadJson: JSON.stringify({ ...carga, registro, filas }),
    estadoNube: PENDIENTE,
    createdAt: isoLocal(),
  })
  tx.sql({ sql: TRAS_LO_SABIDO, args: [carga.opUuid] })
}

/** So many operations in one step: the till sells meanwhile. */
const JUNTAS = 200

/**
 * A shop that begins to have several tills did something before, perhaps for years: what no cloud can tell the others is written down
 * as well. Its operations are put together again from the queue, which keeps them by record.
 */
export async function anotarLoAnterior(base: BaseAbierta, origen: OrigenOperacion): Promise<void> {
  const { origenCanal, ramaVersion, origenEquipoId, origenNombre } = origen
  const faltan = await base.consultar<{ opUuid: string; ids: string }>(
    `SELECT opUuid, group_concat(id) ids FROM outbox
     WHERE entityType = 'sync_op' AND estado <> 'hecho' AND opUuid <> '' AND opUuid NOT IN (SELECT uuid FROM lan_operaciones)
     GROUP BY opUuid ORDER BY MIN(id)`,
  )
  for (let i = 0; i < faltan.length; i += JUNTAS) {
    const estas = faltan.slice(i, i + JUNTAS)
    await base.ejecutar(
      // An entry that has just joined a newer operation comes with that one.
      `INSERT OR IGNORE INTO lan_operaciones (uuid, tipo, folio, origenCanal, ramaVersion, origenEquipoId, origenNombre,
         payloadJson, estadoNube, createdAt)
       WITH o AS MATERIALIZED (SELECT id, opUuid, op, localId, COALESCE(fechaCliente, createdAt) fecha, ${cargaSql('payloadJson')} carga
         FROM outbox WHERE id IN (SELECT value FROM json_each(?)) AND opUuid IN (SELECT value FROM json_each(?)) AND estado <> 'hecho')
       SELECT opUuid, op, COALESCE(carga ->> '$.filas[0].campos.folio', ''), ?, ?, ?, ?,
         json_set(carga, '$.registro', localId, '$.filas', json_group_array(json(f.value))), ?, fecha
       FROM o, json_each(carga, '$.filas') f GROUP BY opUuid ORDER BY MIN(o.id)`,
      [
        `[${estas.map(({ ids }) => ids).join()}]`,
        JSON.stringify(estas.map(({ opUuid }) => opUuid)),
        origenCanal,
        ramaVersion,
        origenEquipoId,
        origenNombre,
        PENDIENTE,
      ],
    )
  }
}

export async function listarDesde(base: BaseAbierta, seq: number, limite: number): Promise<OperacionLan[]> {
  const sql = `SELECT ${CON_CARGA} FROM lan_operaciones WHERE seq > ? ORDER BY seq LIMIT ?`
  return (await base.consultar(sql, [seq, limite])).map(leerOperacionLan)
}

/** `registro`: the UUID of the record that it speaks of. */
export const cargaDe = ({ payloadJson }: OperacionLan): Partial<CargaOperacion & { registro: string }> =>
  leerObjeto(leerJson(payloadJson))
