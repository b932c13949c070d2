/*
 * Checks the price suggested for a cost and a margin, and how a price is judged against its cost.
 */
import { expect, it } from 'vitest'
import { estadoPrecio, margenPrecio, perdidaPrecio, precioSugerido } from './precioDia'

// The margin is a share of the price: 10 ÷ 0.7 is 14.29, expected as 14.50, and 81 ÷ 0.8 is
// 101.25, expected as 101.50.
it.each([
  [10, 30, 14.5],
  [10, 50, 20],
  [10, 150, 100_000],
  [80, 20, 100],
  [81, 20, 101.5],
  [0, 30, 0],
  [10, 0, 0],
])('what costs %d and is to leave %d %% is suggested at %d', (costo, margen, precio) => {
  expect(precioSugerido(costo, margen)).toBe(precio)
})

// A margin exactly on target is still `ok`. Without a price or a cost there is no margin, but a
// missing price still counts the whole cost of 8 as loss.
it.each([
  [12, 10, undefined, 'bajoCosto', -20, 2],
  [8, 10, 25, 'bajo', 20, 0],
  [8, 10, 20, 'ok', 20, 0],
  [8, 10, undefined, 'ok', 20, 0],
  [8, 0, 20, 'sinDato', undefined, 8],
  [0, 18, 20, 'sinDato', undefined, 0],
] as const)('cost %d, price %d, to leave %s %%: %s', (costo, precio, objetivo, estado, margen, perdida) => {
  expect(estadoPrecio(objetivo, costo, precio)).toBe(estado)
  expect(margenPrecio(costo, precio)).toBe(margen)
  expect(perdidaPrecio(costo, precio)).toBe(perdida)
})
