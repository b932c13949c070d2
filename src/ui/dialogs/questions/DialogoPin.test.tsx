// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, it } from 'vitest'
import { navegador } from '#nav/routes/navegador'
import { ContextoEntrada } from '#nav/routes/pagina'
import { RaizInterfaz } from '../../RaizInterfaz'
import { pedirPinEquipo } from './DialogoPin'

afterEach(cleanup)

it('leads whoever typed too short a PIN back to the first field, and not to its repetition', async () => {
  // The PIN is refused, so this promise never settles here; awaiting it would hang the test.
  void pedirPinEquipo({ titulo: 'Crea tu PIN', mensaje: '' })
  // The dialog is drawn from its entry on top of the navigator, with an empty function as its way
  // to close.
  const entrada = navegador.tope!
  render(<ContextoEntrada value={entrada}>{entrada.dibujar!(() => {})}</ContextoEntrada>, {
    wrapper: RaizInterfaz,
  })
  const campo = (nombre: RegExp) => screen.getByLabelText<HTMLInputElement>(nombre)
  // The same three digits in both fields: they match, so only the length can be refused.
  for (const nombre of [/PIN \(4/, /Confirmar/]) fireEvent.change(campo(nombre), { target: { value: '123' } })
  screen.getByRole('button', { name: 'Guardar PIN', hidden: true }).click()
  await waitFor(() => expect(document.activeElement).toBe(campo(/PIN \(4/)))
  expect([campo(/PIN \(4/).value, campo(/Confirmar/).value]).toEqual(['', ''])
})
