import { formatearCantidad, formatearDinero } from '#ui/text/formato'
import type { Articulo } from '../article/Articulo'
import { costoConIva, precioConIva } from './precioConIva'
import type { TarifasGremio } from './reglasPrecio'

/** What the shop loses with each whole package, at what a kilo costs now. */
export const perdidaEmpaque = (
  { kilosPorEmpaque = 0, precioEmpaque = 0 }: Pick<Articulo, 'kilosPorEmpaque' | 'precioEmpaque'>,
  costoKilo: number,
): number => (precioEmpaque > 0 ? Math.max(costoKilo * kilosPorEmpaque - precioEmpaque, 0) : 0)

type PreciosGremio = TarifasGremio['precios']

/** Which other prices of a product, for many, for a package or for the trade, no longer pay for what it costs. */
export function preciosBajoCosto(articulo: Articulo, gremio: PreciosGremio = {}): string[] {
  const { precioMayoreo, cantidadMinMayoreo = 0, kilosPorEmpaque = 0, precioEmpaque = 0 } = articulo
  const costo = costoConIva(articulo)
  const queda = (cual: string, pagado: number, cuesta = costo) =>
    pagado > 0 && cuesta - pagado >= 0.01
      ? [`${cual} está en ${formatearDinero(pagado)}, y cuesta ${formatearDinero(cuesta)}`]
      : []
  return [
    ...queda('el mayoreo', cantidadMinMayoreo > 0 ? precioConIva(precioMayoreo ?? 0) : 0),
    ...queda(
      `el empaque de ${formatearCantidad(kilosPorEmpaque)} kg`,
      precioEmpaque,
      costo * kilosPorEmpaque,
    ),
    ...queda('el precio de mecánico', precioConIva(gremio.mecanico ?? 0)),
    ...queda('el precio de taller', precioConIva(gremio.taller ?? 0)),
    ...queda('el precio de flotilla', precioConIva(gremio.mayoreo ?? 0)),
  ]
}

interface QuePrecios {
  /** He may know what it cost. */
  readonly conCosto: boolean
  readonly gremio?: PreciosGremio
}

/**
 * Which other prices of a product don't go with the one that it has got: whoever types a price or brings a list thinks of one piece.
 */
export function preciosDesfasados(articulo: Articulo, { conCosto, gremio }: QuePrecios): string[] {
  const { precioVenta, precioMayoreo = 0, cantidadMinMayoreo = 0 } = articulo
  const [precio, mayoreo] = [precioVenta, precioMayoreo].map(precioConIva) as [number, number]
  return [
    ...(cantidadMinMayoreo > 0 && mayoreo > precio
      ? [`el mayoreo está en ${formatearDinero(mayoreo)}, y uno solo en ${formatearDinero(precio)}`]
      : []),
    ...(conCosto ? preciosBajoCosto(articulo, gremio) : []),
  ]
}
