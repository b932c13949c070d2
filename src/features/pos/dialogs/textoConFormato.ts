import { textoVisibleLinea } from '#business/document/textosDocumento'
import { aBase64 } from '#data/secure/base64'
import { reducirImagen } from '#ui/images/reducirImagen'
import { cambiarImagenes } from '#ui/rich-text/cambiarImagenes'
import { pareceHtml } from '#ui/text/pareceHtml'

const MAXIMO = 600
const MAXIMO_HTML = 50_000
/** Its longer side: sharp as it stands on the paper, and light enough for the text of a line. */
const LADO_IMAGEN = 320
const BYTES_IMAGEN = 24_000

/** What a text with format says, in the capitals that plain texts of a document have. */
export const sinFormato = (html: string): string =>
  textoVisibleLinea({ nombreArticulo: html, nombreArticuloEsHtml: true }).toUpperCase()

/** The same text, ready to be given a format. */
export function conFormato(texto: string): string {
  const limpio = texto.trim()
  if (!limpio || pareceHtml(limpio)) return limpio
  return `<p>${limpio.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;')}</p>`
}

/** Photos are part of the text, and as a camera takes them one alone would be more than a line can hold. */
export const conImagenesChicas = (html: string): Promise<string> =>
  cambiarImagenes(html, async bytes => {
    const chica = bytes.length > BYTES_IMAGEN && (await reducirImagen(bytes, LADO_IMAGEN))
    return chica ? `data:image/jpeg;base64,${aBase64(chica)}` : undefined
  })

/** Why a line can't be called this. */
export function faltaEnTexto(texto: string, esHtml: boolean): string | undefined {
  if (!(esHtml ? sinFormato(texto) : texto.trim())) return 'El texto no puede quedar vacío'
  if (esHtml) return texto.length > MAXIMO_HTML ? `Máximo ${MAXIMO_HTML} caracteres en HTML` : undefined
  return texto.length > MAXIMO ? `Máximo ${MAXIMO} caracteres` : undefined
}
