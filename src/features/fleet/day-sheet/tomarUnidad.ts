import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { avisarHecho } from '#ui/dialogs/avisos'
import { obtenerListaAsignaciones } from '../ListaAsignaciones'
import { obtenerListaUnidades } from '../ListaUnidades'

/** Whoever works here now drives it from today on, and no longer the one that he had. */
export async function tomarUnidad(unidad: string): Promise<void> {
  const asignaciones = obtenerListaAsignaciones()
  const dejada = obtenerListaUnidades().porUuid(asignaciones.unidadDe(obtenerListaUsuarios().yo))
  await asignaciones.tomar(unidad)
  const queda = dejada ? ` ${dejada.nombre} queda sin chofer.` : ''
  avisarHecho(`Unidad lista. Captura odómetro e inicia la ruta.${queda}`, 'Flota')
}
