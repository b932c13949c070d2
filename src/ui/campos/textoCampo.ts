import { leerDinero } from '#ui/textos/formato'

interface OpcionesNumero {
  decimales?: boolean
  negativos?: boolean
  /** It came in one piece, so that "," and "." may group thousands; a typed "," is the decimal point. */
  pegado?: boolean
}

/** What a number field keeps of a text: digits, one point, a sign where allowed. */
export function limpiarNumero(texto: string, { decimales, negativos, pegado }: OpcionesNumero = {}): string {
  const signo = negativos && texto.trimStart().startsWith('-') ? '-' : ''
  if (pegado && decimales) {
    const valor = leerDinero(texto)
    return valor === undefined ? '' : signo + String(Math.abs(valor))
  }
  const entero = pegado ? texto.trim().replace(/[.,]\d{0,2}$/, '') : texto
  if (!decimales) return signo + soloDigitos(entero)
  const [enteros = '', ...resto] = texto.replace(/[^\d.,]/g, '').split(/[.,]/)
  return signo + enteros + (resto.length > 0 ? `.${resto.join('')}` : '')
}

export const soloDigitos = (texto: string): string => texto.replace(/\D/g, '')

/** The number that a cleaned text stands for. */
export function numeroDeCampo(texto: string): number | undefined {
  return /\d/.test(texto) ? Number(texto) : undefined
}
