import { ArchivoIlegible } from './ArchivoIlegible'

/** Rows of cell texts; an empty cell is an empty text, and rows may differ in length. */
export type FilasTabla = readonly (readonly string[])[]

export const conDatos = (fila: readonly string[]): boolean => fila.some(celda => celda.trim() !== '')

/** What an import takes, and room for the titles above its headers and the total at its end. */
const FILAS_LLENAS = 50_100
/** No spreadsheet has more. */
const RENGLONES = 1_048_576
const VACIA: readonly string[] = []

/** Gathers rows where the sheet has them. A million that are only formatted cost nothing. */
export class RecolectorFilas {
  private filas: (readonly string[])[] = []
  private llenas = 0

  /** `numero` is the row's own, where the sheet tells it. */
  agregar(fila: readonly string[], numero = this.filas.length + 1) {
    const llena = conDatos(fila)
    if (llena) this.llenas++
    if (this.llenas > FILAS_LLENAS || numero > RENGLONES) throw new ArchivoIlegible('demasiadas_filas')
    while (this.filas.length < numero - 1) this.filas.push(VACIA)
    this.filas.push(llena ? fila : VACIA)
  }

  /** Up to the last one that holds something. */
  get todas(): FilasTabla {
    return this.filas.slice(0, this.filas.findLastIndex(fila => fila !== VACIA) + 1)
  }
}
