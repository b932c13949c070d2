/*
 * Pins down how a product's stock trims what its batches claim to hold, and how the remaining
 * pieces are then handed out in turn.
 */
import { expect, it } from 'vitest'
import { enPartes, type Lote, repartirEnLotes, saldarLotes } from './Lote'

/**
 * The letter sets the age: 'a' came on 1 January, 'b' on the 2nd, so the alphabet is the expected
 * order.
 */
const lote = (idUuid: string, existencia: number): Lote => ({
  idUuid,
  articulo: '',
  variante: '',
  costoUnitario: 5,
  cantidadEntrada: 20,
  existencia,
  fechaEntrada: new Date(2026, 0, idUuid.charCodeAt(0) - 96),
  calidad: '',
  idIngreso: '',
  idConsignacion: '',
})

// With 2 and 5 in batches but a stock of 4, three are missing: 'a' gives its 2 and drops out, 'b'
// gives 1 and keeps 4.
it.each<[string, Lote[], number, string[]]>([
  ['all of it is there, the oldest first', [lote('b', 3), lote('a', 4)], 7, ['a 4', 'b 3']],
  ['some stock has no batch', [lote('a', 4)], 9, ['a 4']],
  ['three were sold before they were received', [lote('a', 10)], 7, ['a 7']],
  ['they were more than the oldest held', [lote('a', 2), lote('b', 5)], 4, ['b 4']],
  ['more was sold than there ever was', [lote('a', 2)], -1, []],
  ['one gave more than it held, which another one lacks', [lote('a', -3), lote('b', 5)], 2, ['b 2']],
  ['less than a gram is none', [lote('a', 0.0004), lote('b', 1.25)], 1.2504, ['b 1.25']],
])('what is left of batches where %s', (_caso, lotes, stock, quedan) =>
  expect(saldarLotes(lotes, stock).map(({ idUuid, existencia }) => `${idUuid} ${existencia}`)).toEqual(
    quedan,
  ),
)

it('nobody gets what another line has taken, and what batches lack is of none', () => {
  // One closure serves all three calls, since it remembers what is left between them.
  const tomar = repartirEnLotes(enPartes([lote('a', 4), lote('b', 8)]))
  const de = (cantidad: number) => tomar(cantidad).map(parte => `${parte.lote} ${parte.cantidad}`)
  expect([de(3), de(6), de(5)]).toEqual([['a 3'], ['a 1', 'b 5'], ['b 3', 'undefined 2']])
})
