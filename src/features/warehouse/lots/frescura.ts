import type { LoteStock } from '#business/article/lotes'

/** To be sold today or thrown away, to be sold soon, or fresh; in the order in which they are listed. */
export const FRESCURAS = { rojo: 'Rojo', amarillo: 'Amarillo', verde: 'Verde' } as const
export type SemaforoFrescura = keyof typeof FRESCURAS

/** Whole days between the calendar days of this device; a day in October may have 25 hours. */
const dias = (desde: Date, hasta: Date) =>
  Math.round(
    (Date.UTC(hasta.getFullYear(), hasta.getMonth(), hasta.getDate()) -
      Date.UTC(desde.getFullYear(), desde.getMonth(), desde.getDate())) /
      86_400_000,
  )

/** By its last day; without one by how long such goods keep, or else by three days. */
export function calcularFrescura(
  { caducaEn, fechaEntrada }: Pick<LoteStock, 'caducaEn' | 'fechaEntrada'>,
  vidaUtilDias = 0,
  hoy = new Date(),
): SemaforoFrescura {
  const quedan = caducaEn
    ? dias(hoy, caducaEn)
    : vidaUtilDias > 0
      ? vidaUtilDias - dias(fechaEntrada, hoy)
      : undefined
  if (quedan !== undefined) return quedan <= 0 ? 'rojo' : quedan <= 1 ? 'amarillo' : 'verde'
  const edad = dias(fechaEntrada, hoy)
  return edad > 3 ? 'rojo' : edad >= 2 ? 'amarillo' : 'verde'
}
