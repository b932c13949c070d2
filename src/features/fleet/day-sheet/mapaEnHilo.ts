/*
 * Paints a map as JPEG in a worker, on an OffscreenCanvas. The order of painting matters, as each
 * layer covers the one before: ground, street images, frame, way, arrows, and the two ends on top.
 * Places arrive already in dots, so nothing is projected here.
 */
import { atenderEnHilo } from '#business/paper/enHilo'

/** In dots of the picture. */
interface Lugar {
  x: number
  y: number
}

export interface PedidoMapa {
  ancho: number
  alto: number
  /**
   * The place is the upper left corner of a square image, lado dots wide.
   */
  calles: readonly (Lugar & { lado: number; bytes: Uint8Array })[]
  tramos: readonly (readonly Lugar[])[]
  /** Nobody knows the way between its points. */
  supuesto: boolean
  /**
   * giro is in degrees clockwise, and 0 points up.
   */
  flechas: readonly (Lugar & { giro: number })[]
  inicio: Lugar
  fin: Lugar
}

const RUTA = '#00695C'

async function dibujar({
  ancho,
  alto,
  calles,
  tramos,
  supuesto,
  flechas,
  inicio,
  fin,
}: PedidoMapa): Promise<Uint8Array> {
  const lienzo = new OffscreenCanvas(ancho, alto)
  const pluma = lienzo.getContext('2d')!
  pluma.fillStyle = '#ECEFF1'
  pluma.fillRect(0, 0, ancho, alto)
  for (const { x, y, lado, bytes } of calles) {
    // An image that cannot be decoded is left out, and the ground shows in its place.
    const imagen = await createImageBitmap(new Blob([bytes as Uint8Array<ArrayBuffer>])).catch(
      () => undefined,
    )
    if (imagen) pluma.drawImage(imagen, x, y, lado, lado)
    imagen?.close()
  }
  // Where its streets are missing or pale, one sees where it ends.
  pluma.strokeStyle = '#94A3B8'
  // Half a dot inwards, so that a line one dot wide fills whole dots instead of blurring over two.
  pluma.strokeRect(0.5, 0.5, ancho - 1, alto - 1)
  pluma.lineCap = 'round'
  pluma.lineJoin = 'round'
  // The round ends lengthen each dash of 1 by the line's width: at width 5 it makes dots 6 long
  // with 12 between them.
  if (supuesto) pluma.setLineDash([1, 17])
  // All the white goes down before any colour; otherwise the white edge of one part would cut
  // through another where they cross.
  for (const [color, grosor] of [
    ['white', 9],
    [RUTA, 5],
  ] as const)
    for (const tramo of tramos) {
      pluma.beginPath()
      for (const { x, y } of tramo) pluma.lineTo(x, y)
      pluma.strokeStyle = color
      pluma.lineWidth = grosor
      pluma.stroke()
    }
  // Without this the outlines of arrows and ends would be dotted too.
  pluma.setLineDash([])
  for (const { x, y, giro } of flechas) {
    // The arrow is drawn around its own origin with its tip up. A giro of 90 carries the tip from
    // (0, -12) to (12, 0), to the right.
    pluma.save()
    pluma.translate(x, y)
    pluma.rotate((giro * Math.PI) / 180)
    pluma.beginPath()
    pluma.moveTo(0, -12)
    pluma.lineTo(8, 8)
    pluma.lineTo(-8, 8)
    pluma.closePath()
    pluma.fillStyle = RUTA
    pluma.strokeStyle = 'white'
    pluma.lineWidth = 2
    pluma.fill()
    pluma.stroke()
    pluma.restore()
  }
  // The end comes last, so on a round trip it covers the start.
  for (const [lugar, color] of [
    [inicio, '#2E7D32'],
    [fin, '#C62828'],
  ] as const) {
    pluma.beginPath()
    pluma.arc(lugar.x, lugar.y, 11, 0, 2 * Math.PI)
    pluma.fillStyle = color
    pluma.fill()
    pluma.strokeStyle = 'white'
    pluma.lineWidth = 3
    pluma.stroke()
  }
  return new Uint8Array(
    await (await lienzo.convertToBlob({ type: 'image/jpeg', quality: 0.85 })).arrayBuffer(),
  )
}

atenderEnHilo(dibujar)
