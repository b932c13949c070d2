/** For other lists that bring products, as a wholesaler's of auto parts. */
export { ImportacionProductos, type ListaDeProductos } from './ImportacionProductos'
export type { FilaProducto } from './leerProductos'
