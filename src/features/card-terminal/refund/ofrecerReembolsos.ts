import type { Permiso } from '#business/consent/pedirPermiso'
import { estaAnulado } from '#business/document/AbonoVenta'
import { cobradoEn, formaDeCobro } from '#business/document/cobros'
import type { DetalleVenta } from '#business/document/DocumentoVenta'
import { mensajeDeError } from '#data/cloud/errores'
import { buscar, buscarOpcional } from '#registry'
import { avisarHecho, avisoAdvertencia } from '#ui/dialogs/avisos'
import { formatearDinero } from '#ui/text/formato'
import { type CobroTerminal, estaPagado, referenciaCobro, tieneTerminacionValida } from '../CobroTerminal'
import { abrirReembolso } from '../ventanas'
import { porReembolsar } from './formularioReembolso'

/** When cards paid for it: the sale itself, and payments on it. */
function diasConTarjeta(venta: DetalleVenta): Date[] {
  const abonos = venta.abonos.filter(
    abono => !estaAnulado(abono) && formaDeCobro(abono.metodoPago) === 'TARJETA',
  )
  const dias = [cobradoEn(venta, 'TARJETA') > 0 && venta.fechaDocumento, ...abonos.map(a => a.fechaAbono)]
  return dias.filter(dia => dia instanceof Date).sort((a, b) => +a - +b)
}

/** Whoever charged it: this till knows its own charge, of others the cloud does. */
async function cobrosDe(venta: DetalleVenta): Promise<readonly CobroTerminal[]> {
  const servicio = buscar('ServicioMercadoPago')
  const dias = diasConTarjeta(venta)
  const [primero, ultimo] = [dias[0], dias.at(-1)]
  if (venta.idPagoTerminal) return [await servicio.obtenerCobro(venta.idPagoTerminal, { refrescar: true })]
  if (!primero || !ultimo || !servicio.config?.configurado) return []
  const cobros = await servicio.listarCobros(primero, ultimo)
  return cobros.filter(({ folioVenta }) => folioVenta === venta.folio)
}

export function avisarReembolso(cobro: CobroTerminal, antes: CobroTerminal): void {
  const monto = formatearDinero(cobro.montoReembolsado - antes.montoReembolsado)
  avisarHecho(`Reembolso de ${monto} enviado a Mercado Pago`, 'Mercado Pago')
}

/** The sale is taken back: does the money go back to the customer's card? `venta` is how it was before. */
export async function ofrecerReembolsos(venta: DetalleVenta, permiso: Permiso): Promise<void> {
  if (!buscarOpcional('ServicioMercadoPago')) return
  let cobros: readonly CobroTerminal[]
  try {
    cobros = await cobrosDe(venta)
  } catch (error) {
    if (venta.idPagoTerminal)
      await avisoAdvertencia(
        `El dinero de ${venta.folio} aún no se devolvió a la tarjeta: ${mensajeDeError(error)} Reembólsalo en Conciliación Mercado Pago.`,
        { titulo: 'Reembolso pendiente' },
      )
    return
  }
  for (const cobro of cobros) {
    if (!estaPagado(cobro) || porReembolsar(cobro) < 0.01) continue
    const folio = cobro.mpPaymentId ? ` (folio ${referenciaCobro(cobro)})` : ''
    const tarjeta = tieneTerminacionValida(cobro) ? ` tarjeta ****${cobro.last4}` : ''
    const texto = `Esta venta se cobró con la terminal Mercado Pago${folio}${tarjeta}. ¿Devolver el dinero a la tarjeta del cliente?`
    const hecho = await abrirReembolso({ cobro, texto, permiso })
    if (hecho) avisarReembolso(hecho, cobro)
  }
}
