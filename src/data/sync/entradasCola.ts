import { CON_CARGA } from '#data/database/empacado'
import { enTurno } from '#data/database/enTurno'
import { leerDocumento } from '#data/database/leerDocumento'
import { isoLocal } from '#data/database/tiempo'
import { leerTexto } from '#data/database/valores'
import type { BaseAbierta, Sentencia } from '#platform/BaseSqlite'
import { CALLADAS, type Resuelta, resolverFila, trasDisputas } from './disputas'
import type { CargaOperacion } from './EntradaOutbox'
import {
  type CambioFila,
  claveDeFila,
  ponerAlDia,
  registrosDe,
  repartirFilas,
  unirFilas,
} from './filasPendientes'
import { horaDeNube } from './MonitorConexion'
import { tablasMensuales } from './tablas'

/** What is to wait in the queue. Entries are found by their record, `localId`. */
export interface EntradaNueva {
  entityType: string
  localId: string
  op: string
  payload: object
  opUuid?: string
  idUsuario?: number
  fechaCliente?: string
}

interface Abierta {
  id: number
  entityType: string
  localId: string
  op: string
  estado: string
  opUuid: string | null
  payloadJson: string
  fechaCliente: string | null
}

/** Said by a transaction when the queue isn't as it was thought to be: then everything is worked out again. */
export const COLA_CAMBIADA = 'La cola cambió entretanto'

/** Entries of any of these records that the cloud hasn't taken yet. */
export const abiertasDe = (base: BaseAbierta, registros: readonly string[]) =>
  base.consultar<Abierta>(
    `SELECT ${CON_CARGA} FROM outbox
     WHERE localId IN (SELECT value FROM json_each(?)) AND estado <> 'hecho' ORDER BY id`,
    [JSON.stringify(registros)],
  )

/** How the error begins of what the user has kept from the cloud. */
export const DESCARTADA = 'Descartada por el usuario'
// With the plus they are sought by their record: thousands are done.
const esDescartada = `+estado = 'hecho' AND error LIKE '${DESCARTADA}%'`

export const sinEnviar = ({ estado }: Abierta) => estado === 'pendiente' || estado === 'error'

export function insertar(entrada: EntradaNueva): Sentencia {
  const ahora = isoLocal()
  return {
    sql: `INSERT INTO outbox (entityType, localId, op, payloadJson, estado, intentos, createdAt, updatedAt, opUuid,
            idUsuario, fechaCliente) SELECT ?, ?, ?, ?, 'pendiente', 0, ?, ?, ?, ?, ?`,
    args: [
      entrada.entityType,
      entrada.localId,
      entrada.op,
      JSON.stringify(entrada.payload),
      ahora,
      ahora,
      entrada.opUuid ?? null,
      entrada.idUsuario ?? null,
      entrada.fechaCliente ?? ahora,
    ],
  }
}

/** Fails the transaction when something of this record waits already. */
function insertarSiNadaEspera(entrada: EntradaNueva): Sentencia {
  const { sql, args = [] } = insertar(entrada)
  return {
    sql: `${sql} WHERE NOT EXISTS (SELECT 1 FROM outbox WHERE localId = ? AND (estado <> 'hecho' OR ${esDescartada}))`,
    args: [...args, entrada.localId],
    exigirCambio: COLA_CAMBIADA,
  }
}

/** The attempts and the time of the next one stay. */
export function renovar(id: number, entrada: EntradaNueva): Sentencia {
  const ahora = isoLocal()
  return {
    sql: `UPDATE outbox SET payloadJson = ?, estado = 'pendiente', error = NULL, updatedAt = ?,
            opUuid = COALESCE(?, opUuid), idUsuario = ?, fechaCliente = MAX(COALESCE(fechaCliente, ''), ?)
          WHERE id = ? AND estado IN ('pendiente', 'error')`,
    args: [
      JSON.stringify(entrada.payload),
      ahora,
      entrada.opUuid ?? null,
      entrada.idUsuario ?? null,
      entrada.fechaCliente ?? ahora,
      id,
    ],
    exigirCambio: COLA_CAMBIADA,
  }
}

/** One that the cloud refused is sent again, with all its attempts before it. */
export const reabrir = (id: number): Sentencia => ({
  sql: `UPDATE outbox SET estado = 'pendiente', intentos = 0, siguienteIntentoEn = NULL, updatedAt = ?
    WHERE id = ? AND estado IN ('conflicto', 'error')`,
  args: [isoLocal(), id],
})

/** One entry for each record that the operation changes, its own first. */
function entradasDe(registro: string, carga: CargaOperacion, idUsuario?: number, fechaCliente?: string) {
  const grupos = repartirFilas(registro, carga.filas)
  return grupos.map(({ localId, filas }) => {
    const nombre = grupos.length > 1 && leerTexto(filas[0]?.campos.nombre)
    const payload: CargaOperacion = {
      ...carga,
      descripcion: nombre || carga.descripcion,
      filas,
    }
    return {
      entityType: 'sync_op',
      localId,
      op: carga.tipo,
      payload,
      opUuid: carga.opUuid,
      idUsuario,
      fechaCliente,
    }
  })
}

type ParaCola = Parameters<typeof entradasDe>

/**
 * Puts an operation into the queue. Most records have nothing waiting, so that is taken for granted first; when it
 * isn't so, the transaction fails with `COLA_CAMBIADA`, and `unirACola` knows better.
 */
export const ponerEnCola = (...operacion: ParaCola): Sentencia[] =>
  entradasDe(...operacion).map(insertarSiNadaEspera)

/**
 * An unsent entry of the same record and kind takes the operation in. Whatever else waits of that record gets the
 * newest values, so that the order of sending doesn't matter. What the cloud refused of the same rows goes up again: they may
 * have been put right by this, and alone it would make half a record there.
 */
export async function unirACola(base: BaseAbierta, ...operacion: ParaCola): Promise<Sentencia[]> {
  const entradas = entradasDe(...operacion)
  const abiertas = await leerAbiertas(
    base,
    entradas.map(e => e.localId),
  )
  const descartadas = await leerNuevasDescartadas(
    base,
    entradas.map(e => e.localId),
  )
  return entradas.flatMap(entrada => {
    const { localId, op, payload } = entrada
    const delRegistro = abiertas.filter(({ abierta }) => abierta.localId === localId)
    const igual = delRegistro.find(({ abierta }) => sinEnviar(abierta) && abierta.op === op)
    const claves = new Set(payload.filas.map(claveDeFila))
    const retomadas = descartadas.filter(({ fila }) => claves.has(claveDeFila(fila)))
    const previas = [...retomadas.map(({ fila }) => fila), ...(igual?.carga.filas ?? [])]
    const unida = { ...entrada, payload: { ...payload, filas: unirFilas(previas, payload.filas) } }
    return [
      ...retomadas.map(({ id }) => ({
        sql: "UPDATE outbox SET error = 'Se retomó después' WHERE id = ?",
        args: [id],
      })),
      igual ? renovar(igual.abierta.id, unida) : insertar(unida),
      ...delRegistro.flatMap(otra => {
        const { id } = otra.abierta
        if (otra === igual || !otra.carga.filas.some(fila => claves.has(claveDeFila(fila)))) return []
        const alDia = ponerAlDia(otra.carga.filas, payload.filas)
        const payloadJson = JSON.stringify({ ...otra.carga, filas: alDia })
        const sql = 'UPDATE outbox SET payloadJson = ? WHERE id = ?'
        return [...(alDia ? [{ sql, args: [payloadJson, id] }] : []), reabrir(id)]
      }),
    ]
  })
}

/** Documents and settings that were given up stay so; a product or a customer is still here, and may be wanted there after all. */
const SIN_REGRESO = [...tablasMensuales, 'configuracion']
async function leerNuevasDescartadas(base: BaseAbierta, registros: readonly string[]) {
  const entradas = await base.consultar<{ id: number; payloadJson: string }>(
    `SELECT ${CON_CARGA} FROM outbox WHERE localId IN (SELECT value FROM json_each(?)) AND ${esDescartada} ORDER BY id`,
    [JSON.stringify(registros)],
  )
  return entradas.flatMap(({ id, payloadJson }) =>
    (leerDocumento<CargaOperacion>('outbox', id, payloadJson)?.filas ?? [])
      .filter(({ nueva, tabla }) => nueva && !SIN_REGRESO.includes(tabla))
      .map(fila => ({ id, fila })),
  )
}

/**
 * Rows of the cloud as they are to be kept: what was changed here and still waits for its upload stays on top, unless
 * somebody changed the same column after us. `enCola` notes in the entries who won, for the user to read.
 */
export async function conLoPendiente(base: BaseAbierta, filas: readonly CambioFila[]) {
  const abiertas = await leerAbiertas(base, filas.flatMap(registrosDe))
  const resueltas = new Map<string, Resuelta>()
  const clave = ({ tabla, id }: CambioFila) => `${tabla} ${id}`
  const actuales = filas.map(deNube => {
    const nuestras = abiertas.flatMap(({ abierta, carga }) =>
      carga.filas
        .filter(fila => clave(fila) === clave(deNube))
        .map(fila => ({ fila, ms: horaDeNube(new Date(abierta.fechaCliente ?? 0).getTime()) })),
    )
    const resuelta = resolverFila(deNube, nuestras)
    const { disputas, sobran, juntados } = resuelta
    if (disputas.length || sobran.length || juntados.length) resueltas.set(clave(deNube), resuelta)
    return { ...deNube, campos: resuelta.campos }
  })
  const enCola = abiertas.flatMap(({ abierta, carga }): Sentencia[] => {
    const alDia = carga.filas.map(fila => trasDisputas(fila, resueltas.get(clave(fila))))
    if (alDia.every((fila, i) => fila === carga.filas[i])) return []
    const deEntrada = carga.filas.flatMap(fila =>
      (resueltas.get(clave(fila))?.disputas ?? []).filter(
        ({ campo }) => campo in fila.campos && !CALLADAS.includes(campo),
      ),
    )
    const payloadJson = JSON.stringify({ ...carga, filas: alDia })
    if (!deEntrada.length)
      return [{ sql: 'UPDATE outbox SET payloadJson = ? WHERE id = ?', args: [payloadJson, abierta.id] }]
    return [
      {
        sql: `UPDATE outbox SET payloadJson = ?, requiereRevision = 1, conflictosJson = ? WHERE id = ?`,
        args: [payloadJson, JSON.stringify(deEntrada), abierta.id],
      },
    ]
  })
  return { actuales, enCola }
}

/** What others changed after us holds, also where our own change still waits for its upload. */
export const ponerAlDiaLoPendiente = (base: BaseAbierta, filas: readonly CambioFila[]): Promise<void> =>
  enTurno(async () => {
    const abiertas = await leerAbiertas(
      base,
      filas.map(fila => fila.id),
    )
    const sentencias = abiertas.flatMap(({ abierta, carga }) => {
      const alDia = ponerAlDia(carga.filas, filas)
      const payloadJson = JSON.stringify({ ...carga, filas: alDia })
      const sql = 'UPDATE outbox SET payloadJson = ? WHERE id = ?'
      return alDia ? { sql, args: [payloadJson, abierta.id] } : []
    })
    if (sentencias.length) await base.transaccion(sentencias)
  })

/** An entry without rows holds another kind of payload, and is no business of ours. */
async function leerAbiertas(base: BaseAbierta, registros: readonly string[]) {
  const abiertas = await abiertasDe(base, registros)
  return abiertas.flatMap(abierta => {
    const carga = leerDocumento<CargaOperacion>('outbox', abierta.id, abierta.payloadJson)
    return abierta.entityType === 'sync_op' && carga?.filas ? { abierta, carga } : []
  })
}
