/*
 * Checks how GPS points become stops, stretches, arrows and kilometres, and how they are thinned
 * out and packed. The ways are built in metres from one fixed corner, so that expected distances
 * can be worked out by hand from the limits in `recorrido.ts`.
 */
import { expect, it } from 'vitest'
import { dibujoRecorrido, muestrear } from './dibujoRecorrido'
import { distancia } from './distancias'
import { empacarPuntos, leerPuntos } from './empacarPuntos'
import type { PuntoGps } from './PuntoGps'
import { dibujarRecorrido, flechasDireccion, kmRecorridos } from './recorrido'

/**
 * Degrees of latitude in one metre. A degree of longitude is shorter away from the equator, so
 * `al` divides by the cosine of the latitude.
 */
const METRO = 1 / 111_194.93
/** So many metres north of a corner in Querétaro. */
const al = (metros: number, este = 0, ms = 0): PuntoGps => ({
  latitud: 20.5888 + metros * METRO,
  longitud: -100.3899 + (este * METRO) / Math.cos((20.5888 * Math.PI) / 180),
  ms,
  kmh: 0,
})
/**
 * Both ends are included: `camino(500)` gives 11 points, from 0 to 500 m.
 */
const camino = (hasta: number, cada = 50, desde = 0) =>
  Array.from({ length: (hasta - desde) / cada + 1 }, (_, i) => al(desde + i * cada))

it('a device that was parked all day went nowhere, however it trembled', () => {
  // No two readings are farther apart than about 14 m, less than the 40 m of a stop, so all 5,760
  // become one.
  const sol = Array.from({ length: 5760 }, (_, i) => al(5 * Math.sin(i * 7), 5 * Math.cos(i * 3)))
  expect(kmRecorridos(sol)).toBe(0)
  expect(dibujarRecorrido(sol)).toMatchObject({ tramos: [], sueltos: [], flechas: [] })
  expect(distancia(dibujarRecorrido(sol).pausa!, al(0))).toBeLessThan(10)
})

it('counts what was driven, stops in between included', () => {
  // The points of the road are 50 m apart and stay single, while the 500 trembling ones join the
  // point at 1,000 m.
  const parada = Array.from({ length: 500 }, (_, i) => al(1000 + 4 * Math.sin(i), 4 * Math.cos(i)))
  expect(kmRecorridos([...camino(1000), ...parada, ...camino(2000, 50, 1000)])).toBeCloseTo(2, 1)
})

it('shows arrows along the way, and no line where nobody knows it', () => {
  // 2,000 m lie between the two, more than the 800 m that are still joined. Arrows go on the part
  // with more points.
  const [corto, largo] = [camino(500), camino(500 + 2000 + 1000, 50, 2500)]
  const { tramos, flechas, inicio, fin } = dibujarRecorrido([...corto, ...largo])
  expect(tramos.map(tramo => tramo.length)).toEqual([corto.length, largo.length])
  expect(flechas.every(({ punto }) => distancia(punto, al(2500)) <= 1000)).toBe(true)
  expect([inicio, fin]).toEqual([corto[0], largo.at(-1)])
  const lugares = flechasDireccion(corto).map(({ punto }) => Math.round(distancia(al(0), punto)))
  // 500 / 40 is less than 130, so arrows come every 130 m; a fourth, at 520 m, would lie beyond
  // the end.
  expect(lugares).toEqual([130, 260, 390])
  // Here 40,000 / 40 sets them 1,000 m apart, which keeps them below the maximum and lets them
  // reach the end.
  const largas = flechasDireccion(camino(40_000))
  expect(largas.length).toBeLessThanOrEqual(90)
  expect(distancia(largas.at(-1)!.punto, al(40_000))).toBeLessThan(1100)
  expect(flechasDireccion([al(0), al(30)])).toMatchObject([{ punto: al(30), rumbo: 0 }])
})

it.each([2501, 4000, 5000])(
  'of %d points it leaves some out all along the way, and never its end',
  cuantos => {
    const puntos = muestrear(Array.from({ length: cuantos }, (_, i) => i))
    expect([puntos.length, puntos[0], puntos.at(-1)]).toEqual([2500, 0, cuantos - 1])
    // Each value is its own index, so a step of 3 means two points left out. From 5,000 points,
    // 2,499 steps must cover 4,999: steps of 2 alone fall one short.
    expect(Math.max(...puntos.slice(1).map((punto, i) => punto - puntos[i]!))).toBeLessThanOrEqual(3)
  },
)

it('joins by a guess what lies far apart', () => {
  expect(dibujarRecorrido([al(0), al(1000)])).toMatchObject({ tramos: [], sueltos: [al(0), al(1000)] })
  const { lineas, marcas } = dibujoRecorrido([al(0), al(1000)])
  expect(lineas.map(({ punteada }) => punteada)).toEqual([true])
  expect(marcas.map(({ icono }) => icono)).toEqual(['circle', 'circle', 'flag', 'sports_score'])
})

it('5,000 points travel in a few kilobytes, exact to the metre and the second', () => {
  const dia = Array.from({ length: 5000 }, (_, i) => ({
    ...al(i * 9 + 3 * Math.sin(i), 200 * Math.sin(i / 90), 1_790_000_000_000 + i * 5000),
    kmh: Math.round(30 + 10 * Math.sin(i / 40)),
  }))
  const texto = empacarPuntos(dia)
  expect(texto.length).toBeLessThan(30_000)
  const leidos = leerPuntos(texto)
  expect(leidos.map(({ ms, kmh }) => [ms, kmh])).toEqual(dia.map(({ ms, kmh }) => [ms, kmh]))
  expect(Math.max(...leidos.map((punto, i) => distancia(punto, dia[i]!)))).toBeLessThan(1)
})

it.each(['', 'x', '%%%', 'AAAA', 'eyJhIjoxfQ=='])('takes %j for no way at all', texto =>
  expect(leerPuntos(texto)).toEqual([]),
)
