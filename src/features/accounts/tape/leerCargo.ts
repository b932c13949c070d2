import { redondear2 } from '#data/database/valores'
import { formatearDinero } from '#ui/text/formato'
import { ErrorFormula, EvaluadorFormula } from './EvaluadorFormula'

/** A line of a tape as somebody typed it. */
export interface CargoCapturado {
  readonly monto: number
  readonly concepto: string
  /** All of it, to be corrected later. */
  readonly texto: string
}

interface Multiplicacion {
  readonly cantidad: number
  readonly precio: number
  readonly concepto: string
}

const POR = /^([+-]?)([\d.,]+)\s*\*\s*([+-]?)(\$?[\d.,]+)$/
/** Nothing but that is a sum, however its sign is written. */
const POR_EQUIS = /^(\d[\d.,]*)\s*[x×]\s*(\$?\d[\d.,]*)$/i

const numero = (texto: string): number => new EvaluadorFormula(texto).leer()

/** "6*300 archivos" are six of something, not just 1,800 pesos. */
function leerMultiplicacion(texto: string): Multiplicacion | undefined {
  const formula = new EvaluadorFormula(texto.trim())
  try {
    formula.leer()
  } catch {
    return undefined
  }
  const [, , piezas, signo = '', unitario = ''] = POR.exec(formula.leido) ?? []
  return piezas === undefined
    ? undefined
    : { cantidad: numero(piezas), precio: numero(signo + unitario), concepto: formula.resto }
}

/** "X 6 $300.00 C/U archivos"; nothing for a single one. */
export function describirPiezas({ cantidad, precio, concepto }: Multiplicacion): string | undefined {
  if (cantidad <= 1.0001) return undefined
  const entera = Math.round(cantidad)
  const cuantas = Math.abs(cantidad - entera) < 1e-4 ? entera : cantidad
  return `X ${cuantas} ${formatearDinero(Math.abs(precio))} C/U ${concepto}`.trim()
}

function describirMultiplicacion(texto: string): string | undefined {
  const por = leerMultiplicacion(texto)
  return por && describirPiezas(por)
}

/** How many a line speaks of; 1 where its amount isn't just quantity times price. */
export function cantidadDeCaptura(texto: string, monto: number): number {
  const { cantidad = 0, precio = 0 } = leerMultiplicacion(texto) ?? {}
  return cantidad > 0 && precio > 0 && redondear2(cantidad * precio) === Math.abs(monto) ? cantidad : 1
}

/** Amount and concept of "200 recarga" or "6*300 archivos"; fails with what is wrong, in words. */
export function leerCargo(captura: string): CargoCapturado {
  const texto = captura.trim().replace(POR_EQUIS, '$1*$2')
  const formula = new EvaluadorFormula(texto)
  const monto = redondear2(formula.leer())
  if (!Number.isFinite(monto) || Math.abs(monto) > 1e9)
    throw new ErrorFormula('Ese monto es demasiado grande.')
  return { monto, concepto: describirMultiplicacion(texto) ?? formula.resto, texto }
}

/** The same while somebody is still typing: nothing where it can't be read. */
export function leerCargoCapturado(captura: string): CargoCapturado | undefined {
  try {
    return leerCargo(captura)
  } catch (error) {
    if (error instanceof ErrorFormula) return undefined
    throw error
  }
}

const CUENTA = /^[\s\d+\-−‐‑–—*×/÷⁄∕().,$]+/
const DESCRITA = /^\s*X\s+[\d.,]+\s+\$?[\d.,]+\s+C\/U\s*/i

/** "archivos" of "X 6 $300.00 C/U archivos" */
export const sinPiezas = (concepto: string): string => concepto.replace(DESCRITA, '').trim()

/** What a stored line is about, without its sum. */
export const conceptoVisible = (concepto: string, captura: string): string =>
  captura.replace(CUENTA, '').trim() || sinPiezas(concepto)

const MESES = ['ene', 'feb', 'mar', 'abr', 'may', 'jun', 'jul', 'ago', 'sep', 'oct', 'nov', 'dic']
const CON_FECHA = new RegExp(`(^|[^\\d])(\\d{1,2}\\s*(de\\s+)?(${MESES.join('|')})|\\d{1,2}/\\d{1,2})`, 'i')

/** "5 mar" */
export const diaDeRenglon = (fecha: Date): string => `${fecha.getDate()} ${MESES[fecha.getMonth()]}`

/** Without its own day, where that stands beside it. */
export function sinSuDia(concepto: string, fecha: Date | undefined): string {
  const dia = fecha ? ` ${diaDeRenglon(fecha)}` : ''
  return dia && concepto.endsWith(dia) ? concepto.slice(0, -dia.length) : concepto
}

const DIA_AL_FINAL = new RegExp(`\\s+\\d{1,2} (${MESES.join('|')})( \\d{4})?$`)

/** Without the day that a line was given: then the next one like it says the same. */
export const sinDia = (concepto: string): string => concepto.replace(DIA_AL_FINAL, '')

/** A new line tells its day, unless one was typed or it has no words at all. */
export function fecharCaptura(captura: string, hoy: Date): string {
  const texto = captura.trim()
  const formula = new EvaluadorFormula(texto)
  try {
    formula.leer()
  } catch {
    return texto
  }
  const { resto } = formula
  if (!resto || CON_FECHA.test(resto)) return texto
  const conDia = `${texto} ${diaDeRenglon(hoy)}`
  // "200 x 5 mar" would be no amount any more.
  return leerCargoCapturado(conDia) ? conDia : texto
}
