/*
 * Checks when stock suffices, for one article and for a list, and how the shortage message reads.
 * The same shortage is refused or only warned about, depending on whether the shop may sell below
 * zero.
 */
import { expect, it } from 'vitest'
import { revisarExistencia, revisarExistencias } from './existencias'

const salida = (cantidad: number, stock: number, nombre = 'Cable') => ({
  nombre,
  cantidad,
  stock,
  esServicio: false,
})

// A shortage counts only beyond 0.0001: 2.00005 out of 2 passes. The message shows 2.00004 as 2
// and cuts 0.1234 to three decimals.
it.each([
  [3, 3, undefined],
  [2.00005, 2, undefined],
  [4, 3, 'No hay existencia suficiente de Cable (hay 3)'],
  [3, 2.5, 'No hay existencia suficiente de Cable (hay 2.5)'],
  [2, 0.1234, 'No hay existencia suficiente de Cable (hay 0.123)'],
  [3, 2.00004, 'No hay existencia suficiente de Cable (hay 2)'],
  [1, -2, 'No hay existencia suficiente de Cable (hay -2)'],
])('%d out of %d', (cantidad, stock, mensaje) => {
  expect(revisarExistencia(salida(cantidad, stock), false)).toEqual(
    mensaje ? { permitido: false, advertencia: false, mensaje } : { permitido: true, advertencia: false },
  )
  expect(revisarExistencia(salida(cantidad, stock), true)).toMatchObject({
    permitido: true,
    advertencia: mensaje !== undefined,
  })
})

it('never asks for the stock of a service', () => {
  expect(revisarExistencia({ ...salida(5, 0), esServicio: true }, false).permitido).toBe(true)
})

it('answers with the first refusal, else with the first warning', () => {
  const salidas = [salida(1, 5, 'A'), salida(9, 5, 'B'), salida(9, 5, '')]
  expect(revisarExistencias(salidas, false).mensaje).toContain('de B ')
  // Only the nameless article is left, so the message falls back to `el artículo`.
  expect(revisarExistencias(salidas.slice(2), true).mensaje).toContain('de el artículo ')
  expect(revisarExistencias([], false).permitido).toBe(true)
})
