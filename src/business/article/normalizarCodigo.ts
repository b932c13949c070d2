import { esBarrasEntero } from '#nav/keyboard/codigoBarras'

/** Whoever copies a barcode by hand copies "7 501055 300013", as it stands under the bars, or on a book "978-607-07-1234-0". */
export function juntarGrupos(codigo: string): string {
  if (!/^\d[\d -]{11,16}\d$/.test(codigo)) return codigo
  const junto = codigo.replace(/[ -]/g, '')
  return junto.length >= 12 && esBarrasEntero(junto) ? junto : codigo
}

/**
 * A barcode of 12 digits is the one of 13 that begins with 0: some scanners send it. Where a spreadsheet took it for a
 * number, it has lost the 0 that it began with, too, and is left with 11. Lists of suppliers fill it up to 14.
 */
export const normalizarCodigo = (codigo: string): string =>
  juntarGrupos(codigo.trim().toUpperCase()).replace(/^0{1,3}(?=\d{11,13}$)/, '')
