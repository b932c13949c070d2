import { dosBytes, type Paquete } from './paquetes'

/** Dots across the tape: 12 mm. */
export const PUNTOS_CABEZAL = 96

/** A label as the print head burns it: one row of 12 bytes for each dot of its length, the first dot in the highest bit. */
export type FilasEtiqueta = readonly Uint8Array[]

/** So dark that it burns a dot. */
const NEGRO = 160

/**
 * The label is drawn upright, `largo` dots long and 96 high, and leaves the printer sideways: each column of the picture is
 * a row, from the bottom up.
 */
export function convertirImagen(rgba: Uint8ClampedArray | Uint8Array, largo: number): FilasEtiqueta {
  if (largo < 1 || rgba.length < largo * PUNTOS_CABEZAL * 4)
    throw new Error(`Imagen RGBA inválida (${PUNTOS_CABEZAL} x ${largo})`)
  return Array.from({ length: largo }, (_, columna) => {
    const fila = new Uint8Array(PUNTOS_CABEZAL / 8)
    for (let punto = 0; punto < PUNTOS_CABEZAL; punto++) {
      const i = ((PUNTOS_CABEZAL - 1 - punto) * largo + columna) * 4
      const gris = (299 * rgba[i]! + 587 * rgba[i + 1]! + 114 * rgba[i + 2]!) / 1000
      if (rgba[i + 3]! >= 128 && Math.trunc(gris) < NEGRO) fila[punto >> 3]! |= 0x80 >> (punto & 7)
    }
    return fila
  })
}

const iguales = (una: Uint8Array, otra: Uint8Array | undefined) =>
  otra !== undefined && una.every((byte, i) => byte === otra[i])

function puntosDe(bytes: Uint8Array): number {
  let puntos = 0
  for (let byte of bytes) for (; byte; byte &= byte - 1) puntos++
  return puntos
}

const MAXIMO_REPETIDAS = 255

/** Equal rows travel once, with their number; blank ones without their dots. */
export function paquetesDeFilas(filas: FilasEtiqueta): Paquete[] {
  const paquetes: Paquete[] = []
  for (let i = 0; i < filas.length; ) {
    const fila = filas[i]!
    let cuantas = 1
    while (cuantas < MAXIMO_REPETIDAS && iguales(fila, filas[i + cuantas])) cuantas++
    const tercios = [fila.slice(0, 4), fila.slice(4, 8), fila.slice(8)].map(puntosDe)
    paquetes.push(
      tercios.some(Boolean)
        ? { codigo: 0x85, datos: [...dosBytes(i), ...tercios, cuantas, ...fila] }
        : { codigo: 0x84, datos: [...dosBytes(i), cuantas] },
    )
    i += cuantas
  }
  return paquetes
}
