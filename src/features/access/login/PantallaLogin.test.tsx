// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, it } from 'vitest'
import { EstadoAcceso } from '#data/session/EstadoAcceso'
import { EstadoBloqueo } from '#data/session/EstadoBloqueo'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { ServicioSesion } from '#data/session/ServicioSesion'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { RolActual } from '#nav/access/RolActual'
import { registrar } from '#registry'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import PantallaLogin from './PantallaLogin'

afterEach(cleanup)

it('the terms can be read before anybody comes in', async () => {
  const { plataforma } = await abrirBaseDePrueba()
  Object.assign(plataforma.nube.direcciones, { legal: 'https://tiendora.example/legal' })
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('EstadoAcceso', new EstadoAcceso())
  registrar('EstadoBloqueo', new EstadoBloqueo())
  registrar('EstadoSesion', new EstadoSesion())
  registrar('RolActual', new RolActual())
  registrar('ServicioSesion', new ServicioSesion())
  render(<PantallaLogin />, { wrapper: RaizInterfaz })
  fireEvent.click(screen.getByRole('button', { name: 'Términos y aviso de privacidad' }))
  await waitFor(() => expect(plataforma.sistema.enlaces).toEqual(['https://tiendora.example/legal']))
})
