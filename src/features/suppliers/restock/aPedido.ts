import type { EntradaPedido } from '../orders/PedidoProveedor'
import { agregarVariosAPedido } from '../orders/puertas'

/** Puts the marked rows of a list on a supplier order. */
export const aPedido = <T>(entrada: (renglon: T) => EntradaPedido) => ({
  icono: 'add_shopping_cart',
  etiqueta: 'Agregar a pedido',
  alPresionar: async (renglones: readonly T[]) => {
    await agregarVariosAPedido(renglones.map(entrada))
    return true
  },
})
