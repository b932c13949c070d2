import { type CuentaDelEquipo, leerCuentas } from './CuentasDelEquipo'
import { verificarClaveCuenta } from './claveCuenta'
import { bloqueoPin, limpiarIntentosPin, registrarFalloPin, textoEsperaBloqueo } from './intentosPin'
import { ADMINISTRADOR, normalizarUsuario, type UsuarioLocal, verificarUsuarioLocal } from './UsuariosLocales'

export type PruebaPin =
  | { bien: true; vendedor: UsuarioLocal; cuenta?: undefined }
  | { bien: true; cuenta: CuentaDelEquipo; vendedor?: undefined }
  /** `espera`: for how many milliseconds nobody may try under that name; 0: he may at once. */
  | { bien: false; espera: number }

/** Who opens this device with a PIN under that name: an account by its e-mail, whoever runs the shop as "administrador". */
export async function cuentasDe(nombre: string): Promise<CuentaDelEquipo[]> {
  const usuario = normalizarUsuario(nombre)
  return (await leerCuentas()).filter(
    ({ pin, correo, rol }) =>
      pin && (usuario === ADMINISTRADOR ? rol === 'ADMINISTRADOR' : correo === usuario),
  )
}

/** Whoever has two names has no more tries than others. */
const nombreDeIntentos = (nombre: string, [cuenta]: readonly CuentaDelEquipo[]) =>
  cuenta?.rol === 'ADMINISTRADOR' ? ADMINISTRADOR : normalizarUsuario(nombre)

/** Whether the PIN belongs to that name. Wrong ones count wherever they are typed, and too many lock the name. */
export async function probarPin(nombre: string, pin: string): Promise<PruebaPin> {
  const cuentas = await cuentasDe(nombre)
  const contados = nombreDeIntentos(nombre, cuentas)
  const espera = await bloqueoPin(contados)
  if (espera > 0) return { bien: false, espera }
  const cuenta = await verificarClaveCuenta(pin, cuentas)
  const vendedor = cuentas.length ? undefined : await verificarUsuarioLocal(nombre, pin)
  if (!cuenta && !vendedor) return { bien: false, espera: await registrarFalloPin(contados) }
  await limpiarIntentosPin(contados)
  return cuenta ? { bien: true, cuenta } : { bien: true, vendedor: vendedor! }
}

/** He has proved in another way who he is. */
export const olvidarFallosPin = async (nombre: string) =>
  limpiarIntentosPin(nombreDeIntentos(nombre, await cuentasDe(nombre)))

/** `siNo`: what to say of a PIN that is merely wrong; `salida`: another way in, if there is one. */
export const textoPinRechazado = (espera: number, siNo: string, salida = '') =>
  espera > 0 ? `Demasiados intentos. Espera ${textoEsperaBloqueo(espera)}${salida}.` : siNo
