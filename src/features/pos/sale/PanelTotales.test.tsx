// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { buscar } from '#registry'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { abrirCaja } from '../pruebas'
import { PanelTotales } from './PanelTotales'

// Takes the panel off the page after each test, or the next one would find two of them.
afterEach(cleanup)

it('says that no ticket will come out of the printer, and puts that right', async () => {
  const { caja } = await abrirCaja()
  // The same object that the panel looks up, so a change made here reaches what is drawn.
  const preferencias = buscar('PreferenciasApp')
  render(
    <RaizInterfaz>
      <PanelTotales pestana={caja.actual} />
    </RaizInterfaz>,
  )
  // A function, since the answer changes during the test; queryByText gives null for a missing
  // text where getByText would throw.
  const aviso = () => screen.queryByText('Impresión deshabilitada')
  // Who has no printer misses nothing.
  await act(() => preferencias.cambiar({ deshabilitarImpresion: true }))
  expect(aviso()).toBeNull()
  // With a kind of printer set there is something to miss, and the notice appears.
  await act(() => preferencias.cambiar({ impresoraTipo: 'SISTEMA' }))
  expect(aviso()).not.toBeNull()
  await act(async () => fireEvent.click(screen.getByRole('button', { name: 'Activar' })))
  // Both must hold: the preference is back to printing and the notice has gone with it.
  expect([preferencias.deshabilitarImpresion, aviso()]).toEqual([false, null])
})

it('shows the 0 of a discount of 0.50 while that is typed', async () => {
  const { caja } = await abrirCaja()
  render(
    <RaizInterfaz>
      <PanelTotales pestana={caja.actual} />
    </RaizInterfaz>,
  )
  const campo = screen.getByPlaceholderText<HTMLInputElement>('Descuento')
  expect(campo.value).toBe('')
  // A field that took 0 for no discount would go blank here, and 0.50 could not be typed.
  await act(async () => fireEvent.change(campo, { target: { value: '0' } }))
  expect(campo.value).toBe('0')
})

it('marks a discount that was refused, so that the next figure takes its place', async () => {
  const { caja } = await abrirCaja()
  render(
    <RaizInterfaz>
      <PanelTotales pestana={caja.actual} />
    </RaizInterfaz>,
  )
  const campo = screen.getByPlaceholderText<HTMLInputElement>('Descuento')
  campo.focus()
  await act(async () => fireEvent.change(campo, { target: { value: '10%' } }))
  // Puts the caret behind the three characters with nothing selected, so that the selection from 0
  // to 3 awaited below can only come from the refused charge.
  campo.setSelectionRange(3, 3)
  await act(() => caja.cobrarVenta())
  await vi.waitFor(() => expect([campo.selectionStart, campo.selectionEnd]).toEqual([0, 3]))
})
