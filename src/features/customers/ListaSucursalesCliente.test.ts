/*
 * Tests the places of customers and the single line in which a place is told. The first test
 * stores places for two customers, removes one and looks for it again with a new list on the
 * reopened base. The cases after it check when name and address are both told and when one is
 * enough.
 */
import { expect, it } from 'vitest'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { nombreDeSitio } from './editor/nombreDeSitio'
import { ListaSucursalesCliente } from './ListaSucursalesCliente'
import { textoSucursal } from './textoSucursal'

it('keeps the places of each customer, and those that were removed for the documents that name them', async () => {
  const { plataforma } = await abrirBaseDePrueba()
  const [ana, beto] = [{ idUuid: 'a' }, { idUuid: 'b' }]
  const sucursales = new ListaSucursalesCliente()
  const norte = await sucursales.crear(ana, { nombreSucursal: 'Norte', direccionTexto: ' Calle 5 ' })
  await sucursales.crear(ana, { nombreSucursal: 'Centro' })
  await sucursales.crear(beto, { nombreSucursal: 'Bodega' })
  const nombres = (de: typeof ana) => sucursales.deCliente(de).map(s => s.nombreSucursal)
  // Ana's places come by name, not in the order in which they were added.
  expect([nombres(ana), nombres(beto)]).toEqual([['Centro', 'Norte'], ['Bodega']])
  // Removing is saving with a mark: the place is no longer offered, but porUuid still finds it.
  await sucursales.guardar({ ...norte, eliminado: 'S' }, norte)
  expect(nombres(ana)).toEqual(['Centro'])

  // The same folder is opened again, so the new list has to read what was stored.
  await abrirBaseDePrueba({ carpeta: plataforma.carpeta })
  const despues = new ListaSucursalesCliente()
  await despues.carga
  await expect
    .poll(() => despues.porUuid(norte.idUuid))
    .toMatchObject({
      idSucursal: norte.idSucursal,
      direccionTexto: 'Calle 5',
      eliminado: 'S',
    })
})

/**
 * The name made from this address adds nothing to it, so the address is expected alone.
 */
const LARGA = 'Calle 5 de Mayo 12, Colonia Centro, Puebla de Zaragoza, Puebla, 72000, México'
it.each([
  ['Bodega', 'Calle 5', 'Bodega · Calle 5'],
  ['Puebla', 'Puebla', 'Puebla'],
  // Whoever chose it on the map gave it no name.
  [nombreDeSitio(LARGA), LARGA, LARGA],
  ['Obra', 'Mi ubicación · 19.04140, -98.20630', 'Obra'],
  ['Bodega', '', 'Bodega'],
])('tells the place “%s” at “%s” in one line', (nombreSucursal, direccionTexto, texto) =>
  expect(textoSucursal({ nombreSucursal, direccionTexto })).toBe(texto),
)
