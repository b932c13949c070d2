import { obtenerControladorVenta } from '#features/pos/puertas'
import { mostrarAviso } from '#ui/dialogos/avisos'
import { elegirOpcion } from '#ui/dialogos/dialogos'
import type { CarritoLocal } from '../CarritoLocal'

/** Into the open ticket or a new one; what doesn't go in stays in the cart. Answers false when nobody chose. */
export async function llevarAVenta(carrito: CarritoLocal): Promise<boolean> {
  const caja = obtenerControladorVenta()
  await caja.abierta
  if (caja.actual.lineas.length > 0) {
    const destino = await elegirOpcion('¿Dónde agregar los artículos?', [
      { valor: 'actual', etiqueta: 'Sumar a la venta actual', icono: 'playlist_add' },
      {
        valor: 'nueva',
        etiqueta: 'En una venta nueva',
        detalle: 'Iniciar un ticket limpio para los artículos del carrito',
        icono: 'add_shopping_cart',
      },
    ])
    if (!destino) {
      mostrarAviso('Carrito', 'Importación cancelada. Los artículos se conservan en el carrito.')
      return false
    }
    if (destino === 'nueva') caja.nuevaPestana()
  }
  for (const { articulo, cantidadVenta, cantidadCotizacion, precioUnitario, texto } of carrito.lineas) {
    const cantidad = cantidadVenta + cantidadCotizacion
    const entro = await caja.agregarArticulo(articulo, cantidad, { precio: precioUnitario, nombre: texto })
    if (entro) carrito.quitar(articulo.idArticulo)
  }
  mostrarAviso(
    'Carrito',
    carrito.unidades === 0
      ? 'Artículos cargados en la venta con éxito.'
      : 'Algunos artículos no entraron en la venta; se quedan en el carrito.',
    { segundos: 4 },
  )
  return true
}
