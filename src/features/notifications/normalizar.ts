import { telefonoLocal } from '#ui/fields/leerTelefono'

/** The ten digits, or nothing. */
export function normalizarTelefono10(texto: string): string | undefined {
  const digitos = telefonoLocal(texto)
  return digitos.length === 10 ? digitos : undefined
}

/** An address that a notice can be sent to, or nothing. */
export function normalizarCorreo(texto: string): string | undefined {
  const correo = texto.trim().toLowerCase()
  // biome-ignore lint/suspicious/noControlCharactersInRegex: they are what must not get through
  if (correo.length > 120 || /[<>"'`;\\\s\x00-\x1f]/.test(correo)) return undefined
  return /^[^@]{1,64}@[^@]{1,190}\.[^@.]{2,}$/.test(correo) ? correo : undefined
}
