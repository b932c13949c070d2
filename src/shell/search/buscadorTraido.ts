import { observable, runInAction } from 'mobx'
import type { ComandoPaleta, Hallazgo } from './comandosPaleta'

type Buscador = typeof import('./comandosPaleta')

const buscador = observable.box<Buscador | undefined>(undefined, { deep: false })
const NADA: Hallazgo = { comandos: [], debil: false }

/** The search and all its words are no part of the first page: they come once somebody goes to the field. */
export async function traerBuscador(): Promise<void> {
  if (buscador.get()) return
  const traido = await import('./comandosPaleta')
  runInAction(() => buscador.set(traido))
}

export const hayBuscador = (): boolean => buscador.get() !== undefined

/** What was typed before it came is answered as soon as it is there. */
export const hallarOpciones = (texto: string): Hallazgo => buscador.get()?.opcionesBuscador(texto) ?? NADA

export const lugaresPosibles = (): readonly ComandoPaleta[] => buscador.get()?.comandosDeEntradas() ?? []
