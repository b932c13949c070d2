import { runInAction } from 'mobx'
import { avalarAjustes } from '#data/access/avalarAjustes'
import { baseLocalAbierta, exigirBase } from '#data/database/BaseLocal'
import { enTurno } from '#data/database/enTurno'
import { nuevoUuid, numerosSinGuardar } from '#data/database/ids'
import { isoLocal } from '#data/database/tiempo'
import { anotarEnDiario } from '#data/lan/diario'
import { asentarDeAqui, asentarDeNube } from '#data/ledger/asentar'
import { conSucursales } from '#data/ledger/existencias'
import { anotarDichas } from '#data/ledger/primerasExistencias'
import { idSucursalActual } from '#data/settings/sucursalParaOperar'
import type { BaseAbierta, RespuestaSentencia, Sentencia } from '#platform/BaseSqlite'
import { plataforma } from '#platform/Plataforma'
import { buscarOpcional } from '#registry'
import { type Cambios, CambiosEnTransaccion, type FilaLocal } from './Cambios'
import { colaOutbox } from './ColaOutbox'
import { conSucursal } from './conSucursal'
import { COLA_CAMBIADA, conLoPendiente, ponerEnCola, unirACola } from './entradasCola'
import { ponerEnEspejo } from './espejo'
import { type CambioFila, sinSecretos } from './filasPendientes'
import { nombreOperacion } from './tiposOperacion'

export interface Operacion {
  /** One of `tiposOperacion.ts`, as "venta.crear". */
  tipo: string
  /** What people call it where that table has no row. */
  titulo?: string
  /** For people: "Abono A-120 · María López". */
  descripcion: string
  /**
   * The operation's identity: saved again after a doubtful failure, it waits for its upload once. `enEquipo` then runs again, so
   * it should say what a row is, not by how much it changes.
   */
  uuid?: string
  /** UUID of the record that the operation speaks of; else that of the first cloud row. */
  registro?: string
  enEquipo?: (tx: Cambios) => void
  /**
   * What the cloud must learn. Without it nothing waits for an upload. Stock and debts follow from these rows: each counts by
   * itself, and once.
   */
  filas?: CambioFila[]
  /** These rows tell once more what was saved before: nobody decides it now. */
  deAntes?: true
  /** Runs right after the commit. The lists of products, customers and sales follow their tables by themselves. */
  alGuardar?: () => void
}

const oyentes = new Set<(tipo: string) => void>()

/** Told the type of each operation of this device once it is saved. The answer ends it. */
export function alRegistrarOperacion(oyente: (tipo: string) => void): () => void {
  oyentes.add(oyente)
  return () => oyentes.delete(oyente)
}

/** More records than one sale changes. */
const MUCHOS = 20

/**
 * Carries out one business change on this device: its rows, its stock and balance changes and what the cloud must
 * learn of it are saved together or not at all. The answer is the operation's UUID.
 */
export async function registrarOperacion(operacion: Operacion): Promise<string> {
  const base = exigirBase()
  await conSucursales()
  const aqui = idSucursalActual()
  const uuid = operacion.uuid ?? nuevoUuid()
  const filas = (operacion.filas ?? []).map(({ tabla, id, ...columnas }) =>
    conSucursal({ tabla, id, ...(sinSecretos(columnas) as Pick<CambioFila, 'campos' | 'antes'>) }, aqui),
  )
  if (!operacion.deAntes) await avalarAjustes(base, filas)
  const registro = operacion.registro ?? filas[0]?.id ?? uuid
  const tx = new CambiosEnTransaccion()
  operacion.enEquipo?.(tx)
  ponerEnEspejo(tx, filas)
  const sesion = buscarOpcional('EstadoSesion')
  const usuario = sesion?.usuarioActual.nombreCompleto ?? sesion?.usuarioActual.usuario
  const idUsuario = sesion?.identidadGuardada?.id
  const { tipo, titulo, descripcion, alGuardar } = operacion

  let nuevas: number | undefined
  await enTurno(async () => {
    await asentarDeAqui(tx, base, filas)
    const carga = { opUuid: uuid, tipo, titulo, descripcion, usuario, filas }
    anotarEnDiario(tx, registro, carga)
    let entradas = ponerEnCola(registro, carga, idUsuario)
    nuevas = entradas.length
    const unir = async () => {
      entradas = await unirACola(base, registro, carga, idUsuario)
      nuevas = undefined
    }
    // Of so many some mostly wait already, and all would be written in vain before that came out.
    if (entradas.length > MUCHOS) await unir()
    for (let intento = 1; ; intento++) {
      try {
        await confirmar(base, tx, { entradas, alGuardar })
        break
      } catch (error) {
        if (intento === 4 || !String(error).includes(COLA_CAMBIADA)) throw error
        await unir()
      }
    }
  })
  if (nuevas !== 0) colaOutbox()?.alEntrar(nuevas)
  for (const oyente of oyentes) oyente(tipo)
  return uuid
}

/** Writes rows that the cloud needn't learn of: what came from there, and this device's own notes. */
export async function guardarEnEquipo(
  escribir: (tx: Cambios) => void,
  base: BaseAbierta = exigirBase(),
): Promise<void> {
  const tx = new CambiosEnTransaccion()
  escribir(tx)
  await enTurno(() => confirmar(base, tx))
}

/** A list may give out thousands of numbers when it is read. They are kept a lot at a time: no sale carries them all. */
export async function guardarNumeros(): Promise<void> {
  const base = baseLocalAbierta()
  while (base && base === baseLocalAbierta() && numerosSinGuardar(1).numeros.length)
    await enTurno(() => confirmar(base, new CambiosEnTransaccion(), { numeros: 2000 }))
}

interface OpcionesDeNube {
  base?: BaseAbierta
  callado?: boolean
  encolar?: () => Promise<readonly Sentencia[]>
  /** What else belongs to the rows, before it is known what waits here … */
  juntar?: (filas: readonly CambioFila[]) => Promise<readonly CambioFila[]>
  /** … and what they hold that the cloud doesn't speak of. */
  completar?: (filas: readonly CambioFila[]) => Promise<readonly CambioFila[]>
}

const comoEstan = async (filas: readonly CambioFila[]) => filas

/**
 * Writes what came from the cloud. `escribir` gets the rows with whatever was changed here and isn't uploaded yet on
 * top: our own unsent change wins, unless somebody changed the same column after us, and what others changed in the same
 * row isn't lost. With `callado` nobody is told what changed: whoever writes very much has the lists read anew in the end.
 * With `encolar` another till told them: the cloud may not have them yet, so all that waits here still has to go there, and
 * what `encolar` adds.
 */
export async function guardarDeNube(
  filas: readonly CambioFila[],
  escribir: (tx: Cambios, filas: readonly CambioFila[]) => void,
  {
    base = exigirBase(),
    callado = false,
    encolar,
    juntar = comoEstan,
    completar = comoEstan,
  }: OpcionesDeNube = {},
): Promise<void> {
  await enTurno(async () => {
    const tx = new CambiosEnTransaccion(callado)
    const { actuales: resueltas, enCola } = await conLoPendiente(base, await juntar(filas))
    const actuales = await completar(resueltas)
    escribir(tx, actuales)
    asentarDeNube(tx, actuales)
    if (!encolar) anotarDichas(tx, filas)
    for (const sentencia of encolar ? await encolar() : enCola) tx.sql(sentencia)
    await confirmar(base, tx)
  })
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
    descripcion,
    payloadJson: JSON.stringify(payload),
    estado: 'pendiente',
    createdAt: ahora,
    updatedAt: ahora,
  }
}

export const conCuenta = () => Boolean(buscarOpcional('EstadoSesion')?.token)

/** What is saved now goes up later: there is no network, or one that leads nowhere. */
export function esperaInternet(): boolean {
  if (!conCuenta()) return false
  const monitor = buscarOpcional('MonitorConexion')
  const sinSalida = monitor?.revisada && !monitor.enLinea && !monitor.conFallas
  return sinSalida || plataforma().red.tipos.every(tipoRed => tipoRed === 'ninguna')
}

/** "Abono registrado: $50.00. Se subirá al volver internet.": nobody else knows of it until then. */
export const conEspera = (hecho: string): string =>
  esperaInternet() ? `${hecho.replace(/\.$/, '')}. Se subirá al volver internet.` : hecho

/** What the user reads once something is saved: "Abono guardado en este equipo." */
export function avisoGuardado(tipo: string, { seSube = true } = {}): string {
  const que = `${nombreOperacion(tipo)} guardado`
  if (!conCuenta() || !seSube) return `${que} en este equipo.`
  return esperaInternet() ? `${que} sin conexión. Se subirá al volver internet.` : `${que}.`
}

interface Ademas {
  entradas?: readonly Sentencia[]
  alGuardar?: () => void
  /** How many numbers are kept along, at most. */
  numeros?: number
}

async function confirmar(
  base: BaseAbierta,
  tx: CambiosEnTransaccion,
  { entradas = [], alGuardar, numeros: cuantos = 20 }: Ademas = {},
) {
  const abierta = () => baseLocalAbierta() === base
  // Numbers are those of the open business; an operation may still belong to the former one.
  const { numeros, confirmar: numerosGuardados } = numerosSinGuardar(abierta() ? cuantos : 0)
  const deNumeros = numeros.map(({ tipo, id, numero }) => ({
    sql: 'INSERT OR REPLACE INTO id_map (entityType, localId, serverId) VALUES (?, ?, ?)',
    args: [tipo, id, numero],
  }))
  const respuestas = await base.transaccion([...tx.sentencias, ...deNumeros, ...entradas])
  if (!abierta()) return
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
