import { expect, test } from 'vitest'
import { mostrarOcultos } from './NombreRegistros'

test.each([
  ['proveedor', 'Mostrar ocultos'],
  ['precarga', 'Mostrar ocultas'],
  ['unidad', 'Mostrar ocultas'],
  ['grupo de compatibilidad', 'Mostrar ocultos'],
])('of a %s one says "%s"', (uno, rotulo) => {
  expect(mostrarOcultos(uno)).toBe(rotulo)
})
