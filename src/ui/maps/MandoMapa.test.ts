// @vitest-environment happy-dom
import { map } from 'leaflet'
import { beforeEach, expect, it } from 'vitest'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma } from '#platform/Plataforma'
import type { Lugar } from './lugar'
import { MandoMapa } from './MandoMapa'
import { SelectorLugar } from './SelectorLugar'

beforeEach(async () => instalarPlataforma(await plataformaDePrueba()))

it('a place that was found by its name keeps it when the keyboard closes, the map comes closer and its user accepts', () => {
  const marco = document.createElement('div')
  let alto = 400
  // Nothing is laid out in this environment, so the sizes that Leaflet reads are given here; the
  // getter lets the height change later.
  Object.defineProperties(marco, { clientWidth: { get: () => 390 }, clientHeight: { get: () => alto } })
  const mapa = map(marco, { maxZoom: 16 })
  let elegido: Lugar | undefined
  const selector = new SelectorLugar({
    inicio: { latitud: 20.5888123, longitud: -100.3899123 },
    alElegir: lugar => {
      elegido = lugar
    },
    conPin: true,
    cerca: 16,
    lejos: 16,
    sinInternet: '',
  })
  selector.mando.conectar(mapa)
  const casa = { latitud: 20.5891234, longitud: -100.3891234, etiqueta: 'Av. Corregidora 10, Querétaro' }
  selector.elegirResultado(casa)
  // The loop assigns the outer `alto`, so each `medir` meets another height. With 401 the middle
  // falls on half a dot, which tests that rounding does not shift the place.
  for (alto of [700, 401, 700]) selector.mando.medir()
  mapa.setZoom(15, { animate: false })
  selector.aceptarCentro()
  expect(elegido).toEqual(casa)

  // Not sent through `mando`, so it counts as the user's move. At zoom 15 a dot is about
  // 0.000043°, and 30 dots make about 0.0013°, just over the 0.001 expected below.
  mapa.panBy([30, 0], { animate: false })
  const movido = elegido
  expect(movido?.longitud).toBeGreaterThan(casa.longitud + 0.001)
  // From far away the two are one dot.
  mapa.setZoom(5, { animate: false })
  // At zoom 5 the margin of two dots is about 0.088°, far more than the way just moved, yet the
  // later place has to be kept.
  selector.aceptarCentro()
  expect(elegido).toEqual(movido)
})

it('knows while somebody has hold of the map, and takes no move by code for one', () => {
  const marco = document.createElement('div')
  Object.defineProperties(marco, { clientWidth: { value: 390 }, clientHeight: { value: 400 } })
  const mapa = map(marco)
  const mando = new MandoMapa({ latitud: 20, longitud: -100 }, 12)
  mando.conectar(mapa)
  const vistos: boolean[] = []
  // "move" comes between "movestart" and "moveend", the time in which `enMano` can be true.
  mapa.on('move', () => vistos.push(mando.enMano))
  mando.mover({ latitud: 20.001, longitud: -100 })
  mapa.panBy([30, 0], { animate: false })
  expect(vistos).toEqual([false, true])
  expect(mando.enMano).toBe(false)
})
