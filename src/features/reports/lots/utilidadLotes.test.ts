import { expect, it } from 'vitest'
import { abrirCaja, alContado, responder } from '#features/pos/pruebas'
import { leerUtilidadLotes } from './utilidadLotes'

it('each batch tells what it had cost and what it has brought in, and goods without one stay out', async () => {
  const { caja, articulo, base } = await abrirCaja({
    modulos: { lotes: true },
    articulos: [
      { nombre: 'Queso', precioVenta: 50, precioCompra: 30, stock: 10, permiteDecimales: true },
      { nombre: 'Sal', precioVenta: 10, stock: 10 },
    ],
  })
  const { idArticulo } = articulo('Queso')
  for (const [id, costoUnitario, cantidadEntrada, fechaEntrada] of [
    ['viejo', 20, 4, '2026-01-05T12:00:00.000Z'],
    ['nuevo', 45, 6, '2026-02-05T12:00:00.000Z'],
  ])
    await base.ejecutar("INSERT INTO lotes_local (id, json, updatedAt) VALUES (?, ?, '')", [
      id!,
      JSON.stringify({ id, idArticulo, costoUnitario, cantidadEntrada, fechaEntrada }),
    ])
  await caja.agregarArticulo(articulo('Queso'), 5)
  await caja.agregarArticulo(articulo('Sal'), 1)
  await Promise.all([caja.cobrarVenta(), responder(...alContado)])
  expect(await leerUtilidadLotes()).toMatchObject([
    {
      id: 'viejo',
      lote: '05/01/2026',
      articulo: 'QUESO',
      cant: 4,
      costo: 80,
      importe: 200,
      utilidad: 120,
      margen: 60,
    },
    { id: 'nuevo', cant: 1, costo: 45, importe: 50, utilidad: 5, margen: 10 },
  ])
})
