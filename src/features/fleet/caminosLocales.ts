import { observable, runInAction } from 'mobx'
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { buscarOpcional } from '#registry'
import type { PuntoGps } from './PuntoGps'
import { diarioGps } from './tracking/DiarioGps'

/** Of each day, by who was on the way. */
const caminos = observable.map<string, ReadonlyMap<string, readonly PuntoGps[]>>({}, { deep: false })

/** The same person in another business is somebody else's way. */
const claveDe = (dia: string) => [buscarOpcional('BaseLocal')?.claveEmpresa, dia].join(' ')

/**
 * What this device noted itself of somebody's day: without an account nobody else tells it, and without a line not yet. An owner
 * has also what he drove before he had an account.
 */
export function caminoLocal(persona: string, dia: string): readonly PuntoGps[] {
  const usuarios = obtenerListaUsuarios()
  const quien = usuarios.actual(persona)
  const suyos = [...(caminos.get(claveDe(dia)) ?? [])].filter(([otra]) => usuarios.actual(otra) === quien)
  return suyos.flatMap(([, puntos]) => puntos).sort((a, b) => a.ms - b.ms)
}

/** Reads what has come since the last time. */
export async function leerCaminosLocales(): Promise<void> {
  for (const { persona, dia, n } of await diarioGps.cuantos()) {
    const clave = claveDe(dia)
    if (caminos.get(clave)?.get(persona)?.length === n) continue
    const puntos = await diarioGps.puntos(persona, dia)
    runInAction(() => caminos.set(clave, new Map(caminos.get(clave)).set(persona, puntos)))
  }
}
