/*
 * Pins down how money, quantities, dates and times are written, and how typed amounts are read
 * back. Most cases are tables of input and expected text, so a new rule is a new row. The last
 * test runs on a fake clock, to see a day's heading change at midnight.
 */
import { autorun } from 'mobx'
import { describe, expect, it, vi } from 'vitest'
import {
  cantidadPesada,
  conMiles,
  encabezadoDia,
  fechaCorta,
  fechaDiaMes,
  fechaIso,
  formatearCantidad,
  formatearDinero,
  formatearFechaHora,
  formatearHora,
  formatearHoraMinutos,
  leerDinero,
} from './formato'

describe('money', () => {
  // Half a cent goes away from zero: 416.325 gives 416.33 and -64.535 gives -64.54. An amount that
  // rounds to zero loses its minus, and `omitirCeros` drops the decimals only when both are zeros.
  it.each([
    [0, {}, '$0.00'],
    [1234.5, {}, '$1,234.50'],
    [-3, {}, '-$3.00'],
    [999.999, {}, '$1,000.00'],
    [0.35 * 1189.5, {}, '$416.33'],
    [-64.535, {}, '-$64.54'],
    [-0.001, {}, '$0.00'],
    [1234567, { decimales: 0 }, '$1,234,567'],
    [-1234.5, { simbolo: false }, '-1,234.50'],
    [0.5, { simbolo: false, miles: false }, '0.50'],
    [12.3456, { simbolo: false, decimales: 4 }, '12.3456'],
    [1500, { omitirCeros: true }, '$1,500'],
    [116.5, { omitirCeros: true }, '$116.50'],
  ])('writes %s %o as %s', (monto, opciones, texto) => {
    expect(formatearDinero(monto, opciones)).toBe(texto)
  })

  // Grouping neither rounds nor cuts decimals, and a text that already has a comma stays as it was
  // typed.
  it.each([
    ['1250.5', '1,250.5'],
    ['-1250.12345', '-1,250.12345'],
    ['999', '999'],
    ['1,250', '1,250'],
    ['12,5', '12,5'],
    ['', ''],
  ])('reads "%s" as %s once it is typed', (escrito, leido) => {
    expect(conMiles(escrito)).toBe(leido)
  })

  // A lone comma before three digits groups thousands, as in "1,250", but not after a zero:
  // "0,125" is a fraction. What can't be read gives undefined, never 0 or Infinity, which 400 ones
  // would become as a number.
  it.each([
    ['1,250', 1250],
    ['1,250.', 1250],
    ['$1,234.50', 1234.5],
    ['$ 1,234.50', 1234.5],
    ['1 234.50', 1234.5],
    ['1,234,567', 1234567],
    ['1.234,50', 1234.5],
    ['1.234.567', 1234567],
    ['1.000,5', 1000.5],
    ['12,5', 12.5],
    ['12,50', 12.5],
    ['0,125', 0.125],
    ['12.345', 12.345],
    ['1250.5', 1250.5],
    ['.5', 0.5],
    [',5', 0.5],
    ['7.', 7],
    ['-250', -250],
    ['-$12,5', -12.5],
    ['$-3', -3],
    ['-0', 0],
    [' 8\n', 8],
    ...['', '-', '$', '.', '10%', '12 kg', '2x3', '1e3', '--5', '5-', '12.5.3', '1,2,3'].map(t => [
      t,
      undefined,
    ]),
    ...[
      '1250,500',
      '12,3456,7',
      '+52 33 1234 5678',
      '33 1234 5678',
      'sin precio',
      '3/4',
      '7501055300075',
      '1'.repeat(400),
    ].map(t => [t, undefined]),
  ] as [string, number | undefined][])('reads %j as %s', (texto, valor) => {
    // `toBe` tells 0 from -0, so "-0" has to come back as plain 0.
    expect(leerDinero(texto)).toBe(valor)
  })
})

// Both forms round to three decimals. Documents fill a fraction up to two, 2.5 as "2.50", but
// leave whole numbers bare.
it.each([
  [3, '3', '3'],
  [2.5, '2.5', '2.50'],
  [0.735, '0.735', '0.735'],
  [0.1 + 0.2, '0.3', '0.30'],
  [0.1234, '0.123', '0.123'],
  [2.0004, '2', '2'],
  [-1.5, '-1.5', '-1.50'],
  [-0.0001, '0', '0'],
])('writes the quantity %s as %s, and %s in documents', (cantidad, texto, documento) => {
  expect(formatearCantidad(cantidad)).toBe(texto)
  expect(cantidadPesada(cantidad)).toBe(documento)
})

describe('dates and times', () => {
  // Months count from 0, so this is 5 March, 13:05 local time.
  const tarde = new Date(2025, 2, 5, 13, 5)

  it.each([
    [0, 0, undefined, '12:00 a. m.'],
    [12, 0, undefined, '12:00 p. m.'],
    [13, 5, undefined, '1:05 p. m.'],
    [9, 7, 3, '9:07:03 a. m.'],
    [23, 59, 5, '11:59:05 p. m.'],
  ])('writes %i:%i as %4$s', (hora, minuto, segundos, texto) => {
    expect(formatearHoraMinutos(hora, minuto, segundos)).toBe(texto)
  })

  it('writes a moment in each of the usual forms', () => {
    expect([formatearHora, fechaCorta, formatearFechaHora, fechaDiaMes, fechaIso].map(f => f(tarde))).toEqual(
      ['1:05 p. m.', '05/03/2025', '05/03/2025 13:05', '5 mar', '2025-03-05'],
    )
  })

  it('takes a text with the day alone as that day here, and what is no date as nothing', () => {
    // `new Date` would take this text as midnight UTC, which is still 4 March in the Americas.
    expect(fechaCorta('2025-03-05')).toBe('05/03/2025')
    expect([fechaCorta(undefined), fechaIso('ayer'), formatearHora(null)]).toEqual(['', '', ''])
  })

  it('calls a day "Hoy" only until midnight, also on a page that stays open', () => {
    // Set before `autorun`, so that any timer started in it runs on the fake clock. The 120
    // seconds lead from 23:59 to 00:01.
    vi.useFakeTimers({ now: new Date(2025, 2, 5, 23, 59) })
    const vistos: string[] = []
    const soltar = autorun(() => void vistos.push(encabezadoDia(tarde)))
    vi.advanceTimersByTime(120_000)
    soltar()
    vi.useRealTimers()
    // Exactly two entries: the heading was worked out again once, without anybody asking for it.
    expect(vistos).toEqual(['Hoy, miércoles, 5 de marzo', 'Ayer, miércoles, 5 de marzo'])
  })
})
