import type { Lote } from '#business/goods/Lote'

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

/** Its last day: the one on its boxes, else as long as such goods keep. */
export function caducidadDe(
  { caducaEn, fechaEntrada }: Pick<Lote, 'caducaEn' | 'fechaEntrada'>,
  vidaUtilDias = 0,
): Date | undefined {
  if (caducaEn || vidaUtilDias <= 0) return caducaEn
  const ultimo = new Date(fechaEntrada)
  ultimo.setDate(ultimo.getDate() + vidaUtilDias)
  return ultimo
}

/** By its last day; without one by three days. */
export function calcularFrescura(
  lote: Pick<Lote, 'caducaEn' | 'fechaEntrada'>,
  vidaUtilDias?: number,
  hoy = new Date(),
): SemaforoFrescura {
  const ultimo = caducidadDe(lote, vidaUtilDias)
  if (ultimo) {
    const quedan = dias(hoy, ultimo)
    return quedan <= 0 ? 'rojo' : quedan <= 1 ? 'amarillo' : 'verde'
  }
  const edad = dias(lote.fechaEntrada, hoy)
  return edad > 3 ? 'rojo' : edad >= 2 ? 'amarillo' : 'verde'
}
