/*
 * Checks the order of the printed inventory and the names of its columns, using products read from
 * minimal JSON.
 */
import { expect, it } from 'vitest'
import { leerArticuloJson } from '#business/article/Articulo'
import { enPapelDe, ordenarInventario } from './exportarInventario'

it('puts those without a key last, whichever way the list goes, and equals by their names', () => {
  // A-9 and A-10 tell number order from letter order, which would put A-10 first; the two without
  // SKU are given against their alphabetical order.
  const articulos = [
    ['Sal', ''],
    ['Clavo', 'A-10'],
    ['Arroz', ''],
    ['Lija', 'A-9'],
  ].map(([nombre, sku]) => leerArticuloJson({ nombre, sku }))
  const nombres = (direccion: 'ascendente' | 'descendente') =>
    ordenarInventario(articulos, { columna: 'sku', direccion }).map(({ nombre }) => nombre)
  expect(nombres('ascendente')).toEqual(['Lija', 'Clavo', 'Arroz', 'Sal'])
  // Only those with a SKU turn round.
  expect(nombres('descendente')).toEqual(['Clavo', 'Lija', 'Arroz', 'Sal'])
})

it('calls the columns of the paper as its orders, and leaves out what nobody reads there', () => {
  const sinBarras = leerArticuloJson({ nombre: 'Sal', sku: 'S-1' })
  // Neither the barcode nor the tax rate appears.
  expect(enPapelDe([sinBarras]).map(({ etiqueta }) => etiqueta)).toEqual([
    'SKU',
    'Descripción',
    'Departamento',
    'Costo sin IVA',
    'Precio con IVA',
    'Stock',
  ])
})
