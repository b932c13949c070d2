/*
 * Checks which stored card colours stay and which give way to the default, then how a palette is
 * found by key or by business type.
 */
import { expect, it } from 'vitest'
import { colorTarjetaCancelada, colorTarjetaCotizacion, colorTarjetaCredito } from './coloresHistorial'
import { paletaAutomatica, paletaPorClave } from './PaletaDocumento'

// The fourth row of each kind of outcome is decided by lightness: 0xffffd9d9 is in no list, but
// hue 0, saturation 1 and lightness 0.93 make it too pale, while 0xffc62828 at 0.47 stays.
it.each([
  [colorTarjetaCancelada, undefined, 0xffe53935],
  [colorTarjetaCancelada, 0xffef9a9a, 0xffe53935],
  [colorTarjetaCancelada, 0xffffd9d9, 0xffe53935],
  [colorTarjetaCancelada, 0xffc62828, 0xffc62828],
  [colorTarjetaCredito, 0xffffe9b8, 0xfff8bbd0],
  [colorTarjetaCredito, 0xffffa000, 0xffffa000],
  [colorTarjetaCotizacion, 0xffb3e5fc, 0xffe0e0e0],
  [colorTarjetaCotizacion, 0xffcfe8ff, 0xffe0e0e0],
  // Strong, though bright: the user's choice stays.
  [colorTarjetaCotizacion, 0xff2196f3, 0xff2196f3],
])('%o of %i gives %i', (guardia, argb, esperado) => expect(guardia(argb)).toBe(esperado))

it('finds the palette of documents', () => {
  expect([' Rojo ', 'auto', '', undefined].map(clave => paletaPorClave(clave)?.clave)).toEqual([
    'rojo',
    undefined,
    undefined,
    undefined,
  ])
  expect(['refaccionaria', ' ROPA ', 'abarrotes', undefined].map(g => paletaAutomatica(g).clave)).toEqual([
    'rojo',
    'morado',
    'naranja',
    'naranja',
  ])
})
