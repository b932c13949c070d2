// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { afterEach, expect, it } from 'vitest'
import { RaizInterfaz } from '../RaizInterfaz'
import { BotonTodo } from './BotonTodo'
import { CampoTexto } from './CampoTexto'

// Takes the rendered field out of the page after the test, so nothing of it is left for another
// one to find.
afterEach(cleanup)

/**
 * Holds the amount in state as a form would; the button only sets it, and finds the input by
 * itself through the frame around both.
 */
function Monto() {
  const [valor, setValor] = useState('')
  const final = <BotonTodo alPresionar={() => setValor('229.60')} />
  return <CampoTexto etiqueta="Monto" tipo="dinero" valor={valor} alCambiar={setValor} final={final} />
}

it('fills the field, and Enter goes on from there instead of filling it again', () => {
  render(<Monto />, { wrapper: RaizInterfaz })
  const todo = screen.getByRole('button', { name: 'Todo' })
  todo.focus()
  fireEvent.click(todo)
  const campo = screen.getByRole<HTMLInputElement>('textbox', { name: 'Monto' })
  // The button had the focus before the click, so finding it on the input shows that filling also
  // moved it.
  expect([document.activeElement, campo.value]).toEqual([campo, '229.60'])
})
