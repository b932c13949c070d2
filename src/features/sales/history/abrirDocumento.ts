import type { ResumenVenta } from '#business/document/DocumentoVenta'
import { mostrarDetalleDocumento } from './mostrarDetalleDocumento'

/** A quote that can still be sold goes on at the till; all else is shown in full. */
export async function abrirDocumento(venta: ResumenVenta): Promise<void> {
  const [{ hayMostrador }, { abrirDocumentoEnVenta, fallaAlRetomar }] = await Promise.all([
    import('./estadosDocumento'),
    import('#features/pos/abrirDocumento'),
  ])
  return hayMostrador() && !fallaAlRetomar(venta, 'continuar')
    ? abrirDocumentoEnVenta(venta, 'continuar')
    : mostrarDetalleDocumento(venta)
}
