import { leerDinero } from '../text/formato'
import { sinInvisibles } from '../text/sinInvisibles'
import { leerRfc } from './leerRfc'
import { telefonoLocal } from './leerTelefono'

/** What is typed into a field: decides its keyboard on a phone, and what it lets through. */
export type TipoTexto =
  | 'texto'
  /** The digits of a code: blanks and dashes between them are no part of it. */
  | 'cifras'
  /** A whole number … */
  | 'entero'
  /** … or any. The text stays as typed, `leerDinero` reads it, and the field says what it can't read. */
  | 'decimal'
  /** As `decimal`, with "$" in front. */
  | 'dinero'
  /** Its ten digits, whatever is pasted along with them. */
  | 'telefono'
  | 'rfc'
  | 'correo'
  | 'web'
  /** Of an article: what a scanner types is for this field. */
  | 'codigo'
  /** Hidden, with an eye to show it … */
  | 'secreto'
  /** … and a phone's keyboard begins with the digits. */
  | 'pin'

export const esTextoOculto = (tipo?: string): boolean => tipo === 'secreto' || tipo === 'pin'

/** What a field makes of what is typed. */
export interface FormaTexto {
  tipo?: TipoTexto
  /** Changes what was typed before it counts. */
  filtro?: (texto: string) => string
  maximo?: number
  mayusculas?: 'palabras' | 'todas'
}

interface OpcionesNumero {
  entero?: boolean
  /** Of pieces or kilos: "$50" of cheese are no 50 kilos. */
  cantidad?: boolean
  negativos?: boolean
}

/**
 * Why a number field can't take its text, in words for the user. Nothing is left out to make a number of it: "10%" is
 * no 10, and "2.5" no 25.
 */
export function fallaDeNumero(
  texto: string,
  { entero, cantidad = entero, negativos }: OpcionesNumero = {},
): string | undefined {
  // Empty, or only begun.
  if (/^[-−$.,\s]*$/.test(texto)) return undefined
  const valor = leerDinero(texto)
  if (valor === undefined && /^\s*\$?\d{11,}/.test(texto)) return 'Es demasiado grande; ¿es un código?'
  if (valor === undefined || (cantidad && texto.includes('$')))
    return `Escribe solo un número, como ${entero ? '12' : '1,250.50'}`
  if (entero && !Number.isInteger(valor)) return 'Escribe un número entero, sin decimales'
  return valor < 0 && !negativos ? 'No puede ser negativo' : undefined
}

export const soloDigitos = (texto: string): string => texto.replace(/\D/g, '')

/** What a field lets through of what was typed or pasted. */
export function limpiarTexto(texto: string, { tipo, mayusculas, filtro, maximo }: FormaTexto): string {
  // Out of a PDF an accent comes as a letter of its own: the tax authority, for one, takes that for another name.
  let limpio = esTextoOculto(tipo) ? texto : texto.normalize('NFC')
  if (tipo === 'codigo') limpio = sinInvisibles(texto)
  if (tipo === 'cifras') limpio = soloDigitos(texto)
  if (tipo === 'rfc') limpio = leerRfc(texto)
  if (tipo === 'telefono' && !filtro) limpio = telefonoLocal(texto)
  if (mayusculas === 'todas') limpio = limpio.toLocaleUpperCase('es-MX')
  if (filtro) limpio = filtro(limpio)
  return limpio.slice(0, maximo)
}
