import { cerrarSesionOBloquear } from '#features/access/salir'
import { navegador } from '#nav/routes/navegador'
import { buscarOpcional } from '#registry'
import { siguePendiente } from '../siguePendiente'

/** Leaves the device to whoever comes next. False when nobody is in. */
export function bloqueoRapido(): boolean {
  if (!buscarOpcional('EstadoSesion')?.tieneSesion || navegador.pagina?.nombre === '/auth-usuarios')
    return false
  if (!siguePendiente()) void cerrarSesionOBloquear()
  return true
}
