import type { SeccionReporte } from '#ui/lists/celdas'

/** A report, ready for paper or for a spreadsheet. */
export interface DocumentoReporte {
  readonly titulo: string
  readonly subtitulo?: string
  /** Without its extension. */
  readonly nombreArchivo: string
  readonly secciones: readonly SeccionReporte[]
  /** What it was filtered by. */
  readonly encabezados?: readonly string[]
  /** Those lines without which its figures would be misread: on the screen, too, where the filters stand above it. */
  readonly notas?: readonly string[]
  readonly resumen?: readonly (readonly [etiqueta: string, valor: string])[]
  /** Smaller letters, for wide tables. */
  readonly compacto?: boolean
}
