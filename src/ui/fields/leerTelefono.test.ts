/*
 * Checks which prefixes are taken off a telephone number and which country they tell.
 */
import { expect, test } from 'vitest'
import { leerTelefono } from './leerTelefono'

// `5215551234` begins with 52 but has only ten digits, so it stays whole; eleven without a known
// prefix do too.
test.each([
  ['33 1234-5678', '3312345678', undefined],
  ['+52 33 1234 5678', '3312345678', 'mexico'],
  ['+52 1 33 1234 5678', '3312345678', 'mexico'],
  ['0052 33 1234 5678', '3312345678', 'mexico'],
  ['01 33 1234 5678', '3312345678', 'mexico'],
  ['044 33 1234 5678', '3312345678', 'mexico'],
  ['+1 (619) 555-0134', '6195550134', 'usa'],
  ['5215551234', '5215551234', undefined],
  ['33 1234 5678 9', '33123456789', undefined],
])('%j is %j', (texto, local, pais) => {
  expect(leerTelefono(texto)).toEqual(pais ? { local, pais } : { local })
})
