/*
 * Follows kits through their readers and back to JSON, with input that is partly missing or
 * malformed. Expected values show which defaults are filled in and which entries are dropped.
 */
import { expect, test } from 'vitest'
import { asignarNumero } from '#data/database/ids'
import { kitAJson, leerKitFila, leerKitJson } from './Kit'

const PRODUCTO = '0190b8f0-0000-7000-8000-000000000001'

test('a kit of the cloud goes back without what the cloud knows itself', () => {
  const kit = leerKitJson({
    idKit: 7,
    nombreKit: 'Afinación',
    claveUnidad: '',
    descripcionComponentes: '  ',
    lineaFactura: ' Kit de afinación ',
    items: [{ idArticulo: 5, cantidad: 4, orden: 0, nombreArticulo: 'Bujía' }, 'nada', { idArticulo: 6.9 }],
  })
  // Defaults stand in only for what is missing: the empty unit key stays empty, while the absent
  // tax object becomes "02". The text among the items is dropped, which leaves 2.
  expect(kit).toMatchObject({ claveUnidad: '', objetoImp: '02', eliminado: 'N', totalItems: 2 })
  // Going through text removes the keys that are undefined, such as the blank component
  // description. The product number 6.9 is cut to 6.
  expect(JSON.parse(JSON.stringify(kitAJson(kit)))).toEqual({
    idKit: 7,
    nombreKit: 'Afinación',
    sku: '',
    skuProveedor: '',
    claveProdServ: '',
    claveUnidad: '',
    objetoImp: '02',
    precioVenta: 0,
    descripcionCotizacion: '',
    lineaFactura: 'Kit de afinación',
    notas: '',
    items: [
      { idArticulo: 5, cantidad: 4, costoUnitario: 0, orden: 0 },
      { idArticulo: 6, cantidad: 0, costoUnitario: 0, orden: 0 },
    ],
  })
})

test('a row gives the kit and the numbers of its products', () => {
  const componentes = [{ id_producto: PRODUCTO, cantidad: 2 }, null, { cantidad: 1 }]
  const kit = leerKitFila({ id: 'k1', nombre: ' Afinación ', precio: 350, componentes })
  expect(kit).toMatchObject({ nombreKit: 'Afinación', precioVenta: 350, eliminado: 'N', totalItems: 2 })
  // Positions are counted after the null is dropped, so the last entry gets 1, not 2. Without a
  // product id its number is 0.
  expect(kit.items.map(({ idArticulo, cantidad, orden }) => [idArticulo, cantidad, orden])).toEqual([
    [asignarNumero('articulo', PRODUCTO), 2, 0],
    [0, 1, 1],
  ])
  expect([{ activo: false }, { borrado_en: '2025-01-01' }].map(f => leerKitFila(f).eliminado)).toEqual([
    'S',
    'S',
  ])
})
