// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import '#nav/keyboard/ControladorTeclado'
import { RaizInterfaz } from '../RaizInterfaz'
import { CampoElegido } from './CampoElegido'

// Answers success but inserts nothing, so no letter reaches a field by this way.
document.execCommand = () => true
afterEach(cleanup)

/**
 * Its `elegir` is a mock that opens nothing, which stands for a list that failed to open.
 */
const montar = () => {
  const elegir = vi.fn()
  render(
    <RaizInterfaz>
      <CampoElegido etiqueta="Cliente" valor="" alElegir={elegir} />
    </RaizInterfaz>,
  )
  const campo = screen.getByLabelText('Cliente')
  campo.focus()
  const teclear = (key: string, mas?: KeyboardEventInit) => {
    const evento = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true, ...mas })
    // An event made by script has `isTrusted` false, and the field ignores such keys; this own
    // property makes it pass for a real one.
    Object.defineProperty(evento, 'isTrusted', { value: true })
    fireEvent(campo, evento)
  }
  return { elegir, teclear }
}
/**
 * Real time, since no clock is faked here: the burst detector needs a pause to tell a lone key
 * from a scanner's.
 */
const rato = () => new Promise(seguir => setTimeout(seguir, 150))

it('whoever types a name in it is looking for it: the list opens, once, also where that fails', async () => {
  const { elegir, teclear } = montar()
  teclear('b')
  await rato()
  expect(elegir).toHaveBeenCalledOnce()
})

it('a scanner, a shortcut and a digit open nothing', async () => {
  const { elegir, teclear } = montar()
  // Four keys without a pause make a burst; the wait after it ends that burst, so that 7 is judged
  // alone.
  for (const key of 'ABC1') teclear(key)
  await rato()
  teclear('7')
  teclear('s', { ctrlKey: true })
  await rato()
  expect(elegir).not.toHaveBeenCalled()
})
