import type { Punto } from '../zoom'
import type { AreaRecorte } from './recorte'

export type HerramientaDibujo = 'lapiz' | 'flecha' | 'circulo'

/** One mark on a photo, in its pixels. An arrow and a circle have a start and an end, a pencil line every point. */
export interface TrazoAnotacion {
  readonly herramienta: HerramientaDibujo
  readonly color: string
  readonly grosor: number
  readonly puntos: readonly Punto[]
}

/** The mark after the pen has moved on. */
export const continuar = (trazo: TrazoAnotacion, punto: Punto): TrazoAnotacion => ({
  ...trazo,
  puntos: trazo.herramienta === 'lapiz' ? [...trazo.puntos, punto] : [trazo.puntos[0] ?? punto, punto],
})

/** The ends of the two lines that make the head of an arrow; a thick one has a larger head. */
export function puntaFlecha(desde: Punto, hasta: Punto, grosor = 4): readonly Punto[] {
  const lado = Math.max(18, 4.5 * grosor)
  const largo = Math.hypot(hasta.x - desde.x, hasta.y - desde.y)
  if (largo ** 2 <= 0.001) return []
  const ux = ((hasta.x - desde.x) / largo) * lado
  const uy = ((hasta.y - desde.y) / largo) * lado
  return [
    { x: hasta.x - ux - 0.45 * uy, y: hasta.y - uy + 0.45 * ux },
    { x: hasta.x - ux + 0.45 * uy, y: hasta.y - uy - 0.45 * ux },
  ]
}

type Lienzo = CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D

const DIBUJOS: Record<HerramientaDibujo, (lienzo: Lienzo, puntos: readonly Punto[], grosor: number) => void> =
  {
    lapiz(lienzo, [primero, ...resto], grosor) {
      if (!primero) return
      if (resto.length === 0) {
        lienzo.arc(primero.x, primero.y, grosor / 2, 0, 2 * Math.PI)
        lienzo.fill()
      }
      lienzo.moveTo(primero.x, primero.y)
      for (const { x, y } of resto) lienzo.lineTo(x, y)
    },
    flecha(lienzo, [desde, hasta], grosor) {
      if (!desde || !hasta) return
      lienzo.moveTo(desde.x, desde.y)
      lienzo.lineTo(hasta.x, hasta.y)
      for (const { x, y } of puntaFlecha(desde, hasta, grosor)) {
        lienzo.moveTo(hasta.x, hasta.y)
        lienzo.lineTo(x, y)
      }
    },
    circulo(lienzo, [a, b]) {
      if (!a || !b) return
      const [rx, ry] = [Math.abs(b.x - a.x) / 2, Math.abs(b.y - a.y) / 2]
      lienzo.ellipse((a.x + b.x) / 2, (a.y + b.y) / 2, rx, ry, 0, 0, 2 * Math.PI)
    },
  }

export function dibujarAnotaciones(lienzo: Lienzo, trazos: readonly TrazoAnotacion[]): void {
  lienzo.lineCap = 'round'
  lienzo.lineJoin = 'round'
  for (const { herramienta, color, grosor, puntos } of trazos) {
    lienzo.strokeStyle = color
    lienzo.fillStyle = color
    lienzo.lineWidth = grosor
    lienzo.beginPath()
    DIBUJOS[herramienta](lienzo, puntos, grosor)
    lienzo.stroke()
  }
}

/** That part of the photo with its marks, its longer side no longer than this. */
export function componerFoto(
  foto: ImageBitmap,
  trazos: readonly TrazoAnotacion[],
  { x, y, ancho, alto }: AreaRecorte,
  ladoMayor = Number.POSITIVE_INFINITY,
): OffscreenCanvas {
  const escala = Math.min(1, ladoMayor / Math.max(ancho, alto))
  const imagen = new OffscreenCanvas(
    Math.max(1, Math.round(ancho * escala)),
    Math.max(1, Math.round(alto * escala)),
  )
  const lienzo = imagen.getContext('2d')!
  lienzo.scale(escala, escala)
  lienzo.translate(-x, -y)
  lienzo.drawImage(foto, 0, 0)
  dibujarAnotaciones(lienzo, trazos)
  return imagen
}
