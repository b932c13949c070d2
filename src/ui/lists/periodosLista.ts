import { inicioDelDia, sumarDias } from '#data/database/tiempo'

export const PERIODOS = {
  todo: 'Todo el tiempo',
  hoy: 'Hoy',
  ayer: 'Ayer',
  semana: 'Esta semana',
  siete: 'Últimos 7 días',
  mes: 'Este mes',
  treinta: 'Últimos 30 días',
  fechas: 'Elegir fechas…',
}
export type ClavePeriodo = keyof typeof PERIODOS

interface Rango {
  desde: Date
  /** The first moment that no longer belongs to it. */
  hasta: Date
}

/** What a period means on a given day; nothing for all time. A week begins on Monday. */
export function rangoPeriodo(
  periodo: ClavePeriodo,
  hoy: Date,
  fechas?: { desde: Date; hasta: Date },
): Rango | undefined {
  const [anio, mes, dia] = [hoy.getFullYear(), hoy.getMonth(), hoy.getDate()]
  const dias = (desde: number, hasta: number): Rango => ({
    desde: new Date(anio, mes, desde),
    hasta: new Date(anio, mes, hasta),
  })
  if (periodo === 'hoy') return dias(dia, dia + 1)
  if (periodo === 'ayer') return dias(dia - 1, dia)
  // Today is one of them. Also on the first of a month, when this one has nothing to show yet.
  if (periodo === 'siete') return dias(dia - 6, dia + 1)
  if (periodo === 'treinta') return dias(dia - 29, dia + 1)
  if (periodo === 'mes') return { desde: new Date(anio, mes, 1), hasta: new Date(anio, mes + 1, 1) }
  if (periodo === 'semana') {
    const lunes = dia - ((hoy.getDay() + 6) % 7)
    return dias(lunes, lunes + 7)
  }
  if (periodo === 'todo' || !fechas) return undefined
  const { desde, hasta } = fechas
  return {
    desde: inicioDelDia(desde),
    hasta: sumarDias(hasta, 1),
  }
}
