/** What other features may ask about payments. */
import type { Permiso } from '#business/consent/pedirPermiso'
import type { DetalleVenta } from '#business/document/DocumentoVenta'
import type { abonarConCobro as abonar } from './charge/abonarConCobro'

export { elegirCobro } from './charge/elegirCobro'
export { elegirFormaPago } from './ventanas'

/** A payment on a credit sale, charged by terminal or link. Nothing where it came to nothing. */
export const abonarConCobro = async (...de: Parameters<typeof abonar>): ReturnType<typeof abonar> =>
  (await import('./charge/abonarConCobro')).abonarConCobro(...de)

/** A sale that was paid by terminal or link is taken back: does the money go back to the card? */
export const ofrecerReembolsos = async (venta: DetalleVenta, permiso: Permiso): Promise<void> =>
  (await import('./refund/ofrecerReembolsos')).ofrecerReembolsos(venta, permiso)
