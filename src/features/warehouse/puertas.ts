/*
 * Lets other code into the warehouse: small helpers are passed on directly, while receipts and
 * quick edits load their modules only when called.
 */
import type { EdicionRapida } from '#business/article/EdicionRapida'

export { leerCantidadArticulo } from './cantidadArticulo'
export { repartirExistencia } from './repartirExistencia'

/** From then on `buscar('ServicioIngresos')` knows who brought what. */
export async function cargarIngresos(): Promise<void> {
  const { obtenerIngresos } = await import('./receipts/ServicioIngresos')
  const { ingresos, lineas } = obtenerIngresos()
  // Receipts and their lines are separate lists; both must be loaded before this resolves.
  await Promise.all([ingresos.carga, lineas.carga])
}

export const aplicarEdicionRapida = async (edicion: EdicionRapida): Promise<boolean> =>
  (await import('./aplicarEdicionRapida')).aplicarEdicionRapida(edicion)
