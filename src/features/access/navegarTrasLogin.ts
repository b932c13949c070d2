import { requiereAsistenteInicial } from '#data/settings/requiereAsistenteInicial'
import { tomarRutaPendiente } from '#nav/routes/guardias'
import { abrirRuta, limpiarYAbrirRuta } from '#nav/routes/navegador'

/** Whoever is in sees the home page, and on it what he had asked for before. */
export function navegarTrasLogin() {
  const pendiente = tomarRutaPendiente()
  void limpiarYAbrirRuta('/')
  if (requiereAsistenteInicial()) void abrirRuta('/asistente-inicial')
  else if (pendiente) void abrirRuta(pendiente)
}
