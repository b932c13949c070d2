import { entre, type Punto } from '../zoom'

/** In pixels of the picture; its sides may lie between two of them, or outside of it. */
interface Rectangulo {
  readonly izquierda: number
  readonly arriba: number
  readonly derecha: number
  readonly abajo: number
}

/** Whole pixels, inside the picture. */
export interface AreaRecorte {
  readonly x: number
  readonly y: number
  readonly ancho: number
  readonly alto: number
}

const LADO_MINIMO = 8

/** Between the two corners of a drag, in whatever direction it went. */
export const rectanguloRecorte = (
  inicio: Punto | undefined,
  fin: Punto | undefined,
): Rectangulo | undefined =>
  inicio &&
  fin && {
    izquierda: Math.min(inicio.x, fin.x),
    arriba: Math.min(inicio.y, fin.y),
    derecha: Math.max(inicio.x, fin.x),
    abajo: Math.max(inicio.y, fin.y),
  }

/** What is cut out of a picture of this size; nothing when the rectangle is too small to mean anything. */
export function areaRecorte(
  rectangulo: Rectangulo,
  anchoImagen: number,
  altoImagen: number,
): AreaRecorte | undefined {
  const izquierda = entre(0, rectangulo.izquierda, anchoImagen)
  const derecha = entre(0, rectangulo.derecha, anchoImagen)
  const arriba = entre(0, rectangulo.arriba, altoImagen)
  const abajo = entre(0, rectangulo.abajo, altoImagen)
  if (derecha - izquierda < LADO_MINIMO || abajo - arriba < LADO_MINIMO) return undefined
  const x = entre(0, Math.round(izquierda), anchoImagen - 1)
  const y = entre(0, Math.round(arriba), altoImagen - 1)
  return {
    x,
    y,
    ancho: Math.min(Math.round(derecha - izquierda), anchoImagen - x),
    alto: Math.min(Math.round(abajo - arriba), altoImagen - y),
  }
}
