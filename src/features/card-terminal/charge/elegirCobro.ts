import { sumarPartes } from '#business/document/cobros'
import { conEfectivo, type FormaPagoElegida } from '#business/document/FormaPagoElegida'
import { mensajeDeError } from '#data/cloud/errores'
import { redondear2 } from '#data/database/valores'
import { retenerTeclas } from '#nav/keyboard/retenerTeclas'
import { buscarOpcional } from '#registry'
import { avisoValidacion } from '#ui/dialogs/avisos'
import { confirmarSiNo, ejecutarConProgreso, elegirOpcion } from '#ui/dialogs/dialogos'
import { formatearDinero } from '#ui/text/formato'
import {
  type CobroTerminal,
  cobraJusto,
  estaPagado,
  formaPagoDeCobro,
  type OrigenCobro,
  referenciaCobro,
  tieneTerminacionValida,
} from '../CobroTerminal'
import { abrirCobro, elegirFormaPago } from '../ventanas'
import type { CobroPedido } from './CobroEnCurso'
import type { CobroAnterior } from './CobrosAbiertos'

interface PorCobrar {
  /** UUID of the ticket, or of the credit sale on which somebody pays. */
  readonly ticket: string
  readonly origen: OrigenCobro
  readonly monto: number
}

const TITULO = 'Mercado Pago'

/**
 * What this ticket was charged before: a window that was closed, or a sale that wasn't saved. The answer is the charge
 * that pays it, 'volver' where the cashier went back, and nothing where it is still to be paid.
 */
export async function cobroAnterior(pedido: PorCobrar): Promise<CobroAnterior | 'volver' | undefined> {
  const { ticket, origen, monto } = pedido
  const abiertos = buscarOpcional('CobrosAbiertos')
  if (!abiertos) return undefined
  // What is typed meanwhile is the money received, and no article.
  const soltarTeclas = retenerTeclas()
  const hay = await abiertos.tieneDe(ticket).finally(soltarTeclas)
  if (!hay) return undefined
  let anteriores: readonly CobroAnterior[]
  try {
    anteriores = await ejecutarConProgreso('Revisando el cobro anterior…', () =>
      abiertos.anterioresDe(ticket),
    )
  } catch (error) {
    const conCuenta = buscarOpcional('EstadoSesion')?.token
    return preguntarSinSaber(conCuenta ? mensajeDeError(error) : 'Esta sesión no llega a la nube.')
  }
  for (const { cobro: anterior, efectivo } of anteriores) {
    const justo = cobraJusto(anterior, monto - efectivo)
    if (anterior.estado === 'PENDIENTE' && justo) {
      const sigue = { ticket, origen, monto: anterior.monto, efectivo, conLink: anterior.canal !== 'POINT' }
      const cobro = await abrirCobro({ ...sigue, anterior })
      return cobro ? { cobro, efectivo } : 'volver'
    }
    // The ticket has changed since.
    const cobro = anterior.estado === 'PENDIENTE' ? await abiertos.cancelar(anterior) : anterior
    if (!estaPagado(cobro)) continue
    if (justo) {
      if (!(await usarAprobado(cobro, efectivo, origen))) continue
      return conTerminacion(cobro, { ticket, origen, efectivo })
    }
    const falta = redondear2(monto - efectivo - cobro.monto)
    const entero = cobro.montoReembolsado < 0.01
    if (origen === 'VENTA' && entero && falta > 0 && (await pagaFaltaEnEfectivo(cobro, falta)))
      return conTerminacion(cobro, { ticket, origen, efectivo: redondear2(efectivo + falta) })
    await avisarOtroTotal(cobro)
  }
  return undefined
}

/** The window that asked for the digits of the voucher may have gone away before they were typed. */
async function conTerminacion(
  cobro: CobroTerminal,
  pedido: Pick<CobroPedido, 'ticket' | 'origen'> & Pick<CobroAnterior, 'efectivo'>,
): Promise<CobroAnterior | 'volver'> {
  const seSabe = cobro.canal !== 'POINT' || tieneTerminacionValida(cobro)
  const completo = seSabe ? cobro : await abrirCobro({ ...pedido, monto: cobro.monto, anterior: cobro })
  return completo ? { cobro: completo, efectivo: pedido.efectivo } : 'volver'
}

/** A customer who has paid already must not pay twice; one who hasn't must not go. Only the terminal knows. */
async function preguntarSinSaber(motivo: string): Promise<'volver' | undefined> {
  const sigue = await elegirOpcion('No se sabe si el cobro anterior se pagó', [
    {
      valor: 'volver',
      etiqueta: 'Volver',
      detalle: `${motivo} Mira la terminal e inténtalo otra vez.`,
      icono: 'arrow_back',
    },
    {
      valor: 'otra',
      etiqueta: 'No se pagó: cobrar de otra forma',
      detalle: 'Si el cliente sí pagó, aparecerá en Conciliación.',
      icono: 'payments_outlined',
    },
  ])
  return sigue === 'otra' ? undefined : 'volver'
}

const avisarOtroTotal = (cobro: CobroTerminal) =>
  avisoValidacion(
    `Hay un cobro de terminal aprobado (${formatearDinero(cobro.monto)}, folio ${referenciaCobro(cobro)}) que no coincide con este total. Revísalo en Conciliación.`,
    { titulo: TITULO },
  )

/** Something came into the ticket after he had paid. */
const pagaFaltaEnEfectivo = (cobro: CobroTerminal, falta: number) =>
  confirmarSiNo(
    `Faltan ${formatearDinero(falta)}`,
    `El cliente ya pagó ${formatearDinero(cobro.monto)} con Mercado Pago (folio ${referenciaCobro(cobro)}). ¿Paga en efectivo los ${formatearDinero(falta)} que faltan?`,
    { si: 'En efectivo [Enter]', no: 'Elegir otra forma [Esc]' },
  )

const usarAprobado = (cobro: CobroTerminal, efectivo: number, origen: OrigenCobro) => {
  const ademas = efectivo > 0 ? `, además de ${formatearDinero(efectivo)} en efectivo,` : ''
  const [que, registrar] =
    origen === 'ABONO' ? ['el abono', '¿Registrar el abono'] : ['la venta', '¿Registrar la venta']
  return confirmarSiNo(
    'Cobro ya aprobado',
    `La terminal ya cobró ${formatearDinero(cobro.monto)} (folio ${referenciaCobro(cobro)})${ademas} y ${que} no se registró. ${registrar} con ese cobro?`,
    { si: 'Usar cobro aprobado [Enter]', no: 'Elegir otra forma [Esc]' },
  )
}

const pagoDe = ({ cobro, efectivo }: CobroAnterior): FormaPagoElegida => {
  const pago = formaPagoDeCobro(cobro)
  return efectivo > 0 ? conEfectivo(pago, efectivo, cobro.monto) : pago
}

/**
 * The payment step of a sale: how it was paid, by card and link once that is done. Nothing when the cashier went back. `aFavor` is
 * what the customer may pay with besides, `texto` what is said before the question.
 */
export async function elegirCobro(
  ticket: string,
  total: number,
  { aFavor = 0, texto }: { aFavor?: number; texto?: string } = {},
): Promise<FormaPagoElegida | undefined> {
  const anterior = await cobroAnterior({ ticket, origen: 'VENTA', monto: total })
  if (anterior === 'volver') return undefined
  if (anterior) return pagoDe(anterior)
  const cobrador = buscarOpcional('ServicioMercadoPago')
  void cobrador?.refrescarConfig()
  let efectivo = 0
  for (;;) {
    const pago = await elegirFormaPago({
      titulo: 'VENTA DE CONTADO',
      texto,
      total,
      aFavor,
      recibido: efectivo,
      cobrador,
    })
    if (!pago?.cobrarConTerminal && !pago?.cobrarConLink) return pago
    efectivo = pago.partes ? sumarPartes(pago.partes, 'EFECTIVO') : 0
    const monto = redondear2(total - efectivo)
    const cobro = await abrirCobro({ ticket, origen: 'VENTA', monto, efectivo, conLink: pago.cobrarConLink })
    if (cobro) return pagoDe({ cobro, efectivo })
    // Whose card is refused pays in another way. What he may still pay with it isn't asked for twice.
    if (cobro === undefined || (await buscarOpcional('CobrosAbiertos')?.tieneDe(ticket))) return undefined
  }
}
