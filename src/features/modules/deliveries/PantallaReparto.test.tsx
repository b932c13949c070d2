// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, it } from 'vitest'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { RolActual } from '#nav/access/RolActual'
import { Entrada } from '#nav/routes/Entrada'
import { ContextoEntrada } from '#nav/routes/pagina'
import { registrar } from '#registry'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { obtenerEntregas } from './ListaEntregas'
import { cerrarEntrega } from './moverEntrega'
import PantallaReparto from './PantallaReparto'

afterEach(cleanup)

it('what the rider didn’t bring of the money is there to read afterwards', async () => {
  await abrirBaseDePrueba()
  registrar('EstadoSesion', new EstadoSesion())
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  const lista = obtenerEntregas()
  const contado = { recibio: 'Beto', trajoCasco: false, muestraIgual: false }
  for (const [taller, cobrado] of [
    ['Taller Ruiz', 1000],
    ['Taller Paz', 1250],
  ] as const) {
    const entrega = await lista.guardar(lista.nuevo({ taller, porCobrar: 1250, fecha: new Date() }))
    await cerrarEntrega(entrega, { ...contado, cobrado })
  }
  render(
    <ContextoEntrada value={new Entrada({ nombre: '/reparto-domicilio', tipo: 'pagina' } as never)}>
      <PantallaReparto />
    </ContextoEntrada>,
    { wrapper: RaizInterfaz },
  )
  ;(await screen.findByRole('button', { name: /^Entregados/ })).click()
  await screen.findByText('Taller Paz')
  expect(screen.getAllByText(/Cobró/).map(({ textContent }) => textContent)).toEqual([
    expect.stringContaining('Cobró $1,000.00 de $1,250.00'),
  ])
})
