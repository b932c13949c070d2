/*
 * Computes distance and bearing between two points given in degrees, treating the earth as a
 * sphere.
 */
import type { Punto } from '#ui/maps/lugar'

const RADIO_M = 6_371_000
const radianes = (grados: number) => (grados * Math.PI) / 180

/** Metres as the crow flies. */
export function distancia(de: Punto, a: Punto): number {
  const [lat1, lat2] = [radianes(de.latitud), radianes(a.latitud)]
  const alto = Math.sin((lat2 - lat1) / 2) ** 2
  const ancho = Math.sin(radianes(a.longitud - de.longitud) / 2) ** 2
  // Rounding can lift the root just above 1, where asin gives NaN; the cap prevents that.
  return 2 * RADIO_M * Math.asin(Math.min(1, Math.sqrt(alto + Math.cos(lat1) * Math.cos(lat2) * ancho)))
}

/** Degrees from north, clockwise. */
export function rumbo(de: Punto, a: Punto): number {
  const [lat1, lat2] = [radianes(de.latitud), radianes(a.latitud)]
  const giro = radianes(a.longitud - de.longitud)
  const x = Math.cos(lat1) * Math.sin(lat2) - Math.sin(lat1) * Math.cos(lat2) * Math.cos(giro)
  // atan2 answers from -180 to 180 degrees, so west comes as -90 and leaves as 270.
  return ((Math.atan2(Math.sin(giro) * Math.cos(lat2), x) * 180) / Math.PI + 360) % 360
}
