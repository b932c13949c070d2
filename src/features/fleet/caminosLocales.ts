import { observable, runInAction } from 'mobx'
import { buscarOpcional } from '#registry'
import type { PuntoGps } from './PuntoGps'
import { diarioGps } from './tracking/DiarioGps'

const NADA: readonly PuntoGps[] = []
const caminos = observable.map<string, readonly PuntoGps[]>({}, { deep: false })

/** The same person in another business is somebody else's way. */
const claveDe = (persona: string, dia: string) =>
  [buscarOpcional('BaseLocal')?.claveEmpresa, persona, dia].join(' ')

/** What this device noted itself of somebody's day: without an account nobody else tells it, and without a line not yet. */
export const caminoLocal = (persona: string, dia: string): readonly PuntoGps[] =>
  caminos.get(claveDe(persona, dia)) ?? NADA

/** Reads what has come since the last time. */
export async function leerCaminosLocales(): Promise<void> {
  for (const { persona, dia, n } of await diarioGps.cuantos()) {
    const clave = claveDe(persona, dia)
    if (caminos.get(clave)?.length === n) continue
    const puntos = await diarioGps.puntos(persona, dia)
    runInAction(() => caminos.set(clave, puntos))
  }
}
