import { expect, test } from 'vitest'
import { OrdenRecordado } from './OrdenRecordado'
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
  const tubos = ['Tubo 0.25', 'Tubo 0.5', 'Tubo 2', 'Tubo 10', 'Tubo 10 x 3']
  expect(orden(tubos.toReversed())).toEqual(tubos)
  expect(orden(['Cable cal.12', 'Cable cal.8'])).toEqual(['Cable cal.8', 'Cable cal.12'])
})

test('numbers and dates sort by size', () => {
  expect(orden([10, 9, -1])).toEqual([-1, 9, 10])
  const [antes, despues] = [new Date(2024, 0, 1), new Date(2025, 0, 1)]
  expect(orden([antes, despues], true)).toEqual([despues, antes])
})

test('an order is remembered until a row counts for something else', () => {
  const recordado = new OrdenRecordado<{ n: number; nota?: string }>()
  const valor = ({ n }: { n: number }) => n
  const ordenar = (filas: { n: number; nota?: string }[], como = 'n', descendente = false) =>
    recordado.ordenar(como, filas, valor, descendente).map(({ n, nota = '' }) => `${n}${nota}`)
  expect(ordenar([{ n: 3 }, { n: 1 }, { n: 2 }])).toEqual(['1', '2', '3'])
  expect(ordenar([{ n: 3 }, { n: 1, nota: 'x' }, { n: 2 }])).toEqual(['1x', '2', '3'])
  expect(ordenar([{ n: 3 }, { n: 9 }, { n: 2 }])).toEqual(['2', '3', '9'])
  expect(ordenar([{ n: 3 }, { n: 9 }, { n: 2 }], 'al revés', true)).toEqual(['9', '3', '2'])
  expect(ordenar([{ n: 3 }, { n: 9 }])).toEqual(['3', '9'])
})
