/*
 * Checks the flight at its start, middle and end, and the text for a number of pieces.
 */
import { expect, it } from 'vitest'
import { etiquetaPiezas } from './BotonCarrito'
import { posicionVuelo } from './vueloCarrito'

it('flies in an arc above both ends, and is gone at the last', () => {
  const [inicio, fin] = [
    { x: 0, y: 200 },
    { x: 100, y: 200 },
  ]
  expect(posicionVuelo(0, inicio, fin)).toMatchObject({ x: 0, y: 200, escala: 0.9, opacidad: 1 })
  // The control point lies at 200 - 64 = 136, so y is 50 + 68 + 50 = 168.
  expect(posicionVuelo(0.5, inicio, fin)).toMatchObject({ x: 50, y: 168, opacidad: 1 })
  const llegada = posicionVuelo(1, inicio, { x: 100, y: 500 })
  expect(llegada).toMatchObject({ x: 100, y: 500, opacidad: 0 })
  // Close, not equal: 1.15 - 0.6 is subject to rounding.
  expect(llegada.escala).toBeCloseTo(0.55)
})

it.each([
  [-3, ''],
  [0, ''],
  [0.5, '0.5'],
  [7, '7'],
  [150, '99+'],
])('%d pieces', (piezas, etiqueta) => {
  expect(etiquetaPiezas(piezas)).toBe(etiqueta)
})
