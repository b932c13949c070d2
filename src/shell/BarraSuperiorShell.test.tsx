// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, it } from 'vitest'
import { EstadoAcceso } from '#data/session/EstadoAcceso'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { ListaSucursales } from '#data/settings/ListaSucursales'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { RolActual } from '#nav/access/RolActual'
import { registrar } from '#registry'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { BarraSuperiorShell } from './BarraSuperiorShell'

afterEach(cleanup)

it('names the shop where its logo, which is all that it shows, isn’t on this device', async () => {
  await abrirBaseDePrueba()
  const preferencias = registrar('PreferenciasApp', new PreferenciasApp())
  registrar('EstadoAcceso', new EstadoAcceso())
  registrar('EstadoSesion', new EstadoSesion())
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  registrar('ListaSucursales', new ListaSucursales())
  await preferencias.cambiar({
    empresaNombre: 'La Esquina',
    empresaLogoUrl: 'local:logo',
    empresaModoMarca: 'solo_logo',
  })
  render(<BarraSuperiorShell />, { wrapper: RaizInterfaz })
  expect(screen.getAllByText('La Esquina').map(({ tagName }) => tagName)).toContain('STRONG')
})
