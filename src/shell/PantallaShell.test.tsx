/*
 * Checks that the shell isolates its tabs: one that throws while rendering is replaced by a
 * message, while the others go on working. The pages are mocked, but the session, role and tab
 * state are real and registered before the render, because the shell looks them up in the
 * registry.
 */
import '#app/lugares'
// @vitest-environment happy-dom
import { ThemeProvider } from '@mui/material/styles'
import { act, cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { RolActual } from '#nav/access/RolActual'
import { limpiarYAbrirRuta } from '#nav/routes/navegador'
import { registrar, vaciarRegistro } from '#registry'
import { temaClaro } from '#ui/temas'
import { EstadoPestanasVentas } from './EstadoPestanasVentas'
import PantallaShell from './PantallaShell'

vi.mock('./home/PestanaInicio', () => ({ PestanaInicio: () => <p>inicio</p> }))
// It throws during render, not in a handler, since an error boundary catches only what fails while
// React renders.
vi.mock('./PestanaProductos', () => ({
  PestanaProductos: () => {
    throw new Error('se rompió')
  },
}))
vi.mock('#features/pos/sale/PantallaVenta', () => ({ default: () => <p>la caja</p> }))

afterEach(cleanup)

it('a tab that fails says so in its place, and the till beside it goes on', async () => {
  // React also logs errors that a boundary has caught; this keeps the expected one out of the test
  // output.
  vi.spyOn(console, 'error').mockImplementation(() => {})
  vaciarRegistro()
  registrar('EstadoSesion', new EstadoSesion()).activarUsuarioLocal()
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  const pestanas = registrar('EstadoPestanasVentas', new EstadoPestanasVentas())
  void limpiarYAbrirRuta('/')
  render(
    <ThemeProvider theme={temaClaro()}>
      <PantallaShell />
    </ThemeProvider>,
  )
  act(() => pestanas.irAPestanaShell('productos'))
  await screen.findByText('El módulo Productos tuvo un problema')
  act(() => pestanas.irAPestanaShell('crearVenta'))
  await screen.findByText('la caja')
  // Home is hidden by now but still mounted, and getByText finds it because it doesn't check
  // visibility.
  expect(screen.getByText('inicio')).toBeDefined()
})
