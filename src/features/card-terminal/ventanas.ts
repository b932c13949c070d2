import { type ComponentProps, createElement } from 'react'
import type { FormaPagoElegida } from '#business/document/FormaPagoElegida'
import { buscarOpcional } from '#registry'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { vistaPerezosa } from '#ui/vistaPerezosa'
import type { CobroTerminal } from './CobroTerminal'
import type { CobroPedido } from './charge/CobroEnCurso'
import type { PropsFormaPago } from './DialogoFormaPago'

const DialogoFormaPago = vistaPerezosa(async () => (await import('./DialogoFormaPago')).DialogoFormaPago)
const DialogoReembolso = vistaPerezosa(
  async () => (await import('./refund/DialogoReembolso')).DialogoReembolso,
)
const DialogoCobro = vistaPerezosa(async () => (await import('./charge/DialogoCobro')).DialogoCobro)

/** Asks how a customer paid; nothing when the cashier went back. With a total cash is counted and change given. */
export async function elegirFormaPago(
  opciones: Omit<PropsFormaPago, 'cerrar'> = {},
): Promise<FormaPagoElegida | undefined> {
  const pago = await abrirDialogo<FormaPagoElegida>(
    cerrar => createElement(DialogoFormaPago, { ...opciones, cerrar }),
    'forma-de-pago',
  )
  // The change of the sale before would be taken for that of this payment.
  if (pago) buscarOpcional('ControladorVenta')?.cobro.olvidarUltimo()
  return pago
}

/**
 * Charges by terminal or link, and answers the charge once it is paid; `null` where the cashier went back, and nothing
 * where the window was taken away.
 */
export const abrirCobro = (pedido: CobroPedido): Promise<CobroTerminal | null | undefined> =>
  abrirDialogo<CobroTerminal | null>(
    cerrar => createElement(DialogoCobro, { pedido, cerrar }),
    'cobro-terminal',
  )

/** Gives back all or part of a charge, and answers the charge after it. */
export const abrirReembolso = (
  opciones: Omit<ComponentProps<typeof DialogoReembolso>, 'cerrar'>,
): Promise<CobroTerminal | undefined> =>
  abrirDialogo<CobroTerminal>(cerrar => createElement(DialogoReembolso, { ...opciones, cerrar }), 'reembolso')
