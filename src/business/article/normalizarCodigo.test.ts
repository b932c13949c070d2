/*
 * Checks which written forms of a barcode come down to one key, and which home-made codes keep
 * their blanks and dashes.
 */
import { expect, test } from 'vitest'
import { normalizarCodigo } from './normalizarCodigo'

test.each([
  ['7 501055 300013', '7501055300013'],
  ['978-607-07-1234-0', '9786070712340'],
  [' 0012345678905 ', '12345678905'],
  ['012345678905', '12345678905'],
  // Keys that people have made up themselves.
  ['10-20-30-40', '10-20-30-40'],
  ['2027 0105 12', '2027 0105 12'],
  ['clavo-1', 'CLAVO-1'],
])('%j is %j', (codigo, normal) => expect(normalizarCodigo(codigo)).toBe(normal))
