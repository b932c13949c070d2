/** What other features may ask about payments. */
import type { abonarConCobro as abonar } from './charge/abonarConCobro'
import type { ofrecerReembolsos as ofrecer } from './refund/ofrecerReembolsos'

export { elegirCobro } from './charge/elegirCobro'
export { elegirFormaPago } from './ventanas'

/** A payment on a credit sale, charged by terminal or link. Nothing where it came to nothing. */
export const abonarConCobro = async (...de: Parameters<typeof abonar>): ReturnType<typeof abonar> =>
  (await import('./charge/abonarConCobro')).abonarConCobro(...de)

/** A sale that cards paid for is taken back, some of it, or one payment on it: does the money go back to the card? */
export const ofrecerReembolsos = async (...de: Parameters<typeof ofrecer>): Promise<void> =>
  (await import('./refund/ofrecerReembolsos')).ofrecerReembolsos(...de)
