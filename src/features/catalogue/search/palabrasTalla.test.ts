/*
 * Pins down when typed words settle on one variant and when the choice stays open, which is
 * undefined here. The first table shares one set of variants and may bring another product name;
 * the second brings its own sizes, without colours.
 */
import { expect, test } from 'vitest'
import type { VarianteProducto } from '#business/article/VarianteProducto'
import { laDicha } from './palabrasTalla'

const variante = (talla: string, color: string, stock = 5) => ({ talla, color, stock }) as VarianteProducto
/**
 * The black M has no stock: "playera negra" names it alone and still gets nothing.
 */
const TODAS = [
  variante('M', 'Rojo'),
  variante('G', 'Rojo'),
  variante('XG', 'Azul'),
  variante('M', 'Negro', 0),
]

test.each([
  ['playera azul', 'XG'],
  ['playera roja mediana', 'M'],
  ['playera g', 'G'],
  ['playera', undefined],
  ['playera roja', undefined],
  ['grande', undefined],
  ['playera negra', undefined],
  ['m', undefined],
  ['PL-M-01', undefined],
  // It may be how "Manga" begins.
  ['playera m azul', undefined, 'Playera manga larga'],
  ['playera manga azul xg', 'XG', 'Playera manga larga'],
  ['play azul', 'XG'],
  // There is none in that colour, and no size 2.
  ['playera verde g', undefined],
  ['playera 2 g', undefined],
])('«%s» means size %s', (escrito, talla, nombre = 'Playera básica') => {
  expect(laDicha(TODAS, escrito, nombre)?.talla).toBe(talla)
})

test.each([
  ['playera grande', ['CH', 'XG'], undefined],
  ['playera extra grande', ['CH', 'XG'], 'XG'],
  ['playera l', ['M', 'G'], 'G'],
  ['brasier 36', ['36A', '36B'], undefined],
  ['brasier 36 b', ['36A', '36B'], '36B'],
  ['brasier 36b', ['36 A', '36 B'], '36 B'],
  ['tenis 25', ['24', '25.5'], undefined],
  ['tenis 25', ['25', '25.5'], '25'],
  ['tenis 25.5', ['25', '25.5'], '25.5'],
])('«%s» of the sizes %s is %s', (escrito, tallas, talla) => {
  const suyas = tallas.map(cual => variante(cual, ''))
  // The first typed word serves as the product's name, so only the rest can tell the size:
  // "brasier 36 b" leaves "36" and "b", which together are 36B.
  expect(laDicha(suyas, escrito, escrito.split(' ')[0]!)?.talla).toBe(talla)
})
