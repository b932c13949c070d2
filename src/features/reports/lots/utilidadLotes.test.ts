/*
 * Sells goods through a real till flow and checks what `leerUtilidadLotes` makes of it. The first
 * test spreads one sale over two batches with different costs, the second sells a batch through a
 * kit. Both put batches in stock first, then charge, and read the report last.
 */
import { expect, it } from 'vitest'
import { ponerLote } from '#business/goods/pruebas'
import { guardarEnEquipo } from '#data/sync/operaciones'
import { obtenerListaKits } from '#features/catalogue/ListaKits'
import { abrirCaja, alContado, responder } from '#features/pos/pruebas'
import { leerUtilidadLotes } from './utilidadLotes'

it('each batch tells what it had cost and what it has brought in, and goods without one stay out', async () => {
  const { caja, articulo } = await abrirCaja({
    modulos: { lotes: true },
    articulos: [
      { nombre: 'Queso', precioVenta: 50, precioCompra: 30, stock: 10, permiteDecimales: true },
      { nombre: 'Sal', precioVenta: 10, stock: 10 },
    ],
  })
  // `mes` counts from zero, as `Date` does: 0 gives the 05/01/2026 expected below.
  const lote = (costoUnitario: number, existencia: number, mes: number, calidad = '') =>
    ponerLote(articulo('Queso'), existencia, {
      costoUnitario,
      fechaEntrada: new Date(2026, mes, 5, 12),
      calidad,
    })
  const viejo = await lote(20, 4, 0)
  const nuevo = await lote(45, 6, 1, 'segunda')
  // Five pieces empty the older batch of 4 and take 1 of the newer. That makes 4 × 20 = 80 of cost
  // against 4 × 50 = 200, a margin of 120 / 200 = 60 %, and 45 against 50, a margin of 10 %.
  await caja.agregarArticulo(articulo('Queso'), 5)
  await caja.agregarArticulo(articulo('Sal'), 1)
  await Promise.all([caja.cobrarVenta(), responder(...alContado)])
  // `toMatchObject` also compares the length of an array, so a third row for "Sal" would fail
  // here.
  expect(await leerUtilidadLotes()).toMatchObject([
    {
      id: viejo.idUuid,
      lote: '05/01/2026',
      articulo: 'Queso',
      cant: 4,
      costo: 80,
      importe: 200,
      utilidad: 120,
      margen: 60,
    },
    {
      id: nuevo.idUuid,
      lote: '05/02/2026 · segunda',
      cant: 1,
      costo: 45,
      importe: 50,
      utilidad: 5,
      margen: 10,
    },
  ])
})

it('a batch of which something went out in a kit is still called by what it holds', async () => {
  const { caja, articulo } = await abrirCaja({
    modulos: { lotes: true },
    articulos: [{ nombre: 'Mango', precioVenta: 100, stock: 9 }],
  })
  await ponerLote(articulo('Mango'), 9, { costoUnitario: 20 })
  await obtenerListaKits().carga
  const componentes = [{ id_producto: articulo('Mango').idUuid, cantidad: 2 }]
  const json = JSON.stringify({ id: 'k1', nombre: 'Antojo', sku: 'ANT-1', precio: 100, componentes })
  // The list of kits has finished loading by now, so this kit gets there as a later write.
  await guardarEnEquipo(tx => tx.guardar('sync_hecho', { tabla: 'kits', id: 'k1', json, updatedAt: '' }))
  await caja.buscador.escanear('ANT-1')
  await Promise.all([caja.cobrarVenta(), responder(...alContado)])
  // One kit holds two mangoes at 20 each, hence 40. The name must be that of the batch's article,
  // not "Antojo", which is what was scanned.
  expect(await leerUtilidadLotes()).toMatchObject([{ articulo: 'Mango', cant: 2, costo: 40 }])
})
