import { expect, it } from 'vitest'
import { IndiceBusqueda } from '#features/catalogue/search/IndiceBusqueda'
import { coincidenciaUnica, resolverEscaneo, separarCantidad } from './escaneo'
import { articuloDePrueba } from './pruebas'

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

it.each([
  ['3*7501', 3, '7501', true],
  ['2,5 * queso', 2.5, 'queso', true],
  ['12*', 12, '', true],
  ['0*7501', 1, '0*7501', false],
  ['7501', 1, '7501', false],
  ['a3*7', 1, 'a3*7', false],
])('splits %j', (texto, cantidad, codigo, dada) => {
  expect(separarCantidad(texto)).toEqual({ cantidad, codigo, dada })
})
