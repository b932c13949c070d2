import { leerFechaFlexible, leerTexto } from '#data/database/valores'
import type { FilaSql } from '#platform/BaseSqlite'
import type { CabeceraVenta } from './DocumentoVenta'
import { cabeceraDeFilaLocal, cabeceraDeFilaNube } from './ventaGuardada'

/** A sale or quote in a list. Its lines are read when somebody opens it. */
export interface ResumenVenta extends CabeceraVenta {
  /** The customer's name at the sale, where the invoice has another one. */
  readonly nombreClienteVenta: string
  readonly lastUpdate?: Date
}

type Json = Record<string, unknown>

/** From a row of `venta_local` and its decoded document, or as much of that as a list shows. */
export function resumenDesdeFilaLocal(fila: FilaSql | Json, documento: Json): ResumenVenta {
  const cabecera = cabeceraDeFilaLocal(fila, documento)
  return {
    ...cabecera,
    nombreClienteVenta: cabecera.nombreCliente,
    lastUpdate: leerFechaFlexible(fila.updatedAt),
  }
}

/** From a row of the cloud table "ventas". A list names the customer as the invoice does, and cash "EFECTIVO". */
export function resumenDesdeFilaVentas(fila: Json): ResumenVenta {
  const forma = (leerTexto(fila.forma_pago).trim() || 'efectivo').toUpperCase()
  return {
    ...cabeceraDeFilaNube(fila),
    formaPago: forma,
    nombreCliente: leerTexto(fila.nombre_cliente_factura ?? fila.nombre_cliente).trim(),
    nombreClienteVenta: leerTexto(fila.nombre_cliente).trim(),
    lastUpdate: leerFechaFlexible(fila.actualizado_en),
  }
}

const avance = ['', 'ERROR', 'PENDIENTE', 'TIMBRADA', 'CANCELADA']

/** A sale made here that the cloud knows too: of both copies, whatever went further. */
export function unirConNube(local: ResumenVenta, nube: ResumenVenta | undefined): ResumenVenta {
  if (!nube || local.pendienteSubir) return local
  const cancelada = nube.estadoDocumento === 'CANCELADA'
  const factura =
    avance.indexOf(nube.estadoFactura.toUpperCase()) > avance.indexOf(local.estadoFactura.toUpperCase())
  if (!cancelada && !factura) return local
  const { estadoFactura, uuidCfdi, serieFactura, folioCfdi } = factura ? nube : local
  return {
    ...local,
    estadoDocumento: cancelada ? 'CANCELADA' : local.estadoDocumento,
    estadoFactura,
    uuidCfdi,
    serieFactura,
    folioCfdi,
  }
}
