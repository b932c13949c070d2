import type { EdicionRapida } from '#business/article/EdicionRapida'

export { leerCantidadArticulo } from './cantidadArticulo'
export { repartirExistencia } from './repartirExistencia'

/** From then on `buscar('ServicioIngresos')` knows who brought what. */
export async function cargarIngresos(): Promise<void> {
  const { obtenerIngresos } = await import('./receipts/ServicioIngresos')
  const { ingresos, lineas } = obtenerIngresos()
  await Promise.all([ingresos.carga, lineas.carga])
}

/** Of which size, batch and numbers pieces are, as far as nobody has said it. */
export const preguntarMercancia: typeof import('./preguntarMercancia').preguntarMercancia = async (...de) =>
  (await import('./preguntarMercancia')).preguntarMercancia(...de)

export const aplicarEdicionRapida = async (edicion: EdicionRapida): Promise<boolean> =>
  (await import('./aplicarEdicionRapida')).aplicarEdicionRapida(edicion)
