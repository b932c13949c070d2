/*
 * Checks the box that `limitesFirma` finds around strokes.
 */
import { expect, test } from 'vitest'
import { limitesFirma } from './trazos'

// In the first, x runs from 10 to 110: with 3 on either side it begins at 7 and is 106 wide.
test.each([
  [
    'two strokes',
    [
      [
        { x: 10, y: 60 },
        { x: 40, y: 30 },
      ],
      [{ x: 110, y: 20 }],
    ],
    { x: 7, y: 17, ancho: 106, alto: 46 },
  ],
  ['a single point', [[{ x: 5, y: 5 }]], { x: 2, y: 2, ancho: 6, alto: 6 }],
  ['an empty pad', [[]], undefined],
])('the picture of %s is cut to it, with a margin', (_caso, trazos, limites) => {
  expect(limitesFirma(trazos)).toEqual(limites)
})
