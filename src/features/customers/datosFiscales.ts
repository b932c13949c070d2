/** Who invoices without giving his name, and what the tax authority wants with it. */
export const PUBLICO_EN_GENERAL = {
  rfc: 'XAXX010101000',
  regimen: '616',
  usoCfdi: 'S01',
  nombre: 'PUBLICO EN GENERAL',
} as const

export const esCodigoPostal = (texto: string) => /^\d{5}$/.test(texto.trim())
