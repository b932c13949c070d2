// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import type { ControladorAsistente } from './ControladorAsistente'
import { PasoGiro } from './PasoGiro'

afterEach(cleanup)

it('a tap chooses a type of business once, and the chosen one anew', () => {
  const seleccionarGiro = vi.fn()
  const asistente = { giro: 'ferreteria', seleccionarGiro } as unknown as ControladorAsistente
  render(<PasoGiro asistente={asistente} />, { wrapper: RaizInterfaz })
  const tarjeta = (name: RegExp) => screen.getByRole('radio', { name })
  // This card is already checked, so no change event fires and only the click handler reports the
  // tap. The next card is unchecked: there the change handler reports it and no click handler is
  // set, so each tap makes exactly one call.
  fireEvent.click(tarjeta(/^Ferreter/))
  fireEvent.click(tarjeta(/^Papeler/))
  expect(seleccionarGiro.mock.calls).toEqual([['ferreteria'], ['papeleria']])
})
