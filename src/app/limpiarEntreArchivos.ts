import { AsyncLocalStorage } from 'node:async_hooks'
import { afterAll, vi } from 'vitest'

/**
 * Test files share a process, which halves their time. Each one starts as the program does all the same: with modules
 * that remember nothing, an empty page and the clock of the machine.
 */
vi.useRealTimers()
vi.resetModules()
globalThis.document?.body.replaceChildren()

/** A page goes with all that listens to it: the keyboard of one file would take keys of the next one. */
const poner = globalThis.addEventListener
const pagina = new AbortController()
if (globalThis.document)
  globalThis.addEventListener = (
    suceso: string,
    oyente: EventListenerOrEventListenerObject,
    opciones?: AddEventListenerOptions | boolean,
  ) =>
    poner(suceso, oyente, {
      signal: pagina.signal,
      ...(typeof opciones === 'object' ? opciones : { capture: opciones }),
    })

/** What a file leaves drawn would be taken off the page of the next one, and fail there. */
afterAll(async () => {
  if (!globalThis.document) return
  ;(await import('@testing-library/react')).cleanup()
  pagina.abort()
  globalThis.addEventListener = poner
})

/** Here, unlike in a page, it is known who asks for a turn from inside of one: he would wait for himself. */
vi.mock('#data/database/enCuentas', async original => {
  const { enCuentas } = await original<typeof import('#data/database/enCuentas')>()
  const dentro = new AsyncLocalStorage<true>()
  const vigilado: typeof enCuentas = async paso => {
    if (dentro.getStore())
      throw new Error('One change of accounts asks for another one, and waits for itself')
    return enCuentas(() => dentro.run(true, paso))
  }
  return { enCuentas: vigilado }
})
