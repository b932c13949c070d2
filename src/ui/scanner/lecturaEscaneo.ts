import { sinInvisibles } from '../text/sinInvisibles'

/** What one reading stands for. */
interface LecturaEscaneo {
  readonly texto: string
  readonly nombre?: string
  readonly clave?: string
  /** It is a label of our own: "name|key". */
  readonly esQrEtiqueta: boolean
}

/** Some scanners type another sign for the bar. */
const BARRAS = /[｜`]/g
const NINGUNA_CLAVE = ['', 'sin clave', 'null', 'n/a', '-', '0']

/** The line that matters, without the damage that a wrong code page does. */
function limpiarTextoEscaneado(texto: string): string {
  const lineas = sinInvisibles(texto)
    .split(/[\r\n]+/)
    .flatMap(linea => linea.trim() || [])
  const util = lineas.find(linea => /[|｜`]/.test(linea)) ?? lineas[0] ?? ''
  return util
    .replace(BARRAS, '|')
    .replace(/�|Ã‘|Ã±/g, 'N')
    .replace(/\s+/g, ' ')
    .trim()
}

/** Codes have digits and no blanks; what else was read is looked for by name. */
const esClave = (texto: string) =>
  /^\d{4,}$|^[a-z]{0,3}\d+$/i.test(texto) || (/^[\w.-]{4,}$/.test(texto) && /\d/.test(texto))

const mismo = (a: string, b: string) => a.toLowerCase() === b.toLowerCase()

export function interpretarEscaneo(leido: string): LecturaEscaneo {
  const texto = limpiarTextoEscaneado(leido)
  const barra = texto.lastIndexOf('|')
  if (barra < 0)
    return {
      texto,
      esQrEtiqueta: false,
      ...(texto && (esClave(texto) ? { clave: texto } : { nombre: texto })),
    }
  const nombre = texto.slice(0, barra).trim()
  const clave = texto.slice(barra + 1).trim()
  const vale = !NINGUNA_CLAVE.includes(clave.toLowerCase()) && !mismo(clave, nombre)
  return { texto, esQrEtiqueta: true, nombre: nombre || undefined, clave: vale ? clave : undefined }
}
