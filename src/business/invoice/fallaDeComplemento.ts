import type { AbonoVenta } from '../document/AbonoVenta'
import type { ResumenVenta } from '../document/DocumentoVenta'
import type { CfdiLeido } from './CfdiLeido'

/** Why a payment needs no complement to this invoice, in words. */
export function fallaDeComplemento(
  { metodoPago, fecha, total, subTotal, descuento }: CfdiLeido,
  venta: Pick<ResumenVenta, 'total'>,
  { fechaAbono }: Pick<AbonoVenta, 'fechaAbono'>,
  /** What the complements of its other payments come to. */
  cubierto = 0,
): string | undefined {
  if (metodoPago !== 'PPD') return 'Su factura es PUE: ya cuenta como pagada y no lleva complemento.'
  if (cubierto > total - 0.01)
    return 'Los complementos de otros abonos ya cubren su factura: este cobro está de más y no lleva complemento.'
  // VAT may have been put on top, or taken out of what was charged.
  const cubreTodo = [total, subTotal - descuento].some(importe => Math.abs(importe - venta.total) < 0.05)
  if (cubreTodo || !fechaAbono || fechaAbono >= new Date(fecha)) return undefined
  return 'Su factura sólo cubre lo que faltaba por pagar: este abono es anterior y no lleva complemento.'
}
