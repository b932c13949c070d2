import { formatearCantidad, formatearDinero } from '#ui/text/formato'
import type { Articulo } from '../article/Articulo'
import { costoConIva, precioConIva } from './precioConIva'

/** What the shop loses with each whole package, at what a kilo costs now. */
export const perdidaEmpaque = (
  { kilosPorEmpaque = 0, precioEmpaque = 0 }: Pick<Articulo, 'kilosPorEmpaque' | 'precioEmpaque'>,
  costoKilo: number,
): number => (precioEmpaque > 0 ? Math.max(costoKilo * kilosPorEmpaque - precioEmpaque, 0) : 0)

/**
 * Which other prices of a product don't go with the one that it has got: whoever types a price or brings a list thinks of one piece.
 * `conCosto`: he may know what it cost.
 */
export function preciosDesfasados(articulo: Articulo, conCosto: boolean): string[] {
  const { precioMayoreo = 0, cantidadMinMayoreo = 0, kilosPorEmpaque = 0, precioEmpaque = 0 } = articulo
  const [precio, mayoreo] = [articulo.precioVenta, precioMayoreo].map(precioConIva) as [number, number]
  const pierde = conCosto && perdidaEmpaque(articulo, costoConIva(articulo)) >= 0.01
  return [
    ...(cantidadMinMayoreo > 0 && mayoreo > precio
      ? [`el mayoreo está en ${formatearDinero(mayoreo)}, y uno solo en ${formatearDinero(precio)}`]
      : []),
    ...(pierde
      ? [
          `el empaque de ${formatearCantidad(kilosPorEmpaque)} kg está en ${formatearDinero(precioEmpaque)}, y cuesta ${formatearDinero(costoConIva(articulo) * kilosPorEmpaque)}`,
        ]
      : []),
  ]
}
