import { buscarOpcional } from '#app/registry'
import type { DetalleVenta } from '#features/sales/DocumentoVenta'
import type {} from '#nav/access/ServicioModulos'
import { abrirRuta } from '#nav/routes/navegador'
import { mostrarAviso } from '#ui/avisos'

declare module '#app/registry' {
  interface Servicios {
    SalidaVentas: SalidaVentas
  }
}

/** What the shop does with a sale once it is saved. Whoever prints, mails and invoices registers it. */
export interface SalidaVentas {
  imprimirTicket?(venta: DetalleVenta): Promise<unknown>
  abrirCajon?(): Promise<unknown>
  enviarPorCorreo?(venta: DetalleVenta): Promise<unknown>
  /** The letter that a customer signs for what he owes. */
  documentosCredito?(venta: DetalleVenta): Promise<unknown>
  facturar?(venta: DetalleVenta): Promise<unknown>
}

function ofrecerEnvases(idCliente: number | undefined) {
  if (!idCliente || !buscarOpcional('ServicioModulos')?.activo('envases_retornables')) return
  mostrarAviso('Envases', 'Registra el préstamo de envases si aplica', {
    accion: {
      etiqueta: 'Abrir',
      alPresionar: () => abrirRuta('/envases', { argumentos: { idClienteUi: idCliente } }),
    },
  })
}

/**
 * Drawer, ticket, mail and invoice. The till doesn't wait for any of it, and a failure is a notice: the sale is
 * saved.
 */
export function despuesDeVender(venta: DetalleVenta, { sinImpresion = false, facturar = false } = {}): void {
  const salida = buscarOpcional('SalidaVentas')
  const intentar = async (queFalla: string, paso: Promise<unknown> | undefined) => {
    try {
      await paso
    } catch (error) {
      const motivo = error instanceof Error && error.message ? `: ${error.message}` : ''
      mostrarAviso('Ventas', `La venta ${venta.folio} se guardó, pero ${queFalla}${motivo}`, {
        error,
        segundos: 8,
      })
    }
  }
  const credito = venta.formaPago === 'CREDITO'
  if (!credito) void intentar('no se abrió el cajón', salida?.abrirCajon?.())
  if (!sinImpresion && credito)
    void intentar('no salieron los documentos del crédito', salida?.documentosCredito?.(venta))
  if (!sinImpresion && !credito) void intentar('no se imprimió el ticket', salida?.imprimirTicket?.(venta))
  void intentar('no se envió por correo', salida?.enviarPorCorreo?.(venta))
  if (facturar) void intentar('no se facturó', salida?.facturar?.(venta))
  ofrecerEnvases(venta.idCliente)
}
