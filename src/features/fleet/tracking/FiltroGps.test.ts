/*
 * Feeds the filter made-up positions and checks which ones it refuses, where it places the others
 * and what speed it tells. A filter remembers its anchor, its best precision and its row of
 * refusals, so every case starts with a new one and the order of calls matters.
 */
import { expect, it } from 'vitest'
import type { Posicion } from '#platform/Ubicacion'
import { kmRecorridos } from '../recorrido'
import { FiltroGps } from './FiltroGps'

const METRO = 1 / 111_194.93
const en = (segundo: number, metros: number, precision = 8, velocidad?: number): Posicion => ({
  latitud: 20 + metros * METRO,
  longitud: -100,
  precision,
  ms: 1_790_000_000_000 + segundo * 1000,
  ...(velocidad !== undefined && { velocidad }),
})
/**
 * `tras` sets the filter's clock ahead of the position's own time, which makes a gap without
 * changing the distance or the seconds travelled.
 */
const juzgar = (filtro: FiltroGps, posicion: Posicion, tras = 0) =>
  filtro.juzgar(posicion, posicion.ms + tras)

it('refuses five imprecise ones in a row, and takes the sixth: there is nothing better', () => {
  const filtro = new FiltroGps()
  // This first one becomes the anchor, without which nothing is refused, and sets the best
  // precision to 5 m.
  expect(juzgar(filtro, en(0, 0, 5)).vale).toBe(true)
  const valen = [1, 2, 3, 4, 5, 6].map(segundo => juzgar(filtro, en(segundo, 0, 70)).vale)
  expect(valen).toEqual([false, false, false, false, false, true])
  // Between the houses he is lost again, and again only for a while.
  expect([7, 8, 9].map(segundo => juzgar(filtro, en(segundo, 0, segundo === 8 ? 12 : 70)).vale)).toEqual([
    true,
    true,
    false,
  ])
})

it.each([
  ['a jump', en(3, 700), 'salto de 700 m en 3 s'],
  ['an impossible speed', en(10, 700), 'velocidad imposible: 252 km/h'],
])('refuses %s, but takes it as a new stretch after a tunnel', (_, posicion, motivo) => {
  const filtro = new FiltroGps()
  juzgar(filtro, en(0, 0))
  expect(juzgar(filtro, posicion)).toMatchObject({ vale: false, motivo })
  // 63 or 70 s after the anchor the gap exceeds 45 s, so jump and speed are no longer checked.
  expect(juzgar(filtro, posicion, 60_000)).toMatchObject({
    vale: true,
    motivo: expect.stringMatching('nuevo tramo'),
  })
})

it.each([
  ['the way, where the sensor is far off it', 10, 30, 30],
  ['both, where they agree', 20, 22, 20.7],
])('tells the speed by %s', (_, sensor, medida, kmh) => {
  const filtro = new FiltroGps()
  juzgar(filtro, en(0, 0))
  // 10 and 30 differ by more than 5 km/h, so the way wins; 20 and 22 are blended: 0.65 · 20 + 0.35
  // · 22 = 20.7.
  expect(juzgar(filtro, en(10, (medida / 3.6) * 10, 8, sensor / 3.6)).kmh).toBeCloseTo(kmh, 1)
})

it.each([
  ['whoever sits in the shop all day, where his device is off by a hundred metres,', 0, 0, 1.5],
  ['whoever drives between high houses', 8, 38, 46],
])('does %s justice', (_, metrosPorSegundo, menos, mas) => {
  const filtro = new FiltroGps()
  let semilla = 7
  // Repeats the same numbers on each run, so the limits below can't fail by chance.
  const azar = () => {
    semilla = (semilla * 16_807) % 2_147_483_647
    return semilla / 2_147_483_647
  }
  // Each reading is off by up to its own precision of 30 to 120 m. At 8 m/s, 179 steps of 30 s
  // make 42.96 km, the middle of what is allowed.
  const lugares = Array.from({ length: 180 }, (_, i) => {
    const precision = 30 + azar() * 90
    const [lejos, hacia] = [precision * azar(), azar() * 2 * Math.PI]
    const posicion = en(i * 30, i * 30 * metrosPorSegundo + lejos * Math.cos(hacia), precision)
    return juzgar(filtro, { ...posicion, longitud: posicion.longitud + lejos * Math.sin(hacia) * METRO })
  }).flatMap(({ vale, lugar }) => (vale ? lugar : []))
  expect(lugares.length).toBeGreaterThan(80)
  const km = kmRecorridos(lugares)
  expect(km).toBeGreaterThanOrEqual(menos)
  expect(km).toBeLessThan(mas)
})

it('moves whose device only knows about where he is', () => {
  const filtro = new FiltroGps()
  // Twice the precision would be 4,000 m and hold him in place; the cap of 300 m lets each step of
  // 900 m count.
  const lugares = [0, 1, 2].map(minuto => juzgar(filtro, en(minuto * 60, minuto * 900, 2000)).lugar)
  expect(kmRecorridos(lugares)).toBeCloseTo(1.8, 1)
})
