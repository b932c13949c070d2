import { nombreVisible } from '#business/customer/textosCliente'
import { METODO_SALDO_FAVOR } from '#business/document/AbonoVenta'
import { type DetalleVenta, seFio } from '#business/document/DocumentoVenta'
import { mensajeDeError } from '#data/cloud/errores'
import { redondear2 } from '#data/database/valores'
import { registrarAbono } from '#features/sales/registrarAbono'
import { buscar } from '#registry'
import { avisoError } from '#ui/dialogs/avisos'
import { confirmarSiNo } from '#ui/dialogs/dialogos'
import { formatearDinero } from '#ui/text/formato'

/**
 * Money that he left here pays what he takes along on his account, if he wants it to: `acordado`, he has said so. Answers the sale as
 * it stands then.
 */
export async function pagarConSaldoFavor(venta: DetalleVenta, acordado = false): Promise<DetalleVenta> {
  const cliente =
    seFio(venta) && venta.idCliente ? buscar('ListaClientes').porNumero(venta.idCliente) : undefined
  const monto = redondear2(Math.min(cliente?.saldoFavor ?? 0, venta.saldoPendiente))
  if (!cliente || monto < 0.01) return venta
  const acepta =
    acordado ||
    (await confirmarSiNo(
      `Tiene ${formatearDinero(cliente.saldoFavor)} a favor`,
      `¿${nombreVisible(cliente)} paga ${formatearDinero(monto)} de ${venta.folio} con lo que dejó aquí?`,
      { si: 'Usar su saldo [Enter]', no: 'Dejarlo a crédito [Esc]', inesperada: true },
    ))
  if (!acepta) return venta
  try {
    await registrarAbono(venta, { monto, metodoPago: METODO_SALDO_FAVOR })
    return (await buscar('ServicioVentas').cargarVentaLocal(venta.idUuid)) ?? venta
  } catch (error) {
    await avisoError(mensajeDeError(error), { titulo: 'Saldo a favor', error })
    return venta
  }
}
