/** For other lists that bring products, as a wholesaler's of auto parts. */
export { avisoDePrecios } from './avisoDePrecios'
export { ImportacionProductos, type ListaDeProductos } from './ImportacionProductos'
export type { FilaProducto } from './leerProductos'
