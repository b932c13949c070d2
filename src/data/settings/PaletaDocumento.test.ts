/*
 * Checks that palettes are found by key or line of business, whatever the case or outer spaces,
 * with orange for unlisted businesses.
 */
import { expect, it } from 'vitest'
import { paletaAutomatica, paletaPorClave } from './PaletaDocumento'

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
