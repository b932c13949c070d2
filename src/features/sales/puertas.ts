/** What other features may ask of the sales. */
import type { Permiso } from '#business/consent/pedirPermiso'
import { dineroDe, estaAnulado } from '#business/document/AbonoVenta'
import { esDeCinta, estaCancelada, type ResumenVenta } from '#business/document/DocumentoVenta'
import type { FormaPagoElegida } from '#business/document/FormaPagoElegida'
import type { CambioFila } from '#data/sync/filasPendientes'
import { buscar } from '#registry'
import type { OpcionesDocumento } from './elegirDocumentoVenta'
import type { DiasVendidos } from './LineasVendidas'

export { abrirDocumento } from './history/abrirDocumento'
export { botonVerVenta, mostrarDetalleDocumento } from './history/mostrarDetalleDocumento'
export { estadoVenta } from './history/textosHistorial'
export { notaVigente } from './notaVigente'
export { aceptaConFactura } from './payments/aceptaConFactura'

/**
 * The cloud refuses this sale, and nobody sends it again: then it never was, for the drawer as for the stock. One that was joined out
 * of others has to wait: they are cancelled, and what is owed for them would be gone.
 */
export async function retirarVenta(idUuid: string): Promise<boolean | 'espera'> {
  const venta = await buscar('ServicioVentas').cargarVentaLocal(idUuid)
  if (!venta || estaCancelada(venta) || esDeCinta(venta)) return true
  if (venta.unionDe?.length) return 'espera'
  const { cancelarConPermiso } = await import('./changes/cancelarConPermiso')
  return cancelarConPermiso(venta, 'La nube no la acepta. Si no se vuelve a enviar, se cancela aquí.\n\n')
}

/**
 * The cloud refuses these payments, and nobody sends them again: then they never were, for the note and the drawer as for the
 * customer. False where one stays; nothing where none of them counts.
 */
export async function retirarAbonos(uuids: readonly string[]): Promise<boolean | undefined> {
  const ventas = buscar('ListaVentas')
  await ventas.carga
  const vigente = (uuid: string) => {
    const pago = ventas.abono(uuid)
    // Other lines of a tape have moved no money: they go by themselves.
    const cuenta = pago && (pago.uuidVenta || dineroDe(pago.abono) > 0)
    return cuenta && !estaAnulado(pago.abono) ? pago : undefined
  }
  if (!uuids.some(vigente)) return undefined
  const { eliminarAbono } = await import('./payments/eliminarAbono')
  const { quitarPagoDeCinta } = await import('#features/accounts/puertas')
  const motivo = 'La nube no lo acepta. Si no se vuelve a enviar, se elimina aquí.\n\n'
  for (const uuid of uuids) {
    const pago = vigente(uuid)
    if (!pago) continue
    const venta = pago.uuidVenta ? await ventas.traerUna(pago.uuidVenta) : undefined
    if (venta) await eliminarAbono(venta, pago.abono, motivo)
    else if (pago.uuidVenta) return undefined
    else await quitarPagoDeCinta(pago)
    if (vigente(uuid)) return false
  }
  return true
}

/** The cloud never hears of these rows: quotes that were cancelled or joined by them are open again. */
export const reabrirCotizaciones = async (filas: readonly CambioFila[]): Promise<void> =>
  (await import('./changes/cotizacionAbierta')).reabrirCotizaciones(filas)

/** Lets the user pick a sale or a quote. */
export const elegirDocumentoVenta = async (opciones: OpcionesDocumento): Promise<ResumenVenta | undefined> =>
  (await import('./elegirDocumentoVenta')).elegirDocumentoVenta(opciones)

/** What customers paid, day by day. */
export const abrirHistorialAbonos = async (): Promise<void> =>
  (await import('./payments/HistorialAbonos')).abrirHistorialAbonos()

/** A card paid it, whatever was written down when it was sold: the drawer stops waiting for that money. */
export async function pagadaConCobro(
  { idUuid }: ResumenVenta,
  pago: FormaPagoElegida,
  permiso: Permiso<'acc.ventas.cancelar'>,
): Promise<void> {
  const venta = await buscar('ServicioVentas').cargarVentaLocal(idUuid)
  const { cambiarFormaPago } = await import('./changes/cambiarFormaPago')
  if (venta) await cambiarFormaPago(venta, pago, permiso)
}

/** Cash that is paid out of the drawer. */
export const registrarGasto = async (): Promise<void> =>
  (await import('./cash/abrirCaja')).registrarGastoDialogo()

/**
 * How many of each product were sold in these days, also in kits and on tapes, and didn't come back, and what it earned by itself without
 * VAT, by its UUID. What nobody knows the cost of earned nothing.
 */
export async function gananciaPorArticulo(
  dias: DiasVendidos,
): Promise<ReadonlyMap<string, { readonly vendidas: number; readonly utilidad: number }>> {
  const { obtenerLineasVendidas, utilidadDe } = await import('./LineasVendidas')
  const { piezasAparte } = await import('./vendidoAparte')
  const sumas = await obtenerLineasVendidas().sumarNeto(dias, 'articulo')
  const aparte = await piezasAparte(dias)
  return new Map(
    sumas.map(suma => [
      suma.clave,
      {
        vendidas: suma.cantidad + (aparte.get(suma.clave) ?? 0),
        utilidad: Math.max(0, utilidadDe(suma) - suma.sinCosto),
      },
    ]),
  )
}
