/** What other features may ask about payments. */
import { createElement } from 'react'
import type { FormaPagoElegida } from '#business/document/FormaPagoElegida'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { vistaPerezosa } from '#ui/vistaPerezosa'
import type { OpcionesEleccion } from './EleccionPago'

const DialogoFormaPago = vistaPerezosa(async () => (await import('./DialogoFormaPago')).DialogoFormaPago)

/** Asks how a customer paid; nothing when the cashier went back. With a total cash is counted and change given. */
export const elegirFormaPago = (
  opciones: OpcionesEleccion & { texto?: string } = {},
): Promise<FormaPagoElegida | undefined> =>
  abrirDialogo<FormaPagoElegida>(
    cerrar => createElement(DialogoFormaPago, { ...opciones, cerrar }),
    'forma-de-pago',
  )
