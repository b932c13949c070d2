import { fechaCorta, formatearCantidad, formatearDinero, formatearFechaHora } from './formato'

/** The kind of a column, on the screen as on paper. */
export type FormatoColumna =
  | 'texto'
  | 'entero'
  | 'cantidad'
  | 'moneda'
  | 'porcentaje'
  | 'fecha'
  | 'fechaHora'
  /** Left empty, to be written by hand on paper. */
  | 'enBlanco'

export interface ColumnaReporte {
  etiqueta: string
  /** Where a row holds its value. */
  clave: string
  formato: FormatoColumna
  /** Its share of the width. */
  ancho: number
}

/** A row with `_resaltar` is shaded. */
export type FilaReporte = Readonly<Record<string, unknown>>

export interface SeccionReporte {
  titulo: string
  columnas: readonly ColumnaReporte[]
  filas: readonly FilaReporte[]
  totales?: FilaReporte
}

const NUMERICOS: readonly FormatoColumna[] = ['entero', 'cantidad', 'moneda', 'porcentaje']

export const alineacionColumna = (formato: FormatoColumna): 'left' | 'right' =>
  NUMERICOS.includes(formato) ? 'right' : 'left'

/** A number stays, any other value is read as its text; what can't be read is 0. */
export function numeroReporte(valor: unknown): number {
  const numero = typeof valor === 'number' ? valor : Number.parseFloat(String(valor ?? '').trim())
  return Number.isFinite(numero) ? numero : 0
}

const fechaReporte = (valor: unknown) => (valor instanceof Date ? valor : String(valor).trim())

const redondear = (valor: number) => Math.sign(valor) * Math.round(Math.abs(valor)) + 0

const TEXTOS: Record<FormatoColumna, (valor: unknown) => string> = {
  texto: String,
  entero: valor => String(redondear(numeroReporte(valor))),
  cantidad: valor => formatearCantidad(numeroReporte(valor)),
  moneda: valor => formatearDinero(numeroReporte(valor)),
  porcentaje: valor => `${numeroReporte(valor).toFixed(1)}%`,
  fecha: valor => fechaCorta(fechaReporte(valor)),
  fechaHora: valor => formatearFechaHora(fechaReporte(valor)),
  enBlanco: () => '',
}

/** The one text of a value in a table, on the screen, in a PDF and on paper. */
export const textoCelda = (valor: unknown, formato: FormatoColumna): string =>
  valor === null || valor === undefined ? '' : TEXTOS[formato](valor)
