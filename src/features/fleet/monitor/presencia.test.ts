/*
 * Pins down when somebody counts as online, what is said of him and how colours are dealt out.
 * Ages are counted back from one fixed moment that is passed in, so the results don't depend on
 * the real clock.
 */
import { beforeEach, expect, it } from 'vitest'
import { MonitorConexion } from '#data/sync/MonitorConexion'
import { registrar, vaciarRegistro } from '#registry'
import { horaComun } from '../horaComun'
import type { Ubicacion } from '../Ubicacion'
import { coloresDe, edadDe, estaEnLinea, textoPresencia, umbralDe } from './presencia'

// A connection monitor registered by one test would otherwise shift the common time in the next.
beforeEach(vaciarRegistro)

/**
 * Months count from 0, so 5 is June, as in the expected "15/06/2026".
 */
const AHORA = new Date(2026, 5, 15, 12).getTime()
const hace = (segundos: number, cambios: Partial<Ubicacion> = {}) =>
  ({
    ms: AHORA - segundos * 1000,
    latitud: 20,
    longitud: -100,
    compartiendo: true,
    intervalo: 60,
    ...cambios,
  }) as Ubicacion

// Three intervals and 15 seconds, within bounds: 5 gives 30, raised to 90; 900 gives 2715, cut to
// 1800; 0 counts as 60.
it.each([
  [5, 90],
  [60, 195],
  [300, 915],
  [900, 1800],
  [0, 195],
])('at one position every %i s, silence is odd after %i s', (intervalo, umbral) =>
  expect(umbralDe(hace(0, { intervalo }))).toBe(umbral),
)

it.each([
  ['Hace 59s', true, hace(59)],
  ['Hace 1 min', true, hace(75)],
  ['Offline · última 15/06/2026 11:50', false, hace(600)],
  ['Offline · última 15/06/2026 12:00', false, hace(0, { compartiendo: false })],
  ['Sin posición', false, hace(0, { latitud: undefined })],
])('says "%s"', (texto, enLinea, ubicacion) => {
  expect(textoPresencia(ubicacion, AHORA)).toContain(texto)
  expect(estaEnLinea(ubicacion, AHORA)).toBe(enLinea)
})

it('a clock that is an hour off, here or there, makes nobody online who is not', () => {
  expect(edadDe(hace(-3600), AHORA)).toBe(0)
  const monitor = registrar('MonitorConexion', new MonitorConexion())
  monitor.desfaseReloj = 3_600_000
  expect(horaComun(AHORA)).toBe(AHORA + 3_600_000)
  // An offset of 900 ms is ignored, whereas the full hour above was added.
  monitor.desfaseReloj = 900
  expect(horaComun(AHORA)).toBe(AHORA)
})

it('no two people have the same colour as long as there are enough, in whatever order a device knows them', () => {
  const personas = Array.from({ length: 12 }, (_, i) => `persona-${i}`)
  const colores = coloresDe(personas)
  expect(new Set(colores.values()).size).toBe(12)
  expect(coloresDe(personas.toReversed())).toEqual(colores)
  expect(coloresDe([...personas, 'otra']).get('otra')).toBeDefined()
})
