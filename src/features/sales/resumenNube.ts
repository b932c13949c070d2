import { conPagos, type ResumenVenta } from '#business/document/DocumentoVenta'
import { leerTexto } from '#data/database/valores'
import { cabeceraDeFilaNube } from './ventaGuardada'

/** From a row of the cloud table "ventas". A list names the customer as the invoice does, and cash "EFECTIVO". */
export const resumenDesdeFilaVentas = (fila: Record<string, unknown>): ResumenVenta => ({
  ...cabeceraDeFilaNube(fila),
  formaPago: (leerTexto(fila.forma_pago).trim() || 'efectivo').toUpperCase(),
  nombreCliente: leerTexto(fila.nombre_cliente_factura ?? fila.nombre_cliente).trim(),
})

const avance = ['', 'ERROR', 'PENDIENTE', 'TIMBRADA', 'CANCELADA']

/** A sale made here that the cloud knows too: of both copies, whatever went further. */
export function unirConNube(local: ResumenVenta, nube: ResumenVenta | undefined): ResumenVenta {
  if (!nube || local.pendienteSubir) return local
  const cancelada = nube.estadoDocumento === 'CANCELADA'
  const factura =
    avance.indexOf(nube.estadoFactura.toUpperCase()) > avance.indexOf(local.estadoFactura.toUpperCase())
  if (!cancelada && !factura) return local
  const { estadoFactura, uuidCfdi, serieFactura, folioCfdi } = factura ? nube : local
  const unida = { ...local, estadoFactura, uuidCfdi, serieFactura, folioCfdi }
  // Nobody owes what was cancelled.
  return cancelada ? conPagos({ ...unida, estadoDocumento: 'CANCELADA' }, 0) : unida
}
