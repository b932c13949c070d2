import { acceso } from '#data/access/acceso'
import { ADMINISTRADOR, normalizarUsuario } from '#data/access/reglasVendedor'
import type { PruebaPin } from '#platform/Acceso'
import { buscar } from '#registry'
import { leerCuentas } from './CuentasDelEquipo'
import { leerUsuariosLocales } from './UsuariosLocales'

/** The name with which somebody called so comes in; nothing where he has no PIN on this device. */
export async function usuarioLlamado(nombre: string): Promise<string | undefined> {
  const igual = (otro: string) => normalizarUsuario(otro) === normalizarUsuario(nombre)
  const cuenta = (await leerCuentas()).find(uno => uno.tienePin && (igual(uno.nombre) || igual(uno.correo)))
  if (cuenta) return cuenta.correo || ADMINISTRADOR
  return (await leerUsuariosLocales()).find(({ usuario, activo }) => activo && igual(usuario))?.usuario
}

/** Whether the PIN belongs to that name. Wrong ones count wherever they are typed, and too many lock the name. */
export const probarPin = (nombre: string, pin: string): Promise<PruebaPin> =>
  acceso().probarPin(buscar('EstadoAcceso').cuentaLigada, nombre, pin)

/** "59 s", "2 min". */
export function textoEsperaBloqueo(ms: number): string {
  const segundos = Math.max(0, Math.ceil(ms / 1000))
  return segundos < 60 ? `${segundos} s` : `${Math.ceil(segundos / 60)} min`
}

/** `siNo`: what to say of a PIN that is merely wrong; `salida`: another way in, if there is one. */
export const textoPinRechazado = (espera: number, siNo: string, salida = '') =>
  espera > 0 ? `Demasiados intentos. Espera ${textoEsperaBloqueo(espera)}${salida}.` : siNo
