import { exigirBase } from '#data/database/BaseLocal'
import { CON_CARGA } from '#data/database/empacado'
import { leerDocumento } from '#data/database/leerDocumento'
import { isoLocal } from '#data/database/tiempo'
import { leerJson, leerObjeto, leerObjetos } from '#data/database/valores'
import { desestimar } from '#data/ledger/asentar'
import { columnasQueCuentan } from '#data/ledger/asientosDeFilas'
import type { BaseAbierta, FilaSql } from '#platform/BaseSqlite'
import { buscarOpcional } from '#registry'
import { colaOutbox } from './ColaOutbox'
import { olvidarCursores } from './cursores'
import { mismo } from './disputas'
import { type CargaOperacion, type EntradaOutbox, leerEntradaOutbox } from './EntradaOutbox'
import { abiertasDe, DESCARTADA, reabrir } from './entradasCola'
import { type CambioFila, claveDeFila, unirFilas } from './filasPendientes'
import { guardarEnEquipo } from './operaciones'
import { tablasMensuales } from './tablas'
import { tablaLocalDeOperacion } from './tiposOperacion'

export interface EstadoCola {
  /** The next ones to go up. */
  abiertas: readonly EntradaOutbox[]
  /** Given up until the user says what to do with them. */
  rechazadas: readonly EntradaOutbox[]
  /** Uploaded, but others had changed the same: the user should know who won. */
  conAviso: readonly EntradaOutbox[]
}

const MOSTRADAS = 10
const AVISOS = 60

export async function leerCola(): Promise<EstadoCola> {
  const leer = async (condicion: string) =>
    (await exigirBase().consultar(`SELECT ${CON_CARGA} FROM outbox WHERE ${condicion}`)).map(
      leerEntradaOutbox,
    )
  return {
    abiertas: await leer(`estado IN ('pendiente', 'error') ORDER BY id LIMIT ${MOSTRADAS}`),
    rechazadas: await leer(`estado = 'conflicto' ORDER BY id`),
    conAviso: await leer(`estado = 'hecho' AND requiereRevision > 0 ORDER BY id DESC LIMIT ${AVISOS}`),
  }
}

/** What somebody else changed after us, and the user hasn't been told: each is given once. */
export async function tomarPerdidas(): Promise<EntradaOutbox[]> {
  const [respuesta] = await exigirBase().transaccion([
    {
      sql: `UPDATE outbox SET requiereRevision = 2 WHERE requiereRevision = 1
        AND EXISTS (SELECT 1 FROM json_each(conflictosJson) c WHERE c.value ->> 'ganador' = 'servidor') RETURNING ${CON_CARGA}`,
    },
  ])
  return (respuesta?.filas ?? []).map(leerEntradaOutbox)
}

/** The user has read who won. */
export const darPorVistas = () =>
  exigirBase().ejecutar(
    "UPDATE outbox SET requiereRevision = 0 WHERE estado = 'hecho' AND requiereRevision > 0",
  )

/** Whoever asks for it himself doesn't want to hear of waiting times. */
export const apurarCola = () =>
  exigirBase().ejecutar("UPDATE outbox SET siguienteIntentoEn = NULL WHERE estado IN ('pendiente', 'error')")

/** It is sent again, with all its attempts before it. */
export async function reintentarEntrada(id: number): Promise<void> {
  await exigirBase().transaccion([reabrir(id)])
  await colaOutbox()?.refrescarContadores()
  colaOutbox()?.alEncolar?.()
}

/** A cashier may do what the cloud takes only from whoever runs the business: he is here now. */
export async function reabrirSinPermiso(): Promise<boolean> {
  const { cambios } = await exigirBase().ejecutar(
    `UPDATE outbox SET estado = 'pendiente', intentos = 0, siguienteIntentoEn = NULL
     WHERE estado IN ('conflicto', 'error') AND error LIKE '%(sin_permiso)%'`,
  )
  if (cambios) await colaOutbox()?.refrescarContadores()
  return cambios > 0
}

/** Tables in which the cloud has other versions of these rows; of large ones only where it is known to have them. */
async function tablasCambiadas(base: BaseAbierta, filas: readonly CambioFila[]): Promise<string[]> {
  const deNube = await base.consultar<{ tabla: string }>(
    `SELECT DISTINCT tabla FROM sync_hecho WHERE json ->> '$.actualizado_en' IS NOT NULL
       AND (tabla, id) IN (SELECT value ->> 'tabla', value ->> 'id' FROM json_each(?))`,
    [JSON.stringify(filas.map(({ tabla, id }) => ({ tabla, id })))],
  )
  const tablas = filas.map(fila => fila.tabla).filter(tabla => !tablasMensuales.includes(tabla))
  return [...new Set([...tablas, ...deNube.map(({ tabla }) => tabla)])]
}

/** What is written together with the money or goods that a row moves, and not with later changes. */
const PRIMERAS: Record<string, string> = {
  abonos: 'fecha_abono',
  movimientos_deuda: 'fecha_movimiento',
  devoluciones_proveedor: 'fecha_devolucion',
  movimientos_cascos: 'id_reembolso',
}

const filasDe = ({ payloadJson }: Pick<EntradaOutbox, 'payloadJson'>) =>
  leerObjetos(leerObjeto(leerJson(payloadJson)).filas) as unknown as CambioFila[]

const esPrimera = ({ tabla, nueva, campos }: CambioFila) =>
  nueva === true || (PRIMERAS[tabla] ?? '') in campos

/** The rows of that table (UUID) of which the entry tells for the first time. */
export const filasNuevas = (entrada: EntradaOutbox, tabla: string): string[] =>
  filasDe(entrada)
    .filter(fila => fila.tabla === tabla && esPrimera(fila))
    .map(({ id }) => id)

/** How the money came in: with another one it lies elsewhere. What is sold or owed the ledger knows. */
const DE_COBRO = ['forma_pago', 'pago_efectivo', 'pago_tarjeta', 'pago_transferencia', 'iva_cobrado']

/** Whether any of these operations moved cash, or sold something, beside the record of which it speaks. */
async function cobraron(base: BaseAbierta, operaciones: readonly (string | null)[]): Promise<boolean> {
  const suyas = await base.consultar<{ payloadJson: string }>(
    `SELECT ${CON_CARGA} FROM outbox WHERE opUuid IN (SELECT value FROM json_each(?))`,
    [JSON.stringify(operaciones)],
  )
  return suyas.flatMap(filasDe).some(({ tabla }) => tabla === 'movimientos_caja' || tabla === 'ventas')
}

/**
 * Whether a record that the cloud has was taken back or changed so that money or goods moved here: a sale, a payment, a deposit that was
 * given back. A charge on a tape is only written.
 */
export async function cambiaLoCobrado({ localId }: Pick<EntradaOutbox, 'localId'>): Promise<boolean> {
  const base = exigirBase()
  const abiertas = (await abiertasDe(base, [localId])).filter(({ op }) => op !== 'cliente.cargo')
  const filas = abiertas.flatMap(filasDe)
  const nuevas = new Set(filas.filter(esPrimera).map(({ id }) => id))
  const movidas = unirFilas([], filas).filter(
    ({ tabla, id, campos, antes = {} }) =>
      tabla !== 'movimientos_caja' &&
      !nuevas.has(id) &&
      // What was taken back again is as it was.
      [...columnasQueCuentan(tabla), ...DE_COBRO].some(
        columna => columna in campos && !mismo(campos[columna], antes[columna]),
      ),
  )
  if (movidas.some(({ tabla }) => tabla === 'ventas' || tabla === 'abonos')) return true
  return (
    movidas.length > 0 &&
    cobraron(
      base,
      abiertas.map(({ opUuid }) => opUuid),
    )
  )
}

/** What the cloud has taken of a record, by its rows, since the first change of it was made that still waits. */
async function tomadasDespues(base: BaseAbierta, localId: string) {
  const hechas = await base.consultar(
    `SELECT ${CON_CARGA} FROM outbox WHERE localId = ? AND estado = 'hecho' AND error IS NULL
       AND updatedAt > (SELECT min(createdAt) FROM outbox WHERE localId = ? AND estado <> 'hecho') ORDER BY updatedAt`,
    [localId, localId],
  )
  const filas = hechas.flatMap(
    ({ id, payloadJson }) => leerDocumento<CargaOperacion>('outbox', id, payloadJson)?.filas ?? [],
  )
  return new Map(unirFilas([], filas).map(fila => [claveDeFila(fila), fila.campos]))
}

/**
 * Nothing that waits of this record will be sent. What it added to stock and debts counts no longer, here as in the cloud, and
 * of records that it changed the next download brings what the cloud has. The answer is what it would have told.
 */
export async function descartarRegistro({
  localId,
}: Pick<EntradaOutbox, 'localId'>): Promise<readonly CambioFila[]> {
  const base = exigirBase()
  const abiertas = await base.consultar(
    `SELECT ${CON_CARGA} FROM outbox WHERE localId = ? AND estado <> 'hecho'`,
    [localId],
  )
  const tomadas = await tomadasDespues(base, localId)
  const filas: CambioFila[] = []
  for (const entrada of abiertas.map(leerEntradaOutbox)) filas.push(...(await descartar(base, entrada)))
  const unidas = unirFilas([], filas).map(fila =>
    fila.antes ? { ...fila, antes: { ...fila.antes, ...tomadas.get(claveDeFila(fila)) } } : fila,
  )
  await buscarOpcional('ServicioSincronizacion')?.reponer(unidas)
  await colaOutbox()?.refrescarContadores()
  return unidas
}

/** Those of these records (UUID) of which something waits. */
export const registrosAbiertos = async (uuids: readonly string[]): Promise<string[]> => [
  ...new Set((await abiertasDe(exigirBase(), uuids)).map(({ localId }) => localId)),
]

/** The answer is what it would have told. */
async function descartar(
  base: BaseAbierta,
  { id, op, opUuid, error, payloadJson }: EntradaOutbox,
): Promise<readonly CambioFila[]> {
  const carga = leerDocumento<Partial<CargaOperacion>>('outbox', id, payloadJson)
  const filas = carga?.filas ?? []
  const documento = tablaLocalDeOperacion(op)
  const updatedAt = isoLocal()
  await guardarEnEquipo(tx => {
    tx.actualizar(
      'outbox',
      { estado: 'hecho', error: `${DESCARTADA}: ${error ?? ''}`.trim(), updatedAt },
      { id },
    )
    desestimar(
      tx,
      filas.map(fila => fila.id),
    )
    if (documento && opUuid)
      tx.actualizar(documento, { estado: 'conflicto', error: DESCARTADA, updatedAt }, { uuid: opUuid })
  }, base)
  const cambiadas = await tablasCambiadas(base, filas)
  if (cambiadas.length) await base.transaccion([olvidarCursores(cambiadas)])
  return filas
}

/** All that the cloud hasn't taken, to keep before this device is set up anew. */
export async function leerColaSinSubir(): Promise<{ operaciones: unknown[] }> {
  const filas = await exigirBase().consultar<FilaSql>(
    `SELECT ${CON_CARGA} FROM outbox WHERE estado <> 'hecho' ORDER BY id`,
  )
  const operaciones = filas.map(({ payloadJson, ...fila }) => {
    const payload = leerDocumento('outbox', fila.id, payloadJson)
    return payload ? { ...fila, payload } : { ...fila, payloadJson }
  })
  return { exportadoEn: isoLocal(), version: 19, operaciones } as { operaciones: unknown[] }
}

/**
 * What the cloud took so long ago needn't stand in the queue any more; what it never got stays known. The answer is how many entries
 * went.
 */
export async function limpiarColaSubida(base: BaseAbierta, dias: number): Promise<number> {
  const corte = isoLocal(new Date(Date.now() - dias * 86_400_000))
  const { cambios } = await base.ejecutar(
    `DELETE FROM outbox WHERE estado = 'hecho' AND updatedAt < ? AND requiereRevision = 0
       AND coalesce(error, '') NOT LIKE '${DESCARTADA}%'`,
    [corte],
  )
  return cambios
}
