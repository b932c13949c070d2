import { ErrorLogin, pedirLogin } from '#data/session/ClienteLogin'
import { guardarClaveCuentaLocal, hayClaveCuentaLocal } from '#data/session/claveCuenta'
import { limpiarIntentosPin } from '#data/session/intentosPin'
import { ADMINISTRADOR } from '#data/session/UsuariosLocales'
import { buscar } from '#registry'
import { avisarHecho, mostrarAviso } from '#ui/dialogs/avisos'
import { pedirPinEquipo } from './DialogoPin'

const INTENTOS = 5

const token = () => {
  const { token } = buscar('EstadoSesion')
  if (!token) throw new ErrorLogin('sin_sesion', 'No hay sesión para verificar el PIN')
  return token
}

/** The PIN of the account, for its other devices. Not being able to is no reason to stop. */
export const subirPinCuenta = async (pin: string): Promise<void> => {
  if (!buscar('EstadoSesion').token) return
  await pedirLogin('PUT', '/v1/cuenta/pin', { cuerpo: { pin }, token: token() }).catch(() => {})
}

/**
 * After signing in: from now on this device opens with a PIN, without internet. One that the account already has is
 * typed here once; only an account that surely has none gets a new one.
 */
export async function asegurarPinCuenta(): Promise<void> {
  if (await hayClaveCuentaLocal()) return
  const respuesta = await pedirLogin('GET', '/v1/cuenta/pin', { token: token() }).catch(() => undefined)
  if (respuesta?.tiene_pin === true) return escribirPinExistente()
  const pin = await pedirPinEquipo({
    titulo: 'Crea tu PIN',
    mensaje:
      'Con el PIN entras a este equipo aunque no haya internet. Tu contraseña de la cuenta sigue siendo otra. Si lo olvidas, soporte te ayuda a restablecerlo.',
  })
  if (!pin) return
  await guardarPin(pin)
  if (respuesta) await subirPinCuenta(pin)
}

/** He has just come in with his account, and says that he forgot the PIN: its owner, and nobody else, chooses another. */
export async function cambiarPinOlvidado(esDueno: boolean): Promise<void> {
  if (!esDueno) {
    if (await hayClaveCuentaLocal())
      mostrarAviso('PIN', 'Solo el dueño puede elegir otro PIN para este equipo.')
    return
  }
  const pin = await pedirPinEquipo({
    titulo: 'Elige otro PIN',
    mensaje: 'Reemplaza al que olvidaste. Con él entras a este equipo aunque no haya internet.',
  })
  if (!pin) return
  await guardarPin(pin)
  await limpiarIntentosPin(ADMINISTRADOR)
  await subirPinCuenta(pin)
  avisarHecho('Desde ahora este equipo abre con tu PIN nuevo.')
}

const guardarPin = (pin: string) => guardarClaveCuentaLocal(pin, buscar('EstadoSesion').usuarioActual.rol)

async function escribirPinExistente(): Promise<void> {
  for (let i = 0; i < INTENTOS; i++) {
    const pin = await pedirPinEquipo({
      titulo: 'Escribe tu PIN',
      mensaje:
        'Ya tienes un PIN en tu cuenta. Escríbelo una vez en este equipo para entrar sin internet. No crees uno nuevo.',
      existente: true,
    })
    if (!pin) return
    try {
      await pedirLogin('POST', '/v1/cuenta/pin/verificar', { cuerpo: { pin }, token: token() })
      return await guardarPin(pin)
    } catch (error) {
      if (!(error instanceof ErrorLogin))
        return mostrarAviso('Sin conexión', 'No se pudo comprobar el PIN. Inténtalo cuando haya internet.')
      if (error.codigo === 'pin_bloqueado')
        return mostrarAviso('PIN bloqueado', 'Demasiados intentos. Espera unos minutos e inténtalo de nuevo.')
      mostrarAviso('PIN incorrecto', 'Vuelve a escribir tu PIN.')
    }
  }
}
