/*
 * Stores one product in a test database and checks that its barcode finds it while the list of
 * products says that it isn't loaded, so that the answer has to come by way of codigoSinLista.
 */
import { when } from 'mobx'
import { expect, test, vi } from 'vitest'
import { exigirBase } from '#data/database/BaseLocal'
import { nuevoUuid } from '#data/database/ids'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { ListaArticulos } from '#features/catalogue/ListaArticulos'
import * as lugares from '#nav/routes/lugares'
import { registrar } from '#registry'
import { comandosCodigo } from './comandosCodigo'

test('a code finds its product while the catalogue is still being read', async () => {
  await abrirBaseDePrueba()
  const json = JSON.stringify({ nombre: 'Escoba', codigoBarras: '7501055300075' })
  await exigirBase().ejecutar("INSERT INTO articulo_cache (localId, json, updatedAt) VALUES (?, ?, '')", [
    nuevoUuid(),
    json,
  ])
  // Without a registered ListaArticulos leerCodigo gives up at once, and no code would be looked
  // for.
  const lista = registrar('ListaArticulos', new ListaArticulos())
  vi.spyOn(lista, 'cargada', 'get').mockReturnValue(false)
  vi.spyOn(lugares, 'rutaPermitidaPorGuardas').mockReturnValue(true)
  // The first call has no answer yet and gives an empty list; `when` asks again as what it
  // observes changes, until the product is there.
  expect(comandosCodigo('7501055300075')).toEqual([])
  await when(() => comandosCodigo('7501055300075').length > 0)
  expect(comandosCodigo('7501055300075')).toMatchObject([
    { titulo: 'Escoba', seccion: 'Producto · $0.00 · Stock 0' },
  ])
  expect(comandosCodigo('7501055300099')).toEqual([])
})
