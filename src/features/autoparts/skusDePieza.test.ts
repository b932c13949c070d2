import { expect, it } from 'vitest'
import { guardarEnEquipo } from '#data/sync/operaciones'
import { abrirCaja } from '#features/pos/pruebas'
import { buscar } from '#registry'
import { skusDePieza } from './skusDePieza'

it('knows a part by its own number and by the code of any other maker', async () => {
  await abrirCaja({ modulos: { compatibilidad: true }, articulos: [{ nombre: 'Balata', sku: 'BAL-9' }] })
  const { idArticulo } = buscar('ListaArticulos').todos[0]!
  await guardarEnEquipo(tx => {
    const comunes = { idArticulo, updatedAt: '' }
    tx.guardar('refaccion_ficha_local', {
      ...comunes,
      json: '{}',
      numeroParteNorm: 'BP1234',
      oemNorm: '0449',
    })
    tx.guardar('producto_equivalentes_local', { ...comunes, id: '1', codigo: 'D-8223', codigoNorm: 'D8223' })
  })
  for (const [codigo, skus] of [
    ['bp-1234', ['BAL-9']],
    ['0449', ['BAL-9']],
    ['d 8223', ['BAL-9']],
    ['bp-123', []],
    ['d8', []],
  ] as const)
    expect(await skusDePieza(codigo), codigo).toEqual(skus)
})
