import { acceso } from '#data/access/acceso'
import { textoEsperaBloqueo } from '#data/session/probarPin'

/** It stays on this till, as a digest. */
export const guardarPinEmpleado = (idEmpleado: string, pin: string): Promise<void> =>
  acceso().fijarPinJornada(idEmpleado, pin)

/** Why this PIN opens nothing; nothing where it is right. */
export async function fallaDePin(idEmpleado: string, pin: string): Promise<string | undefined> {
  const prueba = await acceso().probarPinJornada(idEmpleado, pin)
  if (!prueba) return 'En este equipo aún no tiene PIN: pídele al dueño que le ponga uno aquí.'
  const { bien, espera, visto } = prueba
  if (bien) return undefined
  const falla = visto ? 'PIN incorrecto' : 'Demasiados intentos'
  return espera > 0 ? `${falla}. Espera ${textoEsperaBloqueo(espera)}.` : falla
}
