import type { PaisTelefonoCliente } from '#ui/fields/CampoTelefono'
import { leerTelefono } from '#ui/fields/leerTelefono'
import { soloDigitos } from '#ui/fields/textoCampo'

/** A stored telephone as the field shows it: the country, and the ten digits dialled there. */
export function separarTelefono(telefono: string): { pais: PaisTelefonoCliente; local: string } {
  const digitos = soloDigitos(telefono)
  if (digitos.length === 11 && digitos.startsWith('1')) return { pais: 'usa', local: digitos.slice(1) }
  return { pais: 'mexico', local: digitos.slice(-10) }
}

export const leerPaisTelefono = (valor: unknown): PaisTelefonoCliente =>
  ['US', 'USA'].includes(String(valor).trim().toUpperCase()) ? 'usa' : 'mexico'

/** What was typed into a single field, as it is stored. What is no telephone keeps all its digits. */
export function telefonoConPais(texto: string): string {
  const { local, pais } = leerTelefono(texto)
  return pais === 'usa' ? `1${local}` : local
}

/** As it is stored: ten digits, those of the United States with their "1"; undefined when it is no telephone. */
export function telefonoParaGuardar(pais: PaisTelefonoCliente, texto: string): string | undefined {
  const digitos = soloDigitos(texto)
  if (digitos === '') return ''
  if (digitos.length !== 10) return undefined
  return pais === 'usa' ? `1${digitos}` : digitos
}
