/*
 * Checks the text that `textoCelda` gives for a value and a column format, one table row per case.
 */
import { expect, test } from 'vitest'
import { type FormatoColumna, textoCelda } from './celdas'

// Halves round away from zero: -2.5 gives -3, where `Math.round` would give -2. Unreadable numbers
// become 0, unreadable dates stay empty.
test.each<[unknown, FormatoColumna, string]>([
  [undefined, 'moneda', ''],
  ['algo', 'enBlanco', ''],
  [false, 'texto', 'false'],
  [2.5, 'entero', '3'],
  [-2.5, 'entero', '-3'],
  [3, 'cantidad', '3'],
  [0.1234, 'cantidad', '0.123'],
  [' 2.500 ', 'cantidad', '2.5'],
  ['abc', 'cantidad', '0'],
  [-1500, 'moneda', '-$1,500.00'],
  ['12.5', 'moneda', '$12.50'],
  [12.345, 'porcentaje', '12.3%'],
  ['2024-02-29', 'fecha', '29/02/2024'],
  ['', 'fecha', ''],
  ['ayer', 'fecha', ''],
  [new Date(2025, 2, 5, 13, 5), 'fechaHora', '05/03/2025 13:05'],
  ['2025-03-05T13:05:00', 'fechaHora', '05/03/2025 13:05'],
])('%j as %s is %j', (valor, formato, texto) => {
  expect(textoCelda(valor, formato)).toBe(texto)
})
