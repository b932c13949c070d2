/*
 * Renews the session if need be, sends the request, and on an expired or invalid session forces
 * one renewal and tries once more.
 */
import { ErrorLogin } from '#platform/ErrorLogin'
import { buscar } from '#registry'
import { pedirLogin } from './ClienteLogin'

/** Asks the login server as whoever is signed in. An expired session is renewed on the way. */
export async function pedirConSesion(
  metodo: Parameters<typeof pedirLogin>[0],
  ruta: string,
  cuerpo?: Record<string, unknown>,
): Promise<Record<string, unknown>> {
  const servicio = buscar('ServicioSesion')
  // Reads the token at each call, so the second try goes out with the renewed one.
  const pedir = () => {
    const { token } = buscar('EstadoSesion')
    if (!token) throw new ErrorLogin('sin_sesion', 'Inicia sesión con tu cuenta en la nube.')
    return pedirLogin(metodo, ruta, { cuerpo, token })
  }
  await servicio.renovarSesion()
  try {
    return await pedir()
  } catch (error) {
    const vencida =
      error instanceof ErrorLogin && ['token_expirado', 'sesion_invalida'].includes(error.codigo)
    if (!vencida) throw error
    // A failure of this second try goes straight to the caller; there is no third.
    if (await servicio.renovarSesion({ forzar: true })) return pedir()
    await servicio.manejarSesionPerdida()
    throw error
  }
}
