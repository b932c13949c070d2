/** As the tax authority writes it: no blanks, no hyphens, in capitals. */
export const leerRfc = (texto: string): string => texto.replace(/[\s-]/g, '').toUpperCase().slice(0, 13)

export const esRfc = (rfc: string): boolean => /^[A-ZÑ&]{3,4}\d{6}[A-Z0-9]{3}$/.test(rfc)
