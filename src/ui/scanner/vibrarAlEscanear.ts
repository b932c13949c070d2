import { buscar } from '#registry'

/** Whoever looks at the goods feels that a code was read. */
export function vibrarAlEscanear(): void {
  if (buscar('PreferenciasApp').feedbackEscaner) navigator.vibrate?.(60)
}
