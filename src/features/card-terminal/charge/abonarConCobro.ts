/*
 * Takes a payment on a credit sale through Mercado Pago and books it on that sale. An earlier
 * charge for the same sale is looked up first and used again where it still fits; otherwise the
 * charge window opens. Charging and booking are separate steps, so a booking that fails can be
 * repeated with the charge already made.
 */
import type { AbonoCobrado } from '#business/document/AbonoVenta'
import type { ResumenVenta } from '#business/document/DocumentoVenta'
import { mensajeDeError } from '#data/cloud/errores'
import { buscar } from '#registry'
import { confirmarSiNo } from '#ui/dialogs/dialogos'
import { formatearDinero } from '#ui/text/formato'
import { type CobroTerminal, referenciaCobro } from '../CobroTerminal'
import { abrirCobro } from '../ventanas'
import { cobroAnterior } from './elegirCobro'
import { type ExtrasAbono, registrarAbonoDesdeCobro } from './registrarAbonoDesdeCobro'

interface Abono extends ExtrasAbono {
  readonly monto: number
  readonly conLink: boolean
}

const reintentar = (cobro: CobroTerminal, error: unknown) =>
  confirmarSiNo(
    'Cobro aprobado sin registrar',
    `Mercado Pago ya cobró ${formatearDinero(cobro.monto)} (folio ${referenciaCobro(cobro)}), pero el abono no se registró: ${mensajeDeError(error)}\n\nReintentar no vuelve a cobrar. Si cierras, queda pendiente en Conciliación Mercado Pago.`,
    { si: 'Reintentar', no: 'Cerrar' },
  )

/** Charges a payment on a credit sale by terminal or link, and books it. Nothing where it came to nothing. */
export async function abonarConCobro(
  venta: ResumenVenta,
  { monto, conLink, ...extras }: Abono,
): Promise<AbonoCobrado | undefined> {
  const pedido = { ticket: venta.idUuid, origen: 'ABONO', monto } as const
  const anterior = await cobroAnterior(pedido)
  if (anterior === 'volver') return undefined
  const cobro = anterior?.cobro ?? (await abrirCobro({ ...pedido, conLink }))
  // Only the booking is repeated, with the same charge: registrarAbonoDesdeCobro hands back a
  // payment that already exists instead of making a second one.
  while (cobro) {
    try {
      const abono = await registrarAbonoDesdeCobro(cobro, venta, extras)
      // Not awaited, as the payment is booked by now.
      void buscar('CobrosAbiertos').revisar()
      return abono
    } catch (error) {
      if (!(await reintentar(cobro, error))) break
    }
  }
  return undefined
}
