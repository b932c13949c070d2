/*
 * Runs `juntarTextos` on three versions of `informe`: what was seen, what somebody else wrote, and
 * what was written here.
 */
import { expect, test } from 'vitest'
import { juntarTextos } from './juntarTextos'

// In the fifth row "Gotea" isn't a whole paragraph of "Gotea mucho", so nothing is replaced and
// both versions stay.
test.each([
  ['only I wrote', 'Gotea', 'Gotea', 'Gotea, se apretó', 'Gotea, se apretó'],
  ['only the other one wrote', 'Gotea', 'Pide factura', 'Gotea', 'Pide factura'],
  ['both wrote', 'Gotea', 'Pide factura', 'Gotea, se apretó', 'Pide factura\n\nGotea, se apretó'],
  [
    'mine goes on beside theirs',
    'Gotea',
    'Pide factura\n\nGotea',
    'Ya no gotea',
    'Pide factura\n\nYa no gotea',
  ],
  ['they went on with my very words', 'Gotea', 'Gotea mucho', 'Gotea poco', 'Gotea mucho\n\nGotea poco'],
  ['formatted', '', '<p>Ana</p>', '<p>Beto</p>', '<p>Ana</p><hr><p>Beto</p>'],
])('%s', (_, visto, deOtro, propio, junto) => {
  const [vista, suya, mia] = [visto, deOtro, propio].map(informe => ({ informe, observaciones: '' }))
  expect(juntarTextos(vista!, suya!, mia!).informe).toBe(junto)
})
