/*
 * Checks how a shop's trade discounts are read.
 */
import { expect, it } from 'vitest'
import { leerDescuentos } from './tarifasGremio'

it('takes off what a shop has settled, and the usual where that is none', () => {
  // Text counts as a number; 91 exceeds the maximum of 90, so the usual 10 stands.
  expect(leerDescuentos({ descuento_taller_pct: '20', descuento_mecanico_pct: 91 })).toEqual({
    descuentoMecanico: 10,
    descuentoTaller: 20,
    descuentoFlotilla: 18,
  })
})
