/*
 * Checks how a mark grows point by point and where an arrow's head ends.
 */
import { expect, test } from 'vitest'
import { continuar, puntaFlecha } from './anotaciones'

const comun = { color: '#000', grosor: 4 }
const [a, b, c] = [
  { x: 0, y: 0 },
  { x: 5, y: 5 },
  { x: 9, y: 0 },
]

test('a pencil keeps every point, an arrow only where it began and where it is', () => {
  const seguir = (herramienta: 'lapiz' | 'flecha') =>
    [b, c].reduce(continuar, { ...comun, herramienta, puntos: [a] }).puntos
  expect(seguir('lapiz')).toEqual([a, b, c])
  expect(seguir('flecha')).toEqual([a, c])
})

test('the head of an arrow lies behind its point, on both sides of the line', () => {
  // At the default thickness `lado` is max(18, 4.5 * 4) = 18: the ends lie 18 back and 0.45 * 18 =
  // 8.1 aside.
  const [arriba, abajo] = puntaFlecha(a, { x: 100, y: 0 })
  expect(arriba).toEqual({ x: 82, y: 8.1 })
  expect(abajo).toEqual({ x: 82, y: -8.1 })
  expect(puntaFlecha(a, { x: 0.03, y: 0 })).toEqual([])
})
