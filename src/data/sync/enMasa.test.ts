/*
 * Runs a job that fails halfway under `enMasa`, counting the calls of one callback.
 */
import { expect, test, vi } from 'vitest'
import { avisarCambio, enMasa } from './enMasa'

test('whoever shows a list hears once of a whole import, also of one that failed, and of each change after it', async () => {
  const avisar = vi.fn()
  const importar = enMasa(async () => {
    for (let porcion = 0; porcion < 3; porcion++) {
      // Being the same function each time, it waits only once in the set.
      avisarCambio(avisar)
      await undefined
    }
    throw new Error('Disco lleno')
  })
  await expect(importar).rejects.toThrow('Disco lleno')
  expect(avisar).toHaveBeenCalledTimes(1)
  avisarCambio(avisar)
  expect(avisar).toHaveBeenCalledTimes(2)
})
