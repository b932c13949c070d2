// @vitest-environment happy-dom
import { map } from 'leaflet'
import { afterEach, expect, it, vi } from 'vitest'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma } from '#platform/Plataforma'
import { registrar, vaciarRegistro } from '#registry'
import { capaCalles } from './capaCalles'

// The image setter is replaced on the prototype, so it would leak into later tests if not
// restored.
afterEach(() => {
  vi.restoreAllMocks()
  vi.useRealTimers()
  vaciarRegistro()
})

it('fills the squares that had no network as soon as there is one', async () => {
  instalarPlataforma(await plataformaDePrueba())
  // Only intervals are faked: the layer's retry waits for the test to advance it, while other
  // timers run for real.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  // Stands in for image loading: bytes from the store arrive as a `blob:` address and load, while
  // the service address used after a failed read gives an error.
  vi.spyOn(HTMLImageElement.prototype, 'src', 'set').mockImplementation(function (this: HTMLElement, url) {
    queueMicrotask(() => this.dispatchEvent(new Event(url.startsWith('blob:') ? 'load' : 'error')))
  })
  let hayRed = false
  const leer = vi.fn(async () => {
    if (!hayRed) throw new Error('Sin red')
    return Uint8Array.of(1)
  })
  registrar('AlmacenTeselas', { leer } as never)
  const marco = document.body.appendChild(document.createElement('div'))
  const mapa = map(marco).setView([19.4, -99.1], 12)
  const vacias = vi.fn()
  capaCalles().on('tileerror', vacias).addTo(mapa)
  const llenas = () => marco.querySelectorAll('.leaflet-tile-loaded').length
  await vi.waitFor(() => expect(vacias).toHaveBeenCalled())
  const cuantas = vacias.mock.calls.length
  await vi.advanceTimersByTimeAsync(5000)
  // One read per square, plus a single retry that fails and ends the round: four squares make five
  // reads.
  expect([llenas(), leer.mock.calls.length]).toEqual([0, cuantas + 1])
  hayRed = true
  await vi.advanceTimersByTimeAsync(5000)
  await vi.waitFor(() => expect(llenas()).toBe(cuantas))
  mapa.remove()
  // Removing the map must also stop the layer's retry interval.
  expect(vi.getTimerCount()).toBe(0)
})
