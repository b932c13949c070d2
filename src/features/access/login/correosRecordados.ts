/** The addresses that the entrance remembers. */
import { leerTexto } from '#data/database/valores'
import { plataforma } from '#platform/Plataforma'

const RECORDAR = 'auth_recordar_datos'
const RECORDADO = 'auth_usuario_recordado'
const REGISTRADO = 'auth_correo_registrado_aqui'
const INTENTADO = 'auth_correo_intentado_aqui'
const POR_CONFIRMAR = 'auth_correo_confirmacion_pendiente'

const leer = (clave: string) => leerTexto(plataforma().preferencias.leer(clave)).trim()

export const recordarUsuario = () => plataforma().preferencias.leer(RECORDAR) === true
export const usuarioRecordado = () => (recordarUsuario() ? leer(RECORDADO) : '')

export async function recordarDatos(recordar: boolean, correo: string): Promise<void> {
  const { preferencias } = plataforma()
  await preferencias.guardar(RECORDAR, recordar)
  await (recordar ? preferencias.guardar(RECORDADO, correo.trim()) : preferencias.quitar(RECORDADO))
}

const guardar = (clave: string, correo: string): Promise<void> => {
  const { preferencias } = plataforma()
  const limpio = correo.trim().toLowerCase()
  return limpio ? preferencias.guardar(clave, limpio) : preferencias.quitar(clave)
}

export const correoPorConfirmar = () => leer(POR_CONFIRMAR)
export const guardarCorreoPorConfirmar = (correo: string) => guardar(POR_CONFIRMAR, correo)

/** Of an account that was made on this device and hasn't been opened yet. */
export const correoRegistradoAqui = () => leer(REGISTRADO)
export const guardarCorreoRegistrado = (correo: string) => guardar(REGISTRADO, correo)

/** With which somebody asked for an account here: where the answer was lost, nobody knows whether it was made. */
export const correoIntentadoAqui = () => leer(INTENTADO)
export const guardarCorreoIntentado = (correo: string) => guardar(INTENTADO, correo)
