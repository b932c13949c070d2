import { ArchivoIlegible } from './ArchivoIlegible'
import { leerXlsx } from './leerXlsx'
import type { FilasTabla } from './tabla'
import { leerTextoSeparado } from './textoSeparado'

const BYTES_MAXIMOS = 26_214_400

/** "Lista.XLSX" is "xlsx". */
export const extensionArchivo = (nombre: string): string =>
  /\.([^.]+)$/.exec(nombre)?.[1]?.toLowerCase() ?? ''

const empieza = (bytes: Uint8Array, ...firma: number[]) => firma.every((byte, i) => bytes[i] === byte)

/** The marks with which a spreadsheet's "Texto Unicode" begins. */
const esUtf16 = (bytes: Uint8Array) => empieza(bytes, 0xff, 0xfe) || empieza(bytes, 0xfe, 0xff)

/** UTF-8, or else what Excel writes on Windows. A Mac may put an "é" together from two characters: here it is one. */
function decodificar(bytes: Uint8Array): string {
  if (esUtf16(bytes))
    return new TextDecoder(bytes[0] === 0xff ? 'utf-16le' : 'utf-16be').decode(bytes).normalize()
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes).normalize()
  } catch {
    return new TextDecoder('windows-1252').decode(bytes)
  }
}

/**
 * The rows of an Excel workbook (.xlsx) or a text file (.csv, .txt), or an `ArchivoIlegible`. `hoja` is the sheet of a
 * workbook that is read before the others.
 */
export function leerTabla(bytes: Uint8Array, nombre: string, { hoja = '' } = {}): FilasTabla {
  if (bytes.length > BYTES_MAXIMOS) throw new ArchivoIlegible('archivo_demasiado_grande')
  if (bytes.length > 4 && empieza(bytes, 0xd0, 0xcf, 0x11, 0xe0))
    throw new ArchivoIlegible('xls_no_soportado')
  const esZip = bytes.length >= 4 && empieza(bytes, 0x50, 0x4b)
  switch (extensionArchivo(nombre)) {
    case 'xlsx':
      if (!esZip) throw new ArchivoIlegible('archivo_no_xlsx')
      return leerXlsx(bytes, hoja)
    case 'csv':
    case 'txt':
      if (esZip || (bytes.includes(0) && !esUtf16(bytes))) throw new ArchivoIlegible('archivo_binario')
      return leerTextoSeparado(decodificar(bytes))
    case 'xls':
      throw new ArchivoIlegible('xls_no_soportado')
    default:
      throw new ArchivoIlegible('extension_no_permitida')
  }
}
