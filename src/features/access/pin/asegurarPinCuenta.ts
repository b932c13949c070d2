import { cuentaActual } from '#data/session/claveCuenta'
import { niegaPin, tienePinLaCuenta } from '#data/session/pinDeLaCuenta'
import { textoPinRechazado } from '#data/session/probarPin'
import { ErrorLogin } from '#platform/ErrorLogin'
import { buscar } from '#registry'
import { avisarHecho, mostrarAviso } from '#ui/dialogs/avisos'
import { pedirPinEquipo } from '#ui/dialogs/questions/DialogoPin'
import { soporte } from './soporte'

const INTENTOS = 5

/** Whether the account of whoever works here has a PIN; nothing where the cloud doesn't tell. */
export async function cuentaTienePin(): Promise<boolean | undefined> {
  // A session that ran out while he was at work would learn nothing.
  await buscar('ServicioSesion').renovarPronto()
  const { token, cuentaPropia } = buscar('EstadoSesion')
  return token && cuentaPropia ? tienePinLaCuenta(token) : false
}

/**
 * After signing in: from now on he gets back to his work here with a PIN, without internet. One that his account
 * already has is typed here once. Where the cloud doesn't tell, a new one is for this device: only an account that surely has
 * none gets it.
 */
export async function asegurarPinCuenta(): Promise<void> {
  const cuenta = await cuentaActual()
  if (cuenta?.pinPorSubir) return llevarPinALaCuenta()
  if (!cuenta || cuenta.tienePin) return
  const yaTiene = await cuentaTienePin()
  if (yaTiene) return escribirPinExistente()
  const pin = await pedirPinEquipo({
    titulo: 'Crea tu PIN',
    mensaje: `Con el PIN entras a este equipo aunque no haya internet. Tu contraseña de la cuenta sigue siendo otra. Si lo olvidas, ${soporte.llave ? 'soporte te ayuda a restablecerlo' : 'entras con tu cuenta y eliges otro'}.`,
  })
  if (pin) await buscar('ServicioSesion').cambiarPin(pin, '', { soloAqui: yaTiene === undefined })
}

/** He opened this device with a PIN before he had an account; on his next one he needn't choose another. */
async function llevarPinALaCuenta(): Promise<void> {
  for (let i = 0; i < INTENTOS; i++) {
    const pin = await pedirPinEquipo({
      titulo: 'Tu PIN, en todos tus equipos',
      mensaje: 'Escribe el PIN con el que ya abres este equipo: desde ahora es el de tu cuenta.',
      existente: true,
    })
    if (!pin) return
    const rechazo = await buscar('ServicioSesion').cambiarPin(pin, pin)
    if (!rechazo) return
    mostrarAviso('PIN incorrecto', textoPinRechazado(rechazo.espera, 'Vuelve a escribir tu PIN.'))
    // Until then the right one is refused, too.
    if (rechazo.espera > 0) return
  }
}

/** He has just come in with his account, and says that he forgot its PIN. */
export async function cambiarPinOlvidado(): Promise<void> {
  const pin = await pedirPinEquipo({
    titulo: 'Elige otro PIN',
    mensaje: 'Reemplaza al que olvidaste. Con él entras a este equipo aunque no haya internet.',
  })
  if (!pin) return
  await buscar('ServicioSesion').cambiarPin(pin)
  avisarHecho('Desde ahora este equipo abre con tu PIN nuevo.')
}

/** The PIN of his account opens this device, too. */
export async function escribirPinExistente(): Promise<void> {
  for (let i = 0; i < INTENTOS; i++) {
    const pin = await pedirPinEquipo({
      titulo: 'Escribe tu PIN',
      mensaje:
        'Ya tienes un PIN en tu cuenta. Escríbelo una vez en este equipo para entrar sin internet. No crees uno nuevo.',
      existente: true,
    })
    if (!pin) return
    try {
      return await buscar('ServicioSesion').traerPin(pin)
    } catch (error) {
      if (!(error instanceof ErrorLogin))
        return mostrarAviso('Sin conexión', 'No se pudo comprobar el PIN. Inténtalo cuando haya internet.')
      if (error.codigo === 'pin_bloqueado')
        return mostrarAviso('PIN bloqueado', 'Demasiados intentos. Espera unos minutos e inténtalo de nuevo.')
      if (!niegaPin(error))
        return mostrarAviso('PIN', 'No se pudo comprobar ahora. Inténtalo más tarde en tu perfil.')
      mostrarAviso('PIN incorrecto', 'Vuelve a escribir tu PIN.')
    }
  }
}
