import { mostrarAviso } from '#ui/dialogs/avisos'
import type { ControladorVenta } from './ControladorVenta'
import { pedirProductoLibre } from './preguntas'

/** Asks for something that isn't in the catalogue, and puts it on the ticket. */
export async function agregarProductoLibre(caja: ControladorVenta): Promise<void> {
  const { buscador, lineas } = caja
  // The sale before may still be on its way to the disk: what comes now is for the next customer.
  lineas.paraLoQueSigue()
  const paraQuien = lineas.paraQuien()
  const { respuesta: producto, siguiente } = await pedirProductoLibre(caja.actual.conIva, buscador.noHallado)
  const para = producto && (await paraQuien())
  if (para) {
    if (para === caja.actual) buscador.dejar()
    const { descripcion, cantidad, precioUnitario } = producto
    if (lineas.agregarLineaLibre(descripcion, cantidad, precioUnitario, para))
      mostrarAviso('Producto libre', 'Línea agregada al documento')
  }
  if (siguiente) lineas.escanear(siguiente)
}
