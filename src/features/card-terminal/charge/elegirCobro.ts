import type { FormaPagoElegida } from '#business/document/FormaPagoElegida'
import { mensajeDeError } from '#data/cloud/errores'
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
} from '../CobroTerminal'
import { abrirCobro, elegirFormaPago } from '../ventanas'

export interface PorCobrar {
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
export async function cobroAnterior(pedido: PorCobrar): Promise<CobroTerminal | 'volver' | undefined> {
  const { ticket, origen, monto } = pedido
  const abiertos = buscarOpcional('CobrosAbiertos')
  if (!abiertos) return undefined
  // What is typed meanwhile is the money received, and no article.
  const soltarTeclas = retenerTeclas()
  const hay = await abiertos.tieneDe(ticket).finally(soltarTeclas)
  if (!hay) return undefined
  let anteriores: readonly CobroTerminal[]
  try {
    anteriores = await ejecutarConProgreso('Revisando el cobro anterior…', () =>
      abiertos.anterioresDe(ticket),
    )
  } catch (error) {
    return preguntarSinSaber(mensajeDeError(error))
  }
  for (const anterior of anteriores) {
    let cobro: CobroTerminal | undefined = anterior
    if (anterior.estado === 'PENDIENTE') {
      const conLink = anterior.canal !== 'POINT'
      if (cobraJusto(anterior, monto)) return (await abrirCobro({ ...pedido, conLink, anterior })) ?? 'volver'
      // The ticket has changed since.
      cobro = await abiertos.cancelar(anterior)
    }
    if (!estaPagado(cobro)) continue
    if (!cobraJusto(cobro, monto)) await avisarOtroTotal(cobro)
    else if (await usarAprobado(cobro, origen)) return cobro
  }
  return undefined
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

const usarAprobado = (cobro: CobroTerminal, origen: OrigenCobro) => {
  const [que, registrar] =
    origen === 'ABONO' ? ['el abono', '¿Registrar el abono'] : ['la venta', '¿Registrar la venta']
  return confirmarSiNo(
    'Cobro ya aprobado',
    `La terminal ya cobró ${formatearDinero(cobro.monto)} (folio ${referenciaCobro(cobro)}) y ${que} no se registró. ${registrar} con ese cobro?`,
    { si: 'Usar cobro aprobado [Enter]', no: 'Elegir otra forma [Esc]' },
  )
}

/** The payment step of a sale: how it was paid, by card and link once that is done. Nothing when the cashier went back. */
export async function elegirCobro(ticket: string, total: number): Promise<FormaPagoElegida | undefined> {
  const pedido: PorCobrar = { ticket, origen: 'VENTA', monto: total }
  const anterior = await cobroAnterior(pedido)
  if (anterior === 'volver') return undefined
  if (anterior) return formaPagoDeCobro(anterior)
  const cobrador = buscarOpcional('ServicioMercadoPago')
  void cobrador?.refrescarConfig()
  const pago = await elegirFormaPago({ total, cobrador })
  if (!pago?.cobrarConTerminal && !pago?.cobrarConLink) return pago
  const cobro = await abrirCobro({ ...pedido, conLink: pago.cobrarConLink })
  return cobro && formaPagoDeCobro(cobro)
}
