import { expect, test } from 'vitest'
import { asignarNumero } from '#data/database/ids'
import { leerKitFila } from './Kit'

const PRODUCTO = '0190b8f0-0000-7000-8000-000000000001'

test('a row gives the kit and the numbers of its products', () => {
  const componentes = [{ id_producto: PRODUCTO, cantidad: 2 }, null, { cantidad: 1 }]
  const kit = leerKitFila({ id: 'k1', nombre: ' Afinación ', precio: 350, componentes })
  expect(kit).toMatchObject({ nombreKit: 'Afinación', precioVenta: 350, oculto: false, totalItems: 2 })
  expect(kit.items.map(({ idArticulo, cantidad, orden }) => [idArticulo, cantidad, orden])).toEqual([
    [asignarNumero('articulo', PRODUCTO), 2, 0],
    [0, 1, 1],
  ])
  expect([{ activo: false }, { borrado_en: '2025-01-01' }].map(f => leerKitFila(f).oculto)).toEqual([
    true,
    true,
  ])
})
