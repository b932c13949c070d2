/** What other features may ask about payments. */
export { elegirCobro } from './charge/elegirCobro'
export { elegirFormaPago } from './ventanas'
