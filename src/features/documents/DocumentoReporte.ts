import { leerFechaFlexible, numeroReporte } from '#data/database/valores'
import { fechaCorta, formatearCantidad, formatearDinero, formatearFechaHora } from '#ui/formato'

/** `enBlanco`: left empty on paper, to write by hand. */
export type FormatoColumna =
  'texto' | 'entero' | 'cantidad' | 'moneda' | 'porcentaje' | 'fecha' | 'fechaHora' | 'enBlanco'

export interface ColumnaReporte {
  readonly etiqueta: string
  /** Where each row keeps its value. */
  readonly clave: string
  readonly formato: FormatoColumna
  /** Its share of the page, compared with the others. */
  readonly ancho: number
}

export interface SeccionReporte {
  readonly titulo?: string
  readonly columnas: readonly ColumnaReporte[]
  /** A row with `_resaltar: true` stands out. */
  readonly filas: readonly Readonly<Record<string, unknown>>[]
  readonly totales?: Readonly<Record<string, unknown>>
}

/** A report, ready for paper or for a spreadsheet. */
export interface DocumentoReporte {
  readonly titulo: string
  readonly subtitulo?: string
  /** Without its extension. */
  readonly nombreArchivo: string
  readonly secciones: readonly SeccionReporte[]
  /** What it was filtered by. */
  readonly encabezados?: readonly string[]
  readonly resumen?: readonly (readonly [etiqueta: string, valor: string])[]
  /** Smaller letters, for wide tables. */
  readonly compacto?: boolean
}

export const alineaDerecha = (formato: FormatoColumna) =>
  ['entero', 'cantidad', 'moneda', 'porcentaje'].includes(formato)

/** A value as the tables of a report show it. */
export function textoCelda(valor: unknown, formato: FormatoColumna): string {
  if (valor === undefined || valor === null || formato === 'enBlanco') return ''
  const numero = numeroReporte(valor)
  switch (formato) {
    case 'texto':
      return String(valor)
    case 'entero':
      return String(Math.round(numero))
    case 'cantidad':
      return formatearCantidad(numero)
    case 'moneda':
      return formatearDinero(numero)
    case 'porcentaje':
      return `${numero.toFixed(1)}%`
    case 'fecha':
      return fechaCorta(leerFechaFlexible(valor))
    case 'fechaHora':
      return formatearFechaHora(leerFechaFlexible(valor))
  }
}
