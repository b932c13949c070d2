import { mensajeDeError } from '#data/cloud/errores'
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import type { ListaVentas } from './ListaVentas'

/** Has older sales read behind what already shows the others. Where that fails it is told: what is there would only look complete. */
export async function conAnteriores(traer: (ventas: ListaVentas) => Promise<unknown>): Promise<void> {
  const base = baseLocalAbierta()
  try {
    await traer(buscar('ListaVentas'))
  } catch (error) {
    // Whoever was looking at them has left.
    if (base !== baseLocalAbierta()) return
    const porque = mensajeDeError(error, 'inténtalo otra vez')
    mostrarAviso('Ventas', `Faltan ventas de antes: ${porque}`, { error })
  }
}
