/*
 * Checks that 600 on the shorter side already counts as a tablet, and what is answered without any
 * screen.
 */
import { expect, it } from 'vitest'
import { factorFormaDispositivo } from './factorFormaDispositivo'

it.each([
  [600, 960, 'TABLET'],
  [599.9, 960, 'MOVIL'],
  [844, 390, 'MOVIL'],
])('a screen of %f by %f is %s', (width, height, forma) => {
  expect(factorFormaDispositivo({ width, height })).toBe(forma)
})

it('takes a machine without a screen for a phone', () => {
  expect(factorFormaDispositivo()).toBe('MOVIL')
})
