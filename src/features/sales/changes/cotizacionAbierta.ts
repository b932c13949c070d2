import type { DetalleVenta } from '#business/document/DocumentoVenta'
import type { Cambios } from '#data/sync/Cambios'
import { guardarEnEquipo } from '#data/sync/operaciones'
import { cambiarGuardada } from './cambiarGuardada'

/** Its articles went out with a sale, or came back with it. */
export const marcarVendida = (tx: Cambios, uuid: string, venta?: Pick<DetalleVenta, 'idVenta' | 'folio'>) =>
  cambiarGuardada(tx, uuid, {
    idVentaGenerada: venta?.idVenta ?? null,
    folioVentaGenerada: venta?.folio ?? null,
  })

/** Nobody owes or gets anything for a quote: it only leaves the list of those that go on, or comes back to it. */
export const cambiarEstadoCotizacion = (uuid: string, estadoDocumento: 'ABIERTA' | 'CANCELADA') =>
  guardarEnEquipo(tx => cambiarGuardada(tx, uuid, { estadoDocumento }))
