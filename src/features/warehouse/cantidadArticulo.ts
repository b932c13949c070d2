import type { Articulo } from '#business/article/Articulo'
import { redondear3 } from '#data/database/valores'
import { leerDinero } from '#ui/text/formato'

/** Pieces come whole; what is weighed or measured has up to three decimals. Nothing for what is no such quantity. */
export function leerCantidadArticulo(
  texto: string,
  { permiteDecimales }: Pick<Articulo, 'permiteDecimales'>,
): number | undefined {
  const cantidad = leerDinero(texto)
  if (cantidad === undefined || cantidad < 0) return undefined
  if (permiteDecimales) return redondear3(cantidad)
  return Number.isInteger(cantidad) ? cantidad : undefined
}
