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
import { recortarNombre } from './SelectorBarra'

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

it.each([
  ['Sucursal Guadalajara Norte', 37, 'Sucursal Guadalajara Norte'],
  ['Sucursal Guadalajara Norte', 18, '…Norte'],
  ['Bodega de la Central de Abasto', 18, 'Bodega de la Centr…'],
  ['Matriz', 18, 'Matriz'],
])('tells a branch from its sisters: %s in %i letters', (nombre, caben, visto) => {
  const nombres = ['Matriz', 'Sucursal Guadalajara Centro', 'Sucursal Guadalajara Norte', nombre]
  expect(recortarNombre(nombre, caben, nombres)).toBe(visto)
})
