/*
 * Checks that a location yields the same places however people write it, and that these places go
 * back into one short text. Composing relies on reading, so both directions are tried together.
 */
import { expect, it } from 'vitest'
import { anaquelDe, componerUbicacion, parteUbicacion, ubicacionCorta } from './ubicacion'

// "A-3-2" is read by position, as its parts are short and one is a number. "A-P" has no number,
// and "N2" names a level only.
it.each([
  ['p3 - a12', '3', '12'],
  ['Pasillo 3, anaquel 12', '3', '12'],
  ['PASILLO 3 ANAQUEL 12', '3', '12'],
  ['A-3-2', 'A', '3'],
  ['N2', '', ''],
  ['A-P', '', ''],
  ['Patio de atrás', '', ''],
  ['', '', ''],
])('"%s" is aisle "%s", shelf "%s"', (ubicacion, pasillo, anaquel) => {
  expect([parteUbicacion(ubicacion, 'P'), parteUbicacion(ubicacion, 'A')]).toEqual([pasillo, anaquel])
})

it.each([
  [{ P: '3', A: 'a12', G: 'G7' }, 'P3-A12-G7'],
  [{ P: 'central', A: '4' }, 'PASILLO CENTRAL-A4'],
  [{ P: 'Pasillo 2', N: ' 3 ' }, 'P2-N3'],
  [{ P: '2-B' }, 'P2 B'],
  [{ P: '', A: ' ' }, ''],
])('%o is written %s, and read back', (lugares, ubicacion) => {
  // A dash parts two places, so the one inside "2-B" becomes a blank; otherwise B would be read as
  // a place of its own.
  const escrita = componerUbicacion(lugares)
  expect(escrita).toBe(ubicacion)
  const leida = (['P', 'A', 'N', 'G'] as const).map(letra => [letra, parteUbicacion(escrita, letra)])
  expect(componerUbicacion(Object.fromEntries(leida))).toBe(ubicacion)
})

it.each([
  ['Pasillo 3, anaquel 12, nivel 2', 'P3-A12'],
  ['p3-a12-g7', 'P3-A12'],
  ['A-3-2', 'A-3'],
  [' Patio de atrás', 'PATIO DE ATRÁS'],
  ['', ''],
])('"%s" lies on the shelf "%s"', (ubicacion, anaquel) => expect(anaquelDe(ubicacion)).toBe(anaquel))

// The short form is taken only if it loses nothing: "junto a la caja" would vanish, and the long
// aisle would be cut at 12 characters.
it.each([
  ['Pasillo 1, anaquel 18', 'P1-A18'],
  ['Pasillo 1, junto a la caja', 'Pasillo 1, junto a la caja'],
  ['Pasillo refrescos y aguas, anaquel 2', 'Pasillo refrescos y aguas, anaquel 2'],
  ['A-3-2', 'A-3-2'],
  ['Bodega ', 'Bodega'],
])('"%s" is "%s" where there is little room', (ubicacion, corta) =>
  expect(ubicacionCorta(ubicacion)).toBe(corta),
)
