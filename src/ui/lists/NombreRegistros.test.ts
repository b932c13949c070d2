/*
 * Checks by example that the gender read from a Spanish name gives the right ending, on its own
 * and within the label of the switch that lists hidden records.
 */
import { expect, test } from 'vitest'
import { generoDe, mostrarOcultos } from './NombreRegistros'

test.each([
  ['proveedor', 'Mostrar ocultos'],
  ['precarga', 'Mostrar ocultas'],
  ['unidad', 'Mostrar ocultas'],
  ['grupo de compatibilidad', 'Mostrar ocultos'],
])('of a %s one says "%s"', (uno, rotulo) => {
  expect(mostrarOcultos(uno)).toBe(rotulo)
})

test.each([
  ['Clave SAT', 'a'],
  ['Notas internas', 'a'],
  ['Orden MP', 'a'],
  ['Terminal', 'a'],
  ['Sucursal', 'a'],
  ['Observaciones', 'a'],
  ['Código de barras', 'o'],
  ['Precio venta c/IVA', 'o'],
])('"%s" ends in "%s"', (nombre, genero) => expect(generoDe(nombre)).toBe(genero))
