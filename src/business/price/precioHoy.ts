import { redondear2 } from '#data/database/valores'
import { IVA_GENERAL } from '../document/totales'
import { promocionesEnUso } from './campanas'
import { type ConPrecio, precioDeVenta } from './precioDeVenta'

interface PrecioHoy {
  /** Of one piece, with VAT. */
  readonly pagado: number
  /** "-10% Verano" */
  readonly oferta?: string
}

/** What anybody pays for an article now who takes so many of it: whoever looks it up tells a customer what the till will charge. */
export function precioHoy(articulo: ConPrecio, cantidad = 1): PrecioHoy {
  const { deLinea } = precioDeVenta(articulo, { cantidad, promociones: promocionesEnUso() })
  const { precioUnitario, tasaIva = IVA_GENERAL, etiquetaPromo } = deLinea
  return { pagado: redondear2(precioUnitario * (1 + tasaIva / 100)), oferta: etiquetaPromo }
}
