/*
 * Checks the rules by which the catalogue filters and orders, mostly as tables of cases around
 * their limits, and that VAT taken off a price and put back gives the same price. Products are
 * read from sparse JSON, so each case names only the fields it is about.
 */
import { expect, it } from 'vitest'
import { type Articulo, leerArticuloJson } from '#business/article/Articulo'
import { nivelStock } from '#business/article/nivelStock'
import { precioConIva, precioSinIva } from '#business/price/precioConIva'
import { nuevoUuid } from '#data/database/ids'
import { type ClaveOrden, claveSatValida, ORDENES, rangoPrecio } from './consultaLista'
import { leerArticuloFila } from './filaArticulo'

it.each([
  [-1, 5, 'negativo'],
  [0, 5, 'agotado'],
  [5, 5, 'bajo'],
  [3, 0, 'ok'],
  [6, 5, 'ok'],
])('stock %d with a minimum of %d is %s', (stock, stockMinimo, nivel) =>
  expect(nivelStock({ stock, stockMinimo })).toBe(nivel),
)

// The limits hold for the price with VAT: 100.01 is already in the second band, though its label
// begins at 101.
it.each([
  [-3, '$0-100'],
  [100, '$0-100'],
  [100.01, '$101-500'],
  [500, '$101-500'],
  [500.01, '$501+'],
])('what a customer pays %d for is in %s', (pagado, rango) =>
  expect(rangoPrecio(leerArticuloJson({ precioVenta: precioSinIva(pagado) }))).toBe(rango),
)

// A unit in small letters passes, since it is compared in capitals; seven digits or a hyphen
// don't.
it.each([
  ['43211500', 'h87', true],
  ['4321150', 'H87', false],
  ['', 'H87', false],
  ['43211500', 'H-87', false],
])('can %j with unit %j be invoiced? %s', (claveProdServ, claveUnidad, esperado) =>
  expect(claveSatValida(leerArticuloJson({ claveProdServ, claveUnidad }))).toBe(esperado),
)

const nombres = (lista: Articulo[]) => lista.map(a => a.nombre).join(' ')
const con = (json: Record<string, unknown>) => leerArticuloJson(json)

it.each<[ClaveOrden, string]>([
  ['recien_agregados', 'b c a'],
  ['nombre_asc', 'a b c'],
  ['stock_asc', 'a b c'],
  ['stock_precio', 'c b a'],
  ['precio_asc', 'c b a'],
  ['precio_desc', 'a b c'],
  ['default', 'c b a'],
])('orders by %s', (clave, esperado) => {
  const uuid = (n: number) => `0190000${n}-0000-7000-8000-000000000000`
  // Only b has a creation date, so it leads the recent ones, and c and a follow by UUID. b and c
  // tie at a stock of 2: the name settles it for stock_asc, the lower price for stock_precio.
  const lista = [
    con({ nombre: 'a', id: uuid(1), stock: 1, precioVenta: 9 }),
    con({ nombre: 'b', id: uuid(2), stock: 2, precioVenta: 5, fechaCreacion: '2025-01-01' }),
    con({ nombre: 'c', id: uuid(3), stock: 2, precioVenta: 3 }),
  ]
  expect(nombres(lista.toSorted(ORDENES[clave].comparar))).toBe(esperado)
})

it('gives back the price that was typed with VAT', () => {
  const precios = Array.from({ length: 2000 }, (_, i) => (i + 1) / 10)
  expect(precios.map(precio => precioConIva(precioSinIva(precio)))).toEqual(precios)
})

it('lists a product that another till has just made before those that were made here', () => {
  const aqui = con({ nombre: 'de aquí', id: nuevoUuid(), fechaCreacion: '2025-01-01' })
  // The row brings no creation date, and undated products sort last, so the row reader has to
  // supply a later one.
  const llegado = leerArticuloFila({ id: nuevoUuid(), nombre: 'de allá' })
  expect(nombres([aqui, llegado].toSorted(ORDENES.recien_agregados.comparar))).toBe('de allá de aquí')
})
