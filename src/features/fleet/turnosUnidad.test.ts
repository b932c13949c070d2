/*
 * Checks how a day's sheets and handovers become turns of one vehicle, 'van', with 'moto' as the
 * other one a driver may change to. Each case gives the sheets, the assigned driver, the expected
 * turns and, in some, the handovers.
 */
import { expect, it } from 'vitest'
import type { HojaDia } from './ListaHojasDia'
import { turnosUnidad } from './turnosUnidad'

/**
 * Only what turnosUnidad needs is filled in, hence the cast. The hour becomes plain milliseconds,
 * so 7 and 12 come back unchanged as the ends of a turn.
 */
const hoja = (unidad: string, chofer: string, hora: number) =>
  ({ idUuid: `${unidad}${chofer}`, unidad, chofer, abierta: new Date(hora) }) as HojaDia
const entrega = (unidad: string, chofer: string, ms: number) => ({ unidad, chofer, ms })
const SIEMPRE = Number.POSITIVE_INFINITY
type Caso = [string, HojaDia[], string, [string, number, number][], ReturnType<typeof entrega>[] | undefined]

// When ana comes back, her handovers at 6 and 11 precede the sheets they belong to and drop out;
// the one at 15 follows her sheet of 7 and opens a second turn.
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
  [
    'with him again when he comes back to it',
    [hoja('van', 'ana', 7), hoja('moto', 'ana', 12)],
    'ana',
    [
      ['ana', 7, 12],
      ['ana', 15, SIEMPRE],
    ],
    [entrega('van', 'ana', 6), entrega('moto', 'ana', 11), entrega('van', 'ana', 15)],
  ],
  [
    'all day with who is given it twice',
    [hoja('van', 'ana', 7)],
    'ana',
    [['ana', 7, SIEMPRE]],
    [entrega('van', 'ana', 9)],
  ],
] as Caso[])('a vehicle is %s', (_, hojas, asignado, esperado, entregas) =>
  expect(turnosUnidad('van', hojas, asignado, entregas).map(t => [t.chofer, t.desde, t.hasta])).toEqual(
    esperado,
  ),
)
