import { makeAutoObservable, reaction, runInAction } from 'mobx'
import { buscarOpcional } from '#app/registry'
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { isoLocal } from '#data/database/tiempo'
import { leerObjeto } from '#data/database/valores'
import { idEmpresaActiva } from '#data/settings/EmpresaActiva'
import type { BaseAbierta, Sentencia } from '#platform/BaseSqlite'
import type { CargaOperacion } from './EntradaOutbox'
import { enTurno } from './enTurno'
import { ponerAlDia, sinSecretos, unirFilas } from './filasPendientes'

declare module '#app/registry' {
  interface Servicios {
    ColaOutbox: ColaOutbox
  }
}

interface EntradaNueva {
  entityType: string
  localId: string
  op: string
  payload: Record<string, unknown>
  opUuid?: string
  idUsuario?: number
  idEmpresa?: number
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
}

/** Said by a transaction whose entry went off to the cloud in between: then everything is worked out again. */
export const COLA_CAMBIADA = 'La cola cambió entretanto'

const preparadas = new WeakSet<BaseAbierta>()

/** Entries are looked up by their record, however many wait. */
async function prepararCola(base: BaseAbierta) {
  if (preparadas.has(base)) return
  await base.ejecutar(
    "CREATE INDEX IF NOT EXISTS idx_outbox_abiertas ON outbox (localId) WHERE estado <> 'hecho'",
  )
  preparadas.add(base)
}

const deRegistros = "outbox WHERE estado <> 'hecho' AND localId IN (SELECT value FROM json_each(?))"

/** Entries not yet in the cloud, of any of these records. */
const abiertasDe = (base: BaseAbierta, registros: readonly string[]) =>
  base.consultar<Abierta>(
    `SELECT id, entityType, localId, op, estado, opUuid, payloadJson FROM ${deRegistros} ORDER BY id`,
    [JSON.stringify(registros)],
  )

const sinEnviar = ({ estado }: Abierta) => estado === 'pendiente' || estado === 'error'

function insertar(entrada: EntradaNueva): Sentencia {
  const ahora = isoLocal()
  return {
    sql: `INSERT INTO outbox (entityType, localId, op, payloadJson, estado, intentos, createdAt, updatedAt, opUuid,
            idEmpresa, idUsuario, fechaCliente) SELECT ?, ?, ?, ?, 'pendiente', 0, ?, ?, ?, ?, ?, ?`,
    args: [
      entrada.entityType,
      entrada.localId,
      entrada.op,
      JSON.stringify(entrada.payload),
      ahora,
      ahora,
      entrada.opUuid ?? null,
      entrada.idEmpresa ?? idEmpresaActiva() ?? null,
      entrada.idUsuario ?? null,
      entrada.fechaCliente ?? ahora,
    ],
  }
}

/** Fails the transaction when something of these records waits already. */
function insertarSiNadaEspera(entrada: EntradaNueva, registros: readonly string[]): Sentencia {
  const { sql, args = [] } = insertar(entrada)
  return {
    sql: `${sql} WHERE NOT EXISTS (SELECT 1 FROM ${deRegistros})`,
    args: [...args, JSON.stringify(registros)],
    exigirCambio: COLA_CAMBIADA,
  }
}

/** The attempts and the time of the next one stay. */
function renovar(id: number, entrada: EntradaNueva): Sentencia {
  const ahora = isoLocal()
  return {
    sql: `UPDATE outbox SET payloadJson = ?, estado = 'pendiente', error = NULL, updatedAt = ?,
            opUuid = COALESCE(?, opUuid), idEmpresa = ?, idUsuario = ?, fechaCliente = ?
          WHERE id = ? AND estado IN ('pendiente', 'error')`,
    args: [
      JSON.stringify(entrada.payload),
      ahora,
      entrada.opUuid ?? null,
      entrada.idEmpresa ?? idEmpresaActiva() ?? null,
      entrada.idUsuario ?? null,
      entrada.fechaCliente ?? ahora,
      id,
    ],
    exigirCambio: COLA_CAMBIADA,
  }
}

const cargaDe = ({ payloadJson }: Abierta) => JSON.parse(payloadJson) as Partial<CargaOperacion>

export interface EnCola {
  sentencias: Sentencia[]
  /** It waits as an entry of its own. */
  nueva: boolean
}

/**
 * The statements that put an operation into the queue. Most records have nothing waiting, so the first attempt only
 * makes sure of that; when it fails with `COLA_CAMBIADA`, ask again with `mirar`. Then an unsent entry of the same
 * record and kind takes the operation in, and whatever else waits for the same rows gets the newest values, so that
 * the order of sending doesn't matter.
 */
export async function encolarCarga(
  base: BaseAbierta,
  registro: string,
  carga: CargaOperacion,
  { idUsuario, mirar }: { idUsuario?: number; mirar: boolean },
): Promise<EnCola> {
  await prepararCola(base)
  const filas = carga.filas.map(fila => ({
    ...fila,
    campos: sinSecretos(fila.campos) as Record<string, unknown>,
  }))
  const registros = [...new Set([registro, ...filas.map(f => f.id)])]
  const entrada: EntradaNueva = {
    entityType: 'sync_op',
    localId: registro,
    op: carga.tipo,
    payload: { ...carga, filas },
    opUuid: carga.opUuid,
    idUsuario,
  }
  if (!mirar) return { sentencias: [insertarSiNadaEspera(entrada, registros)], nueva: true }
  const deOperaciones = (await abiertasDe(base, registros))
    .filter(e => e.entityType === 'sync_op')
    .map(abierta => ({ abierta, previa: cargaDe(abierta) }))
  const igual = deOperaciones.find(
    ({ abierta, previa }) =>
      sinEnviar(abierta) &&
      abierta.localId === registro &&
      abierta.op === carga.tipo &&
      previa.filas &&
      (abierta.opUuid === carga.opUuid || !(previa.conSaldos || carga.conSaldos)),
  )
  const payload = { ...carga, filas: unirFilas(igual?.previa.filas ?? [], filas) }
  const sentencias = [igual ? renovar(igual.abierta.id, { ...entrada, payload }) : insertar(entrada)]
  for (const otra of deOperaciones) {
    const alDia = otra !== igual && otra.previa.filas && ponerAlDia(otra.previa.filas, filas)
    if (!alDia) continue
    sentencias.push({
      sql: 'UPDATE outbox SET payloadJson = ? WHERE id = ?',
      args: [JSON.stringify({ ...otra.previa, filas: alDia }), otra.abierta.id],
    })
  }
  return { sentencias, nueva: !igual }
}

/** What the cloud must still learn, and how much of it there is. */
export class ColaOutbox {
  /** Waiting, failed or in conflict. */
  pendientes = 0
  /** Given up until somebody looks at them. */
  conflictos = 0
  /** Starts an upload run; the synchronisation sets it. */
  alEncolar: (() => void) | undefined

  /** Ends it: another business's queue is counted as soon as its database opens. */
  readonly alCerrar: () => void

  constructor() {
    makeAutoObservable(this, { alEncolar: false, alCerrar: false }, { autoBind: true })
    const contar = () => void this.refrescarContadores().catch(() => {})
    this.alCerrar = reaction(baseLocalAbierta, contar, { fireImmediately: true })
  }

  /**
   * Puts a stored request or the upload of a single record into the queue; business changes go through
   * `registrarOperacion`. An unsent entry of the same key takes it in. Without a database nothing is written: -1.
   */
  async encolarOperacion(nueva: EntradaNueva): Promise<number> {
    const base = baseLocalAbierta()
    if (!base) return -1
    const entrada = { ...nueva, payload: leerObjeto(sinSecretos(nueva.payload)) }
    const id = await enTurno(async () => {
      await prepararCola(base)
      const igual = (await abiertasDe(base, [entrada.localId])).find(
        e => sinEnviar(e) && e.entityType === entrada.entityType && e.op === entrada.op,
      )
      if (!igual) return (await base.ejecutar(...comoLlamada(insertar(entrada)))).ultimoId
      const previa = leerObjeto(JSON.parse(igual.payloadJson))
      const payload = { ...entrada.payload }
      if (previa.campos && payload.campos)
        payload.campos = { ...leerObjeto(previa.campos), ...leerObjeto(payload.campos) }
      const { cambios } = await base.ejecutar(...comoLlamada(renovar(igual.id, { ...entrada, payload })))
      return cambios ? igual.id : (await base.ejecutar(...comoLlamada(insertar(entrada)))).ultimoId
    })
    await this.refrescarContadores()
    this.alEncolar?.()
    return id
  }

  /** After an operation was saved with its entry. */
  contarNueva() {
    this.pendientes += 1
  }

  async refrescarContadores() {
    const base = baseLocalAbierta()
    const [fila] =
      (await base?.consultar<{ pendientes: number; conflictos: number }>(
        `SELECT COUNT(*) pendientes, COUNT(*) FILTER (WHERE estado = 'conflicto') conflictos
         FROM outbox WHERE estado IN ('pendiente', 'error', 'conflicto')`,
      )) ?? []
    if (baseLocalAbierta() !== base) return
    runInAction(() => {
      this.pendientes = fila?.pendientes ?? 0
      this.conflictos = fila?.conflictos ?? 0
    })
  }
}

const comoLlamada = ({ sql, args }: Sentencia) => [sql, args] as const

export const colaOutbox = () => buscarOpcional('ColaOutbox')
