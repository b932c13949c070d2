import type { VarianteProducto } from '#business/article/VarianteProducto'
import { redondear3 } from '#data/database/valores'

const sumar = (variantes: readonly VarianteProducto[]) =>
  variantes.reduce((suma, { stock }) => suma + stock, 0)

/**
 * What there is of a product once its sizes say how many they are. Pieces that belonged to no size yet are used up first: of
 * 10 shirts, 4 turn out to be M, and there are still 10.
 */
export function existenciaConVariantes(
  existencia: number,
  antes: readonly VarianteProducto[],
  ahora: readonly VarianteProducto[],
): number {
  const deMas = sumar(ahora) - sumar(antes)
  const sueltas = existencia - sumar(antes)
  const quedan =
    sueltas > 0 ? Math.max(0, sueltas - Math.max(deMas, 0)) : Math.min(0, sueltas - Math.min(deMas, 0))
  return redondear3(sumar(ahora) + quedan)
}
