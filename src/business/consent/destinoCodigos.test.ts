/*
 * Checks which typed telephones `numeroDeChat` turns into bare digits, and that nine digits or
 * none give nothing.
 */
import { expect, it } from 'vitest'
import { numeroDeChat } from './destinoCodigos'

it.each([
  ['33 1234 5678', '3312345678'],
  ['5213312345678', '3312345678'],
  ['+1 (619) 555-1234', '16195551234'],
  ['34612345678', '34612345678'],
  ['331234567', undefined],
  ['', undefined],
])('sends the codes for %j to %s', (texto, numero) => {
  expect(numeroDeChat(texto)).toBe(numero)
})
