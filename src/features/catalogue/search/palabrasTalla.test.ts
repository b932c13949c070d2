import { expect, test } from 'vitest'
import type { VarianteProducto } from '#business/article/VarianteProducto'
import { laDicha } from './palabrasTalla'

const variante = (talla: string, color: string, stock = 5) => ({ talla, color, stock }) as VarianteProducto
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
  ['playera m roja', undefined, 'Playera manga larga'],
])('«%s» means size %s', (escrito, talla, nombre = 'Playera básica') => {
  expect(laDicha(TODAS, escrito, nombre)?.talla).toBe(talla)
})
