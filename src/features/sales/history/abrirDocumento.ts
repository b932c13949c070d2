import type { ResumenVenta } from '#business/document/DocumentoVenta'
import { hayMostrador } from '#business/drawer/puedeCobrar'
import { mostrarDetalleDocumento } from './mostrarDetalleDocumento'

/** A quote that can still be sold goes on at the till; all else is shown in full. */
export async function abrirDocumento(venta: ResumenVenta): Promise<void> {
  const { abrirDocumentoEnVenta, fallaAlRetomar } = await import('#features/pos/abrirDocumento')
  return hayMostrador() && !fallaAlRetomar(venta, 'continuar')
    ? abrirDocumentoEnVenta(venta, 'continuar')
    : mostrarDetalleDocumento(venta)
}
