import type { ResumenVenta } from '#business/document/DocumentoVenta'
import { buscarOpcional } from '#registry'

/** It was asked for, and no answer came. */
export const quedoAMedias = (venta: ResumenVenta): boolean =>
  buscarOpcional('IntentosFactura')?.de(venta) !== undefined

export const estadoFactura = (venta: ResumenVenta): string => venta.estadoFactura.trim().toUpperCase()

/**
 * A live invoice, or one whose answer was lost: nobody may change what it says. While the tax authority still thinks about
 * its cancellation, it lives.
 */
export const tieneFactura = (venta: ResumenVenta): boolean =>
  (venta.uuidCfdi.trim() !== '' && !['CANCELADA', 'ERROR'].includes(estadoFactura(venta))) ||
  quedoAMedias(venta)
