import { avisarHecho } from '#ui/dialogs/avisos'
import { obtenerListaAsignaciones } from '../ListaAsignaciones'

/** Whoever works here now drives it from today on. */
export async function tomarUnidad(unidad: string): Promise<void> {
  await obtenerListaAsignaciones().tomar(unidad)
  avisarHecho('Unidad lista. Captura odómetro e inicia la ruta.', 'Flota')
}
