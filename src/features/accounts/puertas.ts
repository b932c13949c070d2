/** What other features may ask of the accounts. */
import { vistaPerezosa } from '#ui/vistaPerezosa'

/** What was charged and paid on all customers' tapes, the newest first. */
export const PanelCinta = vistaPerezosa(async () => (await import('./tape/PanelCinta')).PanelCinta)
