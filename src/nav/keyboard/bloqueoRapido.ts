import { buscar, buscarOpcional } from '#app/registry'
import type {} from '#data/session/EstadoAcceso'
import type {} from '#data/session/EstadoSesion'
import { perfilSesionCerrada } from '#nav/access/PerfilAcceso'
import type {} from '#nav/access/RolActual'
import { limpiarYAbrirRuta, navegador } from '#nav/routes/navegador'
import type {} from '#nav/shell/ServicioPendientes'
import { mostrarAviso } from '#ui/avisos'

/** Leaves the device to whoever knows its PIN, with the open screen kept for later. False when nobody is in. */
export function bloqueoRapido(): boolean {
  const sesion = buscarOpcional('EstadoSesion')
  if (!sesion?.tieneSesion || navegador.pagina?.nombre === '/auth-usuarios') return false
  if (!buscar('EstadoAcceso').tieneClaveLocal) {
    mostrarAviso('Bloqueo rápido', 'Este equipo no tiene PIN: no hay nada que bloquear.')
    return true
  }
  buscar('ServicioPendientes').dejarEnSegundoPlano()
  sesion.cerrar()
  buscar('RolActual').fijarPerfil(perfilSesionCerrada)
  void limpiarYAbrirRuta('/auth-usuarios')
  return true
}
