import { observable, reaction, runInAction } from 'mobx'
import { mensajeDeError } from '#data/cloud/errores'
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { Bajada } from '#data/sync/Bajada'
import { claveCursor, quedaMas } from '#data/sync/cursores'
import { type CursorTabla, NubeSyncApi } from '#data/sync/NubeSync'
import { guardarEnEquipo } from '#data/sync/operaciones'
import { TABLA_UBICACIONES } from '#data/sync/tablas'
import { tienePermiso } from '#nav/access/permisos'
import { buscar } from '#registry'
import { leerCaminosLocales } from './caminosLocales'
import { diaLocal } from './diaLocal'
import { unirRecorrido } from './ListaUbicaciones'
import type { PuntoGps } from './PuntoGps'
import { columnasUbicacion, type Ubicacion } from './Ubicacion'

/** Who may see where others are: all day, or only the ways of the shop's vehicles. */
const DERECHOS = ['mod.monitoreo', 'acc.flota.ver_trayecto', 'pag.flota.unidades', 'acc.flota.asignar']

const puedeVer = () => DERECHOS.some(derecho => tienePermiso(derecho))

let enCurso: Promise<boolean> | undefined

async function traer(): Promise<boolean> {
  const base = baseLocalAbierta()
  if (!base || !buscar('EstadoSesion').token || !puedeVer()) return false
  await new Bajada({ base, nube: new NubeSyncApi() }).correr([TABLA_UBICACIONES])
  return true
}

/** Asks the cloud where everybody is. False where nobody can be asked, or who asks may not know. */
export function traerUbicaciones(): Promise<boolean> {
  enCurso ??= traer().finally(() => {
    enCurso = undefined
  })
  return enCurso
}

const FILAS_POR_PAGINA = 100

/** What the cloud has of one's own day, for whoever may know of nobody else: nothing of it stays on the device. */
export async function traerRecorridoPropio(persona: string, dia: string): Promise<readonly PuntoGps[]> {
  if (!buscar('EstadoSesion').token) return []
  const nube = new NubeSyncApi()
  const suyas: Ubicacion[] = []
  let cursor: CursorTabla | undefined
  for (let sigue = true; sigue; ) {
    const pagina = await nube.bajar(TABLA_UBICACIONES, cursor, FILAS_POR_PAGINA)
    const filas = pagina.filas.map(fila => columnasUbicacion.leer(fila, 0))
    suyas.push(
      ...filas.filter(fila => fila.persona === persona && (fila.clase === 'vivo' || fila.dia === dia)),
    )
    sigue = quedaMas(pagina, cursor)
    cursor = pagina.siguiente
  }
  return unirRecorrido(suyas, ({ ms }) => diaLocal(ms) === dia)
}

const CADA_MS = 15_000

/** How it goes with what `mantenerUbicaciones` asks for: until it is here, nobody knows that a vehicle stood still. */
const porLlegar = observable({ esperando: false, falla: '' })

/** Why not all of them can be here. */
export const fallaRecorridos = (): string => porLlegar.falla

/** What a page says in the place of a way that isn't here; `siNadie`: where none was driven. */
export const sinRecorrido = (siNadie: string): string =>
  porLlegar.falla || (porLlegar.esperando ? 'Cargando recorridos…' : siNadie)

/** Looks for what has come since the last time, here and in the cloud; where that fails, there is what there was. */
export async function actualizarRecorridos(): Promise<void> {
  let falla = ''
  try {
    await Promise.all([traerUbicaciones(), leerCaminosLocales().catch(() => {})])
  } catch (error) {
    falla = `No se pudo cargar recorridos: ${mensajeDeError(error)}`
  }
  runInAction(() => Object.assign(porLlegar, { esperando: false, falla }))
}

/** While a page shows where vehicles were; answers how it ends. */
export function mantenerUbicaciones(): () => void {
  runInAction(() => Object.assign(porLlegar, { esperando: true, falla: '' }))
  void actualizarRecorridos()
  const reloj = setInterval(() => void actualizarRecorridos(), CADA_MS)
  return () => clearInterval(reloj)
}

/** Nothing of it stays on a device whose own account may not know. */
export const olvidarUbicaciones = (): Promise<void> =>
  guardarEnEquipo(tx => {
    tx.borrar('sync_hecho', { tabla: TABLA_UBICACIONES })
    tx.borrar('sync_estado', { clave: claveCursor(TABLA_UBICACIONES) })
  })

/** An account's rights come a moment after it. */
const CALMA_MS = 5000

/** From now on, whoever signs in, and whenever somebody loses the right. */
export const cuidarUbicaciones = () =>
  reaction(
    () => (buscar('EstadoSesion').cuentaPropia && !puedeVer() ? baseLocalAbierta() : undefined),
    base => {
      if (base) void olvidarUbicaciones()
    },
    { fireImmediately: true, delay: CALMA_MS },
  )
