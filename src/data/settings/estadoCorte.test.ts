/*
 * Checks the cash-cut rules against fixed days of March 2025, with the current moment passed in,
 * so that the real clock has no say. The first table covers whether a cut is due, the last one the
 * moment from which money counts. Between them stand the local day of a stored cut and the wording
 * of the period.
 */
import { expect, it, vi } from 'vitest'
import { leerFechaFlexible } from '#data/database/valores'
import { calcularEstadoCorte, inicioCaja, type ModoCorteCaja, textoPeriodoCorte } from './estadoCorte'

// March 2025 begins on a Saturday: the 3rd, 10th and 17th are Mondays.
const dia = (n: number, hora = 12) => new Date(2025, 2, n, hora, 30)
const lunesAViernes = { semanaDesde: 1, semanaHasta: 5 }
const dia15 = { diaMes: 15 }

// A cut counts from the first day of the period until the next one begins: with Monday to Friday,
// one on Saturday the 8th still settles the week, but with Wednesday to Friday one on Monday the
// 3rd is too early. Friday to Tuesday ends before it begins, so the whole week applies and the cut
// falls due on Sunday the 9th.
it.each<[ModoCorteCaja, object, hoy: Date, ultimo: Date | undefined, texto: string]>([
  ['libre', {}, dia(5), undefined, 'Corte libre'],
  ['diario', {}, dia(5), undefined, 'Corte diario pendiente'],
  ['diario', {}, dia(5, 0), dia(4, 23), 'Corte diario pendiente'],
  ['diario', {}, dia(5), dia(5, 0), 'Extra del día'],
  ['semanal', lunesAViernes, dia(5), undefined, 'Al día'],
  ['semanal', lunesAViernes, dia(7), dia(2), 'Corte semanal pendiente'],
  ['semanal', lunesAViernes, dia(8), undefined, 'Corte semanal pendiente'],
  ['semanal', lunesAViernes, dia(7), dia(4), 'Día de cierre semanal'],
  ['semanal', lunesAViernes, dia(9), dia(4), 'Al día'],
  ['semanal', lunesAViernes, dia(9), dia(8), 'Al día'],
  ['semanal', { semanaDesde: 3, semanaHasta: 5 }, dia(7), dia(3), 'Corte semanal pendiente'],
  ['semanal', { semanaDesde: 5, semanaHasta: 2 }, dia(8), undefined, 'Al día'],
  ['semanal', { semanaDesde: 5, semanaHasta: 2 }, dia(9), undefined, 'Corte semanal pendiente'],
  ['mensual', dia15, dia(10), undefined, 'Al día'],
  ['mensual', dia15, dia(15), dia(14), 'Corte mensual pendiente'],
  ['mensual', dia15, dia(20), dia(16), 'Al día'],
  ['mensual', dia15, dia(20), dia(14), 'Corte mensual pendiente'],
  ['mensual', { diaMes: 31 }, new Date(2025, 1, 28), undefined, 'Corte mensual pendiente'],
])('%s %j on %s after %s: %s', (modo, periodo, hoy, ultimoCorte, texto) => {
  expect(calcularEstadoCorte({ modo, ...periodo, ultimoCorte }, hoy).texto).toBe(texto)
})

it('counts a cut stored with a zone by its local day', () => {
  vi.stubEnv('TZ', 'America/Mexico_City')
  // Built after the zone is set, so 23:30 is local time there and already 05:30 of the 6th in UTC.
  const tarde = new Date(2025, 2, 5, 23, 30)
  expect(tarde.toISOString()).toContain('03-06')
  const ultimoCorte = leerFechaFlexible(tarde.toISOString())
  expect(calcularEstadoCorte({ modo: 'diario', ultimoCorte }, tarde).estado).toBe('extraHoy')
  vi.unstubAllEnvs()
})

it('names the period', () => {
  expect(textoPeriodoCorte({ modo: 'semanal', semanaDesde: 0, semanaHasta: 6 })).toBe('Semana lun–sáb')
  expect(textoPeriodoCorte({ modo: 'mensual', diaMes: 31 })).toBe('Mensual · día 28')
})

const inicioDia = (n: number, mes = 2) => new Date(2025, mes, n)

// The later of period start and last cut wins. On Tuesday the 4th a week from Wednesday hasn't
// begun, so its start goes back seven days from the 5th to 26 February.
it.each<[ModoCorteCaja, object, hoy: Date, ultimo: Date | undefined, desde: Date]>([
  ['libre', {}, dia(5), undefined, inicioDia(5)],
  ['libre', {}, dia(5), dia(1), dia(1)],
  ['diario', {}, dia(5), dia(4), inicioDia(5)],
  ['diario', {}, dia(5), dia(5, 9), dia(5, 9)],
  ['semanal', lunesAViernes, dia(8), dia(1), inicioDia(3)],
  ['semanal', lunesAViernes, dia(8), dia(4), dia(4)],
  ['semanal', { semanaDesde: 3, semanaHasta: 5 }, dia(4), undefined, inicioDia(26, 1)],
  ['semanal', { semanaDesde: 6, semanaHasta: 7 }, new Date(2025, 3, 30), undefined, inicioDia(26, 3)],
  ['mensual', dia15, dia(15), undefined, inicioDia(15, 1)],
  ['mensual', dia15, dia(20), dia(16), dia(16)],
])('%s %j on %s, last cut %s: money counts from %s', (modo, periodo, hoy, ultimoCorte, desde) => {
  // Dates are compared by their time, since a computed start is a new object.
  expect(inicioCaja({ modo, ...periodo, ultimoCorte }, hoy)).toEqual(desde)
})
