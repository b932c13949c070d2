/**
 * A barcode of 12 digits is the one of 13 that begins with 0: some scanners send it. Where a spreadsheet took it for a
 * number, it has lost the 0 that it began with, too, and is left with 11. Lists of suppliers fill it up to 14.
 */
export const normalizarCodigo = (codigo: string): string =>
  codigo
    .trim()
    .toUpperCase()
    .replace(/^0{1,3}(?=\d{11,13}$)/, '')
