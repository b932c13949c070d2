import { formatearDinero } from '#ui/text/formato'
import type { LineaCinta } from './CintaCliente'

const ANCHO = 320
/** So that it is sharp on a phone. */
const ESCALA = 2.5
const MARGEN = 12
const ALTO = 20
const COLUMNA = 104
const MAXIMO = 42

const COLORES = { total: '#c62828', favor: '#1565c0' }

const recortar = (texto: string) => (texto.length > MAXIMO ? `${texto.slice(0, MAXIMO).trimEnd()}...` : texto)
const importe = (monto: number) => `${monto < 0 ? '-' : '+'} ${formatearDinero(Math.abs(monto)).slice(1)}`

/** The tape as a slip of an adding machine; nothing where the page can't draw. */
export async function imagenCinta(lineas: readonly LineaCinta[]): Promise<Uint8Array | undefined> {
  const alto = MARGEN * 2 + lineas.reduce((suma, { texto }) => suma + (texto ? ALTO : ALTO / 2), 0)
  const lienzo = new OffscreenCanvas(ANCHO * ESCALA, Math.ceil(alto * ESCALA))
  const pluma = lienzo.getContext('2d')
  if (!pluma) return undefined
  pluma.scale(ESCALA, ESCALA)
  pluma.fillStyle = '#ffffff'
  pluma.fillRect(0, 0, ANCHO, alto)
  pluma.textBaseline = 'middle'
  let y = MARGEN
  for (const { monto, texto, fuerte, tenue, tono } of lineas) {
    if (!texto) {
      y += ALTO / 2
      continue
    }
    const centro = y + ALTO / 2
    pluma.fillStyle = tono ? COLORES[tono] : tenue ? '#5b6b75' : '#16232b'
    if (monto === undefined) {
      pluma.font = `${fuerte || tenue ? '700 13px' : '400 12px'} sans-serif`
      pluma.fillText(recortar(texto), MARGEN, centro, ANCHO - 2 * MARGEN)
    } else {
      if (fuerte) pluma.fillRect(MARGEN, y, COLUMNA, 1)
      pluma.font = `${fuerte ? 700 : 400} 12px monospace`
      pluma.textAlign = 'right'
      pluma.fillText(importe(monto), MARGEN + COLUMNA, centro, COLUMNA)
      pluma.textAlign = 'left'
      pluma.font = `${fuerte ? 700 : 400} 12px sans-serif`
      pluma.fillText(recortar(texto), MARGEN + COLUMNA + 8, centro, ANCHO - 2 * MARGEN - COLUMNA - 8)
    }
    y += ALTO
  }
  const png = await lienzo.convertToBlob({ type: 'image/png' })
  return new Uint8Array(await png.arrayBuffer())
}
