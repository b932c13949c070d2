/*
 * Checks the search over four labels: empty text finds them all, and neither case, accents nor the
 * order of the words matter.
 */
import { expect, test } from 'vitest'
import { prepararOpciones } from './filtrarOpciones'

const buscar = prepararOpciones(
  ['Ferretería', 'Artículos de ferretería', 'Plomería', 'Pintura y ferretería'].map(etiqueta => ({
    valor: etiqueta,
    etiqueta,
  })),
)

test.each([
  ['', 4],
  ['FERRETERIA', ['Ferretería', 'Artículos de ferretería', 'Pintura y ferretería']],
  ['ferreteria pint', ['Pintura y ferretería']],
  ['vidrio', []],
])('%j finds %j', (texto, esperado) => {
  const hallado = buscar(texto).map(opcion => opcion.valor)
  // A number is compared with the count, a list with the values in their order.
  expect(typeof esperado === 'number' ? hallado.length : hallado).toEqual(esperado)
})
