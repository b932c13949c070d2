import { agruparPedidoProveedor } from '#features/suppliers/textoPedido'
import { plataforma } from '#platform/Plataforma'
import { avisoError, mostrarAviso } from '#ui/dialogos/avisos'
import type { CarritoLocal } from '../CarritoLocal'

/** What the cart has, as a text that a supplier can read. */
export async function guardarPedidoProveedor(carrito: CarritoLocal): Promise<void> {
  const texto = agruparPedidoProveedor(
    carrito.lineas.map(({ articulo: { sku, skuProveedor }, cantidadVenta, cantidadCotizacion }) => ({
      cantidad: cantidadVenta || cantidadCotizacion,
      sku,
      skuProveedor,
    })),
  )
  if (!texto) {
    return mostrarAviso('Proveedor', 'No hay SKU/SKU proveedor válidos para generar el archivo')
  }
  try {
    const nombre = `pedido_proveedor_carrito_${Date.now()}.txt`
    const bytes = new TextEncoder().encode(texto)
    if (await plataforma().sistema.guardarArchivo(nombre, bytes, 'text/plain')) {
      mostrarAviso('Proveedor', 'TXT generado correctamente')
    }
  } catch (error) {
    await avisoError('No se pudo generar el TXT para proveedor', { titulo: 'Proveedor', error })
  }
}
