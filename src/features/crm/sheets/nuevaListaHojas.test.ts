/*
 * Tests the list of sheets on a prepared database: its order, its filter by person, and the texts
 * of title and groups. Sheets are saved first, then the list is built and polled until it has
 * stopped loading, as its contents arrive asynchronously. The filter by person starts with a value
 * of its own, which is why one test chooses during loading.
 */
import { expect, test } from 'vitest'
import { idDePersona, obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { obtenerListaSucursalesCliente } from '#features/customers/ListaSucursalesCliente'
import { abrirCaja } from '#features/pos/pruebas'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { buscar, registrar } from '#registry'
import { obtenerListaHojas } from '../ListaHojas'
import { grupoDeHoja, nuevaListaHojas, tituloHojas } from './nuevaListaHojas'

// "Reparar" is the newest of all, yet Ana's "Cotizar" comes first: customers are ordered before
// dates. Within Beto's, "Reparar" precedes the older "Instalar".
test('the sheets of one customer stand together, and the last one that was made is the first', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }, { nombreCliente: 'Beto' }] })
  registrar('ListaProveedores', new ListaProveedores())
  const hojas = obtenerListaHojas()
  await hojas.carga
  for (const [titulo, de] of [
    ['Instalar', 'Beto'],
    ['Cotizar', 'Ana'],
    ['Reparar', 'Beto'],
  ] as const)
    await hojas.guardar(hojas.nuevo({ titulo, cliente: cliente(de).idUuid }))
  const lista = nuevaListaHojas()
  await expect.poll(() => lista.cargando).toBe(false)
  expect(lista.visibles.map(({ titulo }) => titulo)).toEqual(['Cotizar', 'Reparar', 'Instalar'])
})

// Ordering by name alone would leave the two Juans interleaved.
test('the sheets of two customers of one name don’t get mixed', async () => {
  await abrirCaja({ clientes: [{ nombreCliente: 'Juan' }, { nombreCliente: 'Juan' }] })
  registrar('ListaProveedores', new ListaProveedores())
  const hojas = obtenerListaHojas()
  await hojas.carga
  const [uno, otro] = buscar('ListaClientes').todos.map(({ idUuid }) => idUuid)
  // Saved in turns, so that the order of creation by itself can't produce the expected pairs.
  for (const cliente of [uno, otro, uno, otro])
    await hojas.guardar(hojas.nuevo({ titulo: 'Visita', cliente }))
  const lista = nuevaListaHojas()
  await expect.poll(() => lista.cargando).toBe(false)
  const [primera, segunda, tercera, cuarta] = lista.visibles.map(({ cliente }) => cliente)
  // First equals second and third equals fourth; which Juan leads is left open.
  expect([primera, tercera]).toEqual([segunda, cuarta])
})

test('whose sheets somebody chooses while they are read stays chosen', async () => {
  await abrirCaja()
  registrar('ListaProveedores', new ListaProveedores())
  // Built before the loading is awaited, so that the choice below falls in between.
  const lista = nuevaListaHojas()
  const persona = { clave: 'persona' }
  lista.elegir(persona, 'BETO')
  await Promise.all([obtenerListaHojas().carga, obtenerListaUsuarios().carga])
  // A timer runs after the promise callbacks already waiting, which gives a late default the
  // chance to overwrite the choice.
  await new Promise(cumplir => setTimeout(cumplir))
  expect(lista.valorElegido(persona)).toBe('BETO')
})

// While the user's own sheets are the only ones, the title names nobody.
test('the title says whose sheets are shown once there are others’', async () => {
  await abrirCaja()
  registrar('ListaProveedores', new ListaProveedores())
  const beto = { usuario: 'beto', nombre: 'Beto', activo: true }
  await obtenerListaUsuarios().anotar([beto])
  const hojas = obtenerListaHojas()
  await hojas.carga
  await hojas.guardar(hojas.nuevo({ titulo: 'Mía' }))
  const lista = nuevaListaHojas()
  await expect.poll(() => lista.cargando).toBe(false)
  await expect.poll(() => tituloHojas(lista)).toBe('Hojas de trabajo')
  await hojas.guardar(hojas.nuevo({ titulo: 'Suya', persona: idDePersona(beto) }))
  // An empty value stands for everybody, "Mis hojas" for the user himself, and anything else here
  // is a person's id, shown by name.
  const titulos = ['', 'Mis hojas', idDePersona(beto)].map(valor => {
    lista.elegir({ clave: 'persona' }, valor)
    return tituloHojas(lista)
  })
  expect(titulos).toEqual(['Hojas de todos', 'Mis hojas de trabajo', 'Hojas de Beto'])
})

// "Sin sucursal" appears for Ana because she has a place that could have been meant. Beto has
// none, so his name stands alone, and a sheet without a customer falls under "PUBLICO GENERAL".
test('work at none of a customer’s places is told from that at one of them', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }, { nombreCliente: 'Beto' }] })
  const [hojas, lugares] = [obtenerListaHojas(), obtenerListaSucursalesCliente()]
  await Promise.all([hojas.carga, lugares.carga])
  const [ana, beto] = [cliente('Ana').idUuid, cliente('Beto').idUuid]
  // The place is saved, not just made, because the heading has to find its name by the id.
  const { idUuid: lugar } = await lugares.guardar(lugares.nuevo({ cliente: ana, nombreSucursal: 'Bodega' }))
  const grupos = [{ cliente: ana, lugar }, { cliente: ana }, { cliente: beto }, {}].map(datos =>
    grupoDeHoja(hojas.nuevo(datos), true),
  )
  expect(grupos).toEqual(['Ana · Bodega', 'Ana · Sin sucursal', 'Beto', 'PUBLICO GENERAL'])
})
