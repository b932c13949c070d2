import { leerFechaFlexible, numeroReporte, redondear } from '#data/database/valores'
import { fechaCorta, formatearCantidad, formatearDinero, formatearFechaHora } from '../text/formato'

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
  /** Only on paper: the address of a picture. */
  | 'foto'

interface ColumnaReporte {
  readonly etiqueta: string
  /** Where a row holds its value. */
  readonly clave: string
  readonly formato: FormatoColumna
  /** Its share of the width. */
  readonly ancho: number
}

/** A row with `_resaltar: true` stands out. */
type FilaReporte = Readonly<Record<string, unknown>>

export interface SeccionReporte {
  readonly titulo?: string
  readonly columnas: readonly ColumnaReporte[]
  readonly filas: readonly FilaReporte[]
  readonly totales?: FilaReporte
  /** In place of the table where it has no rows. */
  readonly vacio?: string
}

const NUMERICOS: readonly FormatoColumna[] = ['entero', 'cantidad', 'moneda', 'porcentaje']

export const alineacionColumna = (formato: FormatoColumna): 'left' | 'right' =>
  NUMERICOS.includes(formato) ? 'right' : 'left'

const TEXTOS: Record<FormatoColumna, (valor: unknown) => string> = {
  texto: String,
  entero: valor => String(redondear(numeroReporte(valor), 1)),
  cantidad: valor => formatearCantidad(numeroReporte(valor)),
  moneda: valor => formatearDinero(numeroReporte(valor)),
  porcentaje: valor => `${numeroReporte(valor).toFixed(1)}%`,
  fecha: valor => fechaCorta(leerFechaFlexible(valor)),
  fechaHora: valor => formatearFechaHora(leerFechaFlexible(valor)),
  enBlanco: () => '',
  foto: () => '',
}

/** The one text of a value in a table, on the screen, in a PDF and on paper. */
export const textoCelda = (valor: unknown, formato: FormatoColumna): string =>
  valor === null || valor === undefined ? '' : TEXTOS[formato](valor)
