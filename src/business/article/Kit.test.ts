/*
 * Checks that a kit survives being read from a row of the cloud and written back, even with
 * damaged parts or fields unknown here.
 */
import { expect, test } from 'vitest'
import { asignarNumero } from '#data/database/ids'
import { precioConIva } from '../price/precioConIva'
import { kitAFila, leerKitFila } from './Kit'

const PRODUCTO = '0190b8f0-0000-7000-8000-000000000001'

test('a row gives the kit and the numbers of its products', () => {
  // The null is dropped before places are counted, so the third entry gets `orden` 1; having no
  // product, it stays with number 0.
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

test('the cloud keeps whole cents of a price: the customer still pays 7 pesos', () => {
  // At 16% VAT, 7 pesos are 6.0345 before tax, stored as 6.03; multiplied back plainly, that gives
  // only 6.9948.
  expect(precioConIva(leerKitFila({ id: 'k1', precio: 6.03 }).precioVenta)).toBe(7)
})

test('what only others read in a part stays with it', () => {
  // `merma` has no field in a kit's item: it comes back because the item carries its source row
  // along.
  const componentes = [{ id_producto: PRODUCTO, cantidad: 2, merma: 5 }]
  expect(kitAFila(leerKitFila({ id: 'k1', componentes })).componentes).toEqual(componentes)
})
