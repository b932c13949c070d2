/*
 * Pins down how lenient each reader of loose values is, as near twins differ on purpose in what
 * they take. A table pairs every reader with inputs and expected results, and one generated test
 * runs each row. Dates have a test of their own, since their expected values depend on the local
 * zone.
 */
import { expect, it } from 'vitest'
import * as v from './valores'

/**
 * The same text may mean different things: '1,250' is 1250 to `leerCantidad`, 0 to
 * `numeroReporte`, while `leerDecimalOpcional` takes the comma of '12,5' as a decimal point.
 * `toEqual` tells 0 from -0, so rounding -0.001 must give plain 0. 1.005 is stored slightly below
 * its half, hence 1 from `redondearFijo2`. The parameter type `never` lets readers of any input
 * type share the list.
 */
const casos: [(valor: never) => unknown, [unknown, unknown][]][] = [
  [
    v.leerJson,
    [
      ['{"a":1}', { a: 1 }],
      ['{"a":', undefined],
      ['', undefined],
      [undefined, undefined],
    ],
  ],
  [
    v.leerObjetos,
    [
      [[{ a: 1 }, null, 2, [3]], [{ a: 1 }]],
      [{ a: 1 }, []],
      [undefined, []],
    ],
  ],
  [
    v.leerBandera,
    [
      [undefined, false],
      [2, true],
      [0, false],
      [' Si ', true],
      ['', false],
      ['no', false],
    ],
  ],
  [
    v.leerBanderaDoble,
    [
      [true, true],
      [1, true],
      ['TRUE', true],
      ['1', false],
      ['si', false],
      [' true', false],
    ],
  ],
  [
    v.leerSiNoFlexible,
    [
      [1, true],
      [' y ', true],
      ['TRUE', true],
      ['SI', false],
      [null, false],
    ],
  ],
  [
    v.leerIdEntero,
    [
      ['57', 57],
      ['57.9', 57],
      [57.9, 57],
      ['abc', 0],
      ['', 0],
      [null, 0],
      ['0x10', 0],
    ],
  ],
  [
    v.leerIdOpcional,
    [
      ['17', 17],
      ['x', undefined],
      [1.5, undefined],
      ['', undefined],
      [0, 0],
    ],
  ],
  [
    v.leerEnteroFlexible,
    [
      ['17', 17],
      [17.9, 17],
      ['17.9', undefined],
      [null, undefined],
    ],
  ],
  [
    v.leerRealFlexible,
    [
      ['12.5', 12.5],
      ['1e999', undefined],
      ['12,5', undefined],
      ['abc', undefined],
      [Number.NaN, undefined],
    ],
  ],
  [
    v.leerDecimalOpcional,
    [
      ['12,5', 12.5],
      [' ', undefined],
      ['1,250.5', undefined],
      [0, 0],
    ],
  ],
  [
    v.leerCantidad,
    [
      ['1,250', 1250],
      [null, 0],
      ['-3.5', -3.5],
      ['doce', 0],
    ],
  ],
  [
    v.numeroReporte,
    [
      ['1,250', 0],
      [' 7 ', 7],
    ],
  ],
  [
    v.leerPositivoDecimal,
    [
      ['0,5', 0.5],
      [0, undefined],
      [-1, undefined],
    ],
  ],
  [
    v.leerPositivoEntero,
    [
      [3.9, 3],
      [0.5, undefined],
      ['-4', undefined],
      ['3.9', undefined],
    ],
  ],
  [
    v.textoONulo,
    [
      ['  ', undefined],
      [' a ', 'a'],
      [7, '7'],
    ],
  ],
  [
    v.redondear2,
    [
      [2.5, 2.5],
      [0.125, 0.13],
      [-0.125, -0.13],
      [-0.001, 0],
    ],
  ],
  [
    v.redondearFijo2,
    [
      [1.005, 1],
      [2.345, 2.35],
    ],
  ],
]

// The reader's function name fills `%s`, so a failure names the reader.
it.each(casos.map(([leer, pares]) => [leer.name, leer, pares] as const))('%s', (_, leer, pares) => {
  expect(pares.map(([valor]) => leer(valor as never))).toEqual(pares.map(([, leido]) => leido))
})

// A bare day must be local midnight, though `Date` itself would parse it as UTC. 13:05 at -06:00
// is 19:05 UTC, and 30 February gives nothing instead of rolling over to 2 March.
it('reads dates as local time unless they name a zone', () => {
  // Months count from 0, so 2 is March; '.12' and '.120456' both end as 120 ms.
  const local = new Date(2025, 2, 5, 13, 5, 9, 120)
  const casos: [unknown, Date | undefined][] = [
    ['2025-03-05', new Date(2025, 2, 5)],
    ['2025-03-05T13:05:09.120456', local],
    ['2025-03-05 13:05:09.12', local],
    ['2025-03-05T13:05:00Z', new Date(Date.UTC(2025, 2, 5, 13, 5))],
    ['2025-03-05T13:05:00-06:00', new Date(Date.UTC(2025, 2, 5, 19, 5))],
    ['2025-02-30', undefined],
    ['ayer', undefined],
    ['', undefined],
    [null, undefined],
  ]
  expect(casos.map(([texto]) => v.leerFechaFlexible(texto))).toEqual(casos.map(([, fecha]) => fecha))
})
