/*
 * Pins down how a station's name becomes a header value, and that an unknown station adds no
 * headers.
 */
import { expect, it } from 'vitest'
import { encabezadosOrigen, limpiarValorCabecera } from './encabezadosOrigen'

// The cart is two UTF-16 units, hence two underscores; CR and LF become one each, so a name can't
// begin another header.
it.each([
  [' Caja Ñandú ', 'Caja Nandu'],
  ['PC · Nube', 'PC - Nube'],
  ['Caja 🛒', 'Caja __'],
  ['a\r\nX-Otro: 1', 'a__X-Otro: 1'],
])('sends the station name %j as %j', (nombre, enviado) => expect(limpiarValorCabecera(nombre)).toBe(enviado))

it('sends nothing of a station that isn’t known yet', () => expect(encabezadosOrigen()).toEqual({}))
