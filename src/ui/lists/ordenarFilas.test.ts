import { expect, test } from 'vitest'
import { ordenarFilas } from './ordenarFilas'

const orden = (valores: unknown[], descendente?: boolean) =>
  ordenarFilas(valores, valor => valor, descendente)

test('texts sort as people read them, and empty ones stay last both ways', () => {
  expect(orden(['Óleo', '', 'ñu', 'abeja', 'Zorro', undefined, 'oso'])).toEqual([
    'abeja',
    'ñu',
    'Óleo',
    'oso',
    'Zorro',
    '',
    undefined,
  ])
  expect(orden(['b', '', 'a'], true)).toEqual(['b', 'a', ''])
})

test('numbers and dates sort by size', () => {
  expect(orden([10, 9, -1])).toEqual([-1, 9, 10])
  const [antes, despues] = [new Date(2024, 0, 1), new Date(2025, 0, 1)]
  expect(orden([antes, despues], true)).toEqual([despues, antes])
})
