import { type DetalleVenta, sigueAbierta } from '#business/document/DocumentoVenta'
import type { ParteOperacion } from '#data/records/Registros'
import type { Cambios } from '#data/sync/Cambios'
import type { CambioFila } from '#data/sync/filasPendientes'
import { guardarEnEquipo, registrarOperacion } from '#data/sync/operaciones'
import { buscar } from '#registry'
import { compartir, esCotizacionComun, terminar } from '../cotizacionesComunes'
import { type CamposGuardados, cambiarGuardada } from './cambiarGuardada'

/** Its articles went out with a sale. */
export const marcarVendida = (tx: Cambios, uuid: string, venta: Pick<DetalleVenta, 'idVenta' | 'folio'>) =>
  cambiarGuardada(tx, uuid, { idVentaGenerada: venta.idVenta, folioVentaGenerada: venta.folio })

/** How a quote stands: one that is open again by it comes back to the other devices, any other leaves them. */
export async function cambioDeCotizacion(uuid: string, campos: CamposGuardados): Promise<ParteOperacion> {
  const guardada = await buscar('ServicioVentas').cargarVentaLocal(uuid)
  const sera = guardada && ({ ...guardada, ...campos } as DetalleVenta)
  const comun = sera?.edicion && sigueAbierta(sera) ? await compartir(sera, { vuelve: true }) : undefined
  return {
    enEquipo(tx) {
      comun?.parte.enEquipo(tx)
      cambiarGuardada(tx, uuid, { ...campos, ...(comun && { edicion: comun.cotizacion.edicion }) })
    },
    filas: comun?.parte.filas ?? (await terminar([uuid])),
  }
}

/** Another device has cancelled a sale that was made here of a quote's articles: the quote is open again. */
export async function reabrirCotizacionDe(uuidVenta: string): Promise<void> {
  const ventas = buscar('ListaVentas')
  // Either may be older than what is kept at hand.
  await ventas.traer([uuidVenta])
  const venta = ventas.porUuid(uuidVenta)
  if (!venta?.deCotizacion) return
  await ventas.traer([venta.deCotizacion])
  const cotizacion = ventas.porUuid(venta.deCotizacion)
  if (!cotizacion || cotizacion.idVentaGenerada !== venta.idVenta) return
  await registrarOperacion({
    tipo: 'cotizacion.guardar',
    descripcion: cotizacion.folio,
    registro: cotizacion.idUuid,
    ...(await cambioDeCotizacion(cotizacion.idUuid, { idVentaGenerada: null, folioVentaGenerada: null })),
  })
}

/** Nobody owes or gets anything for a quote: it only leaves the list of those that go on, or comes back to it. */
export async function cambiarEstadoCotizacion(uuid: string, estadoDocumento: 'ABIERTA' | 'CANCELADA') {
  await registrarOperacion({
    // By itself: where somebody else's version takes the place of one that still waits here, it is cancelled all the same.
    tipo: estadoDocumento === 'CANCELADA' ? 'cotizacion.cancelar' : 'cotizacion.guardar',
    descripcion: buscar('ListaVentas').porUuid(uuid)?.folio ?? '',
    registro: uuid,
    ...(await cambioDeCotizacion(uuid, { estadoDocumento })),
  })
}

/** These rows are kept from the cloud: quotes that ended by them alone are open again here, as everywhere else. */
export async function reabrirCotizaciones(filas: readonly CambioFila[]): Promise<void> {
  const terminadas = filas.filter(
    ({ campos, nueva }) => !nueva && campos.terminada && esCotizacionComun(campos),
  )
  for (const { id } of terminadas) {
    const guardada = await buscar('ServicioVentas').cargarVentaLocal(id)
    if (guardada?.tipoDocumento === 'COTIZACION' && guardada.estadoDocumento === 'CANCELADA')
      await guardarEnEquipo(tx =>
        cambiarGuardada(tx, id, { estadoDocumento: 'ABIERTA', idVentaUnion: null, folioUnion: null }),
      )
  }
}

/** One of this till alone, as what waits here, is for all devices from now on. */
export async function compartirCotizacion(uuid: string): Promise<void> {
  const guardada = await buscar('ServicioVentas').cargarVentaLocal(uuid)
  if (!guardada || guardada.edicion || !sigueAbierta(guardada)) return
  const { cotizacion, parte } = await compartir(guardada)
  await registrarOperacion({
    tipo: 'cotizacion.guardar',
    descripcion: guardada.folio,
    registro: uuid,
    enEquipo(tx) {
      parte.enEquipo(tx)
      cambiarGuardada(tx, uuid, { edicion: cotizacion.edicion })
    },
    filas: parte.filas,
  })
}
