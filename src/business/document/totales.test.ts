/*
 * Runs sales through the totals module and pins the exact cents that come out, since subtotal, VAT
 * and line amounts are each rounded yet must still add up. Tables cover whole documents and prices
 * typed with VAT; the single tests cover how leftover cents are shared among lines. Lines come
 * from small helpers, and the rate is either the document's or 0 % on the line itself.
 */
import { expect, it } from 'vitest'
import { precioSinIva } from '../price/precioConIva'
import { calcularTotales, importesConIva, importesDeLineas, precioVisto } from './totales'

/**
 * Leaves `tasaIva` out, so each line follows the rate of the document.
 */
const lineas = (...pares: [cantidad: number, precioUnitario: number][]) =>
  pares.map(([cantidad, precioUnitario]) => ({ cantidad, precioUnitario }))
/** At 0 %. */
const exentas = (...pares: [cantidad: number, precioUnitario: number][]) =>
  lineas(...pares).map(linea => ({ ...linea, tasaIva: 0 }))
const con = { aplicaIva: true, tasaIva: 16 }
const sin = { aplicaIva: false, tasaIva: 16 }

// Expected figures are subtotal, rate, VAT, discount and total. VAT is the rounded gross less the
// rounded subtotal: the weighed goods give 58.04 − 50.04 = 8.00, where 16 % of 50.04 would round
// to 8.01. A fixed 7.50 on 70 is too far from 11.20, so the rate becomes 7.5 / 70 = 10.7143 %.
it.each([
  ['nothing sold', [], con, 0, [0, 16, 0, 0, 0]],
  ['VAT on', lineas([2, 100]), con, 0, [200, 16, 32, 0, 232]],
  ['VAT off', lineas([2, 100]), sin, 0, [200, 0, 0, 0, 200]],
  ['VAT off wins over a fixed amount', lineas([1, 70]), { ...sin, ivaFijo: 7.5 }, 0, [70, 0, 0, 0, 70]],
  ['the discount comes off the end', lineas([2, 100]), con, 50, [200, 16, 32, 50, 182]],
  ['cents of a discount count', lineas([1, 100]), sin, 12.5, [100, 0, 0, 12.5, 87.5]],
  ['a negative discount is none', lineas([1, 100]), sin, -5, [100, 0, 0, 0, 100]],
  ['a discount above all of it', lineas([1, 10]), sin, 15, [10, 0, 0, 15, -5]],
  ['joined with mixed VAT', lineas([1, 70]), { ...con, ivaFijo: 7.5 }, 0, [70, 10.7143, 7.5, 0, 77.5]],
  ['joined without VAT', lineas([1, 70]), { ...con, ivaFijo: 0 }, 0, [70, 0, 0, 0, 70]],
  ['thirds of a peso', lineas([3, 3.33]), con, 0, [9.99, 16, 1.6, 0, 11.59]],
  ['weighed goods', lineas([0.333, 89.9], [1.005, 20]), con, 0, [50.04, 16, 8, 0, 58.04]],
  [
    'eggs and a soft drink',
    [...exentas([1, 42]), ...lineas([1, 15.517241])],
    con,
    0,
    [57.52, 16, 2.48, 0, 60],
  ],
  ['the same without VAT', [...exentas([1, 42]), ...lineas([1, 15.517241])], sin, 0, [57.52, 0, 0, 0, 57.52]],
  ['only eggs', exentas([2, 42]), con, 0, [84, 16, 0, 0, 84]],
  [
    'weighed eggs whose half cent a computer doesn’t see',
    exentas([2.9, 98.95], [2, 20.29]),
    con,
    0,
    [327.54, 16, 0, 0, 327.54],
  ],
  ['500 at 14 cents', lineas([500, 0.12069]), con, 0, [60.34, 16, 9.66, 0, 70]],
  ['half a cent goes up', lineas([2.5, 0.25]), sin, 0, [0.63, 0, 0, 0, 0.63]],
] as const)('%s', (_caso, partidas, impuestos, descuento, esperado) => {
  // Only the rate is shortened, as a derived one has endless decimals; the money must match
  // exactly.
  const t = calcularTotales(partidas, impuestos, descuento)
  expect([t.subtotal, Number(t.tasaIva.toFixed(4)), t.iva, t.descuento, t.total]).toEqual(esperado)
})

it.each([
  [7, 1],
  [7, 3],
  [7, 10],
  [0.35, 200],
  [1234.56, 12],
  // Weighed: what it comes to alone, it comes to beside others.
  [48.5, 2.35],
  [30, 0.335],
])('a price of %d with VAT, %d times', (precio, cantidad) => {
  const linea = [cantidad, precioSinIva(precio)] as [number, number]
  const total = Math.round(precio * cantidad * 100) / 100
  expect(calcularTotales(lineas(linea), con).total).toBe(total)
  // Adding 20 may leave a binary remainder, but nine decimals still catch a wrong cent.
  expect(calcularTotales(lineas(linea, [1, precioSinIva(20)]), con).total).toBeCloseTo(total + 20, 9)
})

it('lines in whole cents add up to their subtotal', () => {
  const tres = lineas([1, 6.034483], [1, 6.034483], [1, 6.034483], [1, 20])
  // Rounded alone they make 38.09, but the sum 38.103449 gives 38.10. All three changed equally,
  // so the first gets the missing cent.
  expect(importesDeLineas(tres)).toEqual([6.04, 6.03, 6.03, 20])
  expect(importesDeLineas([])).toEqual([])
  // "1 × $6.03 = $6.04" would cost trust.
  expect(tres.map((linea, i) => precioVisto(linea, importesDeLineas(tres)[i]))).toEqual([
    6.04, 6.03, 6.03, 20,
  ])
})

it('a bottle costs what its shelf says beside weighed tomatoes', () => {
  const partidas = lineas([1.25, precioSinIva(32.9)], [0.35, precioSinIva(189)], [1, precioSinIva(1250)])
  const { subtotal, iva } = calcularTotales(partidas, con)
  expect(importesConIva(partidas, { subtotal, ivaMonto: iva })).toEqual([41.13, 66.15, 1250])
})

it('a total that has nothing to do with its lines keeps nobody waiting', () => {
  const importes = importesConIva(lineas([1, 10], [1, 10], [1, 10]), { subtotal: 1e11, ivaMonto: 0 })
  // Rounding to pesos hides the odd cent that the first line gets.
  expect(importes.map(Math.round)).toEqual([33333333333, 33333333333, 33333333333])
})
