/*
 * Checks that `odometroRaro` asks about lower readings and large jumps, but not without an earlier
 * reading.
 */
import { expect, it } from 'vitest'
import { odometroRaro } from './FormularioHoja'

it.each([
  [84_390, 84_210, false],
  [84_210, 84_210, false],
  [8421, 84_210, true],
  [842_100, 84_210, true],
  [94_390, 84_210, true],
  [84_210, 0, false],
])('asks about %d km after %d: %s', (km, ultimo, raro) => expect(odometroRaro(km, ultimo)).toBe(raro))
