/**
 * Lenient readers for values from outside: cloud rows, stored JSON, files. They never fail; "nothing" is undefined.
 * Their comma rules differ on purpose: a quantity may be written 1,250, a wholesale price 12,5.
 */

const esNumero = (valor: unknown): valor is number => typeof valor === 'number' && Number.isFinite(valor)
/** "1e999" is none: a sum with it would be endless for ever. */
const numeroSi = (forma: RegExp, texto: string) => {
  const numero = forma.test(texto.trim()) ? Number(texto) : undefined
  return esNumero(numero) ? numero : undefined
}
/** A whole number or one with a decimal point; nothing else that JavaScript would take for a number. */
const numeroDeTexto = (texto: string) => numeroSi(/^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?$/i, texto)
const enteroDeTexto = (texto: string) => numeroSi(/^[+-]?\d+$/, texto)

type Json = Record<string, unknown>

/** What a stored text says, for one of the readers below; nothing where it isn't JSON. */
export function leerJson(texto: unknown): unknown {
  try {
    return typeof texto === 'string' ? JSON.parse(texto) : undefined
  } catch {
    return undefined
  }
}

export const esObjeto = (valor: unknown): valor is Json =>
  typeof valor === 'object' && valor !== null && !Array.isArray(valor)

/** An object that is no list; anything else is an empty one. */
export const leerObjeto = (valor: unknown): Json => (esObjeto(valor) ? valor : {})

export const leerLista = (valor: unknown): readonly unknown[] => (Array.isArray(valor) ? valor : [])

/** The objects of a list; whatever else it holds is skipped. */
export const leerObjetos = (valor: unknown): Json[] => leerLista(valor).filter(esObjeto)

/** The value as text, not trimmed; empty when missing. */
export const leerTexto = (valor: unknown): string => (valor == null ? '' : String(valor))

export const leerSinBlancos = (valor: unknown): string => leerTexto(valor).trim()

/** Trimmed text; nothing when that is empty. */
export const textoONulo = (valor: unknown): string | undefined => leerTexto(valor).trim() || undefined

export function leerBandera(valor: unknown): boolean {
  if (typeof valor === 'boolean') return valor
  if (typeof valor === 'number') return valor !== 0
  return ['1', 'true', 's', 'y', 'si'].includes(leerTexto(valor).trim().toLowerCase())
}

/** It says no; what is missing says nothing. */
export const diceNo = (valor: unknown): boolean =>
  ['no', 'n', 'false', '0'].includes(leerTexto(valor).trim().toLowerCase())

/** A flag with two keys: the second counts when the first is missing. Only true, 1 and the text "true" mean yes. */
export function leerBanderaDoble(primero: unknown, segundo?: unknown): boolean {
  const valor = primero ?? segundo
  return valor === 1 || leerTexto(valor).toLowerCase() === 'true'
}

export function leerSiNoFlexible(valor: unknown): boolean {
  if (typeof valor === 'boolean') return valor
  if (typeof valor === 'number') return valor !== 0
  return ['S', 'Y', 'TRUE', '1'].includes(leerTexto(valor).trim().toUpperCase())
}

/** Whole number, 0 when there is none; decimals are cut off. */
export const leerIdEntero = (valor: unknown): number => Math.trunc(leerRealFlexible(valor) ?? 0)

/** Whole number as such or as text; nothing else. */
export const leerIdOpcional = (valor: unknown): number | undefined =>
  Number.isInteger(valor) ? (valor as number) : enteroDeTexto(leerTexto(valor))

/** Whole number, or another number cut to one; a text must hold a whole number. */
export const leerEnteroFlexible = (valor: unknown): number | undefined =>
  esNumero(valor) ? Math.trunc(valor) : enteroDeTexto(leerTexto(valor))

export const leerRealFlexible = (valor: unknown): number | undefined =>
  esNumero(valor) ? valor : numeroDeTexto(leerTexto(valor))

/** A comma is the decimal mark: "12,5" is 12.5. */
export const leerDecimalOpcional = (valor: unknown): number | undefined =>
  esNumero(valor) ? valor : numeroDeTexto(leerTexto(valor).replaceAll(',', '.'))

/** Commas separate thousands: "1,250" is 1250. Never missing. */
export const leerCantidad = (valor: unknown): number =>
  esNumero(valor) ? valor : (numeroDeTexto(leerTexto(valor).replaceAll(',', '')) ?? 0)

/** A number or its plain text, else 0. */
export const leerNumero = (valor: unknown): number => leerRealFlexible(valor) ?? 0
/** The same of a report's cells. */
export const numeroReporte = leerNumero

const siPositivo = (numero: number | undefined) => (numero !== undefined && numero > 0 ? numero : undefined)
export const leerPositivoDecimal = (valor: unknown) => siPositivo(leerDecimalOpcional(valor))
export const leerPositivoEntero = (valor: unknown) => siPositivo(leerEnteroFlexible(valor))

/** As `isoLocal` and `isoUtc` write it: by far the most frequent, and read at once. */
const HORA_PROPIA = /^\d{4}-\d\d-(?:[01]\d|2[0-8])T\d\d:\d\d:\d\d\.\d{3}Z?$/

/** ISO 8601 date or date-time, with "T" or a blank between; without a zone it is local time. */
export function leerFechaFlexible(valor: unknown): Date | undefined {
  if (valor instanceof Date) return Number.isNaN(valor.getTime()) ? undefined : valor
  if (typeof valor === 'string' && HORA_PROPIA.test(valor)) {
    const fecha = new Date(valor)
    return Number.isNaN(fecha.getTime()) ? undefined : fecha
  }
  const partes =
    /^(\d{4})-?(\d\d)-?(\d\d)(?:[T ](\d\d)(?::?(\d\d)(?::?(\d\d)(?:[.,](\d+))?)?)?\s*(Z|[+-]\d\d(?::?\d\d)?)?)?$/i.exec(
      leerTexto(valor).trim(),
    )
  if (!partes) return undefined
  const [anio = 0, mes = 0, dia = 0, hora = 0, minuto = 0, segundo = 0] = partes
    .slice(1, 7)
    .map(p => Number(p ?? 0))
  const milesimas = Math.trunc(Number(`0.${partes[7] ?? 0}`) * 1000)
  if (mes < 1 || mes > 12 || dia < 1 || dia > new Date(anio, mes, 0).getDate()) return undefined
  if (hora > 23 || minuto > 59 || segundo > 59) return undefined
  const zona = partes[8]
  if (!zona) return new Date(anio, mes - 1, dia, hora, minuto, segundo, milesimas)
  const [horas = 0, minutos = 0] = (/(\d\d):?(\d\d)?/.exec(zona) ?? []).slice(1).map(p => Number(p ?? 0))
  const desfase = (zona.startsWith('-') ? -1 : 1) * (horas * 60 + minutos)
  return new Date(Date.UTC(anio, mes - 1, dia, hora, minuto - desfase, segundo, milesimas))
}

/** To the nearest, halves away from zero, also below zero. A factor of 100 leaves two decimals. */
export const redondear = (valor: number, factor: number) =>
  (Math.sign(valor) * Math.round(Math.abs(valor) * factor)) / factor || 0
export const redondear2 = (valor: number) => redondear(valor, 100)
export const redondear3 = (valor: number) => redondear(valor, 1000)
/** As costs are kept: screws cost less than a cent. */
export const redondear4 = (valor: number) => redondear(valor, 10_000)
/** As fine as quantities and net prices are kept: a label of the scale may stand for 0.086505 kilos. */
export const redondear6 = (valor: number) => redondear(valor, 1_000_000)

/** Less than a cent apart. */
export const mismoMonto = (a: number, b: number): boolean => Math.abs(a - b) <= 0.009

/** The same cent to whoever reads them: prices and costs are kept finer. */
export const mismoPrecio = (a: number, b: number): boolean => Math.abs(a - b) < 0.005

export const acotar = (valor: number, minimo: number, maximo: number): number =>
  Math.min(Math.max(valor, minimo), maximo)

/** By the number's exact binary value, as `toFixed` does: 1.005 gives 1. */
export const redondearFijo2 = (valor: number) => Number(valor.toFixed(2))

/** Without the fields that say nothing. */
export const sinHuecos = <T extends object>(datos: T): T =>
  Object.fromEntries(Object.entries(datos).filter(([, valor]) => valor !== undefined)) as T
