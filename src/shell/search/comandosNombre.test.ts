/*
 * Checks through the palette that a customer or a product is found by a part of the name, by phone
 * number or inside a question, and that a place with such a name still comes before them.
 */
import '#app/lugares'
import { beforeAll, expect, it } from 'vitest'
import { abrirCaja } from '#features/pos/pruebas'
import { entradasPaletaComandos } from './comandosPaleta'

beforeAll(async () => {
  await abrirCaja({
    clientes: [{ nombreCliente: 'Guadalupe Ríos', telefonoCliente: '3312345678' }],
    articulos: [{ nombre: 'Aceite Capullo 1 L', precioVenta: 42 }],
  })
})

// Words in RODEOS are dropped before anybody is looked for: "cuánto debe doña guadalupe" is
// searched for as "guadalupe".
it.each([
  ['guadalupe', 'Guadalupe Ríos'],
  ['rios', 'Guadalupe Ríos'],
  ['cuánto debe doña guadalupe', 'Guadalupe Ríos'],
  ['teléfono de guadalupe', 'Guadalupe Ríos'],
  ['33 1234 5678', 'Guadalupe Ríos'],
  ['aceite', 'Aceite Capullo 1 L'],
  ['capullo', 'Aceite Capullo 1 L'],
  ['cuánto cuesta el aceite capullo', 'Aceite Capullo 1 L'],
])('"%s" leads to %s', (dicho, titulo) =>
  expect(entradasPaletaComandos(dicho).comandos[0]?.titulo.toLowerCase()).toBe(titulo.toLowerCase()),
)

it('keeps the place that is meant before whoever is called alike', () => {
  const titulos = entradasPaletaComandos('corte de caja').comandos.map(({ titulo }) => titulo)
  expect(titulos[0]).toBe('Hacer corte de caja')
})
