/*
 * Pins down the date and branch rules behind the period questions with fixed days, so no result
 * depends on the clock. Each function is pure and takes "today" as an argument where it needs one.
 * The period cases compare local midnights, and the branch cases share one small list.
 */
import { expect, it } from 'vitest'
import { fechaIso } from '../text/formato'
import {
  conDesde,
  dentroDe,
  periodosRapidos,
  periodoUsual,
  resumenSucursales,
  sucursalesOfrecidas,
  textoPeriodo,
} from './periodos'

it('offers the usual periods', () => {
  const rapidos = periodosRapidos(new Date(2025, 2, 5, 18, 30))
  const textos = Object.values(rapidos).map(({ desde, hasta }) => `${fechaIso(desde)} ${fechaIso(hasta)}`)
  expect(textos).toEqual([
    '2025-01-01 2025-03-05',
    '2024-01-01 2024-12-31',
    '2024-12-05 2025-03-05',
    '2000-01-01 2025-03-05',
  ])
  // The texts above show only days; this proves that the end has lost the 18:30 as well.
  expect(rapidos['Este año']?.hasta.getHours()).toBe(0)
})

/**
 * With a time and no zone the text is read as local time. A bare date would be read as UTC and
 * could land on the day before.
 */
const dia = (texto: string) => new Date(`${texto}T00:00`)

// The earlier start wins: 90 days before 2 January is 4 October, but 90 days before 1 September is
// 3 June, later than 1 January.
it.each([
  ['2025-01-02', '2024-10-04'],
  ['2025-09-01', '2025-01-01'],
])('begins on %s with what happened since %s', (hoy, desde) => {
  expect(periodoUsual(dia(hoy))).toEqual({ desde: dia(desde), hasta: dia(hoy) })
})

// The limit at 18:30 lies after the period's midnight end, so that end stays.
it('offers no day outside of those that can be chosen', () => {
  const todo = periodosRapidos(dia('2025-03-05'))['Todo el historial']!
  const limites = { desde: dia('2023-01-01'), hasta: new Date(2025, 2, 5, 18, 30) }
  expect(dentroDe(todo, limites)).toEqual({ desde: dia('2023-01-01'), hasta: dia('2025-03-05') })
  expect(dentroDe(todo)).toEqual(todo)
})

// A start gets its year once the end is a full year later, an end when its year isn't today's.
it.each([
  ['2025-02-26', '2025-03-05', '26 feb → 5 mar'],
  ['2024-12-26', '2025-01-02', '26 dic → 2 ene'],
  ['2024-01-01', '2024-12-31', '1 ene → 31 dic 2024'],
  ['2023-01-01', '2025-03-05', '1 ene 2023 → 5 mar'],
])('tells the days from %s to %s as "%s"', (desde, hasta, texto) => {
  expect(textoPeriodo({ desde: dia(desde), hasta: dia(hasta) }, dia('2025-03-05'))).toBe(texto)
})

it('moves the end along with a start that would pass it', () => {
  const [enero, marzo, mayo] = [0, 2, 4].map(mes => new Date(2025, mes, 1)) as [Date, Date, Date]
  expect(conDesde({ desde: enero, hasta: marzo }, mayo)).toEqual({ desde: mayo, hasta: mayo })
  expect(conDesde({ desde: marzo, hasta: mayo }, enero)).toEqual({ desde: enero, hasta: mayo })
})

/**
 * Covers a padded name, a blank one, a deletion mark in lower case with a space, and a missing id.
 */
const sucursales = [
  { id: 1, nombre: ' Centro ' },
  { id: 2, nombre: '' },
  { id: 3, nombre: 'Vieja', eliminado: ' s' },
  { nombre: 'Sin número' },
]

it('offers only branches that are still there', () => {
  expect(sucursalesOfrecidas(sucursales).map(({ id }) => id)).toEqual([1, 2])
})

// Ids 2 and 9 both fall back to the number, one for its blank name, the other for being unknown.
// `undefined` counts as an entry, hence 3.
it.each([
  [true, [], 'Todas las sucursales'],
  [false, [], 'Sin sucursales'],
  [false, [undefined], 'Sin sucursal'],
  [false, [1], 'Centro'],
  [false, [2], 'Sucursal #2'],
  [false, [9], 'Sucursal #9'],
  [false, [1, 2, undefined], '3 sucursales'],
])('all: %s, chosen: %o → %s', (todas, elegidas, resumen) => {
  expect(resumenSucursales(todas, new Set(elegidas), sucursales)).toBe(resumen)
})
