import type { DetalleVenta } from '#business/document/DocumentoVenta'
import { formaDelAnticipo } from './formaDelAnticipo'
import { formaDelSaldo } from './formaDelSaldo'

/** How a sale was really paid, where what came in with it doesn't tell: an invoice and its preview say the same. */
export const formaPropuesta = async (venta: DetalleVenta): Promise<string | undefined> =>
  (await formaDelSaldo(venta)) ?? formaDelAnticipo(venta)
