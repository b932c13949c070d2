import { expect, it } from 'vitest'
import type { HojaDia } from './ListaHojasDia'
import { turnosUnidad } from './turnosUnidad'

const hoja = (unidad: string, chofer: string, hora: number) =>
  ({ idUuid: `${unidad}${chofer}`, unidad, chofer, abierta: new Date(hora) }) as HojaDia
const SIEMPRE = Number.POSITIVE_INFINITY

it.each([
  ['all day with its driver, where nobody opened a sheet', [], 'ana', [['ana', 0, SIEMPRE]]],
  ['with nobody, where nobody has it', [], '', []],
  [
    'until he changes to another one at noon',
    [hoja('van', 'ana', 7), hoja('moto', 'ana', 12)],
    'ana',
    [['ana', 7, 12]],
  ],
  [
    'until somebody else takes it over',
    [hoja('van', 'beto', 12), hoja('van', 'ana', 7)],
    'beto',
    [
      ['ana', 7, 12],
      ['beto', 12, SIEMPRE],
    ],
  ],
  ['not with who drives another one today', [hoja('moto', 'ana', 7)], 'ana', []],
])('a vehicle is %s', (_, hojas, asignado, esperado) =>
  expect(turnosUnidad('van', hojas, asignado).map(t => [t.chofer, t.desde, t.hasta])).toEqual(esperado),
)
