/** What other features may ask of the goods that were received. */
export { comprasDe } from './comprasDe'
export { costoSinIva } from './Ingreso'
