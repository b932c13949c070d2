/*
 * Checks the arithmetic of zooming and dragging on a box of 200 by 100.
 */
import { expect, test } from 'vitest'
import { acercar, estaAmpliada, mover, SIN_ZOOM } from './zoom'

/**
 * At scale 2 the middle may shift by at most 100 sideways and 50 up or down.
 */
const caja = { ancho: 200, alto: 100 }
const CENTRO = { x: 0, y: 0 }

test('the point under the fingers stays where it is', () => {
  const punto = { x: 50, y: -20 }
  // Sideways: 50 - (50 - 0) * 2 = -50, still within the limit of 100.
  const zoom = acercar(SIN_ZOOM, 2, punto, caja)
  // What was drawn at the point before is drawn there now.
  expect(zoom).toEqual({ escala: 2, x: -50, y: 20 })
  expect(acercar(zoom, 0.5, punto, caja)).toEqual(SIN_ZOOM)
})

test('between once and five times', () => {
  expect(acercar(SIN_ZOOM, 9, CENTRO, caja).escala).toBe(5)
  expect(acercar(SIN_ZOOM, 0.2, CENTRO, caja)).toEqual(SIN_ZOOM)
})

test('the picture is dragged no further than its edge', () => {
  const doble = acercar(SIN_ZOOM, 2, CENTRO, caja)
  expect(mover(doble, 500, -500, caja)).toEqual({ escala: 2, x: 100, y: -50 })
  // At scale 1 the limit is 0, so no drag has an effect.
  expect(mover(SIN_ZOOM, 30, 30, caja)).toEqual(SIN_ZOOM)
})

test('a breath of zoom still turns pages', () => {
  // The threshold itself doesn't count as enlarged.
  expect(estaAmpliada({ ...SIN_ZOOM, escala: 1.05 })).toBe(false)
  expect(estaAmpliada({ ...SIN_ZOOM, escala: 1.06 })).toBe(true)
})
