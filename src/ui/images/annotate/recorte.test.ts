/*
 * Checks that drag corners are put in order and that a rectangle becomes whole pixels inside the
 * picture, or nothing.
 */
import { expect, test } from 'vitest'
import { areaRecorte, rectanguloRecorte } from './recorte'

const lados = (izquierda: number, arriba: number, derecha: number, abajo: number) => ({
  izquierda,
  arriba,
  derecha,
  abajo,
})

test('the corners of a drag make a rectangle in any direction', () => {
  expect(rectanguloRecorte({ x: 90, y: 10 }, { x: 20, y: 40 })).toEqual(lados(20, 10, 90, 40))
  expect(rectanguloRecorte({ x: 90, y: 10 }, undefined)).toBeUndefined()
})

test.each([
  ['narrower than 8 pixels', lados(0, 0, 7.9, 200), undefined],
  ['just wide enough', lados(10, 10, 18, 18), { x: 10, y: 10, ancho: 8, alto: 8 }],
  ['partly outside', lados(-50, 60, 40.4, 500), { x: 0, y: 60, ancho: 40, alto: 40 }],
  ['outside but for a strip', lados(-50, 0, 5, 100), undefined],
  ['at the last pixels', lados(191.6, 0, 200, 100), { x: 192, y: 0, ancho: 8, alto: 100 }],
])('a rectangle %s', (_caso, rectangulo, area) => {
  // The last case is 8.4 wide: x rounds from 191.6 to 192 and the width to 8, which ends exactly
  // at 200.
  expect(areaRecorte(rectangulo, 200, 100)).toEqual(area)
})
