import { runInAction } from 'mobx'
import { buscarOpcional } from '#app/registry'
import { baseLocalAbierta, exigirBase } from '#data/database/BaseLocal'
import { buscarLocalId, nuevoUuid, numerosSinGuardar } from '#data/database/ids'
import { isoLocal } from '#data/database/tiempo'
import { idEmpresaActiva } from '#data/settings/EmpresaActiva'
import type { BaseAbierta, RespuestaSentencia, Sentencia } from '#platform/BaseSqlite'
import { plataforma } from '#platform/Plataforma'
import { type Cambios, CambiosEnTransaccion, type FilaLocal } from './Cambios'
import { COLA_CAMBIADA, colaOutbox, encolarCarga } from './ColaOutbox'
import { enTurno } from './enTurno'
import type { CambioFila } from './filasPendientes'
import { nombreOperacion } from './tiposOperacion'

/** `delta` above 0 adds stock. */
export interface DeltaStock {
  idArticulo: number
  delta: number
}

/** `delta` above 0 means that they owe more. */
export interface DeltaSaldo {
  /** "cliente", for one. */
  entidad: string
  idEntidad: number
  delta: number
}

export interface Operacion {
  /** One of `tiposOperacion.ts`, as "venta.crear". */
  tipo: string
  /** For people: "Abono A-120 · María López". */
  descripcion: string
  /** The operation's identity: saving it again after a doubtful failure changes nothing twice. */
  uuid?: string
  /** UUID of the record that the operation speaks of; else that of the first cloud row. */
  registro?: string
  enEquipo?: (tx: Cambios) => void
  existencias?: DeltaStock[]
  saldos?: DeltaSaldo[]
  /** What the cloud must learn. Without it nothing waits for an upload. */
  filas?: CambioFila[]
  /** Runs right after the commit. The lists of products, customers and sales follow their tables by themselves. */
  alGuardar?: () => void
}

/**
 * Carries out one business change on this device: its rows, its stock and balance changes and what the cloud must
 * learn of it are saved together or not at all. The answer is the operation's UUID.
 */
export async function registrarOperacion(operacion: Operacion): Promise<string> {
  const base = exigirBase()
  const uuid = operacion.uuid ?? nuevoUuid()
  const tx = new CambiosEnTransaccion()
  operacion.enEquipo?.(tx)
  const conSaldos = guardarDeltas(tx, uuid, operacion)
  const { filas = [], tipo, descripcion } = operacion
  const sesion = buscarOpcional('EstadoSesion')
  const carga = {
    opUuid: uuid,
    tipo,
    descripcion,
    usuario: sesion?.usuarioActual.nombreCompleto ?? sesion?.usuarioActual.usuario,
    conSaldos,
    filas,
  }
  const registro = operacion.registro ?? filas[0]?.id ?? uuid
  const idUsuario = sesion?.identidadGuardada?.id

  const nueva = await enTurno(async () => {
    for (let intento = 1; ; intento++) {
      const opciones = { idUsuario, mirar: intento > 1 }
      const entrada = filas.length ? await encolarCarga(base, registro, carga, opciones) : undefined
      try {
        await confirmar(base, tx, entrada?.sentencias, operacion.alGuardar)
        return entrada?.nueva
      } catch (error) {
        if (intento === 4 || !String(error).includes(COLA_CAMBIADA)) throw error
      }
    }
  })
  if (nueva) colaOutbox()?.contarNueva()
  if (filas.length) colaOutbox()?.alEncolar?.()
  return uuid
}

/** Writes rows that the cloud needn't learn of: what came from there, and this device's own notes. */
export async function guardarEnEquipo(escribir: (tx: Cambios) => void): Promise<void> {
  const base = exigirBase()
  const tx = new CambiosEnTransaccion()
  escribir(tx)
  await enTurno(() => confirmar(base, tx))
}

/**
 * The cloud has taken an operation: its stock and balance changes stop being pending and become part of the
 * records. What the user sees stays the same.
 */
export function asentarOperacion(uuid: string): Promise<void> {
  const base = exigirBase()
  return enTurno(() => asentar(base, uuid))
}

async function asentar(base: BaseAbierta, uuid: string) {
  const existencias = await base.consultar<DeltaStock & { opUuid: string }>(
    'SELECT idArticulo, delta FROM stock_delta_local WHERE opUuid = ?',
    [uuid],
  )
  const saldos = await base.consultar<DeltaSaldo & { opUuid: string }>(
    "SELECT idEntidad, delta FROM saldo_delta_local WHERE opUuid = ? AND entidad = 'cliente'",
    [uuid],
  )
  const tx = new CambiosEnTransaccion()
  const incluir = (tabla: string, campo: string, decimales: number, delta: number, localId?: string) =>
    localId &&
    tx.actualizarCon(
      tabla,
      `UPDATE ${tabla} SET json = json_set(json, '$.${campo}',
         ROUND(COALESCE(json ->> '$.${campo}', 0) + ?, ${decimales})) WHERE localId = ?`,
      [delta, localId],
    )
  for (const { idArticulo, delta } of existencias)
    incluir('articulo_cache', 'stock', 3, delta, buscarLocalId('articulo', idArticulo))
  for (const { idEntidad, delta } of saldos)
    incluir('cliente_cache', 'deudaCliente', 2, delta, buscarLocalId('cliente', idEntidad))
  tx.borrar('stock_delta_local', { opUuid: uuid })
  tx.borrar('saldo_delta_local', { opUuid: uuid })
  await confirmar(base, tx)
}

/** The row of a table of local documents (`abono_local`, `corte_local` …). */
export const documentoLocal = (
  tipo: string,
  uuid: string,
  descripcion: string,
  payload: Record<string, unknown>,
): FilaLocal => {
  const ahora = isoLocal()
  return {
    uuid,
    tipo,
    idEmpresa: idEmpresaActiva(),
    descripcion,
    payloadJson: JSON.stringify(payload),
    estado: 'pendiente',
    createdAt: ahora,
    updatedAt: ahora,
  }
}

/** What the user reads once something is saved: "Abono guardado en este equipo." */
export function avisoGuardado(tipo: string, { seSube = true } = {}): string {
  const que = `${nombreOperacion(tipo)} guardado`
  const conCuenta = Boolean(buscarOpcional('EstadoSesion')?.token)
  if (!conCuenta || !seSube) return `${que} en este equipo.`
  const enLinea = plataforma().red.tipos.some(tipoRed => tipoRed !== 'ninguna')
  return enLinea ? `${que}.` : `${que} sin conexión. Se subirá al volver internet.`
}

/** Several lines of one product are one change of its stock. */
function sumar<D extends { delta: number }>(deltas: readonly D[] = [], clave: (delta: D) => unknown): D[] {
  const sumas = new Map<unknown, D>()
  for (const d of deltas) sumas.set(clave(d), { ...d, delta: d.delta + (sumas.get(clave(d))?.delta ?? 0) })
  return [...sumas.values()].filter(d => d.delta !== 0)
}

function guardarDeltas(tx: CambiosEnTransaccion, opUuid: string, operacion: Operacion): true | undefined {
  const comunes = { opUuid, idEmpresa: idEmpresaActiva(), createdAt: isoLocal() }
  const existencias = sumar(operacion.existencias, d => d.idArticulo)
  const saldos = sumar(operacion.saldos, d => `${d.idEntidad} ${d.entidad}`)
  for (const { idArticulo, delta } of existencias)
    tx.insertarSiFalta('stock_delta_local', { ...comunes, idArticulo, delta })
  for (const { entidad, idEntidad, delta } of saldos)
    tx.insertarSiFalta('saldo_delta_local', { ...comunes, entidad, idEntidad, delta })
  return existencias.length + saldos.length > 0 || undefined
}

async function confirmar(
  base: BaseAbierta,
  tx: CambiosEnTransaccion,
  ademas: readonly Sentencia[] = [],
  alGuardar?: () => void,
) {
  const { numeros, confirmar: numerosGuardados } = numerosSinGuardar()
  const deNumeros = numeros.map(({ tipo, id, numero }) => ({
    sql: 'INSERT OR REPLACE INTO id_map (entityType, localId, serverId) VALUES (?, ?, ?)',
    args: [tipo, id, numero],
  }))
  const respuestas = await base.transaccion([...tx.sentencias, ...deNumeros, ...ademas])
  if (baseLocalAbierta() !== base) return
  numerosGuardados()
  runInAction(() => publicar(tx, respuestas, alGuardar))
}

/** The change is saved: whatever fails from here on is logged, and is no failure of the operation. */
function publicar(tx: CambiosEnTransaccion, respuestas: RespuestaSentencia[], alGuardar?: () => void) {
  const anotar = (traza: unknown) =>
    buscarOpcional('ConsolaSistema')?.logError({
      fuente: 'Operaciones',
      mensaje: 'Se guardó, pero la pantalla no se actualizó',
      traza,
    })
  tx.avisar(respuestas, anotar)
  try {
    alGuardar?.()
  } catch (error) {
    anotar(error)
  }
}
