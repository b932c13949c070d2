import { isoLocal } from '#data/database/tiempo'
import { hoy } from '#ui/hoy'

const LARGO = 'AAAA-MM-DD'.length

/** The day here, as "2026-03-31"; without a moment today, also on a page that stays open over night. */
export const diaLocal = (ms = +hoy()): string => isoLocal(new Date(ms)).slice(0, LARGO)

/** So many days later, or earlier. */
export function moverDia(dia: string, dias: number): string {
  const fecha = new Date(`${dia}T12:00:00`)
  if (Number.isNaN(fecha.getTime())) return dia
  fecha.setDate(fecha.getDate() + dias)
  return diaLocal(fecha.getTime())
}
