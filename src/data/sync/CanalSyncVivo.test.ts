/*
 * Checks how long the channel waits between an announcement and the look that follows. The
 * subclass reaches the protected `recibir`, so announcements need no connection, and fake timers
 * let minutes pass at once. What the listener passes to `anotarNovedades` sets the next wait.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { CanalSyncVivo } from './CanalSyncVivo'
import { anotarPresencia } from './hayAlguien'

class CanalDePrueba extends CanalSyncVivo {
  avisar = () => this.recibir({ tipo: 'sync' })
}

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

it('looks ever less often where others announce what is nothing to us, and at once again after a sale', () => {
  const canal = new CanalDePrueba()
  const miradas: number[] = []
  const inicio = Date.now()
  let hay = false
  canal.alAvisar(() => {
    miradas.push(Date.now() - inicio)
    canal.anotarNovedades(hay)
  })
  // Somebody drives: his phone is announced every second for ten minutes.
  for (let segundo = 0; segundo < 600; segundo++) {
    canal.avisar()
    vi.advanceTimersByTime(1000)
  }
  expect(miradas.length).toBeLessThan(30)
  const pausas = miradas.slice(1).map((ms, i) => ms - miradas[i]!)
  // Empty looks double the wait from 800 ms up to 30 s; up to another second passes until the next
  // announcement starts it.
  expect(Math.max(...pausas)).toBeLessThanOrEqual(31_000)

  hay = true
  // The look still pending from the long wait finds something now, which brings the wait back to
  // 800 ms.
  vi.advanceTimersByTime(31_000)
  canal.avisar()
  vi.advanceTimersByTime(31_000)
  const antes = miradas.length
  canal.avisar()
  vi.advanceTimersByTime(800)
  expect(miradas.length).toBe(antes + 1)
})

it('looks once a minute on a phone that only rides along, and at once while somebody works on it', () => {
  const canal = new CanalDePrueba()
  canal.enCamino = true
  let miradas = 0
  canal.alAvisar(() => {
    miradas++
    canal.anotarNovedades(true)
  })
  // A sale every six seconds, for ten minutes.
  for (let i = 0; i < 100; i++) {
    canal.avisar()
    vi.advanceTimersByTime(6000)
  }
  // With nobody at the phone a wait lasts 60 s and further announcements don't restart it: ten
  // looks for a hundred sales.
  expect(miradas).toBeGreaterThan(5)
  expect(miradas).toBeLessThanOrEqual(10)
  vi.advanceTimersByTime(60_000)
  miradas = 0
  // Told while the phone was in his pocket: he finds it when he takes it out.
  canal.avisar()
  vi.advanceTimersByTime(5000)
  expect(miradas).toBe(0)
  // Somebody's arrival pulls the pending look forward from 60 s to 800 ms.
  anotarPresencia()
  vi.advanceTimersByTime(800)
  expect(miradas).toBe(1)
  canal.avisar()
  vi.advanceTimersByTime(800)
  expect(miradas).toBe(2)
})
