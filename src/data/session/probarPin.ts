import { verificarClaveCuenta } from './claveCuenta'
import { bloqueoPin, limpiarIntentosPin, registrarFalloPin, textoEsperaBloqueo } from './intentosPin'
import { ADMINISTRADOR, normalizarUsuario, type UsuarioLocal, verificarUsuarioLocal } from './UsuariosLocales'

type Prueba =
  | { bien: true; vendedor?: UsuarioLocal }
  /** `espera`: for how many milliseconds nobody may try under that name; 0: he may at once. */
  | { bien: false; espera: number }

/** Whether the PIN belongs to that name. Wrong ones count wherever they are typed, and too many lock the name. */
export async function probarPin(nombre: string, pin: string): Promise<Prueba> {
  const usuario = normalizarUsuario(nombre)
  const espera = await bloqueoPin(usuario)
  if (espera > 0) return { bien: false, espera }
  const esDueno = usuario === ADMINISTRADOR
  const vendedor = esDueno ? undefined : await verificarUsuarioLocal(usuario, pin)
  if (!(vendedor ?? (esDueno && (await verificarClaveCuenta(pin)))))
    return { bien: false, espera: await registrarFalloPin(usuario) }
  await limpiarIntentosPin(usuario)
  return { bien: true, vendedor }
}

/** `siNo`: what to say of a PIN that is merely wrong; `salida`: another way in, if there is one. */
export const textoPinRechazado = (espera: number, siNo: string, salida = '') =>
  espera > 0 ? `Demasiados intentos. Espera ${textoEsperaBloqueo(espera)}${salida}.` : siNo
