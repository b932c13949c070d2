import type { Punto } from '#ui/maps/lugar'
import { distancia, rumbo } from './distancias'

const RADIO_PARADA_M = 40
/** Farther apart, nobody knows the way in between. */
const HUECO_M = 800
const QUIETO_M = 80
/** A longer way has them farther apart, so that they reach its end. */
const FLECHAS = { cada: 130, enTodo: 40, separadas: 55, tramoMinimo: 25, maximo: 90 }

export interface Flecha {
  punto: Punto
  /** Degrees from north. */
  rumbo: number
}

/** Of a stop, the point in its middle: a parked van is never twice in the same place. */
function centroDe<P extends Punto>(parada: readonly P[]): P {
  const media = (de: (punto: P) => number) => parada.reduce((suma, p) => suma + de(p), 0) / parada.length
  const centro = { latitud: media(p => p.latitud), longitud: media(p => p.longitud) }
  let mejor = parada[0]!
  for (const punto of parada) if (distancia(punto, centro) < distancia(mejor, centro)) mejor = punto
  return mejor
}

/** One point for each stop. */
export function agruparParadas<P extends Punto>(puntos: readonly P[]): P[] {
  if (puntos.length < 3) return [...puntos]
  const reducidos: P[] = []
  let ancla = 0
  for (let i = 1; i <= puntos.length; i++)
    if (i === puntos.length || distancia(puntos[ancla]!, puntos[i]!) >= RADIO_PARADA_M) {
      reducidos.push(centroDe(puntos.slice(ancla, i)))
      ancla = i
    }
  if (reducidos.length === 1) reducidos.push(puntos.at(-1)!)
  return reducidos
}

/** The parts between which nobody knows the way; a point alone is none. */
export function dividirTramos<P extends Punto>(puntos: readonly P[], hueco = HUECO_M): P[][] {
  const tramos: P[][] = []
  for (const punto of puntos) {
    const anterior = tramos.at(-1)?.at(-1)
    if (anterior && distancia(anterior, punto) <= hueco) tramos.at(-1)!.push(punto)
    else tramos.push([punto])
  }
  return tramos.filter(tramo => tramo.length > 1)
}

/** Farthest from the first point, in metres. */
const dispersionMaxima = (puntos: readonly Punto[]): number =>
  puntos.reduce((mayor, punto) => Math.max(mayor, distancia(puntos[0]!, punto)), 0)

/** Where it went, every so often. */
export function flechasDireccion(tramo: readonly Punto[]): Flecha[] {
  if (tramo.length < 2) return []
  const flechas: Flecha[] = []
  let largoTotal = 0
  for (let i = 1; i < tramo.length; i++) largoTotal += distancia(tramo[i - 1]!, tramo[i]!)
  const cada = Math.max(FLECHAS.cada, largoTotal / FLECHAS.enTodo)
  let recorrido = 0
  let marca = cada
  for (let i = 1; i < tramo.length && flechas.length < FLECHAS.maximo; i++) {
    const [de, a] = [tramo[i - 1]!, tramo[i]!]
    const largo = distancia(de, a)
    if (largo < FLECHAS.tramoMinimo) continue
    for (; recorrido + largo >= marca && flechas.length < FLECHAS.maximo; marca += cada) {
      const parte = (marca - recorrido) / largo
      const punto = {
        latitud: de.latitud + (a.latitud - de.latitud) * parte,
        longitud: de.longitud + (a.longitud - de.longitud) * parte,
      }
      const ultima = flechas.at(-1)
      if (!ultima || distancia(ultima.punto, punto) >= FLECHAS.separadas)
        flechas.push({ punto, rumbo: rumbo(de, a) })
    }
    recorrido += largo
  }
  if (flechas.length) return flechas
  const medio = tramo.length >> 1
  const [de, a] = [tramo[Math.max(medio - 1, 0)]!, tramo[medio + 1] ?? tramo[medio]!]
  return distancia(de, a) >= 5 ? [{ punto: tramo[medio]!, rumbo: rumbo(de, a) }] : []
}

interface DibujoRecorrido<P extends Punto> {
  /** Parked all day, here. */
  pausa?: P
  tramos: readonly P[][]
  /** Places that only a guess joins. */
  sueltos: readonly P[]
  flechas: readonly Flecha[]
  inicio?: P
  fin?: P
}

/** What a map shows of a way. */
export function dibujarRecorrido<P extends Punto>(puntos: readonly P[]): DibujoRecorrido<P> {
  const nada = { tramos: [], sueltos: [], flechas: [] }
  if (puntos.length < 2) return nada
  const reducidos = agruparParadas(puntos)
  if (dispersionMaxima(reducidos) <= QUIETO_M) return { ...nada, pausa: reducidos[0] }
  const tramos = dividirTramos(reducidos)
  if (!tramos.length) return { ...nada, sueltos: reducidos, inicio: reducidos[0], fin: reducidos.at(-1) }
  const mayor = tramos.reduce((uno, otro) => (otro.length > uno.length ? otro : uno))
  return {
    tramos,
    sueltos: [],
    flechas: flechasDireccion(mayor),
    inicio: tramos[0]![0],
    fin: tramos.at(-1)!.at(-1),
  }
}

/** Driven, not trembled: what a parked device wanders doesn't count. */
export function kmRecorridos(puntos: readonly Punto[]): number {
  const reducidos = agruparParadas(puntos)
  if (dispersionMaxima(reducidos) <= QUIETO_M) return 0
  let metros = 0
  for (let i = 1; i < reducidos.length; i++) metros += distancia(reducidos[i - 1]!, reducidos[i]!)
  return metros / 1000
}

const LITROS_POR_100_KM = 10

/** `consumo`: litres in 100 km, where somebody has said so. */
export const litrosDe = (km: number, consumo = 0): number => (km * (consumo || LITROS_POR_100_KM)) / 100

/** Kilometres or litres at a glance. Of less than one, a tenth says little. */
export const cifraCorta = (cifra: number): string => cifra.toFixed(cifra > 0 && cifra < 1 ? 2 : 1)

/** "9.80 L · 11.6 L/100": what a way took, and how that compares. */
export const textoConsumo = ({ km, litros }: { readonly km: number; readonly litros: number }): string =>
  [`${litros.toFixed(2)} L`, km > 0 && `${((litros * 100) / km).toFixed(1)} L/100`]
    .filter(Boolean)
    .join(' · ')
