import { acceso } from '#data/access/acceso'
import { probarPin, textoEsperaBloqueo, textoPinRechazado, usuarioLlamado } from '#data/session/probarPin'
import type { EmpleadoJornada } from './EmpleadoJornada'

/** It stays on this till, as a digest. */
export const guardarPinEmpleado = (idEmpleado: string, pin: string): Promise<void> =>
  acceso().fijarPinJornada(idEmpleado, pin)

/** His PIN for the clock stays where he got it. At another branch it is the one with which he comes in there. */
async function fallaDePinDeEntrada(nombre: string, pin: string): Promise<string | undefined> {
  const usuario = await usuarioLlamado(nombre)
  if (!usuario) return 'En este equipo aún no tiene PIN: pídele al dueño que le ponga uno aquí.'
  const prueba = await probarPin(usuario, pin)
  return prueba.bien ? undefined : textoPinRechazado(prueba.espera, 'PIN incorrecto')
}

/** Why this PIN opens nothing; nothing where it is right. */
export async function fallaDePin(
  { idUuid, nombre }: Pick<EmpleadoJornada, 'idUuid' | 'nombre'>,
  pin: string,
): Promise<string | undefined> {
  const prueba = await acceso().probarPinJornada(idUuid, pin)
  if (!prueba) return fallaDePinDeEntrada(nombre, pin)
  const { bien, espera, visto } = prueba
  if (bien) return undefined
  const falla = visto ? 'PIN incorrecto' : 'Demasiados intentos'
  return espera > 0 ? `${falla}. Espera ${textoEsperaBloqueo(espera)}.` : falla
}
