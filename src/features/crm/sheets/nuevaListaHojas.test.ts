import { expect, test } from 'vitest'
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { abrirCaja } from '#features/pos/pruebas'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { buscar, registrar } from '#registry'
import { obtenerListaHojas } from '../ListaHojas'
import { nuevaListaHojas } from './nuevaListaHojas'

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

test('the sheets of two customers of one name don’t get mixed', async () => {
  await abrirCaja({ clientes: [{ nombreCliente: 'Juan' }, { nombreCliente: 'Juan' }] })
  registrar('ListaProveedores', new ListaProveedores())
  const hojas = obtenerListaHojas()
  await hojas.carga
  const [uno, otro] = buscar('ListaClientes').todos.map(({ idUuid }) => idUuid)
  for (const cliente of [uno, otro, uno, otro])
    await hojas.guardar(hojas.nuevo({ titulo: 'Visita', cliente }))
  const lista = nuevaListaHojas()
  await expect.poll(() => lista.cargando).toBe(false)
  const [primera, segunda, tercera, cuarta] = lista.visibles.map(({ cliente }) => cliente)
  expect([primera, tercera]).toEqual([segunda, cuarta])
})

test('whose sheets somebody chooses while they are read stays chosen', async () => {
  await abrirCaja()
  registrar('ListaProveedores', new ListaProveedores())
  const lista = nuevaListaHojas()
  const persona = { clave: 'persona' }
  lista.elegir(persona, 'BETO')
  await Promise.all([obtenerListaHojas().carga, obtenerListaUsuarios().carga])
  await new Promise(cumplir => setTimeout(cumplir))
  expect(lista.valorElegido(persona)).toBe('BETO')
})
