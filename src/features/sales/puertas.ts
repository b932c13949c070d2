/** What other features may ask of the sales. */
import { esDeCinta, estaCancelada } from '#business/document/DocumentoVenta'
import { buscar } from '#registry'
import type { DiasVendidos } from './LineasVendidas'

export { mostrarDetalleDocumento } from './history/mostrarDetalleDocumento'

/** The cloud refuses this sale, and nobody sends it again: then it never was, for the drawer as for the stock. */
export async function retirarVenta(idUuid: string): Promise<boolean> {
  const venta = await buscar('ServicioVentas').cargarVentaLocal(idUuid)
  if (!venta || estaCancelada(venta) || esDeCinta(venta)) return true
  const { cancelarConPermiso } = await import('./changes/cancelarConPermiso')
  return cancelarConPermiso(venta, 'La nube no la acepta. Si no se vuelve a enviar, se cancela aquí.\n\n')
}

/** Cash that is paid out of the drawer. */
export const registrarGasto = async (): Promise<void> =>
  (await import('./cash/abrirCaja')).registrarGastoDialogo()

/**
 * How many of each product were sold in these days, and what they earned without VAT, by the product's UUID. What nobody
 * knows the cost of earned nothing.
 */
export async function gananciaPorArticulo(
  dias: DiasVendidos,
): Promise<ReadonlyMap<string, { readonly vendidas: number; readonly utilidad: number }>> {
  const { obtenerLineasVendidas, utilidadDe } = await import('./LineasVendidas')
  const sumas = await obtenerLineasVendidas().sumar(dias, 'articulo')
  return new Map(
    sumas.map(suma => [
      suma.clave,
      { vendidas: suma.cantidad, utilidad: Math.max(0, utilidadDe(suma) - suma.sinCosto) },
    ]),
  )
}
