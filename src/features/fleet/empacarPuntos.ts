/*
 * Packs a way into a short text and reads it back. Writing rounds each point to four integers,
 * stores their differences in groups of seven bits, deflates the bytes and encodes them in base64.
 * Reading undoes this in reverse and adds the differences up again, so both sides must agree on
 * the order of the four fields.
 */
import { deflateSync, inflateSync } from 'fflate'
import { aBase64, deBase64 } from '#data/secure/base64'
import type { PuntoGps } from './PuntoGps'

/** About a metre. */
const POR_GRADO = 1e5
const VALORES = 4

const enteros = ({ latitud, longitud, ms, kmh }: PuntoGps) =>
  [latitud * POR_GRADO, longitud * POR_GRADO, ms / 1000, kmh].map(Math.round)

/** Small numbers, of either sign, take one byte. */
function escribirEntero(bytes: number[], valor: number) {
  // Even numbers stand for zero and up, odd ones for negatives: 150 becomes 300, -1 becomes 1.
  let resto = valor < 0 ? -valor * 2 - 1 : valor * 2
  // The low seven bits go first, with 128 added while more follow: 300 gives 172, 2. Dividing
  // instead of shifting keeps values beyond signed 32 bits whole, as the first point's doubled
  // seconds need.
  for (; resto >= 128; resto = Math.floor(resto / 128)) bytes.push((resto % 128) + 128)
  bytes.push(resto)
}

/** Each point as its difference from the one before: to the metre, the second and the km/h. */
export function empacarPuntos(puntos: readonly PuntoGps[]): string {
  const bytes: number[] = []
  let antes = [0, 0, 0, 0]
  for (const punto of puntos) {
    const ahora = enteros(punto)
    for (const [i, valor] of ahora.entries()) escribirEntero(bytes, valor - antes[i]!)
    antes = ahora
  }
  return bytes.length ? aBase64(deflateSync(Uint8Array.from(bytes))) : ''
}

/** What can't be read is no way. */
export function leerPuntos(texto: string): PuntoGps[] {
  const empacados = deBase64(texto)
  if (!empacados?.length) return []
  let bytes: Uint8Array
  try {
    bytes = inflateSync(empacados)
  } catch {
    return []
  }
  const puntos: PuntoGps[] = []
  const suma = Array<number>(VALORES).fill(0)
  let [lugar, valor, peso] = [0, 0, 1]
  for (const byte of bytes) {
    valor += (byte % 128) * peso
    peso *= 128
    if (byte >= 128) continue
    suma[lugar]! += valor % 2 ? -(valor + 1) / 2 : valor / 2
    ;[valor, peso] = [0, 1]
    lugar = (lugar + 1) % VALORES
    // A point is complete once lugar is back at 0; a tail that ends earlier yields none.
    if (lugar) continue
    const [latitud, longitud, segundo, kmh] = suma as [number, number, number, number]
    puntos.push({ latitud: latitud / POR_GRADO, longitud: longitud / POR_GRADO, ms: segundo * 1000, kmh })
  }
  return puntos
}
