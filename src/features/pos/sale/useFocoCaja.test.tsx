// @vitest-environment happy-dom
import { cleanup, render } from '@testing-library/react'
import { useRef } from 'react'
import { afterEach, expect, it, vi } from 'vitest'
import { useFocoCaja } from './useFocoCaja'

// Everything here runs as if by touch: `soltarCampo` takes the focus away instead of moving it to
// the search, and nothing is focused on opening.
vi.mock('#ui/pantalla', () => ({ conDedo: () => true }))
afterEach(cleanup)

function Caja({ documento }: { documento: string }) {
  const buscador = useRef<HTMLInputElement>(null)
  useFocoCaja(buscador, true, documento)
  return (
    <>
      <input ref={buscador} aria-label="Buscar" />
      <input aria-label="Descuento" />
    </>
  )
}

// The search field is left alone because it is `campo.current` itself; the discount field loses
// its focus to the blur.
it.each([
  ['Buscar', true],
  ['Descuento', false],
])('the next document finds a thumb in "%s": it stays there = %s', (campo, queda) => {
  const { rerender, getByLabelText } = render(<Caja documento="1" />)
  getByLabelText(campo).focus()
  rerender(<Caja documento="2" />)
  expect(document.activeElement === getByLabelText(campo)).toBe(queda)
})
