/*
 * Checks how the device's entries are matched with the cloud's points: the kinds of difference,
 * the delivery percentage and repeated positions.
 */
import { expect, it } from 'vitest'
import type { PuntoGps } from '../PuntoGps'
import type { EstadoFijo, Fijo } from '../tracking/DiarioGps'
import { compararGps } from './compararGps'

const LUGAR = { latitud: 20, longitud: -100, kmh: 0 }
/**
 * Entries lie 120 ms past the second while the points lie on it, so matching has to work by the
 * second.
 */
const fijo = (segundo: number, estado: EstadoFijo): Fijo => ({
  ...LUGAR,
  id: segundo,
  ms: segundo * 1000 + 120,
  estado,
  motivo: '',
})
const punto = (segundo: number, latitud = 20): PuntoGps => ({ ...LUGAR, latitud, ms: segundo * 1000 })

it('tells what is missing, waiting, only there or shifted, and how much arrived', () => {
  const equipo = [
    fijo(1, 'enviado'),
    fijo(2, 'enviado'),
    fijo(3, 'capturado'),
    fijo(4, 'filtrado'),
    fijo(5, 'enviado'),
  ]
  // Of three sent entries, 1 and 5 arrived and 2 didn't, and 2 / 3 is 66.7 %. The fifth counts
  // although it lies 0.001 degrees, some 111 metres, off; the filtered fourth raises no
  // difference.
  const { entrega, diferencias } = compararGps(equipo, [punto(1), punto(5, 20.001), punto(9)])
  expect(entrega).toBeCloseTo(66.7, 1)
  expect(diferencias.map(({ clase, ms }) => [clase, Math.floor(ms / 1000)])).toEqual([
    ['grave', 2],
    ['pendiente', 3],
    ['desfase', 5],
    ['soloNube', 9],
  ])
})

it.each([
  [100, [], []],
  [0, [], [punto(1)]],
])('%i %% arrived where nothing was sent', (entrega, equipo, nube) =>
  expect(compararGps(equipo, nube).entrega).toBe(entrega),
)

it('misses nothing where the device told the same position twice', () => {
  const { entrega, diferencias } = compararGps([fijo(1, 'enviado'), fijo(1, 'enviado')], [punto(1), punto(1)])
  expect([entrega, diferencias]).toEqual([100, []])
})
