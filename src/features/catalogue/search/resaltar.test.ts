/*
 * Pins down the ranges of `rangosCoincidencia`: they count places in the original text, exclude
 * their end and don't overlap.
 */
import { expect, it } from 'vitest'
import { rangosCoincidencia } from './resaltar'

// A separate accent belongs to its letter, hence [0, 2]; "æ" becomes two letters from one place,
// hence [0, 1].
it.each([
  ['Café Molido', 'cafe', [[0, 4]]],
  ['Café Molido', 'CAFÉ', [[0, 4]]],
  ['Café', ' ', []],
  ['', 'a', []],
  [
    'Aaa',
    'a',
    [
      [0, 1],
      [1, 2],
      [2, 3],
    ],
  ],
  [
    'aaaa',
    'aa',
    [
      [0, 2],
      [2, 4],
    ],
  ],
  ['e\u0301', 'e', [[0, 2]]],
  ['æon', 'ae', [[0, 1]]],
])('in %j, %j stands at %j', (texto, busqueda, rangos) => {
  expect(rangosCoincidencia(texto, busqueda)).toEqual(rangos)
})
