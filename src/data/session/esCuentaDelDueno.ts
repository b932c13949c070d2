import { leerClaimsJwt } from '#platform/leerClaimsJwt'
import { buscarOpcional } from '#registry'

/** Whether who is in now has the owner's account of the cloud: its business is his. What sellers do may go up through it, too. */
export function esCuentaDelDueno(): boolean {
  const { cuentaPropia, token } = buscarOpcional('EstadoSesion') ?? {}
  return cuentaPropia === true && token !== undefined && leerClaimsJwt(token)?.rol === 'dueno'
}
