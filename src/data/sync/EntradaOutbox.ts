import { leerEnteroFlexible, leerFechaFlexible, leerJson, leerObjetos } from '#data/database/valores'
import type { FilaSql } from '#platform/BaseSqlite'
import type { CambioFila } from './filasPendientes'

type EstadoOutbox = 'pendiente' | 'procesando' | 'error' | 'conflicto' | 'hecho'

/** Something done here that the cloud must still learn of. */
export interface EntradaOutbox {
  readonly id: number
  /** "sync_op" for a business operation, "http" for a stored request, else the kind of record. */
  readonly entityType: string
  readonly localId: string
  readonly op: string
  readonly payloadJson: string
  readonly estado: EstadoOutbox
  readonly intentos: number
  readonly error?: string
  readonly opUuid?: string
  readonly idUsuario?: number
  readonly fechaCliente?: string
  readonly conflictosJson?: string
  readonly requiereRevision: boolean
  readonly createdAt?: Date
}

/** What the entry of a business operation holds. */
export interface CargaOperacion {
  opUuid: string
  tipo: string
  /** What people call it, where `tiposOperacion.ts` has no row. */
  titulo?: string
  descripcion: string
  /** Who did it, for people. */
  usuario?: string
  /** Done at another till, which tells the cloud as well when it can. */
  ajena?: true
  filas: CambioFila[]
}

const opcional = (valor: unknown) => (valor == null ? undefined : String(valor))

/** A row without one of its required columns fails. */
export function leerEntradaOutbox(fila: FilaSql): EntradaOutbox {
  const exigir = (columna: string) => {
    if (fila[columna] == null) throw new Error(`Entrada de la cola sin "${columna}"`)
    return String(fila[columna])
  }
  if (typeof fila.id !== 'number') throw new Error('Entrada de la cola sin "id"')
  return {
    id: fila.id,
    entityType: exigir('entityType'),
    localId: exigir('localId'),
    op: exigir('op'),
    payloadJson: exigir('payloadJson'),
    estado: exigir('estado') as EstadoOutbox,
    intentos: leerEnteroFlexible(fila.intentos) ?? 0,
    error: opcional(fila.error),
    opUuid: opcional(fila.opUuid),
    idUsuario: leerEnteroFlexible(fila.idUsuario),
    fechaCliente: opcional(fila.fechaCliente),
    conflictosJson: opcional(fila.conflictosJson),
    requiereRevision: Number(fila.requiereRevision) > 0,
    createdAt: leerFechaFlexible(fila.createdAt),
  }
}

export const esSyncOp = (e: EntradaOutbox) => e.entityType === 'sync_op'

/** Fields on which the cloud and this device disagreed: "campo", "ganador", "valorServidor". */
export const conflictosDeEntrada = (entrada: EntradaOutbox): Record<string, unknown>[] =>
  leerObjetos(leerJson(entrada.conflictosJson))
