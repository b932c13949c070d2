// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest'
import { seguirPresionLarga } from './seguirPresionLarga'

it('a finger that rests opens the menu, and presses nothing when it is lifted; one that moves or taps doesn’t', () => {
  vi.useFakeTimers()
  // seguirPresionLarga returns at once where navigator lacks this property, so it must be there
  // before the call.
  Object.defineProperty(navigator, 'standalone', { value: true, configurable: true })
  seguirPresionLarga()
  const boton = document.body.appendChild(document.createElement('button'))
  const oido: string[] = []
  boton.addEventListener('click', () => oido.push('click'))
  boton.addEventListener('contextmenu', evento => {
    // This makes dispatchEvent answer false, the sign by which the click that follows is
    // swallowed.
    evento.preventDefault()
    oido.push(`menu ${evento.clientX}`)
  })
  const mandar = (suceso: string, clientX = 20) =>
    boton.dispatchEvent(new PointerEvent(suceso, { pointerType: 'touch', clientX, bubbles: true }))
  const tocar = (ms: number, hasta?: number) => {
    mandar('pointerdown')
    mandar('pointermove', hasta)
    vi.advanceTimersByTime(ms)
    mandar('pointerup', hasta)
    boton.click()
    return oido.splice(0)
  }
  // The timer is set for 500 ms: 100 is too short, 800 opens the menu. Moving from 20 to 60 is 40
  // pixels, over the 10 allowed, and stops it. The last tap shows that only one click was
  // swallowed.
  expect([tocar(100), tocar(800), tocar(800, 60), tocar(100)]).toEqual([
    ['click'],
    ['menu 20'],
    ['click'],
    ['click'],
  ])
  Reflect.deleteProperty(navigator, 'standalone')
  vi.useRealTimers()
})
