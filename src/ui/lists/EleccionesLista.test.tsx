// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { navegador } from '#nav/routes/navegador'
import { RaizInterfaz } from '../RaizInterfaz'
import { PeriodoYOrden } from './EleccionesLista'
import { ListaFiltrada } from './ListaFiltrada'

afterEach(cleanup)

it('lets days that were chosen be chosen anew', async () => {
  const lista = new ListaFiltrada({
    fuente: () => [{ id: 1, fecha: new Date(2025, 2, 5) }],
    clave: ({ id }) => id,
    texto: () => [],
    fecha: ({ fecha }) => fecha,
  })
  // The period is "fechas" already, so choosing it below doesn't change the value of the dropdown,
  // and the dialog must open all the same.
  lista.fijarPeriodo('fechas', { desde: new Date(2025, 2, 1), hasta: new Date(2025, 2, 9) })
  render(<PeriodoYOrden lista={lista} />, { wrapper: RaizInterfaz })
  fireEvent.keyDown(screen.getByRole('combobox', { name: 'Periodo' }), { key: '0' })
  fireEvent.keyDown(screen.getByLabelText('Buscar en Periodo'), { key: 'Enter' })
  // The dialog comes only after the key press has been handled, so its entry is waited for.
  await vi.waitFor(() => expect(navegador.pila.at(-1)?.tipo).toBe('dialogo'))
  // The navigator outlives the test, and `cleanup` only unmounts what was rendered.
  navegador.retirar([...navegador.pila])
})
