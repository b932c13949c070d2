import type { EdicionRapida } from '#business/article/EdicionRapida'

export { leerCantidadArticulo } from './cantidadArticulo'
export { ofrecerEnvases } from './containers/ofrecerEnvases'
export { repartirExistencia } from './repartirExistencia'

export const aplicarEdicionRapida = async (edicion: EdicionRapida): Promise<void> =>
  (await import('./aplicarEdicionRapida')).aplicarEdicionRapida(edicion)
