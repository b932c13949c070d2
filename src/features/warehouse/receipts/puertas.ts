/** What other features may ask of the goods that were received. */
export { comprasDe } from './comprasDe'
export { costoSinIva } from './Ingreso'

/** Takes a receipt back once nobody sends it to the cloud again. */
export const retirarIngreso: typeof import('./cancelarIngreso').retirarIngreso = async uuid =>
  (await import('./cancelarIngreso')).retirarIngreso(uuid)
