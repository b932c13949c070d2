import type { Permiso } from '#business/consent/pedirPermiso'
import { type AbonoVenta, estaAnulado } from '#business/document/AbonoVenta'
import { cobradoEn, formaDeCobro } from '#business/document/cobros'
import type { DetalleVenta } from '#business/document/DocumentoVenta'
import { mensajeDeError } from '#data/cloud/errores'
import { redondear2 } from '#data/database/valores'
import { buscar, buscarOpcional } from '#registry'
import { avisarHecho, avisoAdvertencia } from '#ui/dialogs/avisos'
import { fechaIso, formatearDinero } from '#ui/text/formato'
import {
  type CobroTerminal,
  estaPagado,
  fechaDeCobro,
  referenciaCobro,
  tieneTerminacionValida,
} from '../CobroTerminal'
import { uuidAbonoDeCobro } from '../charge/loPagado'
import { abrirReembolso } from '../ventanas'
import { porReembolsar } from './formularioReembolso'

const UN_DIA = 86_400_000
/** Who pays by a link may do so days before anybody books it. */
const DE_ANTES = 30 * UN_DIA

const conTarjeta = ({ metodoPago }: AbonoVenta) => formaDeCobro(metodoPago) === 'TARJETA'
/** Sure, also where the cloud can't tell now how the shop charges cards. */
const conMercadoPago = ({ folioPagoTerminal }: AbonoVenta) => Boolean(folioPagoTerminal)

/** Whoever charged it: this till knows the charge of its own sale, of the others the cloud does. */
async function cobrosDe(venta: DetalleVenta, abonos: readonly AbonoVenta[], entera: boolean) {
  const servicio = buscar('ServicioMercadoPago')
  if (entera && venta.idPagoTerminal)
    return [await servicio.obtenerCobro(venta.idPagoTerminal, { refrescar: true })]
  const dias = [
    ...(entera && cobradoEn(venta, 'TARJETA') > 0 ? [venta.fechaDocumento] : []),
    ...abonos.filter(conTarjeta).map(({ fechaAbono }) => fechaAbono),
  ].flatMap(dia => dia?.getTime() ?? [])
  if (!dias.length) return []
  if (!servicio.config) await servicio.refrescarConfig()
  if (!servicio.config?.configurado && !abonos.some(conMercadoPago)) return []
  const [desde, hasta] = [new Date(Math.min(...dias)), new Date(Math.max(...dias))]
  const uuids = abonos.map(({ idUuid }) => idUuid)
  const suyos = (await servicio.listarCobros(new Date(+desde - DE_ANTES), hasta)).filter(cobro => {
    // Charged a minute before it was sold, maybe the day before. An older one with that folio may be of another till's sale.
    const deEsosDias = fechaIso(fechaDeCobro(cobro) ?? desde) >= fechaIso(new Date(+desde - UN_DIA))
    return (
      uuids.includes(uuidAbonoDeCobro(cobro)) || (entera && deEsosDias && cobro.folioVenta === venta.folio)
    )
  })
  if (!suyos.length && abonos.some(conMercadoPago)) throw new Error('No se encontró su cobro.')
  return suyos
}

export function avisarReembolso(cobro: CobroTerminal, antes: CobroTerminal): void {
  const monto = formatearDinero(cobro.montoReembolsado - antes.montoReembolsado)
  avisarHecho(`Reembolso de ${monto} enviado a Mercado Pago`, 'Mercado Pago')
}

interface LoDevuelto {
  /** One payment was taken back, and not the sale. */
  readonly abono?: AbonoVenta
  /** Only some of it came back: so much is his. */
  readonly monto?: number
}

/**
 * A sale is taken back, some of it, or one payment on it: does the money go back to the customer's card? `venta` is how it
 * was before.
 */
export async function ofrecerReembolsos(
  venta: DetalleVenta,
  permiso: Permiso,
  { abono, monto = Number.POSITIVE_INFINITY }: LoDevuelto = {},
): Promise<void> {
  if (!buscarOpcional('ServicioMercadoPago')) return
  const abonos = abono ? [abono] : venta.abonos.filter(uno => !estaAnulado(uno))
  let cobros: readonly CobroTerminal[]
  try {
    cobros = await cobrosDe(venta, abonos, !abono)
  } catch (error) {
    const seSabe = abonos.some(conMercadoPago) || (!abono && venta.idPagoTerminal)
    const falta = Number.isFinite(monto)
      ? `De ${venta.folio} faltan ${formatearDinero(monto)} por devolver a la tarjeta`
      : `El dinero de ${venta.folio} aún no se devolvió a la tarjeta`
    if (seSabe)
      await avisoAdvertencia(`${falta}: ${mensajeDeError(error)} Reembólsalo en Conciliación Mercado Pago.`, {
        titulo: 'Reembolso pendiente',
      })
    return
  }
  let falta = monto
  for (const cobro of cobros) {
    const suyo = redondear2(Math.min(falta, porReembolsar(cobro)))
    if (!estaPagado(cobro) || suyo < 0.01) continue
    const que = cobro.origen === 'ABONO' ? 'Este abono' : 'Esta venta'
    const folio = cobro.mpPaymentId ? ` (folio ${referenciaCobro(cobro)})` : ''
    const tarjeta = tieneTerminacionValida(cobro) ? ` tarjeta ****${cobro.last4}` : ''
    const texto = `${que} se cobró con Mercado Pago${folio}${tarjeta}. ¿Devolver el dinero a la tarjeta del cliente?`
    const hecho = await abrirReembolso({ cobro, texto, permiso, monto: suyo })
    if (!hecho) continue
    // What was declined on one card may still go back to another.
    falta -= hecho.montoReembolsado - cobro.montoReembolsado
    avisarReembolso(hecho, cobro)
  }
}
