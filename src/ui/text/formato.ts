import { sumarDias } from '#data/database/tiempo'
import { redondear } from '#data/database/valores'
import { hoy } from '../hoy'

/** A moment of a record: a date, or its ISO text; a text with the day alone is that day here, not in Greenwich. */
type Momento = Date | string | null | undefined

interface OpcionesDinero {
  decimales?: number
  simbolo?: boolean
  miles?: boolean
  /** $116 rather than $116.00; $116.50 stays. */
  omitirCeros?: boolean
}

const agrupar = (entero: string) => entero.replace(/\B(?=(\d{3})+$)/g, ',')

/** To the cent that is charged: 0.35 kg at $1,189.50 are $416.33. */
export function formatearDinero(monto: number, opciones: OpcionesDinero = {}): string {
  const { decimales = 2, simbolo = true, miles = true, omitirCeros = false } = opciones
  const redondo = redondear(monto, 10 ** decimales)
  const [entero = '', fraccion = ''] = Math.abs(redondo).toFixed(decimales).split('.')
  const parteEntera = miles ? agrupar(entero) : entero
  const sinFraccion = fraccion === '' || (omitirCeros && /^0+$/.test(fraccion))
  return `${redondo < 0 ? '-' : ''}${simbolo ? '$' : ''}${parteEntera}${sinFraccion ? '' : `.${fraccion}`}`
}

/** An amount as it was typed, 1250.50, the way one reads it: 1,250.50. */
export function conMiles(escrito: string): string {
  const [entero = '', ...fraccion] = escrito.split('.')
  return /^-?\d+$/.test(entero) ? [agrupar(entero), ...fraccion].join('.') : escrito
}

/** 3, 2.5, 0.125: at most three decimals. */
export function formatearCantidad(cantidad: number): string {
  return String(Number(cantidad.toFixed(3)) + 0)
}

/** "Faro", and where there are more of them "3 × Faro". */
export const conCantidad = (cantidad: number, nombre: string): string =>
  cantidad === 1 ? nombre : `${formatearCantidad(cantidad)} × ${nombre}`

/** "Faro (+3)": how much more or less of it there is now. */
export const conCambio = (nombre: string, delta: number): string =>
  `${nombre} (${delta > 0 ? '+' : ''}${formatearCantidad(delta)})`

/** 3, 2.50, and what a scale weighed 0.735: for the lines of documents and tickets. */
export const cantidadPesada = (cantidad: number): string =>
  formatearCantidad(cantidad).replace(/\.\d$/, '$&0')

const dos = (n: number) => String(n).padStart(2, '0')

function leerMomento(momento: Momento): Date | undefined {
  if (!momento) return undefined
  const fecha =
    typeof momento === 'string'
      ? new Date(/^\d{4}-\d{2}-\d{2}$/.test(momento) ? `${momento}T00:00` : momento)
      : momento
  return Number.isNaN(fecha.getTime()) ? undefined : fecha
}

/** 1:05 p. m. */
export function formatearHoraMinutos(hora: number, minuto: number, segundos?: number): string {
  const segundero = segundos === undefined ? '' : `:${dos(segundos)}`
  return `${((hora + 11) % 12) + 1}:${dos(minuto)}${segundero} ${hora > 11 ? 'p. m.' : 'a. m.'}`
}

export function formatearHora(momento: Momento): string {
  const fecha = leerMomento(momento)
  return fecha ? formatearHoraMinutos(fecha.getHours(), fecha.getMinutes()) : ''
}

/** 05/03/2025 */
export function fechaCorta(momento: Momento): string {
  const fecha = leerMomento(momento)
  return fecha ? `${dos(fecha.getDate())}/${dos(fecha.getMonth() + 1)}/${fecha.getFullYear()}` : ''
}

/** 05/03/2025 13:05 */
export function formatearFechaHora(momento: Momento): string {
  const fecha = leerMomento(momento)
  return fecha ? `${fechaCorta(fecha)} ${dos(fecha.getHours())}:${dos(fecha.getMinutes())}` : ''
}

/** 05/03/2025 1:05 p. m., as lists have the hour. */
export const fechaConHora = (momento: Momento): string =>
  `${fechaCorta(momento)} ${formatearHora(momento)}`.trim()

const MESES = ['ene', 'feb', 'mar', 'abr', 'may', 'jun', 'jul', 'ago', 'sep', 'oct', 'nov', 'dic']

/** 5 mar */
export function fechaDiaMes(momento: Momento): string {
  const fecha = leerMomento(momento)
  return fecha ? `${fecha.getDate()} ${MESES[fecha.getMonth()]}` : ''
}

/** 5 mar 2025 */
export const fechaDiaMesAnio = (fecha: Date): string => `${fechaDiaMes(fecha)} ${fecha.getFullYear()}`

const MESES_ENTEROS = [
  ...['enero', 'febrero', 'marzo', 'abril', 'mayo', 'junio'],
  ...['julio', 'agosto', 'septiembre', 'octubre', 'noviembre', 'diciembre'],
]
const DIAS = ['domingo', 'lunes', 'martes', 'miércoles', 'jueves', 'viernes', 'sábado']

/** miércoles, 5 de marzo: the browser's own words for it take a slow machine a fifth of a second to load. */
export const fechaConDia = (fecha: Date): string =>
  `${DIAS[fecha.getDay()]}, ${fecha.getDate()} de ${MESES_ENTEROS[fecha.getMonth()]}`

/** 5 de marzo de 2025 */
export const fechaConAnio = (fecha: Date): string =>
  `${fecha.getDate()} de ${MESES_ENTEROS[fecha.getMonth()]} de ${fecha.getFullYear()}`

/** What stands above the records of a day: "Hoy, miércoles, 5 de marzo", "Ayer, …"; with its year where that isn't this one. */
export function encabezadoDia(dia: Date | undefined): string {
  if (!dia) return 'Sin fecha'
  const ahora = hoy()
  const ayer = sumarDias(ahora, -1)
  if (dia.toDateString() === ahora.toDateString()) return `Hoy, ${fechaConDia(dia)}`
  if (dia.toDateString() === ayer.toDateString()) return `Ayer, ${fechaConDia(dia)}`
  return (dia.getFullYear() === ahora.getFullYear() ? fechaConDia : fechaConAnio)(dia)
}

/** 2025-03-05, the day here. */
export function fechaIso(momento: Momento): string {
  const fecha = leerMomento(momento)
  return fecha
    ? `${String(fecha.getFullYear()).padStart(4, '0')}-${dos(fecha.getMonth() + 1)}-${dos(fecha.getDate())}`
    : ''
}

/** Amounts as people write them: 1,250.50 · 1.250,50 · 1.250.000 · 12.5 · 12,5 · .5 */
const GRUPOS: readonly [forma: RegExp, millares: RegExp][] = [
  [/^[1-9]\d{0,2}(,\d{3})+(\.\d*)?$/, /,/g],
  [/^[1-9]\d{0,2}( \d{3})+([.,]\d*)?$/, / /g],
  [/^[1-9]\d{0,2}(\.\d{3})+,\d*$/, /\./g],
  [/^[1-9]\d{0,2}(\.\d{3}){2,}$/, /\./g],
  [/^(\d+\.?\d*|0?[.,]\d+|\d+,(?!\d{3}$)\d*)$/, /$^/],
]

/**
 * Beyond it nothing in a shop is money or a quantity, but a barcode in the wrong field or column. What several come to together
 * has to stay below it, too: a number has no room for the cents of very large sums.
 */
export const CANTIDAD_MAXIMA = 1e10

/**
 * The one reader of money and quantities, typed, pasted or imported: "$1,234.50", "1.234,50", "-12,5". A comma before
 * exactly three digits groups thousands, any other single one is the decimal point. What is no number is `undefined`,
 * never a number made of the digits in it.
 */
export function leerDinero(texto: string): number | undefined {
  const [, signo, otro, cifras = ''] =
    /^([-−])? ?\$? ?([-−])? ?([\d.,].*)$/.exec(texto.trim().replace(/\s+/g, ' ')) ?? []
  const [, millares] = GRUPOS.find(([forma]) => forma.test(cifras)) ?? []
  if (!millares || (signo && otro)) return undefined
  const valor = Number(cifras.replace(millares, '').replace(',', '.'))
  if (valor >= CANTIDAD_MAXIMA) return undefined
  return (signo || otro) && valor ? -valor : valor
}
