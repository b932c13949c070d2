/*
 * Runs the worker's module against fake locks, files and messages, to see which state it announces
 * when another window holds the lock. Each run loads the module anew, sends it one `tomar` message
 * and returns what it posted.
 */
import { afterEach, expect, it, vi } from 'vitest'

afterEach(() => {
  vi.doUnmock('./sqlite/abrirMotor')
  vi.unstubAllGlobals()
  vi.resetModules()
})

/** Another window has the databases, and sleeps: it hears nobody. */
async function empezar({ tomar, archivos }: { tomar: boolean; archivos: 'sueltos' | 'tomados' }) {
  vi.resetModules()
  vi.doMock('./sqlite/abrirMotor', () => ({
    abrirMotor: async () => {
      if (archivos === 'tomados') throw new DOMException('', 'NoModificationAllowedError')
      return { atender() {}, async cerrar() {} }
    },
  }))
  const dicho: unknown[] = []
  // Replaced by the module's own listener when it is imported.
  let oir = (_: object) => {}
  const globales = {
    postMessage: (aviso: unknown) => dicho.push(aviso),
    addEventListener: (_: string, oyente: typeof oir) => {
      oir = oyente
    },
    BroadcastChannel: class {
      postMessage() {}
    },
    // Skips the pauses between tries, so that 150 of them take no noticeable time.
    setTimeout: (hacer: () => void) => queueMicrotask(hacer),
    navigator: {
      locks: {
        request: async (_: string, { steal }: LockOptions, alTener: () => unknown) => {
          // A plain request fails as if its wait had run out; only stealing gets the lock.
          if (!steal) throw new DOMException('', 'TimeoutError')
          return alTener()
        },
      },
    },
  }
  for (const [nombre, valor] of Object.entries(globales)) vi.stubGlobal(nombre, valor)
  // The module uses these globals as soon as it loads, so they must be in place before.
  await import('./hilo')
  oir({ data: { tomar } })
  await vi.waitUntil(() => dicho.length)
  return dicho
}

it('takes the databases from a window that sleeps, where the user says so and its files are free', async () => {
  expect(await empezar({ tomar: false, archivos: 'sueltos' })).toEqual([{ estado: 'ocupada' }])
  expect(await empezar({ tomar: true, archivos: 'sueltos' })).toEqual([{ estado: 'lista' }])
  // Stealing the lock isn't enough: the files refuse every try, and the window gives up as
  // `ocupada`.
  expect(await empezar({ tomar: true, archivos: 'tomados' })).toEqual([{ estado: 'ocupada' }])
})
