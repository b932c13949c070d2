// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { EstadoAcceso } from '#data/session/EstadoAcceso'
import { EstadoBloqueo } from '#data/session/EstadoBloqueo'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { ServicioSesion } from '#data/session/ServicioSesion'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { RolActual } from '#nav/access/RolActual'
import { ErrorRed } from '#platform/Http'
import type { Plataforma } from '#platform/Plataforma'
import { buscar, registrar } from '#registry'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import PantallaLogin from './PantallaLogin'

// Unmounts the page after each test, or the queries on screen would also find the buttons of the
// one before.
afterEach(cleanup)

/**
 * Opens the entrance on a test database with new state objects, and returns the platform so that a
 * test can look at its links or change its network. The addresses and the replaced request
 * function have to be in place before rendering, because the page checks the connection as it
 * opens.
 */
async function abrir(direcciones: object, alPedir?: Plataforma['http']['pedir']) {
  const { plataforma } = await abrirBaseDePrueba()
  Object.assign(plataforma.nube.direcciones, direcciones)
  if (alPedir) plataforma.http.pedir = alPedir
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('EstadoAcceso', new EstadoAcceso())
  registrar('EstadoBloqueo', new EstadoBloqueo())
  registrar('EstadoSesion', new EstadoSesion())
  registrar('RolActual', new RolActual())
  registrar('ServicioSesion', new ServicioSesion())
  render(<PantallaLogin />, { wrapper: RaizInterfaz })
  return plataforma
}

it('the terms can be read before anybody comes in', async () => {
  const plataforma = await abrir({ legal: 'https://tiendora.example/legal' })
  fireEvent.click(screen.getByRole('button', { name: 'Términos y aviso de privacidad' }))
  await waitFor(() => expect(plataforma.sistema.enlaces).toEqual(['https://tiendora.example/legal']))
})

it('tells whether there is internet to sign in with, and looks again when asked', async () => {
  const pedir = vi.fn<Plataforma['http']['pedir']>()
  // Only the first request fails. Later ones return undefined, which is enough for the page to say
  // that it is online.
  pedir.mockRejectedValueOnce(new ErrorRed('sin-red', 'offline'))
  await abrir({ login: 'https://login.tiendora.example' }, pedir)
  fireEvent.click(await screen.findByRole('button', { name: 'Sin internet' }))
  await screen.findByRole('button', { name: 'En línea' })
  // One request from opening the page and one from the press.
  expect(pedir).toHaveBeenCalledTimes(2)
})

it('follows the line while somebody stands there', async () => {
  const pedir = vi.fn<Plataforma['http']['pedir']>()
  pedir.mockRejectedValueOnce(new ErrorRed('sin-red', 'offline'))
  const { red } = await abrir({ login: 'https://login.tiendora.example' }, pedir)
  await screen.findByRole('button', { name: 'Sin internet' })
  // Nobody presses anything here: the change of network alone has to bring about the second check.
  red.cambiar(['movil'])
  await screen.findByRole('button', { name: 'En línea' })
})

it.each([
  [true, 'Entrar con correo o Google'],
  [false, 'Entrar con correo'],
])('beside the PIN it promises Google only where Google can be asked (%s)', async (google, camino) => {
  await abrir({ login: 'https://login.tiendora.example', google })
  // The local key arrives after the page is drawn and turns it to the PIN, where the account
  // becomes the other way in. act lets that redraw finish before the search.
  await act(() => buscar('EstadoAcceso').fijar({ tieneClaveLocal: true }))
  await screen.findByRole('button', { name: camino })
})

// Each row gives the address, the password, the message expected and the label of the field that
// must be marked.
it.each([
  ['ana', 'secreta123', 'Ingresa un correo electrónico válido', /Correo electrónico/],
  ['ana@x.mx', '', 'Correo y contraseña son obligatorios', /^Contraseña/],
])(
  'with «%s» and «%s» the cursor goes to the field at which it says what is wrong',
  async (correo, clave, falla, cual) => {
    await abrir({ login: 'https://login.tiendora.example' })
    fireEvent.change(await screen.findByLabelText(/Correo electrónico/), { target: { value: correo } })
    fireEvent.change(screen.getByLabelText(/^Contraseña/), { target: { value: clave } })
    // fireEvent.click doesn't move the focus. If it stayed in the name field, the row without a
    // password would count as Enter behind the name: the cursor would move on and no message would
    // appear.
    screen.getByRole('button', { name: 'Iniciar sesión' }).focus()
    fireEvent.click(screen.getByRole('button', { name: 'Iniciar sesión' }))
    await screen.findByText(falla)
    const campo = screen.getByLabelText(cual)
    // Compared as a pair, so a failure shows at once whether the mark or the cursor is wrong.
    expect([campo.getAttribute('aria-invalid'), document.activeElement]).toEqual(['true', campo])
  },
)
