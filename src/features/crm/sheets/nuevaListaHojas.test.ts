import { expect, test } from 'vitest'
import { abrirCaja } from '#features/pos/pruebas'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { registrar } from '#registry'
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
