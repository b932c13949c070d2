/*
 * Holds the table of module pieces against the page table and the module catalogue, whose keys are
 * plain strings that the compiler can't match.
 */
import { expect, it } from 'vitest'
import { cargarInterruptores, catalogoModulos } from '#nav/access/modulos'
import { modoVenta, piezasModulos } from './piezasModulos'
import { buscarPagina } from './tablaRutas'

it('names pages and switches that exist', () => {
  const interruptores = new Set(catalogoModulos.map(({ clave }) => clave))
  // Route and switch are compared as a pair, so a failure names the route.
  for (const { ruta, modulo } of piezasModulos)
    expect([buscarPagina(ruta)?.ruta, interruptores.has(modulo)]).toEqual([ruta, true])
})

it('gives the till to the car park where that is the business', () => {
  expect(modoVenta(cargarInterruptores(undefined, 'estacionamiento'))?.titulo).toBe('Caja estacionamiento')
  expect(modoVenta(cargarInterruptores(undefined, 'abarrotes'))).toBeUndefined()
})
