import { leerRfc } from '#ui/fields/leerRfc'

/** Who invoices without giving his name, and what the tax authority wants with it. */
export const PUBLICO_EN_GENERAL = {
  rfc: 'XAXX010101000',
  regimen: '616',
  usoCfdi: 'S01',
  nombre: 'PUBLICO EN GENERAL',
} as const

export const esPublicoEnGeneral = ({ rfc }: { readonly rfc: string }) =>
  leerRfc(rfc) === PUBLICO_EN_GENERAL.rfc

export const esCodigoPostal = (texto: string) => /^\d{5}$/.test(texto.trim())

export const esCorreo = (texto: string) => /^[a-z0-9._%+-]+@[a-z0-9.-]+\.[a-z]{2,}$/.test(texto)
