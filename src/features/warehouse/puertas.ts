import type { EdicionRapida } from '#business/article/EdicionRapida'

export { obtenerSeries } from '#business/goods/ListaSeries'
export { leerCantidadArticulo } from './cantidadArticulo'
export { ofrecerEnvases } from './containers/ofrecerEnvases'
export { repartirExistencia } from './repartirExistencia'
export { anotarSeries } from './serials/seriesDeVenta'

/** From then on `buscar('ServicioIngresos')` knows who brought what. */
export async function cargarIngresos(): Promise<void> {
  const { obtenerIngresos } = await import('./receipts/ServicioIngresos')
  const { ingresos, lineas } = obtenerIngresos()
  await Promise.all([ingresos.carga, lineas.carga])
}

export const aplicarEdicionRapida = async (edicion: EdicionRapida): Promise<boolean> =>
  (await import('./aplicarEdicionRapida')).aplicarEdicionRapida(edicion)
