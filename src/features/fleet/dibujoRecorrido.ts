/*
 * Turns a list of positions into the markers and lines that a map draws. The points are thinned
 * first, then dibujarRecorrido splits them into stretches, loose points, arrows and ends, or
 * reports a pause, and each of these becomes a marker or line with its own key.
 */
import type { LineaMapa, MarcaMapa } from '#ui/maps/dibujos'
import type { Punto } from '#ui/maps/lugar'
import { dibujarRecorrido } from './recorrido'

const COLOR = '#00695C'
const MAXIMO = 2500

/** No map needs more points than these: the first and the last stay. */
export function muestrear<P>(puntos: readonly P[], maximo = MAXIMO): readonly P[] {
  if (puntos.length <= maximo) return puntos
  // The step may be a fraction: 6000 points with a maximum of 2500 give 2.4, so the indexes run 0,
  // 2, 4, 7 and so on, and the last point fills the final slot.
  const cada = puntos.length / maximo
  return [...Array.from({ length: maximo - 1 }, (_, i) => puntos[Math.floor(i * cada)]!), puntos.at(-1)!]
}

/** A way as a map shows it. `abierto`: it goes on, so it has no end. */
export function dibujoRecorrido(
  puntos: readonly Punto[],
  { abierto = false } = {},
): { marcas: MarcaMapa[]; lineas: LineaMapa[] } {
  const { pausa, tramos, sueltos, flechas, inicio, fin } = dibujarRecorrido(muestrear(puntos))
  // A pause stands alone: no line, arrow or end is drawn with it.
  if (pausa)
    return {
      marcas: [{ clave: 'pausa', punto: pausa, icono: 'pause_circle', color: COLOR, tamano: 28 }],
      lineas: [],
    }
  const comun = { color: COLOR, ancho: 4 }
  const lineas: LineaMapa[] = tramos.map((tramo, i) => ({ ...comun, clave: `tramo-${i}`, puntos: tramo }))
  if (sueltos.length)
    lineas.push({ ...comun, clave: 'suelto', puntos: sueltos, ancho: 3, opacidad: 0.75, punteada: true })
  const marcas: MarcaMapa[] = flechas.map(({ punto, rumbo }, i) => ({
    clave: `flecha-${i}`,
    punto,
    icono: 'navigation',
    color: COLOR,
    tamano: 18,
    giro: rumbo,
  }))
  for (const [i, punto] of sueltos.entries())
    marcas.push({ clave: `punto-${i}`, punto, icono: 'circle', color: COLOR, tamano: 12 })
  if (inicio) marcas.push({ clave: 'inicio', punto: inicio, icono: 'flag', color: '#2E7D32' })
  if (fin && !abierto) marcas.push({ clave: 'fin', punto: fin, icono: 'sports_score', color: '#C62828' })
  return { marcas, lineas }
}
