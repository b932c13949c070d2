/*
 * Follows attachments through adding, redrawing, describing and removing, on a test database.
 * Adjuntos shows those of one record, while ListaAdjuntos holds the rows of all records; a list
 * made afresh plays the restart, since it has to load them from the database.
 */
import { expect, test } from 'vitest'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { buscar, registrar } from '#registry'
import { Adjuntos, adjuntosPorSubir, ListaAdjuntos } from './Adjuntos'
import { archivosNegocio } from './archivosNegocio'

test('photos and papers stay with their record, through a restart too', async () => {
  await abrirBaseDePrueba()
  const de = new Adjuntos({ de: 'proveedor', id: 'a' })
  const foto = { nombre: 'IMG 1.JPG', tipo: 'image/jpeg', bytes: Uint8Array.of(1, 2) }
  const primera = await de.agregar(foto, 'Ticket')
  await de.agregar({ ...foto, nombre: 'factura.pdf', tipo: 'application/pdf' })
  await new Adjuntos({ de: 'proveedor', id: 'b' }).agregar(foto)
  expect(de.todos.map(({ nombre }) => nombre)).toEqual(['IMG 1.JPG', 'factura.pdf'])

  const nueva = await de.reemplazar(primera, Uint8Array.of(3))
  expect([...(await archivosNegocio().leer(nueva.ruta))!]).toEqual([3])
  expect(await archivosNegocio().existe(primera.ruta)).toBe(false)
  await de.describir(nueva, ' Ticket roto ')
  await de.quitar(de.todos[1]!)
  expect(de.todos).toMatchObject([{ leyenda: 'Ticket roto', ruta: nueva.ruta }])

  // One is left of record a and one of record b, so the new list must find two.
  const otra = new ListaAdjuntos()
  await otra.carga
  expect(otra.todos).toHaveLength(2)
  registrar('ListaAdjuntos', new ListaAdjuntos())
  await de.vaciar()
  expect(de.todos).toEqual([])
})

test('a photo that went up while somebody drew on it goes up once more, as it looks now', async () => {
  await abrirBaseDePrueba()
  const de = new Adjuntos({ de: 'proveedor', id: 'a' })
  const foto = await de.agregar({ nombre: 'a.jpg', tipo: 'image/jpeg', bytes: Uint8Array.of(1) })
  // Notes the upload in the list only: the copy in hand still has no token, so reemplazar has to
  // start from the stored row and clear the token there.
  await buscar('ListaAdjuntos').guardar({ ...foto, tokenNube: 'abc' }, foto)
  const { ruta } = await de.reemplazar(foto, Uint8Array.of(3))
  expect(await adjuntosPorSubir()).toMatchObject([{ clave: ruta }])
})
