/*
 * Checks how a text becomes articles, a size and a quantity, in one small shop where some products
 * share a barcode, a PLU or a key. The shop is filled first and its codes are loaded after that,
 * since leerCodigo may be asked only then. The tests share this shop, and the last one changes a
 * product for good, so it must stay behind those that expect a size.
 */
import { beforeAll, expect, it } from 'vitest'
import { leerVariante } from '#business/article/VarianteProducto'
import { abrirCaja } from '#features/pos/pruebas'
import { digitoControl } from '#nav/keyboard/codigoBarras'
import { obtenerListaVariantes } from '../ListaVariantes'
import { obtenerServicioArticulos } from '../ServicioArticulos'
import { cargarCodigos, conoceCodigo, leerCodigoDeProveedor, separarCantidad } from './codigoEntero'
import { leerCodigo } from './leerCodigo'

/**
 * Twelve digits are given and the check digit is worked out, which makes the thirteen of a whole
 * barcode.
 */
const etiqueta = (doce: string) => doce + digitoControl(doce)

beforeAll(async () => {
  const tienda = await abrirCaja({
    modulos: { variantes: true },
    articulos: [
      { nombre: 'Refresco', codigoBarras: '7501000111222', sku: 'R-1' },
      { nombre: 'Balata', codigoBarras: 'ABC9', sku: 'BAL.77', claveProveedor: 'R-1' },
      { nombre: 'Galleta', codigoBarras: '7502', skuProveedor: 'G3', plu: 42 },
      { nombre: 'Galleta fina', codigoBarras: '7502' },
      { nombre: 'Aceite', codigoBarras: '012345678905', sku: 'REF-00019' },
      { nombre: 'Playera', sku: 'PLA' },
      { nombre: 'Queso', plu: 43 },
      { nombre: 'Jamón', sku: '00077' },
      { nombre: 'Pan', plu: 44 },
      { nombre: 'Pan dulce', plu: 44 },
      { nombre: 'Crema', codigoBarras: etiqueta('200004300777') },
    ],
  })
  const variante = leerVariante({})
  await obtenerListaVariantes().guardar({
    ...variante,
    ...obtenerListaVariantes().nuevo(),
    idProducto: tienda.articulo('Playera').idUuid,
    talla: 'M',
    codigoBarras: '7503000000017',
    sku: 'PLA-M',
  })
  await cargarCodigos()
})

// A row with false and a name is a guess by name or by the beginning of a code. The label 20 00043
// 01250 is PLU 43 with 1.250 kilos, so Queso; two breads share PLU 44, and a weight of 00000 is no
// quantity, so those labels name nothing.
it.each([
  [' 7501000111222 ', true, ['Refresco']],
  ['abc9', true, ['Balata']],
  ['7502', true, ['Galleta', 'Galleta fina']],
  ['r-1', true, ['Refresco']],
  ['bal77', true, ['Balata']],
  ['g3', true, ['Galleta']],
  ['0042', true, ['Galleta']],
  ['12345678905', true, ['Aceite']],
  ['0012345678905', true, ['Aceite']],
  ['7503000000017', true, ['Playera']],
  ['Playera M|PLA-M', true, ['Playera']],
  ['Balatas finas|BAL-77', true, ['Balata']],
  ['Refresco|7501000111222', true, ['Refresco']],
  ['3*bal-77', true, ['Balata']],
  ['12*Balatas finas|BAL-77', true, ['Balata']],
  [etiqueta('200004301250'), true, ['Queso']],
  // No PLU, but the shop's key.
  [etiqueta('200007700500'), true, ['Jamón']],
  // A code that an article has as its own is no label; one that two share names none.
  [etiqueta('200004300777'), true, ['Crema']],
  [etiqueta('200004401250'), false, []],
  [etiqueta('200004300000'), false, []],
  ['refres', false, ['Refresco']],
  ['Galleta fina|OTRA', false, ['Galleta fina']],
  ['750100011', false, ['Refresco']],
  // As whole as the code of a can that another barcode begins with.
  ['75010004', false, []],
  ['REF-00099', false, []],
  ['7509999999999', false, []],
  ['r', false, []],
  ['  ', false, []],
])('reads %j', (texto, exacto, nombres) => {
  const leido = leerCodigo(texto)
  expect([leido.exacto, leido.articulos.map(({ nombre }) => nombre)]).toEqual([exacto, nombres])
  // Both must agree on what a whole code is: a guess may find articles, yet conoceCodigo says no.
  expect(conoceCodigo(texto)).toBe(exacto)
})

it('says which size a barcode is of, and what a paper of the supplier means', () => {
  expect(['7503000000017', 'pla-m'].map(codigo => leerCodigo(codigo).variante?.talla)).toEqual(['M', 'M'])
  // R-1 is the sku of Refresco and the supplier's key of Balata: the shop's own reading gives the
  // first, the supplier's paper the second.
  expect([leerCodigo('R-1'), { articulos: leerCodigoDeProveedor('R-1') }]).toMatchObject([
    { articulos: [{ nombre: 'Refresco' }] },
    { articulos: [{ nombre: 'Balata' }] },
  ])
})

// The flag tells a quantity that was given from the default 1. Number and weight multiply: 2 times
// a label of 1.25 kilos is 2.5.
it.each([
  ['7501000111222', 1, false],
  ['3*r-1', 3, true],
  ['2.5*queso', 2.5, true],
  [etiqueta('200004301250'), 1.25, true],
  [`2*${etiqueta('200004301250')}`, 2.5, true],
])('says how much of it: %j', (texto, cantidad, cantidadDada) => {
  expect(leerCodigo(texto)).toMatchObject({ cantidad, cantidadDada })
})

// A comma before exactly three digits parts thousands: "1,250" is 1250, but "2,5" is 2.5. With no
// star, or 0 before it, the whole text stays the code and the quantity is 1.
it.each([
  ['3*7501', 3, '7501', true],
  ['2,5 * queso', 2.5, 'queso', true],
  ['1,250*7501', 1250, '7501', true],
  ['12*', 12, '', true],
  ['1/4*jamón', 0.25, 'jamón', true],
  ['1/2 pulgada', 1, '1/2 pulgada', false],
  ['0*7501', 1, '0*7501', false],
  ['7501', 1, '7501', false],
  ['a3*7', 1, 'a3*7', false],
])('splits %j', (texto, cantidad, codigo, dada) => {
  expect(separarCantidad(texto)).toEqual({ cantidad, codigo, dada })
})

it('takes the code of a size for the service that its product has become', async () => {
  const { articulos } = leerCodigo('7503000000017')
  await obtenerServicioArticulos().actualizarArticulos([
    { visto: articulos[0]!, cambios: { esServicio: true } },
  ])
  // The codes aren't loaded again: the barcode must still find the product after the change, but
  // without its size.
  const leido = leerCodigo('7503000000017')
  expect([leido.articulos[0]?.nombre, leido.variante]).toEqual(['Playera', undefined])
})
