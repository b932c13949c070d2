import { cobradoAlVender } from '#business/document/cobros'
import { trasGuardarVenta } from '#business/document/conVentas'
import { type DetalleVenta, esCredito, seDebe } from '#business/document/DocumentoVenta'
import { mensajeDeError } from '#data/cloud/errores'
import { mostrarCartaVenta, mostrarPdfDocumento } from '#features/documents/puertas'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { elegirSalidaComprobanteCredito } from './preguntas'

/** What the customer owes he gets in writing, as ticket, as letter or as both. */
async function documentosTrasVentaCredito(venta: DetalleVenta): Promise<void> {
  const papeles = await elegirSalidaComprobanteCredito()
  if (!papeles) return
  const { hayImpresoraTickets, imprimirTicketVenta } = await import('#features/printing/puertas')
  if (papeles !== 'carta') await (hayImpresoraTickets() ? imprimirTicketVenta : mostrarPdfDocumento)(venta)
  if (papeles !== 'ticket') await mostrarCartaVenta(venta)
}

/**
 * Drawer and papers; ends when nothing is asked any more. The till doesn't wait for it, and a failure is a notice: the sale is saved.
 */
export async function despuesDeVender(venta: DetalleVenta): Promise<void> {
  const { deshabilitarImpresion: sinImpresion } = buscar('PreferenciasApp')
  const fiada = esCredito(venta) && seDebe(venta)
  // Asked at once: later it would come over what the seller has begun meanwhile.
  const papeles = fiada && !sinImpresion ? documentosTrasVentaCredito(venta) : undefined
  if (!papeles) trasGuardarVenta({ ahora: venta })
  try {
    const { abrirCajon, imprimirTicketVenta } = await import('#features/printing/puertas')
    if (!sinImpresion && !fiada) void imprimirTicketVenta(venta)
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
  if (!papeles) return
  await papeles
  trasGuardarVenta({ ahora: venta })
}
