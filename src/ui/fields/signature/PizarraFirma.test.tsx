// @vitest-environment happy-dom
import { act, render } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { PizarraFirma } from './PizarraFirma'

// The four events run in one act, so the handlers still belong to the render before the stroke:
// its points have to come from the ref, since the state is behind.
it('keeps the end of a stroke that is over before it has been drawn', () => {
  HTMLElement.prototype.setPointerCapture = () => {}
  const alCambiar = vi.fn()
  const { getByRole } = render(<PizarraFirma trazos={[]} alCambiar={alCambiar} />)
  const mover = (tipo: string, clientX: number) =>
    getByRole('img').dispatchEvent(
      new PointerEvent(tipo, { bubbles: true, isPrimary: true, clientX, clientY: 5 }),
    )
  // Nothing is drawn before all of it has happened.
  act(() => {
    mover('pointerdown', 1)
    mover('pointermove', 20)
    mover('pointermove', 40)
    mover('pointerup', 40)
  })
  // The canvas begins at 0, 0 here, so client coordinates come out unchanged. The lift at 40 adds
  // no fourth point.
  expect(alCambiar).toHaveBeenCalledWith([[1, 20, 40].map(x => ({ x, y: 5 }))])
})
