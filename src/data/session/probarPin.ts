import { acceso } from '#data/access/acceso'
import type { PruebaPin } from '#platform/Acceso'
import { buscar } from '#registry'

/** Whether the PIN belongs to that name. Wrong ones count wherever they are typed, and too many lock the name. */
export const probarPin = (nombre: string, pin: string): Promise<PruebaPin> =>
  acceso().probarPin(buscar('EstadoAcceso').cuentaLigada, nombre, pin)

/** "59 s", "2 min". */
export function textoEsperaBloqueo(ms: number): string {
  const segundos = ms < 0 ? 0 : Math.trunc(ms / 1000) + 1
  return segundos < 60 ? `${segundos} s` : `${Math.ceil(segundos / 60)} min`
}

/** `siNo`: what to say of a PIN that is merely wrong; `salida`: another way in, if there is one. */
export const textoPinRechazado = (espera: number, siNo: string, salida = '') =>
  espera > 0 ? `Demasiados intentos. Espera ${textoEsperaBloqueo(espera)}${salida}.` : siNo
