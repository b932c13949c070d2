// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import { cifrasLegibles } from './cifrasLegibles'

// The field has the focus and its cursor stands behind `10%`, so focusing again would move
// nothing: the range 0 to 3 comes from `select()`.
it('marks the figure that was refused, also where the cursor was already: the next one takes its place', () => {
  document.body.innerHTML = '<input aria-label="Costo" data-ilegible="Escribe solo un número" value="10%">'
  const campo = document.querySelector('input')!
  campo.focus()
  campo.setSelectionRange(3, 3)
  expect(cifrasLegibles(document)).toBe(false)
  expect([campo.selectionStart, campo.selectionEnd]).toEqual([0, 3])
})
