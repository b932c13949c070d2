import type { ObjetivoTeclado } from './objetivos'

/** The letters that press a control. */
export interface PistaTeclado {
  codigo: string
  objetivo: ObjetivoTeclado
}

const LETRAS = Array.from('ABCDEFGHIJKLMNOPQRSTUVWXYZ')
const MAXIMO_PREFIJOS = 12

/** Codes for so many controls, at most 326: one letter each as far as they go, and no code is the beginning of another. */
export function codigosPistas(cuantos: number): string[] {
  if (cuantos <= LETRAS.length) return LETRAS.slice(0, cuantos)
  const prefijos = Math.min(MAXIMO_PREFIJOS, Math.max(3, Math.ceil((cuantos - 26) / 25)))
  const sueltas = LETRAS.slice(0, -prefijos)
  const dobles = LETRAS.slice(-prefijos).flatMap(primera => LETRAS.map(segunda => primera + segunda))
  return [...sueltas, ...dobles].slice(0, cuantos)
}

export const ALTO_INSIGNIA = 20
const ancho = (codigo: string) => (codigo.length > 1 ? 32 : 24)

interface Insignia {
  codigo: string
  x: number
  y: number
}

/** A place for each badge at the edge of its control, where it hides no other as far as there is room. */
export function colocarInsignias(pistas: readonly PistaTeclado[], w: number, h: number): Insignia[] {
  const puestas: (Insignia & { ancho: number })[] = []
  for (const { codigo, objetivo } of pistas) {
    const { left, top, right, bottom } = objetivo.rect
    if (right < 0 || bottom < 0 || left > w || top > h) continue
    const a = ancho(codigo)
    const lugares = [
      [left, top - 6],
      [left + a + 4, top - 6],
      [right - a, top - 6],
      [left, top + 14],
      [left, bottom - 20],
      [right - a, bottom - 20],
      [left - a - 4, top - 6],
      [left + 2 * (a + 4), top - 6],
      [left, top - 28],
      [left, bottom + 2],
    ].map(([x = 0, y = 0]) => ({
      codigo,
      ancho: a,
      x: Math.min(Math.max(x, 4), Math.max(4, w - a - 4)),
      y: Math.min(Math.max(y, 4), Math.max(4, h - ALTO_INSIGNIA - 4)),
    }))
    const libre = lugares.find(({ x, y }) =>
      puestas.every(
        otra =>
          x - 1 >= otra.x + otra.ancho ||
          x + a + 1 <= otra.x ||
          y - 1 >= otra.y + ALTO_INSIGNIA ||
          y + ALTO_INSIGNIA + 1 <= otra.y,
      ),
    )
    puestas.push(libre ?? lugares[0]!)
  }
  return puestas.map(({ codigo, x, y }) => ({ codigo, x, y }))
}
