/*
 * Takes back payments, discounts and adjustments on sales, one at a time or all that were settled
 * with one press. eliminarAbono first hands the payment to eliminadoJunto, and goes on by itself
 * only when that answers false. Both ways work out the consequences from the balances as they
 * stand before anything changes, then ask in the same order: confirmation, which drawer gives the
 * cash back, permission. Nothing is annulled until all three have an answer, so stopping at any of
 * them leaves the payments as they were.
 */
import { pedirPermiso } from '#business/consent/pedirPermiso'
import {
  type AbonoCobrado,
  type AbonoVenta,
  deSaldoFavor,
  dineroDe,
  efectoEnSaldo,
} from '#business/document/AbonoVenta'
import { formaDeCobro } from '#business/document/cobros'
import { nombreComprador, type ResumenVenta } from '#business/document/DocumentoVenta'
import { nombreMovimiento } from '#business/document/textosDocumento'
import { faltaEnCaja } from '#business/drawer/alcanzaLaCaja'
import { elegirCajaQueDevuelve, otraCajaDe } from '#business/drawer/cajaDeCobro'
import { redondear2 } from '#data/database/valores'
import { conEspera } from '#data/sync/operaciones'
import { pagadoDeMasEnCinta, seDebeDeNuevo } from '#features/accounts/enCinta'
import { ofrecerReembolsos } from '#features/card-terminal/puertas'
import { buscar } from '#registry'
import { avisoAdvertencia, mostrarAviso } from '#ui/dialogs/avisos'
import { confirmar } from '#ui/dialogs/dialogos'
import { formatearDinero } from '#ui/text/formato'
import { anularAbono, CON_COMPLEMENTO, complementoTimbrado, conSuDescuento } from '../changes/anularAbono'
import { DEVUELTO } from '../changes/cancelarVenta'
import { elegirJuntos, nombrarNotas } from './elegirJuntos'
import { anularJuntos, sumarPagado } from './pagadoJunto'

/**
 * A sale that isn't in the list counts as not overpaid, so the result of a lookup can be passed in
 * unchecked.
 */
const pagadoDeMas = (venta: ResumenVenta | undefined) =>
  venta ? buscar('ListaVentas').pagadoDeMas(venta) : 0

/** Of what was settled together: note by note, and all that stood on his tape at once. */
function seDebeDeNuevoJunto(pagos: readonly AbonoCobrado[]): number {
  const ventas = buscar('ListaVentas')
  // A row with a sale's UUID was paid on that note; one without it stands on the customer's tape.
  const deNotas = pagos.filter(({ uuidVenta }) => uuidVenta)
  const deMasEnNotas = deNotas.reduce(
    (suma, { uuidVenta }) => suma + pagadoDeMas(ventas.porUuid(uuidVenta)),
    0,
  )
  const enCinta = sumarPagado(pagos.filter(({ uuidVenta }) => !uuidVenta))
  const cliente = buscar('ListaClientes').porNumero(pagos[0]?.idCliente ?? 0)
  // Each note's surplus is set against that note further down, so it comes off the tape's figure
  // first and isn't used twice: with 50 for the tape and 20 on notes, 30 is left. It can't fall
  // below 0, and is 0 for a customer who isn't in the list.
  const deMasEnCinta = cliente ? Math.max(0, pagadoDeMasEnCinta(cliente) - deMasEnNotas) : 0
  // The sum starts with the tape's share and adds note by note, so a surplus on one note doesn't
  // lower what another owes again.
  return redondear2(
    deNotas.reduce(
      (suma, uno) => suma + seDebeDeNuevo(sumarPagado([uno]), pagadoDeMas(ventas.porUuid(uno.uuidVenta))),
      seDebeDeNuevo(enCinta, deMasEnCinta),
    ),
  )
}

const queSeDebe = (debera: number) =>
  debera ? `${formatearDinero(debera)} se vuelven a deber` : 'no se debe nada de nuevo'

/** What the user reads before and after it: an adjustment may have raised what is owed. */
export function dichoAlEliminar(venta: ResumenVenta, abono: AbonoVenta) {
  const { folio, saldoPendiente } = venta
  const que = nombreMovimiento(abono)
  // Payments have a negative effect on the balance, adjustments that raised the debt a positive
  // one. The sign decides below whether taking it back makes him owe more or less.
  const efecto = conSuDescuento(abono).reduce((suma, uno) => suma + efectoEnSaldo(uno), 0)
  const importe = formatearDinero(Math.abs(efecto))
  // He may have paid already what was put on top: that money is his.
  const yaPagado = redondear2(Math.max(0, efecto - saldoPendiente))
  const aFavor = yaPagado > 0 ? `Ya había pagado ${formatearDinero(yaPagado)} de eso: quedan a su favor.` : ''
  const debera = seDebeDeNuevo(-efecto, pagadoDeMas(venta))
  // Only this payment's own money is handed back; a discount that goes with it counts in importe,
  // but not here.
  const dinero = dineroDe(abono)
  const forma = formaDeCobro(abono.metodoPago)
  // Drawers matter for cash only: any other form gives 0 here, and that is also what
  // elegirCajaQueDevuelve gets.
  const efectivo = forma === 'EFECTIVO' ? dinero : 0
  // Sentences that don't apply come out as '', 0 or false and are filtered out before joining.
  // Whether this drawer has enough cash is only looked at when the money doesn't concern another
  // one.
  const consecuencias = [
    efecto > 0
      ? `De la venta ${folio} se deberán ${importe} menos.`
      : debera
        ? `De la venta ${folio} se volverán a deber ${formatearDinero(debera)}.`
        : `La venta ${folio} sigue pagada: se había cobrado de más.`,
    aFavor,
    dinero && `Devuélvele ${formatearDinero(dinero)} ${DEVUELTO[forma]}.`,
    deSaldoFavor(abono) && `${formatearDinero(abono.montoAbono)} regresan a su saldo a favor.`,
    otraCajaDe(abono) ? '' : faltaEnCaja(efectivo),
  ]
  return {
    titulo: `Eliminar ${que.toLowerCase()}`,
    mensaje: consecuencias.filter(Boolean).join(' '),
    importe,
    efectivo,
    hecho: `${que} ${que === 'Liquidación' ? 'eliminada' : 'eliminado'}: ${efecto > 0 ? `se deben ${importe} menos` : queSeDebe(debera)}${aFavor && `. ${aFavor}`}`,
  }
}

/** All that was settled with one press: whoever pressed it for the wrong customer doesn't take it back note by note. */
async function eliminarJuntos(pagos: readonly AbonoCobrado[], nombre: string): Promise<void> {
  // The list must not be empty. Its first payment speaks for all of them: form of payment, title
  // and drawer are taken from it.
  const { abono } = pagos[0]!
  const importe = formatearDinero(sumarPagado(pagos))
  const debera = seDebeDeNuevoJunto(pagos)
  const dinero = redondear2(pagos.reduce((suma, uno) => suma + dineroDe(uno.abono), 0))
  const forma = formaDeCobro(abono.metodoPago)
  const efectivo = forma === 'EFECTIVO' ? dinero : 0
  const deSaldo = pagos.reduce((suma, uno) => suma + (deSaldoFavor(uno.abono) ? uno.abono.montoAbono : 0), 0)
  const titulo = `Eliminar ${nombreMovimiento(abono).toLowerCase()}`
  const consecuencias = [
    debera
      ? `Se volverán a deber ${formatearDinero(debera)}: ${nombrarNotas(pagos)}.`
      : 'Todo sigue pagado: se había cobrado de más.',
    dinero && `Devuélvele ${formatearDinero(dinero)} ${DEVUELTO[forma]}.`,
    deSaldo && `${formatearDinero(deSaldo)} regresan a su saldo a favor.`,
    otraCajaDe(abono) ? '' : faltaEnCaja(efectivo),
  ]
  const opciones = { confirmar: 'Eliminar', destructiva: true }
  if (!(await confirmar(titulo, consecuencias.filter(Boolean).join(' '), opciones))) return
  const devuelveOtraCaja = await elegirCajaQueDevuelve(abono, efectivo)
  // Only undefined means that the user backed out; false is a real answer and must go on.
  if (devuelveOtraCaja === undefined) return
  const lineas = [titulo, `${nombre} · ${importe}`]
  const permiso = await pedirPermiso('acc.ventas.eliminar_abono', { titulo, lineas })
  if (!permiso) return
  // anularJuntos looks the payments up again and throws if one has been taken back meanwhile, so
  // the notice below only appears once all of them are gone.
  await anularJuntos(pagos, permiso, { devuelveOtraCaja })
  mostrarAviso('Abonos', conEspera(`Eliminado: ${queSeDebe(debera)}`))
}

/**
 * Of what was paid with something else all may be taken back; false where it is just about this payment. One that the tax authority has
 * been told of stays, before anything is asked.
 */
export async function eliminadoJunto(
  { idUuid }: Pick<AbonoVenta, 'idUuid'>,
  nombre: string,
): Promise<boolean> {
  const pago = buscar('ListaVentas').abono(idUuid)
  if (pago && complementoTimbrado(pago.abono)) {
    await avisoAdvertencia(CON_COMPLEMENTO, { titulo: 'Abonos' })
    return true
  }
  // Parts with a stamped complement are kept out of the choice. A payment that isn't in the list
  // gives an empty array, which ends in false below.
  const partes = pago
    ? await elegirJuntos('¿Qué se elimina?', pago, uno => !complementoTimbrado(uno.abono))
    : []
  // One part or none is no joint matter, so the caller goes on alone. No array at all means that
  // the choice was abandoned: that falls through to true, with nothing removed.
  if (partes && partes.length < 2) return false
  if (partes) await eliminarJuntos(partes, nombre)
  return true
}

/** Takes a payment back, or a discount or an adjustment, once whoever may has agreed. */
export async function eliminarAbono(venta: ResumenVenta, abono: AbonoVenta, motivo = ''): Promise<void> {
  // True means dealt with, not removed: the user may have been warned or have cancelled, and must
  // not be asked a second time.
  if (await eliminadoJunto(abono, nombreComprador(venta))) return
  const { titulo, mensaje, importe, efectivo, hecho } = dichoAlEliminar(venta, abono)
  // Cancelling here returns just as success does, so a caller such as retirarAbonos has to look at
  // the payment again to know whether it is gone.
  if (!(await confirmar(titulo, motivo + mensaje, { confirmar: 'Eliminar', destructiva: true }))) return
  const devuelveOtraCaja = await elegirCajaQueDevuelve(abono, efectivo)
  if (devuelveOtraCaja === undefined) return
  const lineas = [titulo, `Venta ${venta.folio} · ${importe}`]
  const permiso = await pedirPermiso('acc.ventas.eliminar_abono', { titulo, lineas })
  if (!permiso) return
  await anularAbono(abono, permiso, { devuelveOtraCaja })
  mostrarAviso('Abonos', conEspera(hecho))
  // Refunds are offered only after the payment is annulled, and only if it brought in money. The
  // sale is loaded for that, and without it nothing is offered.
  const detalle = dineroDe(abono) > 0 && (await buscar('ServicioVentas').cargarVentaLocal(venta.idUuid))
  if (detalle) await ofrecerReembolsos(detalle, permiso, { abono })
}
