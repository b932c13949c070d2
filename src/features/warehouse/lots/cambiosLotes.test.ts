/*
 * Checks how batches are squared with the stock when goods come in: which old batches are
 * corrected, and how much of each arriving line was already sold.
 */
import { expect, it } from 'vitest'
import type { LoteStock } from '#business/article/lotes'
import { saldarLotes } from './cambiosLotes'

/**
 * The letter sets the arrival day, "a" on 1 January and "b" on the 2nd, so "a" is the older.
 */
const lote = (id: string, existencia: number): LoteStock => ({
  id,
  idArticulo: 1,
  costoUnitario: 5,
  cantidadEntrada: 20,
  existencia,
  fechaEntrada: new Date(2026, 0, id.charCodeAt(0) - 96),
})

it.each<[string, LoteStock[], number, number[], [string[], [number, number][]]]>([
  ['all of it is there', [lote('a', 4)], 4, [10], [[], [[10, 0]]]],
  ['some stock has no batch', [lote('a', 4)], 9, [10], [[], [[10, 0]]]],
  ['three were sold before', [], -3, [10], [[], [[7, 3]]]],
  [
    'and came on two lines',
    [],
    -3,
    [2, 5],
    [
      [],
      [
        [0, 2],
        [4, 1],
      ],
    ],
  ],
  ['and fewer came than that', [], -3, [2], [[], [[0, 2]]]],
  [
    'batches tell of goods that are gone',
    [lote('a', 2), lote('b', 5)],
    4,
    [10],
    [['a -2 (2)', 'b -1 (1)'], [[10, 0]]],
  ],
  ['more are gone than they tell', [lote('a', 2)], -1, [10], [['a -2 (2)'], [[9, 1]]]],
  ['a batch gave more than it held', [lote('a', -4)], -4, [10], [['a 4 (0)'], [[6, 0]]]],
  [
    'another one did what that should have',
    [lote('a', -3), lote('b', 5)],
    1,
    [10],
    [['b -4 (1)', 'a 3 (0)'], [[10, 0]]],
  ],
])('goods come in, and %s', (_caso, lotes, stock, llegan, [esperados, deNuevos]) => {
  // With a stock of -3 and 2 and 5 arriving, the first line is used up and the second gives 1,
  // leaving 0 and 4. Batches of 2 and 5 against a stock of 4 tell 3 too many: "a" loses 2 and "b"
  // 1.
  const { cambios, nuevos } = saldarLotes(lotes, stock, llegan)
  const vistos = cambios.map(({ id, cambio, vendidoAntes }) => `${id} ${cambio} (${vendidoAntes})`)
  expect([vistos, nuevos.map(nuevo => [nuevo.existencia, nuevo.vendidoAntes])]).toEqual([esperados, deNuevos])
})
