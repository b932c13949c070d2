import { hoy } from '#ui/hoy'
import { precioPagado } from '../document/totales'
import { promocionesEnUso } from './ListaCampanas'
import { type CondicionesVenta, type ConPrecio, precioDeVenta } from './precioDeVenta'

interface PrecioHoy {
  /** Of one piece, with VAT. */
  readonly pagado: number
  /** "-10% Verano" */
  readonly oferta?: string
}

/** What anybody pays for an article now who takes so many of it: whoever looks it up tells a customer what the till will charge. */
export function precioHoy(
  articulo: ConPrecio,
  cantidad = 1,
  variante?: CondicionesVenta['variante'],
): PrecioHoy {
  const promociones = promocionesEnUso()
  // Offers begin and end with a day.
  const ahora = promociones.length ? hoy() : undefined
  const { deLinea } = precioDeVenta(articulo, { cantidad, variante, promociones, ahora })
  return { pagado: precioPagado(deLinea), oferta: deLinea.etiquetaPromo }
}
