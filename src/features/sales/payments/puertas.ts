/** For whoever takes payments of his own back. */
export { eliminadoJunto } from './eliminarAbono'
