import { CLAVE_SIN_CUENTA } from '#data/database/archivosBase'
import { buscarOpcional } from '#registry'

/**
 * Tail of the keys under which drafts and lists of one user in one business are kept: "3.12". Sellers of this device
 * have numbers of their own, so nobody sees another one's half-done work.
 */
export function claveUsuarioEmpresa(): string {
  const usuario = buscarOpcional('EstadoSesion')?.usuarioActual.idUsuario ?? 0
  const negocio = buscarOpcional('BaseLocal')?.claveEmpresa ?? CLAVE_SIN_CUENTA
  const clave = `${usuario}.0`
  return negocio === CLAVE_SIN_CUENTA ? clave : `${clave}.${negocio}`
}
