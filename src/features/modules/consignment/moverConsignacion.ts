/*
 * Carries out what can be done with a consignment that exists: settle it with the producer, show
 * its PDF, or tie an earlier batch to it. Settling reads the account first and then asks in turn
 * for the form of payment, the cash in the till and the permission, so that giving up at one of
 * these steps leaves the books as they were. Only then does liquidar write.
 */
import { pedirPermiso } from '#business/consent/pedirPermiso'
import { alcanzaLaCaja } from '#business/drawer/alcanzaLaCaja'
import { type Consignacion, FORMAS, productorDe } from '#business/goods/ListaConsignaciones'
import { obtenerLotes } from '#business/goods/ListaLotes'
import { mensajeDeError } from '#data/cloud/errores'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { abrirPdfEnVisor } from '#features/documents/puertas'
import { buscar } from '#registry'
import { avisarHecho, avisoError } from '#ui/dialogs/avisos'
import { confirmar, ejecutarConProgreso, elegirOpcion } from '#ui/dialogs/dialogos'
import { formatearCantidad, formatearDinero } from '#ui/text/formato'
import { cuentaDe, enConsignacion, nombreDeLote, restoDe } from './cuentaDe'
import { elegirLote } from './elegirLote'
import { liquidar } from './liquidar'

/** Pays the producer, or takes what he owes: how much is read before anybody says how. */
export async function pagarAlProductor(consignacion: Consignacion): Promise<void> {
  const cuenta = await cuentaDe(consignacion)
  const { vendido, comision, porPerdidas, neto } = cuenta
  // The sign of the net says who pays. With -50 the producer pays 50, and the texts show the
  // amount without its sign.
  const debe = neto < 0
  const monto = formatearDinero(Math.abs(neto))
  const pago = `${productorDe(consignacion)} ${debe ? 'paga' : 'recibe'} ${monto}`
  const detalle = [
    `Vendido ${formatearDinero(vendido)}`,
    `comisión ${formatearDinero(comision)}`,
    ...(porPerdidas ? [`por lo perdido ${formatearDinero(porPerdidas)}`] : []),
    `gastos ${formatearDinero(consignacion.gastos)}`,
  ].join(', ')
  const forma = await elegirOpcion(
    pago,
    (Object.keys(FORMAS) as (keyof typeof FORMAS)[]).map((valor, i) => ({
      valor,
      etiqueta: FORMAS[valor],
      detalle: i === 0 ? detalle : undefined,
      icono: valor === 'efectivo' ? 'payments_outlined' : 'account_balance_outlined',
    })),
    undefined,
    debe ? { mensaje: 'Si no paga ahora, déjala abierta: se le descuenta de lo que se venda.' } : undefined,
  )
  // The till is asked only when cash leaves it. Where he pays, or the money goes another way,
  // alcanzaLaCaja isn't called.
  if (!forma || (forma === 'efectivo' && !debe && !(await alcanzaLaCaja(neto, 'El pago')))) return
  const lineas = [consignacion.folio, pago]
  const permiso = await pedirPermiso('acc.deudas.mutar', { titulo: 'Liquidar consignación', lineas })
  if (!permiso) return
  // The account that was read out goes along. liquidar works it out again and throws if the net
  // has changed since, so nobody is paid a sum he wasn't shown.
  await liquidar(consignacion, forma, cuenta, permiso)
  const { quedan } = await restoDe([consignacion])
  const pagado = `${productorDe(consignacion)} ${debe ? 'pagó' : 'recibió'} ${monto}`
  const siguen = quedan === 1 ? 'Queda 1 pieza: va' : `Quedan ${formatearCantidad(quedan)} piezas: van`
  avisarHecho(quedan ? `${pagado}. ${siguen} en su próxima consignación.` : pagado, 'Consignación liquidada')
}

export async function verDocumento(consignacion: Consignacion): Promise<void> {
  try {
    // The PDF code is loaded when it is first wanted, inside the try, so a failed load ends in the
    // same notice as a failed document.
    const bytes = await ejecutarConProgreso('Generando PDF…', async () =>
      (await import('./pdfConsignacion')).pdfConsignacion(consignacion),
    )
    const de = buscar('ListaProveedores').porUuid(consignacion.proveedor)
    // Each run of characters other than letters, digits, underscores and hyphens becomes one
    // underscore: folio "A 12/3" gives consignacion_A_12_3.pdf.
    await abrirPdfEnVisor(bytes, `consignacion_${consignacion.folio.replace(/[^\w-]+/g, '_')}.pdf`, { de })
  } catch (error) {
    await avisoError(mensajeDeError(error, 'No se pudo generar el documento'), { titulo: 'PDF', error })
  }
}

/** Goods that came already are his, though they may all be sold: noted as something else, or left from an earlier time. */
export async function ligarLote(consignacion: Consignacion): Promise<void> {
  const elegido = await elegirLote()
  if (!elegido) return
  const yaPagado =
    elegido.idIngreso &&
    !(await confirmar(
      '¿Este lote ya se compró?',
      `${nombreDeLote(elegido)} entró con un ingreso de mercancía. Si ya se pagó o se debe, el productor cobraría dos veces.`,
      { confirmar: 'Es de consignación' },
    ))
  if (yaPagado) return
  await Promise.all([buscar('ListaArticulos').carga, obtenerListaVariantes().carga])
  await obtenerLotes().guardar(enConsignacion(elegido, consignacion), elegido)
  avisarHecho('Lote ligado', nombreDeLote(elegido))
}
