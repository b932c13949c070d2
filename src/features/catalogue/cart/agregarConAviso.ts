import type { Articulo } from '#business/article/Articulo'
import { hayMostrador } from '#business/drawer/puedeCobrar'
import { mostrarBannerAviso } from '#ui/dialogs/avisos'
import { type DestinoCarrito, obtenerCarritoLocal } from '../CarritoLocal'
import { abrirCarrito } from './abrirCarrito'

/** Into the cart from where neither it nor the product's row is in sight: a notice tells. */
export function agregarConAviso(articulo: Articulo, destino: DestinoCarrito = 'venta'): void {
  obtenerCarritoLocal().agregar(articulo, 1, destino)
  const para = destino === 'venta' ? 'Agregado para venta' : 'Agregado para cotización'
  mostrarBannerAviso({
    titulo: hayMostrador() ? para : 'Agregado al carrito',
    mensaje: articulo.nombre,
    tono: 'exito',
    segundos: 3,
    accion: { etiqueta: 'Ver carrito', alPresionar: () => void abrirCarrito() },
  })
}
