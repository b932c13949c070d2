/*
 * Checks the arithmetic of the layout without a canvas: where the text lands, how a folded flag is
 * split, and which letter size is chosen.
 */
import { expect, it } from 'vitest'
import { areasDeTexto, geometriaEtiqueta, letraQueCabe } from './geometria'

const conCola = { banderaMm: 74, colaMm: 35 }

// At 8 dots per mm, 74 + 35 mm make 872 dots, 592 of them flag. A shift of -0.0625 mm is half a
// dot and counts as a whole one: 280 becomes 279.
it.each([
  [conCola, false, 0, [872, 0, 592]],
  [conCola, true, 0, [872, 280, 872]],
  [conCola, false, 2, [872, 16, 608]],
  [conCola, false, -2, [872, 0, 592]],
  [conCola, true, -10, [872, 200, 792]],
  [conCola, true, -0.0625, [872, 279, 871]],
  [{ banderaMm: 40, colaMm: 0 }, true, 5, [320, 0, 320]],
  [{ banderaMm: 12.06, colaMm: 0.06 }, false, 0, [97, 0, 96]],
])(
  'the text of %o, tail first %s, moved by %s mm, stays on the tape',
  (rollo, colaPrimero, desfase, donde) => {
    const { largo, inicio, fin } = geometriaEtiqueta(rollo, { colaPrimero, desfase })
    expect([largo, inicio, fin]).toEqual(donde)
  },
)

it('both halves of a folded flag are read, and a flag without tail has only one side', () => {
  const geometria = { largo: 872, inicio: 0, fin: 592 }
  expect(areasDeTexto(geometria, true, 35)).toEqual([
    { desde: 0, hasta: 296, girada: false },
    { desde: 296, hasta: 592, girada: true },
  ])
  expect(areasDeTexto(geometria, true, 0)).toHaveLength(1)
})

// The third case steps down from 75.6 until ten times the size fits in 592 - 32 = 560.
it.each([
  ['one short line', 1, 592, 0.6, 75.6],
  ['two lines', 2, 296, 0.6, 37.8],
  ['one that is too long', 1, 592, 10, 55.6],
  ['one that never fits', 1, 100, 100, 7.6],
])('%s gets the largest letters with which it fits', (_, lineas, largo, porPunto, letra) => {
  expect(letraQueCabe(lineas, largo, puntos => puntos * porPunto)).toBeCloseTo(letra)
})
