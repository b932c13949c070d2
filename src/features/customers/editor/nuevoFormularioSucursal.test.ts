/*
 * Checks on a test database how the form for a customer's places treats a name that is there
 * already: merged, refused or numbered. Each step saves into the same list and the next one counts
 * on it, so their order matters.
 */
import { expect, test } from 'vitest'
import { nuevoUuid } from '#data/database/ids'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { RolActual } from '#nav/access/RolActual'
import { registrar } from '#registry'
import { MI_UBICACION } from '#ui/maps/lugar'
import { obtenerListaSucursalesCliente, type SucursalCliente } from '../ListaSucursalesCliente'
import { nuevoFormularioSucursal } from './nuevoFormularioSucursal'

test('who adds a place that a customer has already gets that one, with what it lacked', async () => {
  await abrirBaseDePrueba()
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  const lista = obtenerListaSucursalesCliente()
  await lista.carga
  const cliente = { idUuid: nuevoUuid() }
  // Gives back the saved place, or the message of the failure where nothing was saved.
  const guardar = async (datos: object, sucursal?: SucursalCliente) => {
    const f = nuevoFormularioSucursal(cliente, sucursal)
    for (const [campo, valor] of Object.entries(datos)) f.cambiar(campo as 'nombreSucursal', valor)
    return (await f.guardar()) ?? f.falla?.mensaje
  }
  const matriz = (await guardar({ nombreSucursal: 'Almacén' })) as SucursalCliente
  const direccionTexto = 'Calle 5'
  // Accent, capital and outer blank don't count, and the first place has no address yet: it takes
  // this one and keeps its own spelling.
  expect(await guardar({ nombreSucursal: ' almacen', direccionTexto })).toMatchObject({
    idUuid: matriz.idUuid,
    nombreSucursal: 'Almacén',
    direccionTexto,
  })
  // Another street is another place, and needs a name of its own.
  const otra = { nombreSucursal: 'Almacén', direccionTexto: 'Calle 9' }
  expect(await guardar(otra)).toBe('Ya tiene un lugar que se llama Almacén')
  const norte = (await guardar({ ...otra, nombreSucursal: 'Norte' })) as SucursalCliente
  // A place that is being edited is not merged into its namesake, whatever the addresses say.
  expect(await guardar({ nombreSucursal: 'Almacén' }, norte)).toContain('Ya tiene')
  // Read from the list again, since `matriz` was taken before the address was filled in.
  expect(await guardar({ direccionTexto: 'Calle 7' }, lista.porUuid(matriz.idUuid))).toMatchObject({
    direccionTexto: 'Calle 7',
  })
  expect(lista.deCliente(cliente)).toHaveLength(2)
  // Without a line a mark on the map has no address, and two of them are two places.
  for (const [etiqueta, nombreSucursal] of [
    ['20.00000, -98.00000', 'Sitio'],
    [`${MI_UBICACION}20.00000, -98.00000`, 'Sitio 2'],
    ['Calle 3, Puebla', 'Calle 3, Puebla'],
  ] as const)
    expect(await guardar({ lugar: { latitud: 20, longitud: -98, etiqueta } })).toMatchObject({
      nombreSucursal,
    })
})
