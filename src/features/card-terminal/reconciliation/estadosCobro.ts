/*
 * Tells how a card charge stands in the reconciliation and carries out what can be done about it.
 * An action asks for a permission or a choice where it needs one, and giving up there ends it
 * before the change is requested. Then the payment service makes the change, and its answer
 * replaces the charge in the controller or the list is loaded again. The state is worked out anew
 * from the charge and the controller, and it decides which actions are offered.
 */
import { pedirPermiso } from '#business/consent/pedirPermiso'
import { cobradoEn } from '#business/document/cobros'
import { regresosDeVenta } from '#business/document/conVentas'
import { estaCancelada, esVenta, type ResumenVenta, seFio } from '#business/document/DocumentoVenta'
import { formaDePago } from '#business/document/formaDePago'
import { llevaCuentas } from '#business/drawer/puedeCobrar'
import { mismoMonto } from '#data/database/valores'
import { ofrecerComplementos } from '#features/invoicing/puertas'
import { elegirDocumentoVenta, pagadaConCobro } from '#features/sales/puertas'
import { buscar } from '#registry'
import { avisarHecho, mostrarAviso } from '#ui/dialogs/avisos'
import { EstadosRegistro } from '#ui/lists/EstadosRegistro'
import { formatearDinero } from '#ui/text/formato'
import {
  type CobroTerminal,
  esCobroEfectivo,
  etiquetaEstadoCobro,
  fechaDeCobro,
  formaPagoDeCobro,
  referenciaCobro,
  tieneTerminacionValida,
} from '../CobroTerminal'
import { uuidAbonoDeCobro } from '../charge/loPagado'
import { abonoDeCobro, registrarAbonoDesdeCobro } from '../charge/registrarAbonoDesdeCobro'
import { porReembolsar } from '../refund/formularioReembolso'
import { avisarReembolso } from '../refund/ofrecerReembolsos'
import { abrirReembolso } from '../ventanas'
import {
  type ControladorConciliacionMp,
  estadoConciliacion,
  sinAplicar,
  ventaDeCobro,
} from './ControladorConciliacionMp'

const TITULO = 'Mercado Pago'
const UN_DIA = 86_400_000
/**
 * Looked up at each use, so loading this module doesn't need the service to be registered yet.
 */
const servicio = () => buscar('ServicioMercadoPago')

/** What this till keeps of it is settled with it. */
async function anotar(de: ControladorConciliacionMp, cobro: CobroTerminal) {
  // The list comes first, so it shows the new state even if keeping it on this till fails. Such a
  // failure still reaches the caller, whose next steps don't run.
  de.reemplazar(cobro)
  await buscar('CobrosAbiertos').anotar(cobro)
}

/**
 * What such a charge can have paid: first the sale that was made with it, which the cloud may have refused to tie. Of others nobody
 * knows by heart, but few cost the same.
 */
export function ventasPosibles({ idPagoTerminal, monto }: CobroTerminal) {
  // The payment id is enough here: neither the amount nor the way the sale was paid is compared.
  const probable = (venta: ResumenVenta) => venta.idPagoTerminal === idPagoTerminal && !estaCancelada(venta)
  // A guess by amount, among sales without a charge of their own. A charge of 250.00 fits a sale
  // of 400.00 with 250.00 of it on card, and also one of 250.00 booked as cash, but the latter
  // only while it has no invoice.
  const costoLoMismo = (venta: ResumenVenta) =>
    esVenta(venta) &&
    !estaCancelada(venta) &&
    !seFio(venta) &&
    !venta.idPagoTerminal &&
    // On an invoice the payment form stays as it was stamped.
    (mismoMonto(cobradoEn(venta, 'TARJETA'), monto) || (mismoMonto(venta.total, monto) && !venta.uuidCfdi))
  // `probable` is given apart because `ligarAVenta` asks it again to know whether the sale needs a
  // permission.
  return { probable, sirve: (venta: ResumenVenta) => probable(venta) || costoLoMismo(venta) }
}

async function ligarAVenta(de: ControladorConciliacionMp, cobro: CobroTerminal) {
  // The range runs 24 hours on from the charge, so one of 23:59 still finds its sale booked at
  // 00:01. A charge without a date skips the fetch.
  const fecha = fechaDeCobro(cobro)
  // Charged a minute before it was sold, maybe the day before.
  if (fecha) await buscar('ListaVentas').traerPeriodo(fecha, new Date(fecha.getTime() + UN_DIA))
  const posibles = ventasPosibles(cobro)
  const venta = await elegirDocumentoVenta({
    titulo: `¿Qué venta pagó este cobro de ${formatearDinero(cobro.monto)}?`,
    ...posibles,
  })
  if (!venta) return
  const { folio } = venta
  // Whether the sale already counts as paid by card for this amount. If 250.00 was booked as cash,
  // tying the charge changes how the sale was paid, and that takes a permission; otherwise nothing
  // is asked and `permiso` stays undefined.
  const seAnotoAsi = posibles.probable(venta) || mismoMonto(cobradoEn(venta, 'TARJETA'), cobro.monto)
  const lineas = [`${folio} se anotó como ${formaDePago(venta)}: quedará pagada con tarjeta.`]
  const permiso = seAnotoAsi
    ? undefined
    : await pedirPermiso('acc.ventas.cancelar', { titulo: 'Ligar a venta', lineas })
  if (!seAnotoAsi && !permiso) return
  // The tie goes first: if the cloud refuses it, this throws and the sale keeps the payment form
  // it was booked with.
  await anotar(de, await servicio().aplicarCobro(cobro.idPagoTerminal, { folio }))
  if (permiso) await pagadaConCobro(venta, formaPagoDeCobro(cobro), permiso)
  const ademas = permiso ? ', que ahora está pagada con tarjeta' : ''
  avisarHecho(`Cobro ${referenciaCobro(cobro)} ligado a la venta ${folio}${ademas}`, TITULO)
}

/** On which sale somebody paid: the till that charged it knows. Elsewhere, and where that owes less by now, somebody must say. */
async function notaDe(cobro: CobroTerminal): Promise<ResumenVenta | undefined> {
  const { monto } = cobro
  const ventas = buscar('ListaVentas')
  // A payment already made from this charge names its ticket; failing that, what this till kept of
  // the charge does.
  const uuid = abonoDeCobro(cobro)?.uuidVenta ?? buscar('CobrosAbiertos').deCobro(cobro)?.ticket
  if (uuid) await ventas.traer([uuid])
  // Both fetches go before the lookup: the ticket named may owe nothing by now and be missing
  // among those that do, and the choice below needs the ones that still owe.
  await ventas.traerPorCobrar()
  const suya = uuid ? ventas.porUuid(uuid) : ventaDeCobro(cobro)
  // Leaves room for less than a cent of rounding: for a charge of 100.00 a balance of 99.995 is
  // enough, one of 99.99 isn't.
  const debeTanto = (venta: ResumenVenta) => venta.saldoPendiente > monto - 0.009
  // A ticket that owes less still serves when the payment of this charge is on it already, as that
  // payment may be what lowered the balance.
  if (suya && (debeTanto(suya) || abonoDeCobro(cobro, suya))) return suya
  return elegirDocumentoVenta({
    titulo: `¿A qué nota se abona este cobro de ${formatearDinero(monto)}?`,
    sirve: debeTanto,
  })
}

async function registrarAbono(de: ControladorConciliacionMp, cobro: CobroTerminal) {
  const nota = await notaDe(cobro)
  if (!nota) return
  // Goes before the tie, which needs the uuid and folio of the payment. It may answer with a
  // payment that was there before, hence the comparison of uuids below.
  const abono = await registrarAbonoDesdeCobro(cobro, nota)
  const { idUuid: uuidAbono, uuidVenta, folioVenta: folio } = abono
  // One that was typed by hand is in the cloud already; of its own this till knows when it gets there.
  if (uuidAbono === uuidAbonoDeCobro(cobro)) await buscar('CobrosAbiertos').adoptar(cobro, uuidVenta)
  else await anotar(de, await servicio().aplicarCobro(cobro.idPagoTerminal, { folio, uuidAbono }))
  avisarHecho(`Abono a ${folio} registrado (${referenciaCobro(cobro)})`, TITULO)
  // Where the payment was adopted, nothing has put the new state of the charge into the
  // controller, so the list is loaded again.
  await de.recargar()
  // Not awaited: the action is over whether or not somebody takes up the offer.
  void ofrecerComplementos([abono])
}

async function cancelar(de: ControladorConciliacionMp, cobro: CobroTerminal) {
  const lineas = [`Cancelar un cobro de ${formatearDinero(cobro.monto)}`]
  if (!(await pedirPermiso('acc.ventas.cancelar', { titulo: 'Cancelar cobro', lineas }))) return
  const hecho = await servicio().cancelarCobro(cobro.idPagoTerminal)
  await anotar(de, hecho)
  // Tells the state that came back and doesn't claim a cancellation, so a charge that returns as
  // something else is reported as that.
  mostrarAviso(TITULO, `Cobro ${referenciaCobro(hecho)}: ${etiquetaEstadoCobro(hecho.estado)}`)
}

/** Money given back here leaves what it paid for as it was; where that is taken back, the refund is offered, too. */
function loQueQueda({ aplicado, origen, folioVenta }: CobroTerminal): string {
  // A charge applied to nothing leaves nothing to warn of. The other texts start with a full stop
  // because they are joined to the line that names the charge.
  if (!aplicado) return ''
  return origen === 'ABONO'
    ? `. El abono a ${folioVenta} sigue contando: si el cliente vuelve a deberlo, elimina mejor el abono, y ahí se reembolsa.`
    : `. ${folioVenta} sigue como pagada: si el cliente devuelve todo, cancela mejor la venta, y ahí se reembolsa.`
}

/** Where only a piece of the sale came back the customer gets no more than that, and once. Nothing: nobody knows of any. */
async function porPiezasDevueltas(cobro: CobroTerminal): Promise<number | undefined> {
  const { idUuid = '' } = ventaDeCobro(cobro) ?? {}
  const venta = idUuid && (await buscar('ServicioVentas').cargarVentaLocal(idUuid))
  const regresos = venta ? await regresosDeVenta(venta) : []
  // Starts below zero by what was refunded already: pieces worth 80.00 and 50.00 to the card, with
  // 80.00 refunded, leave 50.00. Without returns, or with all of them refunded, the result is
  // undefined and the form proposes all that is left.
  const suyo = regresos.reduce((suma, { aTarjeta }) => suma + aTarjeta, -cobro.montoReembolsado)
  return suyo > 0.009 ? suyo : undefined
}

async function reembolsar(de: ControladorConciliacionMp, visto: CobroTerminal) {
  const lineas = [`Reembolsar un cobro de ${formatearDinero(visto.monto)}`]
  const permiso = await pedirPermiso('acc.ventas.cancelar', { titulo: 'Reembolsar', lineas })
  if (!permiso) return
  // Some of it may have been given back since.
  const cobro = await servicio().obtenerCobro(visto.idPagoTerminal, { refrescar: true })
  // Put in the list at once, so it is up to date even if the refund is then given up.
  de.reemplazar(cobro)
  // Measured on the charge just fetched, not on the one seen in the list: where another refund
  // took the rest meanwhile, no form opens.
  if (porReembolsar(cobro) < 0.01) return mostrarAviso(TITULO, 'Ese cobro ya se reembolsó completo.')
  const cual = [
    `Cobro ${referenciaCobro(cobro)}`,
    tieneTerminacionValida(cobro) && `tarjeta ****${cobro.last4}`,
    cobro.folioVenta && `venta ${cobro.folioVenta}`,
  ]
  // If the sale or payment was already taken back, the warning that it still counts would be
  // untrue, so it is left out.
  const texto = cual.filter(Boolean).join(' · ') + (de.debeDevolverse(cobro) ? '' : loQueQueda(cobro))
  const monto = await porPiezasDevueltas(cobro)
  const hecho = await abrirReembolso({ cobro, texto, permiso, monto })
  if (!hecho) return
  // Replacing it in the list is enough here, as the refund form itself notes the charge in
  // `CobrosAbiertos` when it saves.
  de.reemplazar(hecho)
  // Needs the charge before and after, since the amount told is the difference: 30.00 refunded
  // before and 80.00 now reads 50.00.
  avisarReembolso(hecho, cobro)
  await de.recargar()
}

type Estado = 'sinAplicar' | 'porDevolver' | 'pagado' | 'pendiente' | 'fallido'

/**
 * The first match wins, so the order matters: an unapplied charge, or one whose money is due back,
 * may be a paid one as well and would pass for settled if that were asked first. Whatever is left
 * and isn't PENDIENTE counts as failed.
 */
function estadoDe(de: ControladorConciliacionMp, cobro: CobroTerminal): Estado {
  if (sinAplicar(cobro)) return 'sinAplicar'
  if (de.debeDevolverse(cobro)) return 'porDevolver'
  if (esCobroEfectivo(cobro)) return 'pagado'
  return cobro.estado === 'PENDIENTE' ? 'pendiente' : 'fallido'
}

const esAbono = ({ origen }: CobroTerminal) => origen === 'ABONO'

/** How a charge can stand, and what is done with it then. */
export const estadosCobro = (de: ControladorConciliacionMp) =>
  new EstadosRegistro<CobroTerminal, Estado>({
    titulo: TITULO,
    de: cobro => estadoDe(de, cobro),
    estados: {
      sinAplicar: { etiqueta: estadoConciliacion, tono: 'aviso' },
      porDevolver: {
        // Names what is still missing, not the whole charge: 300.00 with 100.00 refunded reads
        // 200.00.
        etiqueta: cobro =>
          `${esAbono(cobro) ? 'Abono eliminado' : 'Venta cancelada'}: faltan ${formatearDinero(porReembolsar(cobro))} por reembolsar`,
        tono: 'aviso',
      },
      pagado: { etiqueta: estadoConciliacion, tono: 'exito' },
      pendiente: { etiqueta: estadoConciliacion, tono: 'dato' },
      fallido: { etiqueta: estadoConciliacion, tono: 'error' },
    },
    acciones: [
      {
        etiqueta: 'Ligar a venta',
        icono: 'link',
        en: ['sinAplicar'],
        // Splits the unapplied charges with the next action by origin, so no charge is offered
        // both. The next one also needs `llevaCuentas`.
        visible: cobro => !esAbono(cobro),
        hacer: cobro => ligarAVenta(de, cobro),
      },
      {
        etiqueta: 'Registrar abono',
        icono: 'link',
        en: ['sinAplicar'],
        visible: cobro => esAbono(cobro) && llevaCuentas(),
        hacer: cobro => registrarAbono(de, cobro),
      },
      {
        etiqueta: 'Refrescar',
        icono: 'sync',
        hacer: async cobro =>
          anotar(de, await servicio().obtenerCobro(cobro.idPagoTerminal, { refrescar: true })),
      },
      {
        etiqueta: 'Cancelar',
        icono: 'cancel_outlined',
        en: ['pendiente'],
        hacer: cobro => cancelar(de, cobro),
      },
      {
        etiqueta: 'Reembolsar',
        icono: 'undo',
        // Bound to no single state, so an unapplied charge can be refunded, too. The last cent
        // still counts; with nothing left the action goes away.
        visible: cobro => esCobroEfectivo(cobro) && porReembolsar(cobro) > 0.009,
        hacer: cobro => reembolsar(de, cobro),
      },
    ],
  })
