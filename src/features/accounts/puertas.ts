/** What other features may ask of the accounts. */
import { vistaPerezosa } from '#ui/vistaPerezosa'

/** What was charged and paid on all customers' tapes, the newest first. */
export const PanelCinta = vistaPerezosa(async () => (await import('./tape/PanelCinta')).PanelCinta)

/** What a customer owes beside his notes, to be looked at and collected. */
export const SubgruposPorCobrar = vistaPerezosa(
  async () => (await import('./tape/SubgruposPorCobrar')).SubgruposPorCobrar,
)
