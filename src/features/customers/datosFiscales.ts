/** Who invoices without giving his name, and what the tax authority wants with it. */
export const PUBLICO_EN_GENERAL = {
  rfc: 'XAXX010101000',
  regimen: '616',
  usoCfdi: 'S01',
  nombre: 'PUBLICO EN GENERAL',
} as const

export const limpiarRfc = (texto: string) => texto.trim().toUpperCase()
export const esRfc = (texto: string) => /^[A-Z&Ñ]{3,4}\d{6}[A-Z0-9]{3}$/.test(limpiarRfc(texto))
export const esCodigoPostal = (texto: string) => /^\d{5}$/.test(texto.trim())
