/*
 * Checks how scanned or typed text becomes articles, first with pure functions and then against a
 * till's local database. The table tests give `resolverEscaneo` a small catalogue with a real
 * search index and split quantities off codes. The last two tests use `hallarSinLista` and
 * `hallarCodigoSinLista`, which find articles without the loaded list, and one of them holds a
 * reload open to prove that scanning and searching work meanwhile.
 */
import { expect, it, vi } from 'vitest'
import { hallarCodigoSinLista, hallarSinLista } from '#features/catalogue/hallarSinLista'
import { IndiceBusqueda } from '#features/catalogue/search/IndiceBusqueda'
import { buscar } from '#registry'
import { coincidenciaUnica, resolverEscaneo, separarCantidad } from './escaneo'
import { abrirCaja, articuloDePrueba } from './pruebas'

/**
 * The overlaps are deliberate: `R-1` is the sku of one article and the supplier key of another,
 * and two articles share the bar code 7502.
 */
const articulos = [
  articuloDePrueba({ idArticulo: 1, nombre: 'Refresco', codigoBarras: '7501000111222', sku: 'R-1' }),
  articuloDePrueba({
    idArticulo: 2,
    nombre: 'Balata',
    codigoBarras: 'ABC9',
    sku: 'BAL.77',
    claveProveedor: 'R-1',
  }),
  articuloDePrueba({ idArticulo: 3, nombre: 'Galleta', codigoBarras: '7502', skuProveedor: 'G3', plu: 42 }),
  articuloDePrueba({ idArticulo: 4, nombre: 'Galleta fina', codigoBarras: '7502' }),
]
const indice = new IndiceBusqueda()
const catalogo = {
  todos: articulos,
  conBarras: (codigo: string) => articulos.filter(a => a.codigoBarras === codigo.toUpperCase()),
  buscarTexto: (texto: string) => indice.filtrarArticulos(articulos, texto),
}

// The last column says whether the match may go straight into the sale. `r-1` finds only article 1
// because sku is tried before the supplier key. `0042` is compared as the number 42. A bar code
// after the `|` isn't looked up as one, so that row falls back to the name, and a name is never
// taken as certain, even with one hit.
it.each([
  [' 7501000111222 ', 'barras', [1], true],
  ['abc9', 'barras', [2], true],
  ['7502', 'barras', [3, 4], false],
  ['r-1', 'clave', [1], true],
  ['bal77', 'clave', [2], true],
  ['g3', 'clave', [3], true],
  ['0042', 'clave', [3], true],
  ['Balatas finas|BAL-77', 'qr', [2], true],
  ['Refresco|7501000111222', 'nombre', [1], false],
  ['refres', 'nombre', [1], false],
  ['r', 'ninguno', [], false],
  ['7509', 'ninguno', [], false],
  ['  ', 'ninguno', [], false],
])('reads %j', (texto, tipo, ids, unica) => {
  const resultado = resolverEscaneo(texto, catalogo)
  expect(resultado.tipo).toBe(tipo)
  expect(resultado.articulos.map(a => a.idArticulo)).toEqual(ids)
  expect(coincidenciaUnica(resultado) !== undefined).toBe(unica)
})

// A comma can be a decimal mark (2,5) or group thousands (1,250). A quantity of zero doesn't count
// as given, so the whole text stays the code.
it.each([
  ['3*7501', 3, '7501', true],
  ['2,5 * queso', 2.5, 'queso', true],
  ['1,250*7501', 1250, '7501', true],
  ['12*', 12, '', true],
  ['0*7501', 1, '0*7501', false],
  ['7501', 1, '7501', false],
  ['a3*7', 1, 'a3*7', false],
])('splits %j', (texto, cantidad, codigo, dada) => {
  expect(separarCantidad(texto)).toEqual({ cantidad, codigo, dada })
})

it('sells and shows what is asked for while the catalogue is still being read', async () => {
  const azucar = { nombre: 'Azúcar estándar 1 kg', precioVenta: 30, stock: 9, codigoBarras: '7501000111222' }
  const otros = [{ nombre: 'Azadón' }, { nombre: 'Escoba', sku: 'AZUCAR-9', stock: 3 }]
  const { caja, base } = await abrirCaja({ articulos: [azucar, ...otros] })
  expect((await hallarSinLista('azucar', 6)).map(a => [a.nombre, a.stock])).toEqual([
    ['Azúcar estándar 1 kg', 9],
    ['Escoba', 3],
  ])
  expect(await hallarSinLista('100%', 6)).toEqual([])
  // Without its dash the key isn't found here, unlike in `resolverEscaneo`.
  expect(await hallarCodigoSinLista('azucar9')).toMatchObject([])
  expect((await hallarCodigoSinLista('AZUCAR-9')).map(a => a.nombre)).toEqual(['Escoba'])

  // Nothing more is read until the end of this test.
  let terminar = () => {}
  const fin = new Promise<void>(listo => {
    terminar = listo
  })
  // The reload gets its only, empty batch once `fin` resolves, so it stays unfinished during the
  // checks below.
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
  // Released before the reload is awaited, which would otherwise never end.
  terminar()
  lento.mockRestore()
  await recarga
})

it('takes no short code for one product’s own before it has seen them all', async () => {
  const focos = Array.from({ length: 40 }, () => ({ nombre: '100 W foco', stock: 50 }))
  // Both carry the bar code 100, so a single hit would mean that the search stopped too early
  // among the many names starting with 100.
  const iguales = [{ nombre: '100 clavos', stock: 60 }, { nombre: 'Tuerca' }].map(a => ({
    ...a,
    codigoBarras: '100',
  }))
  await abrirCaja({ articulos: [...focos, ...iguales] })
  expect(await hallarCodigoSinLista('100')).not.toHaveLength(1)
})
