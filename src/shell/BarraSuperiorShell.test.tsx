// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeAll, expect, it, vi } from 'vitest'
import { MATRIZ } from '#data/database/matriz'
import { EstadoAcceso } from '#data/session/EstadoAcceso'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { ListaSucursales } from '#data/settings/ListaSucursales'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { RolActual } from '#nav/access/RolActual'
import { registrar } from '#registry'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { precargarVistas } from '#ui/vistaPerezosa'
import { BarraSuperiorShell } from './BarraSuperiorShell'
import { recortarNombre } from './SelectorBarra'

beforeAll(precargarVistas)
afterEach(cleanup)

/**
 * Registers the services that the bar looks up by name. They belong to no page, so each call
 * closes and replaces those of the test before.
 */
async function abrirTienda() {
  await abrirBaseDePrueba()
  const preferencias = registrar('PreferenciasApp', new PreferenciasApp())
  registrar('EstadoAcceso', new EstadoAcceso())
  registrar('EstadoSesion', new EstadoSesion())
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  return { preferencias, sucursales: registrar('ListaSucursales', new ListaSucursales()) }
}

it('names the shop where its logo, which is all that it shows, isn’t on this device', async () => {
  const { preferencias } = await abrirTienda()
  await preferencias.cambiar({
    empresaNombre: 'La Esquina',
    empresaLogoUrl: 'local:logo',
    empresaModoMarca: 'solo_logo',
  })
  render(<BarraSuperiorShell />, { wrapper: RaizInterfaz })
  // The name stands there twice: in the heading, which this mode leaves to screen readers, and in
  // the STRONG that takes the logo's place. Finding the H1 alone wouldn't show that the name can
  // be seen.
  expect(screen.getAllByText('La Esquina').map(({ tagName }) => tagName)).toContain('STRONG')
})

it('whoever chooses the branch that is marked already has said where this till stands', async () => {
  const { preferencias, sucursales } = await abrirTienda()
  await sucursales.carga
  await sucursales.guardar({ ...sucursales.nuevo({ nombre: 'Norte' }), activa: true })
  // No branch is stored yet, though the button already names Matriz. Choosing the marked entry
  // must still write the setting.
  expect(preferencias.sucursalOperativa).toBe('')
  render(<BarraSuperiorShell />, { wrapper: RaizInterfaz })
  fireEvent.click(screen.getByRole('button', { name: 'Sucursal operativa: Matriz' }))
  fireEvent.click(await screen.findByRole('menuitemradio', { name: 'Matriz' }))
  // The click gives back no promise to wait for, so the check is repeated until it holds.
  await vi.waitFor(() => expect(preferencias.sucursalOperativa).toBe(MATRIZ))
})

// The Norte branch has 26 letters: it fits in 37, but in 18 it would lose the very end that tells
// it from Centro, so its start goes instead. The Bodega has no sister with the same start and
// keeps its first 18 letters, with the ellipsis on top.
it.each([
  ['Sucursal Guadalajara Norte', 37, 'Sucursal Guadalajara Norte'],
  ['Sucursal Guadalajara Norte', 18, '…Norte'],
  ['Bodega de la Central de Abasto', 18, 'Bodega de la Centr…'],
  ['Matriz', 18, 'Matriz'],
])('tells a branch from its sisters: %s in %i letters', (nombre, caben, visto) => {
  // For Norte and Matriz the list holds the name twice; meeting itself there must not count as a
  // sister.
  const nombres = ['Matriz', 'Sucursal Guadalajara Centro', 'Sucursal Guadalajara Norte', nombre]
  expect(recortarNombre(nombre, caben, nombres)).toBe(visto)
})
