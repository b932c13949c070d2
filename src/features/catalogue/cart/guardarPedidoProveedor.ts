import { entradaPedido } from '#features/suppliers/entradasPedido'
import { guardarTxtPedido } from '#features/suppliers/guardarTxtPedido'
import type { CarritoLocal } from '../CarritoLocal'

/** The cart as a text file for the supplier. */
export const guardarPedidoProveedor = (carrito: CarritoLocal): Promise<void> =>
  guardarTxtPedido(
    () =>
      carrito.vendibles.map(({ articulo, cantidadVenta, cantidadCotizacion }) =>
        entradaPedido({ articulo, cantidad: cantidadVenta || cantidadCotizacion }),
      ),
    `pedido_proveedor_carrito_${Date.now()}.txt`,
  )
