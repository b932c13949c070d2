import type { EntradaPedido } from '../orders/PedidoProveedor'
import { agregarSugeridosAPedido } from '../orders/puertas'

/** Puts the marked rows of a list on a supplier order; whoever goes back before that finds them still marked. */
export const aPedido = <T>(entrada: (renglon: T) => EntradaPedido) => ({
  icono: 'add_shopping_cart',
  etiqueta: 'Agregar a pedido',
  alPresionar: (renglones: readonly T[]) => agregarSugeridosAPedido(renglones.map(entrada)),
})
