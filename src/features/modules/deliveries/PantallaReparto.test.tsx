// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { abrirCaja } from '#features/pos/pruebas'
import { Entrada } from '#nav/routes/Entrada'
import { ContextoEntrada } from '#nav/routes/pagina'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { obtenerEntregas } from './ListaEntregas'
import { cerrarEntrega } from './moverEntrega'
import PantallaReparto from './PantallaReparto'

afterEach(cleanup)

// Covers the deliveries page from stored records to what is on screen: the shortfall is shown, and
// a workshop is found by its customer's other name.
it('what the rider didn’t bring of the money is there to read afterwards', async () => {
  const { cliente } = await abrirCaja({
    clientes: [{ nombreCliente: 'ROBERTO PÉREZ', aliasCliente: 'Taller Ruiz' }],
  })
  const lista = obtenerEntregas()
  const contado = { recibio: 'Beto', trajoCasco: false, muestraIgual: false }
  // One rider brings 1000 of 1250 and the other the full amount, so just the first row may mention
  // money. The second has no customer, and so no further names to be found by.
  for (const [taller, cobrado, suyo] of [
    ['Taller Ruiz', 1000, { cliente: cliente('ROBERTO PÉREZ').idUuid }],
    ['Taller Paz', 1250, {}],
  ] as const) {
    const entrega = await lista.guardar(lista.nuevo({ taller, porCobrar: 1250, fecha: new Date(), ...suyo }))
    await cerrarEntrega(entrega, { ...contado, cobrado })
  }
  render(
    <ContextoEntrada value={new Entrada({ nombre: '/reparto-domicilio', tipo: 'pagina' } as never)}>
      <PantallaReparto />
    </ContextoEntrada>,
    { wrapper: RaizInterfaz },
  )
  ;(await screen.findByRole('button', { name: /^Entregados/ })).click()
  // The page opens on the active deliveries and both of these are closed, so this waits until the
  // other filter has taken effect.
  await screen.findByText('Taller Paz')
  expect(screen.getAllByText(/Cobró/).map(({ textContent }) => textContent)).toEqual([
    expect.stringContaining('Cobró $1,000.00 de $1,250.00'),
  ])
  // Whoever has his papers in hand looks for what they say.
  fireEvent.change(screen.getByPlaceholderText(/^Buscar taller/), { target: { value: 'roberto' } })
  // "roberto" appears nowhere in the delivery itself, which says "Taller Ruiz"; it matches through
  // the names of its customer. The list is filtered with a delay, hence the wait.
  await vi.waitFor(() => expect(screen.queryByText('Taller Paz')).toBeNull())
  expect(screen.getByText('Taller Ruiz')).toBeTruthy()
})
