import { nombreVisible } from '#business/customer/textosCliente'
import { METODO_SALDO_FAVOR } from '#business/document/AbonoVenta'
import { type DetalleVenta, seFio } from '#business/document/DocumentoVenta'
import { mensajeDeError } from '#data/cloud/errores'
import { redondear2 } from '#data/database/valores'
import { porCobrar } from '#features/sales/porCobrar'
import { cubrirNota, registrarAbono } from '#features/sales/registrarAbono'
import { buscar } from '#registry'
import { avisoError } from '#ui/dialogs/avisos'
import { confirmarSiNo } from '#ui/dialogs/dialogos'
import { formatearDinero } from '#ui/text/formato'

/**
 * Money that he left here pays what he takes along on his account, if he wants it to: `acordado`, he has said so. Answers the sale as
 * it stands then.
 */
export async function pagarConSaldoFavor(vendida: DetalleVenta, acordado = false): Promise<DetalleVenta> {
  const clientes = buscar('ListaClientes')
  const cliente = seFio(vendida) && vendida.idCliente ? clientes.porNumero(vendida.idCliente) : undefined
  const venta = cliente ? await sinLoDeMas(vendida) : vendida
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
  return trasPagar(venta, () => registrarAbono(venta, { monto, metodoPago: METODO_SALDO_FAVOR }))
}

/** The sale as it stands then. It is saved, whatever fails now. */
async function trasPagar(venta: DetalleVenta, pagar: () => Promise<unknown>): Promise<DetalleVenta> {
  try {
    await pagar()
    return (await buscar('ServicioVentas').cargarVentaLocal(venta.idUuid)) ?? venta
  } catch (error) {
    await avisoError(mensajeDeError(error), { titulo: 'Saldo a favor', error })
    return venta
  }
}

/** What he has paid too much of something else he doesn't owe now: the note must not ask for it. */
const sinLoDeMas = async (venta: DetalleVenta): Promise<DetalleVenta> =>
  porCobrar([venta]) > venta.saldoPendiente - 0.01 ? venta : trasPagar(venta, () => cubrirNota(venta))
