import type { Promocion } from '#business/price/Promocion'
import { fechaCorta } from '#ui/text/formato'

const TRES_DIAS = 72 * 3_600_000

/** How long a campaign lasts that nobody has given days to. */
export function tresDias() {
  const desde = new Date()
  return { desde, hasta: new Date(+desde + TRES_DIAS) }
}

export const primerInstante = (dia: Date): Date => new Date(dia.getFullYear(), dia.getMonth(), dia.getDate())

export const ultimoInstante = (dia: Date): Date =>
  new Date(dia.getFullYear(), dia.getMonth(), dia.getDate(), 23, 59, 59, 999)

export type EstadoCampana = 'activa' | 'programada' | 'historial'

export function estadoCampana({ apagada, desde, hasta }: Promocion, ahora = new Date()): EstadoCampana {
  if (apagada || (hasta && hasta < ahora)) return 'historial'
  return desde && desde > ahora ? 'programada' : 'activa'
}

/** 01/11/2026 → 04/11/2026 */
export const textoVigencia = ({ desde, hasta }: Pick<Promocion, 'desde' | 'hasta'>): string =>
  `${fechaCorta(desde) || '—'} → ${fechaCorta(hasta) || '—'}`
