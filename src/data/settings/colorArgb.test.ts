/*
 * Checks that typed colour text becomes an ARGB number or nothing, and that numbers are written
 * back with all eight digits.
 */
import { expect, it } from 'vitest'
import { colorComoHex, colorCss, leerColorArgb } from './colorArgb'

// Seven digits fail because alpha takes two digits or none.
it.each([
  ['#e8f5e9', 0xffe8f5e9],
  [' 80 E8F5E9 ', 0x80e8f5e9],
  ['00000001', 1],
  ['', undefined],
  ['e8f5e', undefined],
  ['fe8f5e9', undefined],
  ['ffe8f5e9a', undefined],
  ['ffe8f5eg', undefined],
])('reads %j', (texto, argb) => expect(leerColorArgb(texto)).toBe(argb))

it('writes colours for people and for style sheets', () => {
  expect([colorComoHex(0x80e8f5e9), colorComoHex(1), colorCss(0x80e8f5e9)]).toEqual([
    '80E8F5E9',
    '00000001',
    '#E8F5E980',
  ])
})
