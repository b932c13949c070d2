export const TIPO_CSV = 'text/csv'

// biome-ignore lint/suspicious/noControlCharactersInRegex: a spreadsheet shows them as boxes
const CONTROL = /[\x00-\x08\x0b\x0c\x0e-\x1f]/g

/** A text that a spreadsheet would take for a formula, and run, gets an apostrophe in front. */
const protegerFormula = (texto: string): string => (/^[=+\-@\t\r]/.test(texto) ? `'${texto}` : texto)

const escaparCeldaCsv = (texto: string): string =>
  /[,"\n\r]/.test(texto) ? `"${texto.replaceAll('"', '""')}"` : texto

export const celdaCsv = (texto: string): string =>
  escaparCeldaCsv(protegerFormula(texto.replace(CONTROL, '')))

/** Digits as they shall stand there, "-12.50", which are no formula. */
interface Cifra {
  readonly cifra: string
}
export type CeldaCsv = string | number | Cifra

const escribirCelda = (celda: CeldaCsv) =>
  typeof celda === 'string'
    ? celdaCsv(celda)
    : escaparCeldaCsv(typeof celda === 'number' ? String(celda) : celda.cifra)

/** With the mark at its beginning by which Excel knows UTF-8. */
export const textoCsv = (filas: readonly (readonly CeldaCsv[])[]): string =>
  `\uFEFF${filas.map(fila => `${fila.map(escribirCelda).join(',')}\r\n`).join('')}`

export const escribirCsv = (filas: readonly (readonly CeldaCsv[])[]): Uint8Array =>
  new TextEncoder().encode(textoCsv(filas))
