// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { createRef } from 'react'
import { afterEach, expect, it, vi } from 'vitest'
import { obtenerServicioClientes } from '#features/customers/ServicioClientes'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { abrirCaja } from '../pruebas'
import { TarjetaCliente } from './TarjetaCliente'

afterEach(cleanup)

it('offers who bought last before anything is typed, and Enter takes none of them unasked', async () => {
  const clientes = ['Ana', 'Beto', 'Carla'].map((nombreCliente, i) => ({ nombreCliente, idCliente: i + 1 }))
  const { caja, cliente } = await abrirCaja({ clientes })
  // Remembered in this order, Carla is the latest and comes first below. Beto was never remembered
  // and must not be offered.
  for (const nombre of ['Ana', 'Carla']) obtenerServicioClientes().recordar(cliente(nombre))
  const alElegir = vi.fn()
  render(<TarjetaCliente caja={caja} refCampo={createRef()} alElegir={alElegir} />, { wrapper: RaizInterfaz })
  const campo = screen.getByLabelText('Cliente (alias)')
  const { comprador } = caja.actual
  // Coming into the field is enough to open the list; nothing has been typed.
  fireEvent.focus(campo)
  expect(screen.getAllByRole('option').map(({ textContent }) => textContent)).toEqual(['Carla', 'Ana'])
  fireEvent.keyDown(campo, { key: 'Enter' })
  // Enter moved on once to the articles, and the sale still has no customer's id.
  expect([alElegir.mock.calls.length, comprador.idCliente]).toEqual([1, 0])
  // From nobody, the arrow up goes to the end of the list: (0 - 1 + 2) % 2 = 1, which is Ana.
  fireEvent.keyDown(campo, { key: 'ArrowUp' })
  fireEvent.keyDown(campo, { key: 'Enter' })
  expect(comprador.nombre).toBe('Ana')
})
