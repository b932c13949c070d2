/** As the tax authority writes it: no blanks, no hyphens, in capitals. Out of a PDF the tilde of an Ñ is a letter of its own. */
export const leerRfc = (texto: string): string =>
  texto.normalize('NFC').replace(/[\s-]/g, '').toUpperCase().slice(0, 13)

export const esRfc = (rfc: string): boolean => /^[A-ZÑ&]{3,4}\d{6}[A-Z0-9]{3}$/.test(rfc)
