import { requiereAsistenteInicial } from '#data/settings/requiereAsistenteInicial'
import { tomarRutaPendiente } from '#nav/routes/guardias'
import { abrirRuta, limpiarYAbrirRuta } from '#nav/routes/navegador'
import { buscar, buscarOpcional } from '#registry'

/** Whoever is in sees what he had asked for before, else the page on which he had locked the till. */
export function navegarTrasLogin() {
  const { idUsuario } = buscar('EstadoSesion').usuarioActual
  const dejada = buscarOpcional('EstadoBloqueo')?.tomarPagina(idUsuario)
  const destino = tomarRutaPendiente() ?? dejada
  void limpiarYAbrirRuta('/')
  if (requiereAsistenteInicial()) void abrirRuta('/asistente-inicial')
  else if (destino && destino !== '/') void abrirRuta(destino)
}
