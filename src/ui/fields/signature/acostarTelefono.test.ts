// @vitest-environment happy-dom
import { afterEach, expect, it, vi } from 'vitest'
import { acostarTelefono } from './acostarTelefono'

// This puts back the stubbed globals alone. What `telefono` defines on the document stays, and is
// defined again by its next call.
afterEach(() => vi.unstubAllGlobals())

/** A phone whose browser turns only what fills the screen, or also the installed program. */
function telefono({ instalado = false } = {}) {
  const estado = { acostado: false, llena: false }
  vi.stubGlobal('matchMedia', () => ({ matches: true }))
  vi.stubGlobal('screen', {
    width: 390,
    height: 844,
    orientation: {
      lock: async () => {
        // In a tab the first lock is refused, which sends the code on to fill the screen and try
        // again; installed, the first one succeeds and `llena` stays false.
        if (!instalado && !estado.llena) throw new DOMException('', 'SecurityError')
        estado.acostado = true
      },
      unlock: () => {
        estado.acostado = false
      },
    },
  })
  const llenar = (llena: boolean) => async () => {
    estado.llena = llena
  }
  Object.assign(document.documentElement, { requestFullscreen: llenar(true) })
  Object.assign(document, { exitFullscreen: llenar(false) })
  Object.defineProperty(document, 'fullscreenElement', {
    configurable: true,
    // The code asks only whether there is such an element, so `true` does in place of one.
    get: () => estado.llena || null,
  })
  return estado
}

it.each([
  ['in a tab', false],
  ['installed', true],
])('turns a phone sideways while somebody signs, and back: %s', async (_, instalado) => {
  const estado = telefono({ instalado })
  const soltar = acostarTelefono()
  await vi.waitFor(() => expect(estado).toEqual({ acostado: true, llena: !instalado }))
  soltar()
  await vi.waitFor(() => expect(estado).toEqual({ acostado: false, llena: false }))
})

it('leaves a phone as it was whose user is gone before it has turned', async () => {
  const estado = telefono()
  // Released in the same breath, while the lock is still pending: the release waits for it and
  // then undoes it.
  acostarTelefono()()
  // Polling would pass at once, as the phone begins in the very state that is expected. The pause
  // lets the pending promises run first.
  await new Promise(seguir => setTimeout(seguir, 5))
  expect(estado).toEqual({ acostado: false, llena: false })
})
