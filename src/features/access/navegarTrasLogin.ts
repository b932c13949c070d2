import { requiereAsistenteInicial } from '#data/settings/requiereAsistenteInicial'
import { tomarRutaPendiente } from '#nav/routes/guardias'
import { abrirRuta, limpiarYAbrirRuta } from '#nav/routes/navegador'
import { buscar, buscarOpcional } from '#registry'

/** Whoever is in sees what he had asked for before, else the page on which he had locked the till. */
export function navegarTrasLogin() {
  const pedida = tomarRutaPendiente()
  const dejada = buscarOpcional('EstadoBloqueo')?.tomarPagina(buscar('EstadoSesion').usuarioActual.idUsuario)
  void limpiarYAbrirRuta('/')
  if (requiereAsistenteInicial()) void abrirRuta('/asistente-inicial')
  else if (pedida) void abrirRuta(pedida)
  else if (dejada) volverA(dejada)
}

/** As it was left, where it waits in the background. */
function volverA(ruta: string) {
  const pendientes = buscarOpcional('ServicioPendientes')
  const [ultima] = pendientes?.lista ?? []
  if (ultima && ruta.startsWith(ultima.ruta)) pendientes?.retomar(ultima)
  else if (ruta !== '/') void abrirRuta(ruta)
}
