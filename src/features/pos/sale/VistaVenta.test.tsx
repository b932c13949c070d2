// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, it } from 'vitest'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { abrirCaja } from '../pruebas'
import { VistaVenta } from './VistaVenta'

afterEach(cleanup)

it('empties the search with Escape right after it has opened with the cursor there', async () => {
  const { caja } = await abrirCaja()
  render(<VistaVenta caja={caja} />, { wrapper: RaizInterfaz })
  const campo = screen.getByPlaceholderText(/^Buscar artículo/)
  // The cursor may come only with a later animation frame, so Escape has to wait for it.
  await waitFor(() => expect(document.activeElement).toBe(campo))
  // Gives Escape something to remove: on an empty field the last expectation would hold without
  // the key.
  fireEvent.change(campo, { target: { value: 'cafe' } })
  fireEvent.keyDown(campo, { key: 'Escape' })
  expect(caja.buscador.texto).toBe('')
})
