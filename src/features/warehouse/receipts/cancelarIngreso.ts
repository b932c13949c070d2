/*
 * Cancels a receipt after telling the user what that undoes. It gathers the consequences from the
 * receipt, its supplier, later returns and present stock, then asks for confirmation, a till and a
 * permission, in that order. Nothing is written until all three are given, so leaving at any step
 * keeps the receipt as it is. A receipt refused by the cloud goes the same way, with its reason
 * put before the consequences.
 */
import { seVeCosto } from '#business/article/visibilidad'
import { pedirPermiso } from '#business/consent/pedirPermiso'
import { elegirCajaAlAnular } from '#business/drawer/cajaDeCobro'
import { leerMovimientoDeCaja } from '#business/drawer/cobroSinVenta'
import { proveedorDe } from '#business/supplier/proveedorDe'
import { textoSinCompra } from '#business/supplier/saldoProveedor'
import { folioDeUuid } from '#data/database/ids'
import { buscar } from '#registry'
import { avisarHecho } from '#ui/dialogs/avisos'
import { confirmar } from '#ui/dialogs/dialogos'
import { contar } from '#ui/lists/NombreRegistros'
import { formatearCantidad, formatearDinero } from '#ui/text/formato'
import { obtenerDevoluciones } from '../returns/ServicioDevoluciones'
import { type Ingreso, sumarLineas } from './Ingreso'
import { idDePago } from './partesIngreso'
import { obtenerIngresos } from './ServicioIngresos'
import { conExistencia, yaNoEstan } from './yaNoEstan'

/** As if the goods had never come, once whoever may has agreed. False where the receipt stays. */
export async function cancelar(ingreso: Ingreso, motivo = ''): Promise<boolean> {
  const { idUuid, idProveedor, aCredito, montoCredito, deCaja, totalCosto, idPedido } = ingreso
  const proveedor = proveedorDe(ingreso) || 'el proveedor'
  // Where the supplier's record is gone, his debt is taken to be just what this receipt put on
  // credit.
  const { deuda = montoCredito } = buscar('ListaProveedores').porUuid(idProveedor) ?? {}
  // Lines without stock, such as freight, are left out, so they count neither among the pieces
  // taken away nor among those that are missing.
  const lineas = conExistencia(obtenerIngresos().lineasDe(ingreso))
  const { totalPiezas } = sumarLineas(lineas, ingreso.conIva)
  const devueltas = await obtenerDevoluciones().devueltasTras(ingreso, lineas)
  const vendidos = await yaNoEstan(lineas)
  const consecuencias = [
    totalPiezas > 0 &&
      `${totalPiezas === 1 ? 'Se quita 1 pieza' : `Se quitan ${formatearCantidad(totalPiezas)} piezas`} de tus existencias.`,
    aCredito &&
      (seVeCosto()
        ? textoSinCompra(proveedor, deuda, montoCredito)
        : `Ya no debes esta compra a ${proveedor}.`),
    deCaja && `Vuelven ${formatearDinero(totalCosto)} a la caja: deben estar ahí en el próximo corte.`,
    devueltas > 0 &&
      `Ya devolviste ${contar(devueltas, ['pieza', 'piezas'])} de estos artículos a ${proveedor}: si venían aquí, se restarían dos veces.`,
    idPedido && 'Su pedido queda abierto otra vez.',
    seVeCosto() && 'Sus artículos vuelven al costo de antes, salvo que haya cambiado después.',
    'Su precio de venta se queda como está.',
  ]
  // Pieces that are no longer there don't prevent the cancellation: they are listed as a warning,
  // and stock goes below zero.
  const seguro = await confirmar('Cancelar ingreso', motivo + consecuencias.filter(Boolean).join('\n'), {
    confirmar: 'Cancelar ingreso',
    cancelar: 'Volver',
    destructiva: true,
    ...(vendidos.length > 0 && {
      tituloDetalle: 'Ya no hay tantas: quedarán en negativo',
      detalles: vendidos,
    }),
  })
  if (!seguro) return false
  const pago = await leerMovimientoDeCaja(idDePago(ingreso))
  // The amount is negative because the payment is undone; a receipt that wasn't paid from the
  // drawer asks for 0. The till chosen here is handed on, so that the money is entered where it
  // belongs.
  const caja = await elegirCajaAlAnular(pago, deCaja ? -totalCosto : 0)
  if (!caja) return false
  const permiso = await pedirPermiso('acc.inventario.ajustar', {
    titulo: 'Cancelar ingreso',
    lineas: [
      `Ingreso #${folioDeUuid(idUuid)}`,
      `${contar(totalPiezas, ['pieza', 'piezas'])} de ${proveedor}`,
    ],
  })
  if (!permiso) return false
  await obtenerIngresos().cancelarIngreso(ingreso, permiso, caja.deOtraCaja)
  avisarHecho('Ingreso cancelado')
  return true
}

/** The cloud refuses this receipt, and nobody sends it again: then those goods never came, nor was anything paid for them. */
export async function retirarIngreso(idUuid: string): Promise<boolean | undefined> {
  const { ingresos, lineas } = obtenerIngresos()
  // The lookup below doesn't wait, so the records have to be loaded first.
  await Promise.all([ingresos.carga, lineas.carga, obtenerDevoluciones().lineas.carga])
  const ingreso = ingresos.porUuid(idUuid)
  // Undefined says that there was nothing left to cancel; false, from the call below, that the
  // user kept the receipt.
  if (!ingreso || ingreso.cancelado) return undefined
  return cancelar(ingreso, 'La nube no lo acepta. Si no se vuelve a enviar, se cancela aquí.\n\n')
}
