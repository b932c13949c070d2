/** Who the lock screen greets, and the e-mail that the entrance remembers. */
import { plataforma } from '#platform/Plataforma'
import { buscar } from '#registry'

const NOMBRE = 'bloqueo_nombre_mostrar'
const CORREO = 'bloqueo_correo'
/**
 * This key and the two below are also used under the same names in correosRecordados.ts; renaming
 * one here alone would part what the two modules read and write.
 */
const RECORDAR = 'auth_recordar_datos'
const RECORDADO = 'auth_usuario_recordado'
const POR_CONFIRMAR = 'auth_correo_confirmacion_pendiente'

export interface IdentidadBloqueo {
  nombre: string
  /** A second line, where it says something else. */
  detalle: string
}

/**
 * A missing value, or one that isn't text, reads as empty, so callers need only test for that.
 */
const leer = (clave: string) => {
  const valor = plataforma().preferencias.leer(clave)
  return typeof valor === 'string' ? valor.trim() : ''
}

export function leerIdentidadBloqueo(): IdentidadBloqueo | undefined {
  // The address stands in for a missing name. With neither there is nobody to greet, and the
  // result is undefined.
  const [nombre, correo] = [leer(NOMBRE) || leer(CORREO), leer(CORREO)]
  if (!nombre) return undefined
  return { nombre, detalle: correo.toLowerCase() === nombre.toLowerCase() ? '' : correo }
}

export async function guardarIdentidadBloqueo(correo: string, nombre = ''): Promise<void> {
  const { preferencias } = plataforma()
  // A name with an @ is taken for an address and dropped. The address is then stored as the name
  // with its capitals, and in lower case under its own key.
  const mostrado = nombre.trim().includes('@') ? '' : nombre.trim()
  await preferencias.guardar(NOMBRE, mostrado || correo.trim())
  await preferencias.guardar(CORREO, correo.trim().toLowerCase())
  buscar('EstadoBloqueo').actualizar({ nombre: mostrado || correo })
}

/** Of whoever this device belongs to. */
export const correoDelEquipo = () => leer(CORREO)

export const recordarUsuario = () => plataforma().preferencias.leer(RECORDAR) === true
export const usuarioRecordado = () => (recordarUsuario() ? leer(RECORDADO) : '')

export async function recordarDatos(recordar: boolean, correo: string): Promise<void> {
  const { preferencias } = plataforma()
  await preferencias.guardar(RECORDAR, recordar)
  // Without consent the stored address is removed, not just left unread.
  await (recordar ? preferencias.guardar(RECORDADO, correo.trim()) : preferencias.quitar(RECORDADO))
}

export const correoPorConfirmar = () => leer(POR_CONFIRMAR)

export const guardarCorreoPorConfirmar = (correo: string): Promise<void> => {
  const { preferencias } = plataforma()
  const limpio = correo.trim().toLowerCase()
  // A blank address clears the entry, which is how a pending confirmation is ended.
  return limpio ? preferencias.guardar(POR_CONFIRMAR, limpio) : preferencias.quitar(POR_CONFIRMAR)
}
