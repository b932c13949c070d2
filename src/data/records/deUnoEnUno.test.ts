/*
 * Checks that changes of accounts run one after the other, each on the data it was asked for. The
 * base is taken when the call is made and compared when its turn comes, so a call that waited can
 * find it gone.
 */
import { expect, test, vi } from 'vitest'
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { crearTurnoVigilado } from '#data/database/turnoVigilado'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { buscar } from '#registry'
import { deUnoEnUno } from './deUnoEnUno'

test('what was begun in one business ends in it, and what waited behind it isn’t done in another one', async () => {
  await abrirBaseDePrueba()
  const primera = baseLocalAbierta()
  let terminar = () => {}
  const pausa = new Promise<void>(seguir => {
    terminar = seguir
  })
  const cambiar = deUnoEnUno(async () => {
    await pausa
    return baseLocalAbierta()
  })
  const empezado = cambiar()
  // Closing begins while the first call still holds its turn.
  const cierre = buscar('BaseLocal').cerrar()
  await new Promise(setImmediate)
  // Expected before `terminar`, so that the rejection finds somebody listening.
  const tarde = expect(cambiar()).rejects.toThrow('se abrieron otros datos')
  terminar()
  expect(await empezado).toBe(primera)
  await Promise.all([cierre, tarde])
  expect(baseLocalAbierta()).toBeUndefined()
})

test('whoever waits for himself holds up money for a minute, and not for good', async () => {
  vi.useFakeTimers()
  const turno = crearTurnoVigilado('', { alMas: 60_000 })
  // The inner turn waits for the outer one, which waits for it: only `alMas` lets both go on.
  const anidado = turno(() => turno(async () => 'dentro'))
  const siguiente = turno(async () => 'después')
  await vi.advanceTimersByTimeAsync(60_000)
  expect(await Promise.all([anidado, siguiente])).toEqual(['dentro', 'después'])
  vi.useRealTimers()
})

test('no test passes in which a change of accounts waits for itself', async () => {
  await abrirBaseDePrueba()
  const una = deUnoEnUno(async () => 1)
  await expect(deUnoEnUno(() => una())()).rejects.toThrow('waits for itself')
})
