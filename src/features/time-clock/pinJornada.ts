import { guardarSeguro, leerSeguro } from '#data/secure/colaSegura'
import { hashPin, verificarHashPin } from '#data/secure/pin'
import {
  bloqueoPin,
  limpiarIntentosPin,
  registrarFalloPin,
  textoEsperaBloqueo,
} from '#data/session/intentosPin'

const claveDe = (idEmpleado: string) => `jornada_pin_${idEmpleado.trim().toLowerCase()}`

/** It stays on this till, as a digest. */
export const guardarPinEmpleado = async (idEmpleado: string, pin: string): Promise<void> => {
  await guardarSeguro(claveDe(idEmpleado), await hashPin(pin))
  await limpiarIntentosPin(claveDe(idEmpleado))
}

/** Why this PIN opens nothing; nothing where it is right. */
export async function fallaDePin(idEmpleado: string, pin: string): Promise<string | undefined> {
  const clave = claveDe(idEmpleado)
  const espera = await bloqueoPin(clave)
  if (espera > 0) return `Demasiados intentos. Espera ${textoEsperaBloqueo(espera)}.`
  const guardado = await leerSeguro(clave)
  if (!guardado) return 'En este equipo aún no tiene PIN: pídele al dueño que le ponga uno aquí.'
  if (await verificarHashPin(pin, guardado)) {
    await limpiarIntentosPin(clave)
    return undefined
  }
  const bloqueo = await registrarFalloPin(clave)
  return bloqueo > 0 ? `PIN incorrecto. Espera ${textoEsperaBloqueo(bloqueo)}.` : 'PIN incorrecto'
}
