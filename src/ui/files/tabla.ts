/** Rows of cell texts; an empty cell is an empty text, and rows may differ in length. */
export type FilasTabla = readonly (readonly string[])[]

export const conDatos = (fila: readonly string[]): boolean => fila.some(celda => celda.trim() !== '')
