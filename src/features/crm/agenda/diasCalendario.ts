import { inicioDelDia, lunesDe, sumarDias } from '#data/database/tiempo'

/** What a calendar shows at once, in weeks; a month as many as it touches. */
export type Formato = 'mes' | 'quincena' | 'semana'

/** When something new begins on that day: at the next full hour, which today may be tomorrow's first. */
export function proximaHora(dia: Date, ahora: Date): Date {
  const hora = ahora.getHours() + 1
  const esHoy = Number(inicioDelDia(dia)) === Number(inicioDelDia(ahora))
  return new Date(dia.getFullYear(), dia.getMonth(), dia.getDate(), esHoy ? hora : Math.min(hora, 23))
}

/**
 * The days on sight around `dia`, whole weeks from Monday on. Two weeks that begin with `desde` stay as long as that day is one
 * of theirs.
 */
export function diasALaVista(dia: Date, formato: Formato, desde?: Date): Date[] {
  const sigue = formato === 'quincena' && desde && dia >= desde && dia < sumarDias(desde, 14)
  const primero = sigue
    ? desde
    : lunesDe(formato === 'mes' ? new Date(dia.getFullYear(), dia.getMonth(), 1) : dia)
  const ultimo = new Date(dia.getFullYear(), dia.getMonth() + 1, 0)
  const semanas = { semana: 1, quincena: 2, mes: Math.ceil((diasEntre(primero, ultimo) + 1) / 7) }[formato]
  return Array.from({ length: semanas * 7 }, (_, i) => sumarDias(primero, i))
}

/** Days have 23 or 25 hours where the clocks change. */
const diasEntre = (desde: Date, hasta: Date) => Math.round((hasta.getTime() - desde.getTime()) / 86_400_000)

/** One page further or back; a month keeps to its last day where it has fewer. */
export function pasarPagina(dia: Date, formato: Formato, cuantas: 1 | -1): Date {
  if (formato !== 'mes') return sumarDias(dia, cuantas * (formato === 'semana' ? 7 : 14))
  const ultimo = new Date(dia.getFullYear(), dia.getMonth() + cuantas + 1, 0)
  return new Date(ultimo.getFullYear(), ultimo.getMonth(), Math.min(dia.getDate(), ultimo.getDate()))
}
