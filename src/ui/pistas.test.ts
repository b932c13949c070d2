// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { pista } from './pistas'

const boton = (texto: string) => {
  const nuevo = document.createElement('button')
  nuevo.dataset.pista = pista(texto)['data-pista']
  document.body.append(nuevo)
  return nuevo
}
/**
 * The listeners of the tooltips sit on `document`, so an event that did not bubble would never
 * reach them.
 */
const sobre = (control: Element) => control.dispatchEvent(new Event('pointerover', { bubbles: true }))
const globo = () => document.querySelector('body > div')?.textContent
/**
 * Longer than the wait of 450 ms before a balloon shows, and than the 300 ms after which it looks
 * again whether its control is still there.
 */
const esperar = () => vi.advanceTimersByTime(1000)

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  document.body.replaceChildren()
  vi.useRealTimers()
})

it('is gone for good once its control was pressed, until the mouse comes back', () => {
  const [retomar, otro] = [boton('Retomar'), boton('Otro')]
  sobre(retomar)
  esperar()
  expect(globo()).toBe('Retomar')
  retomar.dispatchEvent(new Event('pointerdown', { bubbles: true }))
  // Its sign changes under the mouse, which comes over it anew.
  sobre(retomar)
  esperar()
  expect(globo()).toBeUndefined()
  // Passing over another control is what forgets the pressed one. Without this step the second
  // visit would be ignored as the first was.
  sobre(otro)
  sobre(retomar)
  esperar()
  expect(globo()).toBe('Retomar')
})

it('goes with its control', () => {
  const retomar = boton('Retomar')
  sobre(retomar)
  esperar()
  expect(globo()).toBe('Retomar')
  retomar.remove()
  esperar()
  expect(globo()).toBeUndefined()
})

it('shows to whoever comes by the Tab key, not where a dialog gives the focus back', () => {
  const retomar = boton('Retomar')
  // Stands in for `:focus-visible`, so that here the last key alone decides whether the tooltip
  // shows.
  vi.spyOn(retomar, 'matches').mockReturnValue(true)
  const llegar = (key: string) => {
    document.dispatchEvent(new KeyboardEvent('keydown', { key }))
    retomar.dispatchEvent(new Event('focusin', { bubbles: true }))
    esperar()
    return globo()
  }
  // A refused arrival leaves no control remembered, so the same button can be tried again with
  // Tab.
  expect(llegar('Enter')).toBeUndefined()
  expect(llegar('Tab')).toBe('Retomar')
})
