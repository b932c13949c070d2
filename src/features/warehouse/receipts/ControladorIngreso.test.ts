/*
 * Checks with a fake clock that an untouched receipt date moves on to the new day while a chosen
 * one stays.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { ControladorIngreso } from './ControladorIngreso'

test('what comes in the morning is of that day, also in a form that stood open over night', async () => {
  await abrirBaseDePrueba()
  vi.useFakeTimers({ now: new Date(2027, 2, 1, 23, 59) })
  onTestFinished(() => void vi.useRealTimers())
  const [abierto, deFactura] = [new ControladorIngreso(), new ControladorIngreso()]
  deFactura.f.cambiar('fecha', new Date(2027, 1, 27))
  // Nine hours after 23:59 on 1 March it is 08:59 on the 2nd; the chosen 27 February must not
  // move.
  vi.advanceTimersByTime(9 * 3_600_000)
  expect([abierto, deFactura].map(({ f }) => f.datos.fecha?.getDate())).toEqual([2, 27])
  for (const { alCerrar } of [abierto, deFactura]) alCerrar()
})
