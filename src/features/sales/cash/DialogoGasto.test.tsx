// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, it } from 'vitest'
import { abrirCaja } from '#features/pos/pruebas'
import { registrar } from '#registry'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { DialogoGasto } from './dialogosCaja'
import { ServicioCaja } from './ServicioCaja'

// Each test takes its screen down again, or the next one would find two fields of the same label.
afterEach(cleanup)

it('keeps the cursor in what an expense is for when Tab follows the choice that led there', async () => {
  await abrirCaja()
  registrar('ServicioCaja', new ServicioCaja())
  render(<DialogoGasto cerrar={() => {}} />, { wrapper: RaizInterfaz })
  // A letter typed on the closed choice opens its search with a match, which Enter then takes.
  fireEvent.keyDown(screen.getByRole('combobox', { name: /Categoría/ }), { key: 'h' })
  fireEvent.keyDown(await screen.findByLabelText('Buscar en Categoría'), { key: 'Enter' })
  const concepto = screen.getByLabelText('Concepto (opcional)')
  // The cursor gets there a moment after the choice, and both Tabs must start from here.
  await waitFor(() => expect(document.activeElement).toBe(concepto))
  // What isn't prevented moves the cursor.
  const tab = () => fireEvent.keyDown(concepto, { key: 'Tab' })
  // `fireEvent` gives false where the key was prevented: the first Tab is swallowed, the second
  // moves on as usual.
  expect([tab(), tab()]).toEqual([false, true])
})
