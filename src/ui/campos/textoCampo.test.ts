/*
 * Tables of typed and pasted texts check how a field's text is cleaned and then read as a number,
 * half-written input included.
 */
import { expect, test } from 'vitest'
import { limpiarNumero, numeroDeCampo } from './textoCampo'

// Typed, the first separator is the decimal point and later ones drop out: "12.5.3" gives "12.53".
// Pasted without decimals, at most two final digits are cut, so "1,234" keeps its group.
test.each([
  ['12,5', { decimales: true }, '12.5'],
  ['12.5.3', { decimales: true }, '12.53'],
  ['-3', { decimales: true }, '3'],
  ['-3', { decimales: true, negativos: true }, '-3'],
  ['a1b2', {}, '12'],
  ['06700', {}, '06700'],
  ['1,234.50', { decimales: true, pegado: true }, '1234.5'],
  ['$ 1.234,50', { decimales: true, pegado: true }, '1234.5'],
  ['1,234', { decimales: true, pegado: true }, '1234'],
  ['-8', { decimales: true, pegado: true, negativos: true }, '-8'],
  ['sin precio', { decimales: true, pegado: true }, ''],
  ['1,234', { pegado: true }, '1234'],
  ['12.50', { pegado: true }, '12'],
])('%j %j leaves %j', (texto, opciones, limpio) => {
  expect(limpiarNumero(texto, opciones)).toBe(limpio)
})

test.each([
  ['', undefined],
  ['-', undefined],
  ['.', undefined],
  ['12.', 12],
  ['.5', 0.5],
])('%j is %j', (texto, numero) => {
  expect(numeroDeCampo(texto)).toBe(numero)
})
