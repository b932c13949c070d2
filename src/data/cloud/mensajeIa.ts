import { ErrorApi, esRutaNoEncontrada, mensajeDeError } from '#data/cloud/errores'
import { conCuenta } from '#data/sync/operaciones'

/** The AI works in the cloud, and for nobody without an account there. */
export const hayCuentaIa = (): boolean => conCuenta()

export const SIN_CUENTA_IA = 'La IA trabaja en la nube: entra con tu cuenta para usarla.'
const SIN_SERVICIO = 'La nube de tu negocio todavía no ofrece esta ayuda.'

/** Why the AI gave no answer, in words that are about it. */
export function mensajeIa(error: unknown, siNo?: string): string {
  if (error instanceof ErrorApi && error.causa === 'modo_sin_cuenta') return SIN_CUENTA_IA
  if (esRutaNoEncontrada(error)) return SIN_SERVICIO
  return mensajeDeError(error, siNo)
}
