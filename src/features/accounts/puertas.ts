/** What other features may ask of the accounts. */
import type { Cliente } from '#business/customer/Cliente'
import { vistaPerezosa } from '#ui/vistaPerezosa'

export { obtenerAcreedores, titularPorUuid } from './debts/ListaAcreedores'
export { VencimientosDeuda } from './debts/VencimientosDeuda'

/** Pays somebody what the shop owes him, or notes what he gives back of what he owes. */
export const pagarOCobrarDeuda: typeof import('./debts/dialogosDeuda').abrirPagoDeuda = async (...de) =>
  (await import('./debts/dialogosDeuda')).abrirPagoDeuda(...de)

/** Who pays? Those who owe, or whoever has the note with that folio, paid ones too. */
export const elegirDeudor: typeof import('./collections/elegirDeudor').elegirDeudor = async (...de) =>
  (await import('./collections/elegirDeudor')).elegirDeudor(...de)

/** The invoices that were made of a customer's tape, to be opened or shared. */
export const elegirFacturaCinta: typeof import('./tape/dialogoFacturaCinta').elegirFacturaCinta = async (
  ...de
) => (await import('./tape/dialogoFacturaCinta')).elegirFacturaCinta(...de)

/** Takes a payment on a tape back, with all that was settled together if that is meant. */
export const quitarPagoDeCinta: typeof import('./tape/accionesRenglon').quitarPago = async pago =>
  (await import('./tape/accionesRenglon')).quitarPago(pago)

/** What was charged and paid on all customers' tapes, the newest first. */
export const PanelCinta = vistaPerezosa(async () => (await import('./tape/PanelCinta')).PanelCinta)

/** What a customer owes beside his notes, to be looked at and collected. */
export const SubgruposPorCobrar = vistaPerezosa(
  async () => (await import('./tape/SubgruposPorCobrar')).SubgruposPorCobrar,
)

/** A customer's account between two days, as a PDF. */
export const estadoCuentaCliente = async (cliente: Cliente): Promise<void> =>
  (await import('./documentosCliente')).estadoCuentaCliente(cliente)

/** What he paid between two days, and what stands on his tape, as a PDF. */
export const historialPagosCliente = async (cliente: Cliente): Promise<void> =>
  (await import('./documentosCliente')).historialPagosCliente(cliente)

/** Takes back what was paid on a debt, or kept for a customer, once nobody sends it to the cloud again. */
export const retirarMovimiento: typeof import('./retirarMovimiento').retirarMovimiento = async id =>
  (await import('./retirarMovimiento')).retirarMovimiento(id)
