import { mostrarAviso } from '#ui/dialogs/avisos'
import type { ControladorVenta } from './ControladorVenta'
import { pedirProductoLibre } from './preguntas'

/** Asks for something that isn't in the catalogue, and puts it on the ticket. */
export async function agregarProductoLibre(caja: ControladorVenta): Promise<void> {
  const { buscador } = caja
  const { respuesta: producto, siguiente } = await pedirProductoLibre(caja.actual.conIva, buscador.noHallado)
  if (producto) {
    buscador.dejar()
    // The sale before may still be on its way to the disk: what comes now is for the next customer.
    await caja.lista()
    if (caja.agregarLineaLibre(producto.descripcion, producto.cantidad, producto.precioUnitario))
      mostrarAviso('Producto libre', 'Línea agregada al documento')
  }
  if (siguiente) caja.lineas.escanear(siguiente)
}
