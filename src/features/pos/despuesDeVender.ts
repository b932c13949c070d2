import { cobradoAlVender } from '#business/document/cobros'
import { trasGuardarVenta } from '#business/document/conVentas'
import type { DetalleVenta } from '#business/document/DocumentoVenta'
import { mensajeDeError } from '#data/cloud/errores'
import { mostrarAviso } from '#ui/dialogs/avisos'

/**
 * Drawer and ticket. The till doesn't wait for them, and a failure is a notice: the sale is saved.
 */
export async function despuesDeVender(venta: DetalleVenta, { sinImpresion = false } = {}): Promise<void> {
  trasGuardarVenta({ ahora: venta })
  try {
    const { abrirCajon, imprimirTicketVenta } = await import('#features/printing/puertas')
    if (!sinImpresion) void imprimirTicketVenta(venta)
    if (cobradoAlVender(venta) > 0) await abrirCajon()
  } catch (error) {
    mostrarAviso(
      'Ventas',
      `La venta ${venta.folio} se guardó, pero no se abrió el cajón: ${mensajeDeError(error, 'ábrelo con su llave')}`,
      {
        error,
        segundos: 8,
      },
    )
  }
}
