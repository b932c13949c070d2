/*
 * Imports the same two products on several new tills and compares the ids they get: equal without
 * an account, different with one. The last step deletes a product and imports again, which must
 * succeed although its common id has been used.
 */
import { expect, test } from 'vitest'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { ListaArticulos } from '#features/catalogue/ListaArticulos'
import { obtenerServicioArticulos } from '#features/catalogue/ServicioArticulos'
import { RolActual } from '#nav/access/RolActual'
import { registrar } from '#registry'
import { importarCatalogoInicial } from './importarCatalogoInicial'

const sugeridos = ['Azúcar', 'Sal'].map(nombre => ({ nombre, unidad: 'kg', tasaIva: '0' }) as const)

/**
 * Each call stands for another till: it opens a new database and replaces the registered services.
 * The count of 2 proves that the catalogue was empty before.
 */
async function estacion(empresa?: string) {
  await abrirBaseDePrueba({ empresa })
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  registrar('ServicioModulos', { activo: () => false } as never)
  const lista = registrar('ListaArticulos', new ListaArticulos())
  expect(await importarCatalogoInicial(sugeridos)).toBe(2)
  return lista
}
const uuids = (lista: ListaArticulos) => lista.todos.map(a => a.idUuid)

test('two tills without an account begin with the same products, and one that was deleted can come again', async () => {
  const primeros = uuids(await estacion())
  expect(uuids(await estacion('a')).filter(uuid => primeros.includes(uuid))).toEqual([])
  const lista = await estacion()
  expect(uuids(lista)).toEqual(primeros)
  await obtenerServicioArticulos().ocultarArticulos([lista.todos[0]!])
  // The array is evaluated from left to right, so the length is read after the import: one product
  // was missing, and there are 2 again.
  expect([await importarCatalogoInicial(sugeridos), lista.todos.length]).toEqual([1, 2])
})
