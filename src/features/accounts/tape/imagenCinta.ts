import { formatearDinero } from '#ui/text/formato'
import type { LineaCinta } from './CintaCliente'

/** At least: a name is never squeezed, nor told in two lines. */
const ANCHO = 320
/** So that it is sharp on a phone. */
const ESCALA = 2.5
/** No browser draws anything longer, and a phone nothing larger: a tape of a year is less sharp. */
const LARGO = 65_000
const AREA = 4096 ** 2
const MARGEN = 12
const ALTO = 20
const COLUMNA = 104
const MAXIMO = 42

const COLORES = { total: '#c62828', favor: '#1565c0' }

/** Headings and sums are told in full. */
const recortar = ({ texto, fuerte }: LineaCinta) =>
  !fuerte && texto.length > MAXIMO ? `${texto.slice(0, MAXIMO).trimEnd()}...` : texto

function letra({ monto, fuerte, tenue }: LineaCinta): string {
  if (monto === undefined) return `${fuerte || tenue ? '700 13px' : '400 12px'} sans-serif`
  return `${fuerte ? 700 : 400} 12px sans-serif`
}

/** Where its words begin: behind the amount, where it has one. */
const sangria = ({ monto }: LineaCinta) => (monto === undefined ? MARGEN : MARGEN + COLUMNA + 8)

function medirAncho(lineas: readonly LineaCinta[]): number {
  const regla = new OffscreenCanvas(1, 1).getContext('2d')
  if (!regla) return ANCHO
  return lineas.reduce((ancho, linea) => {
    regla.font = letra(linea)
    return Math.max(ancho, Math.ceil(sangria(linea) + regla.measureText(recortar(linea)).width + MARGEN))
  }, ANCHO)
}

const importe = (monto: number) => `${monto < 0 ? '-' : '+'} ${formatearDinero(Math.abs(monto)).slice(1)}`

/** The tape as a slip of an adding machine; nothing where the page can't draw. */
export async function imagenCinta(lineas: readonly LineaCinta[]): Promise<Uint8Array | undefined> {
  const alto = MARGEN * 2 + lineas.reduce((suma, { texto }) => suma + (texto ? ALTO : ALTO / 2), 0)
  const ancho = medirAncho(lineas)
  const escala = Math.min(ESCALA, LARGO / alto, Math.sqrt(AREA / (ancho * alto)))
  const lienzo = new OffscreenCanvas(Math.floor(ancho * escala), Math.floor(alto * escala))
  const pluma = lienzo.getContext('2d')
  if (!pluma) return undefined
  pluma.scale(escala, escala)
  pluma.fillStyle = '#ffffff'
  pluma.fillRect(0, 0, ancho, alto)
  pluma.textBaseline = 'middle'
  let y = MARGEN
  for (const linea of lineas) {
    const { monto, texto, fuerte, tenue, tono, corte } = linea
    if (!texto) {
      y += ALTO / 2
      continue
    }
    const centro = y + ALTO / 2
    if (corte) {
      pluma.fillStyle = '#9e9e9e'
      pluma.font = letra(linea)
      pluma.textAlign = 'center'
      pluma.fillText(texto, ancho / 2, centro)
      pluma.textAlign = 'left'
      y += ALTO
      continue
    }
    pluma.fillStyle = tono ? COLORES[tono] : tenue ? '#5b6b75' : '#16232b'
    if (monto !== undefined) {
      if (fuerte) pluma.fillRect(MARGEN, y, COLUMNA, 1)
      pluma.font = `${fuerte ? 700 : 400} 12px monospace`
      pluma.textAlign = 'right'
      pluma.fillText(importe(monto), MARGEN + COLUMNA, centro, COLUMNA)
      pluma.textAlign = 'left'
    }
    pluma.font = letra(linea)
    pluma.fillText(recortar(linea), sangria(linea), centro)
    y += ALTO
  }
  const png = await lienzo.convertToBlob({ type: 'image/png' })
  return new Uint8Array(await png.arrayBuffer())
}
