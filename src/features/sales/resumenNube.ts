import { unirCambios } from '#business/document/CambioDocumento'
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
export function unirConNube(propia: ResumenVenta, nube: ResumenVenta | undefined): ResumenVenta {
  if (!nube || propia.pendienteSubir) return propia
  const cambios = unirCambios(propia.cambios, nube.cambios)
  const local = cambios.length > (propia.cambios ?? []).length ? { ...propia, cambios } : propia
  const cancelada = nube.estadoDocumento === 'CANCELADA'
  const factura =
    avance.indexOf(nube.estadoFactura.toUpperCase()) > avance.indexOf(local.estadoFactura.toUpperCase())
  if (!cancelada && !factura) return local
  const { estadoFactura, uuidCfdi, serieFactura, folioCfdi } = factura ? nube : local
  const nombreCliente = (factura && nube.nombreCliente) || local.nombreCliente
  const nombreClienteVenta = local.nombreClienteVenta || local.nombreCliente
  const unida = {
    ...local,
    estadoFactura,
    uuidCfdi,
    serieFactura,
    folioCfdi,
    // Of a sale without a customer the invoice may have named him.
    idCliente: local.idCliente ?? nube.idCliente,
    ...(nombreCliente !== local.nombreCliente && { nombreCliente, nombreClienteVenta }),
  }
  if (!cancelada) return unida
  // Nobody owes what was cancelled; and where the note that it was joined into is cancelled too, it was sold in none.
  return conPagos({ ...unida, estadoDocumento: 'CANCELADA', folioUnion: nube.folioUnion }, 0)
}
