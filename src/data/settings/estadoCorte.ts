import { sumarDias } from '#data/database/tiempo'
import { acotar, leerFechaFlexible } from '#data/database/valores'
import type { Ajustes } from './ajustes'

export type ModoCorteCaja = Ajustes['corteModo']
/** A cut made today already makes another one an extra. */
type EstadoCorteCaja = 'alDia' | 'extraHoy' | 'pendiente'

interface ResumenCorteCaja {
  readonly modo: ModoCorteCaja
  readonly periodo: string
  readonly estado: EstadoCorteCaja
  readonly texto: string
}

interface PeriodoCorte {
  modo: ModoCorteCaja
  /** Weekdays from 1, Monday, to 7. */
  semanaDesde?: number
  semanaHasta?: number
  diaMes?: number
  ultimoCorte?: Date
}

const dias = ['lun', 'mar', 'mié', 'jue', 'vie', 'sáb', 'dom']
const mismoDia = (a: Date | undefined, b: Date) => a?.toDateString() === b.toDateString()

export function textoPeriodoCorte({
  modo,
  semanaDesde = 1,
  semanaHasta = 7,
  diaMes = 1,
}: PeriodoCorte): string {
  if (modo === 'semanal')
    return `Semana ${dias[acotar(semanaDesde, 1, 7) - 1]}–${dias[acotar(semanaHasta, 1, 7) - 1]}`
  return modo === 'mensual' ? `Mensual · día ${acotar(diaMes, 1, 28)}` : `Periodo: ${modo}`
}

/** Whether a cash cut is due. The last cut counts by the local day, whatever zone its text names. */
export function calcularEstadoCorte(corte: PeriodoCorte, ahora = new Date()): ResumenCorteCaja {
  const { modo, ultimoCorte } = corte
  const resumen = (estado: EstadoCorteCaja, texto: string): ResumenCorteCaja => ({
    modo,
    periodo: textoPeriodoCorte(corte),
    estado,
    texto,
  })
  if (modo === 'libre') return resumen('alDia', 'Corte libre')
  if (mismoDia(ultimoCorte, ahora)) return resumen('extraHoy', 'Extra del día')
  if (modo === 'diario') return resumen('pendiente', 'Corte diario pendiente')

  const { desde, cierre, hasta } = modo === 'semanal' ? semana(corte, ahora) : mes(corte, ahora)
  const cortado = ultimoCorte !== undefined && ultimoCorte >= desde && ultimoCorte < hasta
  if (ahora >= cierre && !cortado) return resumen('pendiente', `Corte ${modo} pendiente`)
  return resumen('alDia', mismoDia(cierre, ahora) ? `Día de cierre ${modo}` : 'Al día')
}

export const periodoDeAjustes = (ajustes: Ajustes): PeriodoCorte => ({
  modo: ajustes.corteModo,
  semanaDesde: ajustes.corteSemanaDesde,
  semanaHasta: ajustes.corteSemanaHasta,
  diaMes: ajustes.corteDiaMes,
  ultimoCorte: leerFechaFlexible(ajustes.ultimoCorteIso),
})

/**
 * From when on money counts as "since the last cut", for every screen and for the cut itself: from that cut or, where
 * it is later, from the start of the period. Before the first cut a shop without a period counts from today.
 */
export function inicioCaja(corte: PeriodoCorte, ahora = new Date()): Date {
  const { modo, ultimoCorte } = corte
  if (modo === 'libre' && ultimoCorte) return ultimoCorte
  const inicio = inicioPeriodo(corte, ahora)
  return ultimoCorte && ultimoCorte > inicio ? ultimoCorte : inicio
}

function inicioPeriodo(corte: PeriodoCorte, ahora: Date): Date {
  const [anio, esteMes, hoy] = [ahora.getFullYear(), ahora.getMonth(), ahora.getDate()]
  if (corte.modo === 'semanal') {
    const { desde } = semana(corte, ahora)
    return desde <= ahora ? desde : sumarDias(desde, -7)
  }
  // What is due this month is the money since the closing day of the last one.
  if (corte.modo === 'mensual') return mes(corte, new Date(anio, esteMes, 0)).cierre
  return new Date(anio, esteMes, hoy)
}

/** Between which moments a cut counts for this period, and the day on which it is due. */
function semana({ semanaDesde = 1, semanaHasta = 7 }: PeriodoCorte, ahora: Date) {
  let [primero, ultimo] = [acotar(semanaDesde, 1, 7), acotar(semanaHasta, 1, 7)]
  if (ultimo < primero) [primero, ultimo] = [1, 7]
  const lunes = ahora.getDate() - ((ahora.getDay() + 6) % 7)
  const dia = (n: number) => new Date(ahora.getFullYear(), ahora.getMonth(), lunes + n - 1)
  // Who cuts a day late has cut this week.
  return { desde: dia(primero), cierre: dia(ultimo), hasta: dia(primero + 7) }
}

function mes({ diaMes = 1 }: PeriodoCorte, ahora: Date) {
  const [anio, esteMes] = [ahora.getFullYear(), ahora.getMonth()]
  const cierre = new Date(anio, esteMes, Math.min(diaMes, new Date(anio, esteMes + 1, 0).getDate()))
  return { desde: cierre, cierre, hasta: new Date(anio, esteMes + 1, 1) }
}
