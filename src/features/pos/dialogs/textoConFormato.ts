import { textoVisibleLinea } from '#business/document/textosDocumento'
import { pareceHtml } from '#ui/text/pareceHtml'

const MAXIMO = 600
const MAXIMO_HTML = 50_000

/** What a text with format says, in the capitals that plain texts of a document have. */
export const sinFormato = (html: string): string =>
  textoVisibleLinea({ nombreArticulo: html, nombreArticuloEsHtml: true }).toUpperCase()

/** The same text, ready to be given a format. */
export function conFormato(texto: string): string {
  const limpio = texto.trim()
  if (!limpio || pareceHtml(limpio)) return limpio
  return `<p>${limpio.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;')}</p>`
}

/** Why a line can't be called this. */
export function faltaEnTexto(texto: string, esHtml: boolean): string | undefined {
  if (!(esHtml ? sinFormato(texto) : texto.trim())) return 'El texto no puede quedar vacío'
  if (esHtml) return texto.length > MAXIMO_HTML ? `Máximo ${MAXIMO_HTML} caracteres en HTML` : undefined
  return texto.length > MAXIMO ? `Máximo ${MAXIMO} caracteres` : undefined
}
