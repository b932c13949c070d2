/*
 * Leads the user from the first check to the cancelled sale: refusal reasons, consequences, which
 * till returns its cash, then permission. Nothing is written before cancelarVenta, so backing out
 * at any earlier step leaves the sale as it was.
 */
import { pedirPermiso } from '#business/consent/pedirPermiso'
import { type DetalleVenta, nombreComprador } from '#business/document/DocumentoVenta'
import { elegirCajaQueDevuelve } from '#business/drawer/cajaDeCobro'
import { conEspera } from '#data/sync/operaciones'
import { ofrecerReembolsos } from '#features/card-terminal/puertas'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { confirmar } from '#ui/dialogs/dialogos'
import { efectivoPorCaja } from './cajaQueDevuelve'
import { cancelarVenta, consecuencias, fallaAlCancelar } from './cancelarVenta'
import { ivaCobrado } from './ivaDeFactura'

/** Tells what it means, and asks who may. False where the sale stays. */
export async function cancelarConPermiso(venta: DetalleVenta, motivo = ''): Promise<boolean> {
  const falla = await fallaAlCancelar(venta)
  if (falla) {
    mostrarAviso('Ventas', falla)
    return false
  }
  const iva = await ivaCobrado(venta)
  const acepta = await confirmar('Cancelar venta', motivo + consecuencias(venta, iva), {
    confirmar: 'Sí, cancelar',
    cancelar: 'No',
    destructiva: true,
  })
  if (!acepta) return false
  const devuelven = new Set<string>()
  for (const { cobro, efectivo } of efectivoPorCaja(venta, iva)) {
    const alla = await elegirCajaQueDevuelve(cobro, efectivo)
    // Undefined abandons the whole cancellation; another falsy answer leaves that cash to be paid
    // from this drawer.
    if (alla === undefined) return false
    if (alla) devuelven.add(cobro.origenEquipoId!)
  }
  const lineas = [`Cancelar venta ${venta.folio}`, nombreComprador(venta)]
  const permiso = await pedirPermiso('acc.ventas.cancelar', { titulo: 'Cancelar venta', lineas })
  if (!permiso) return false
  // The same venta and iva that were shown go along, because cancelarVenta throws if the stored
  // sale would now read differently.
  await cancelarVenta(venta, permiso, devuelven, iva)
  mostrarAviso('Ventas', conEspera('Venta cancelada; stock y deuda actualizados'))
  // Not awaited: the sale is already cancelled, whatever becomes of the refunds.
  void ofrecerReembolsos(venta, permiso)
  return true
}
