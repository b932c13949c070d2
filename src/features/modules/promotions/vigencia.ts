import type { Promocion } from '#business/price/Promocion'
import { sumarDias } from '#data/database/tiempo'
import { ahora } from '#ui/ahora'
import { fechaCorta } from '#ui/text/formato'

export const ultimoInstante = (dia: Date): Date =>
  new Date(dia.getFullYear(), dia.getMonth(), dia.getDate(), 23, 59, 59, 999)

/** How long a campaign lasts that nobody has given days to: three more, the last one until the shop closes. */
export function tresDias() {
  const desde = new Date()
  const ultimo = sumarDias(desde, 3)
  return { desde, hasta: ultimoInstante(ultimo) }
}

export type EstadoCampana = 'activa' | 'programada' | 'historial'

export function estadoCampana({ apagada, desde, hasta }: Promocion, momento = ahora()): EstadoCampana {
  if (apagada || (hasta && hasta < momento)) return 'historial'
  return desde && desde > momento ? 'programada' : 'activa'
}

/** 01/11/2026 → 04/11/2026 */
export const textoVigencia = ({ desde, hasta }: Pick<Promocion, 'desde' | 'hasta'>): string =>
  `${fechaCorta(desde) || '—'} → ${fechaCorta(hasta) || '—'}`
