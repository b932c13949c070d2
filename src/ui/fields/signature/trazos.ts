import type { Punto } from '../../images/zoom'

/** One touch of the pen: every point from its going down to its lifting. */
export type Trazo = readonly Punto[]

const GROSOR = 3
const MARGEN = 3

/** The room that the strokes take with their margin; nothing when nothing was drawn. */
export function limitesFirma(trazos: readonly Trazo[]) {
  const puntos = trazos.flat()
  if (puntos.length === 0) return undefined
  // Not by spreading them into Math.min: a long signature has more points than a call takes arguments.
  const extremo = (eje: 'x' | 'y', cual: (a: number, b: number) => number) =>
    puntos.reduce((hasta, punto) => cual(hasta, punto[eje]), puntos[0]![eje])
  const x = extremo('x', Math.min)
  const y = extremo('y', Math.min)
  return {
    x: x - MARGEN,
    y: y - MARGEN,
    ancho: Math.trunc(extremo('x', Math.max) - x + 2 * MARGEN),
    alto: Math.trunc(extremo('y', Math.max) - y + 2 * MARGEN),
  }
}

type Lienzo = CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D

/** Black, as the pad shows them and the picture keeps them. */
export function dibujarTrazos(lienzo: Lienzo, trazos: readonly Trazo[]): void {
  lienzo.strokeStyle = '#000'
  lienzo.lineWidth = GROSOR
  lienzo.lineCap = 'round'
  lienzo.lineJoin = 'round'
  for (const [primero, ...resto] of trazos) {
    if (!primero) continue
    lienzo.beginPath()
    lienzo.moveTo(primero.x, primero.y)
    // A tap leaves a dot.
    for (const punto of resto.length > 0 ? resto : [primero]) lienzo.lineTo(punto.x, punto.y)
    lienzo.stroke()
  }
}

/** Black on white, cut to the strokes; nothing for an empty pad. */
export async function firmaComoPng(trazos: readonly Trazo[]): Promise<Uint8Array | undefined> {
  const limites = limitesFirma(trazos)
  if (!limites) return undefined
  const imagen = new OffscreenCanvas(limites.ancho, limites.alto)
  const lienzo = imagen.getContext('2d')!
  lienzo.fillStyle = '#fff'
  lienzo.fillRect(0, 0, limites.ancho, limites.alto)
  lienzo.translate(-limites.x, -limites.y)
  dibujarTrazos(lienzo, trazos)
  return new Uint8Array(await (await imagen.convertToBlob()).arrayBuffer())
}
