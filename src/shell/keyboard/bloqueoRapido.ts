import { limpiarYAbrirRuta, navegador } from '#nav/routes/navegador'
import { buscar, buscarOpcional } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'

/** Leaves the device to whoever knows its PIN, with the open screen kept for later. False when nobody is in. */
export function bloqueoRapido(): boolean {
  const sesion = buscarOpcional('EstadoSesion')
  if (!sesion?.tieneSesion || navegador.pagina?.nombre === '/auth-usuarios') return false
  if (!buscar('EstadoAcceso').tieneClaveLocal) {
    mostrarAviso('Bloqueo rápido', 'Este equipo no tiene PIN: no hay nada que bloquear.')
    return true
  }
  buscar('ServicioPendientes').dejarEnSegundoPlano()
  buscar('ServicioSesion').bloquear()
  void limpiarYAbrirRuta('/auth-usuarios')
  return true
}
