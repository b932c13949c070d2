/** A barcode of 12 digits is the one of 13 that begins with 0: some scanners send it, and some spreadsheets lose it. */
export const normalizarCodigo = (codigo: string): string =>
  codigo
    .trim()
    .toUpperCase()
    .replace(/^0(?=\d{12}$)/, '')
