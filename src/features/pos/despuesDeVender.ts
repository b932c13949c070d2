import { type DetalleVenta, esCredito } from '#features/sales/DocumentoVenta'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { paginaLista } from '#nav/routes/lugares'
import { abrirRuta } from '#nav/routes/navegador'
import { mostrarAviso } from '#ui/dialogos/avisos'

function ofrecerEnvases(idCliente: number | undefined) {
  if (!idCliente || !moduloEnUso('envases_retornables') || !paginaLista('/envases')) return
  mostrarAviso('Envases', 'Registra el préstamo de envases si aplica', {
    accion: {
      etiqueta: 'Abrir',
      alPresionar: () => abrirRuta('/envases', { argumentos: { idClienteUi: idCliente } }),
    },
  })
}

/**
 * Drawer and ticket. The till doesn't wait for them, and a failure is a notice: the sale is saved.
 */
export async function despuesDeVender(venta: DetalleVenta, { sinImpresion = false } = {}): Promise<void> {
  ofrecerEnvases(venta.idCliente)
  try {
    const { abrirCajon, imprimirTicketVenta } = await import('#features/printing/puertas')
    if (!sinImpresion) void imprimirTicketVenta(venta)
    if (!esCredito(venta)) await abrirCajon()
  } catch (error) {
    const motivo = error instanceof Error && error.message ? `: ${error.message}` : ''
    mostrarAviso('Ventas', `La venta ${venta.folio} se guardó, pero no se abrió el cajón${motivo}`, {
      error,
      segundos: 8,
    })
  }
}
