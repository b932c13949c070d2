/*
 * Checks that both ends of a range count, that crossed dates give no days, and that 92 days, as
 * from 2026-01-01 to 2026-04-02, still fit while one more is cut.
 */
import { expect, test } from 'vitest'
import { obtenerRecorridosElegidos } from './RecorridosElegidos'

test.each([
  ['2026-03-31', '2026-03-31', 1, false],
  ['2026-04-01', '2026-03-31', 0, false],
  ['2026-01-01', '2026-04-02', 92, false],
  ['2026-01-01', '2026-04-03', 92, true],
])('from %s to %s it adds up %s days, and says whether there are more', (desde, hasta, cuantos, faltan) => {
  const elegidos = obtenerRecorridosElegidos()
  elegidos.elegirDesde(desde)
  elegidos.elegirHasta(hasta)
  expect([elegidos.dias.length, elegidos.faltanDias]).toEqual([cuantos, faltan])
  if (cuantos) expect(elegidos.dias[0]).toBe(hasta)
})
