// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest'
import { tocarNotas } from './sonidos'

it('sounds from the first touch on where a browser wants one, and plays nothing late', async () => {
  vi.useFakeTimers()
  let tocada = false
  const notas: number[] = []
  class Audio {
    state = 'suspended'
    currentTime = 0
    resume() {
      // Until the touch it never settles, so only the 300 ms limit in siSuena ends the wait.
      if (!tocada) return new Promise(() => {})
      this.state = 'running'
      return Promise.resolve()
    }
  }
  class Nodo {
    gain = { setTargetAtTime() {} }
    constructor(_: unknown, { frequency }: { frequency?: number } = {}) {
      // One class stands for both kinds of node; only oscillators are given a frequency, so gains
      // leave no note.
      if (frequency) notas.push(frequency)
    }
    connect = (otro: unknown) => otro
    start() {}
    stop() {}
  }
  for (const [nombre, valor] of Object.entries({ AudioContext: Audio, OscillatorNode: Nodo, GainNode: Nodo }))
    vi.stubGlobal(nombre, valor)
  vi.stubGlobal('navigator', { userActivation: { hasBeenActive: true } })

  tocarNotas([440], { volumen: 1 })
  await vi.runAllTimersAsync()
  tocada = true
  // The listener that salida added wakes the audio here, yet 440 stays unheard: its wait ended
  // while the state was still 'suspended'.
  window.dispatchEvent(new Event('pointerup'))
  await vi.runAllTimersAsync()
  expect(notas).toEqual([])
  tocarNotas([880], { volumen: 1 })
  await vi.runAllTimersAsync()
  expect(notas).toEqual([880])
  vi.unstubAllGlobals()
  vi.useRealTimers()
})
