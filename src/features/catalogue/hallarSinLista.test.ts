/*
 * Asks the database itself for products by words or by code, as happens before the catalogue is in
 * memory. The first test also holds up a reload to see that scanning and typing still find
 * products; the second crowds the database with rows that share a short code.
 */
import { expect, it, vi } from 'vitest'
import { cargarCampanas } from '#business/price/ListaCampanas'
import { abrirCaja } from '#features/pos/pruebas'
import { buscar } from '#registry'
import { hallarCodigoSinLista, hallarSinLista } from './hallarSinLista'

it('sells and shows what is asked for while the catalogue is still being read', async () => {
  const azucar = { nombre: 'Azúcar estándar 1 kg', precioVenta: 30, stock: 9, codigoBarras: '7501000111222' }
  const otros = [{ nombre: 'Azadón' }, { nombre: 'Escoba', sku: 'AZUCAR-9', stock: 3 }]
  const { caja, base } = await abrirCaja({ articulos: [azucar, ...otros] })
  expect((await hallarSinLista('azucar', 6)).map(a => [a.nombre, a.stock])).toEqual([
    ['Azúcar estándar 1 kg', 9],
    ['Escoba', 3],
  ])
  // The second search drops 2004, but "kilo" must still stand in name or codes.
  expect((await hallarSinLista('kilos de azucar 2004', 6)).map(a => a.nombre)).toEqual([])
  expect(await hallarSinLista('escobas para 2004', 6)).toHaveLength(1)
  // As a pattern this also fits the 1000 inside the barcode 7501000111222; the literal comparison
  // after the query rejects it.
  expect(await hallarSinLista('100%', 6)).toEqual([])
  expect(await hallarCodigoSinLista('azucar9')).toMatchObject([])
  expect((await hallarCodigoSinLista('AZUCAR-9')).map(a => a.nombre)).toEqual(['Escoba'])

  await cargarCampanas()
  // Nothing more is read until the end of this test.
  let terminar = () => {}
  const fin = new Promise<void>(listo => {
    terminar = listo
  })
  // The reload stays pending until terminar() is called, so it must be called before recarga is
  // awaited.
  const lento = vi.spyOn(base, 'recorrer').mockImplementation(async function* () {
    yield await fin.then(() => [])
  })
  const recarga = buscar('ListaArticulos').recargar()
  await caja.buscador.escanear('7501000111222')
  expect(caja.actual.lineas).toMatchObject([{ nombreArticulo: 'AZÚCAR ESTÁNDAR 1 KG', precioUnitario: 30 }])
  caja.buscador.escribir('azucar')
  await expect
    .poll(() => caja.buscador.resultados.map(r => r.articulo?.nombre))
    .toEqual([azucar.nombre, 'Escoba'])
  terminar()
  lento.mockRestore()
  await recarga
})

it('takes no short code for one product’s own before it has seen them all', async () => {
  const focos = Array.from({ length: 40 }, () => ({ nombre: '100 W foco', stock: 50 }))
  const iguales = [{ nombre: '100 clavos', stock: 60 }, { nombre: 'Tuerca' }].map(a => ({
    ...a,
    codigoBarras: '100',
  }))
  await abrirCaja({ articulos: [...focos, ...iguales] })
  // 42 rows contain 100, but the query returns 30, with "100 clavos" first and "Tuerca" cut off.
  // Taking that answer would make the barcode look unique, so a full batch counts as no answer.
  expect(await hallarCodigoSinLista('100')).not.toHaveLength(1)
})
