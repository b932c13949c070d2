// @vitest-environment happy-dom
import { act, cleanup, render } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { obtenerCarritoLocal } from '#features/catalogue/CarritoLocal'
import { ListaArticulos } from '#features/catalogue/ListaArticulos'
import { obtenerServicioArticulos } from '#features/catalogue/ServicioArticulos'
import { RolActual } from '#nav/access/RolActual'
import { registrar } from '#registry'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { PestanaProductos } from './PestanaProductos'

afterEach(cleanup)

it('its bar is green for a moment after a product went into the cart, and not when one leaves it', async () => {
  await abrirBaseDePrueba()
  registrar('EstadoSesion', new EstadoSesion()).activarUsuarioLocal()
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  registrar('PreferenciasApp', new PreferenciasApp())
  // The list must have finished loading before the article is created and the page rendered.
  await registrar('ListaArticulos', new ListaArticulos()).carga
  const martillo = await obtenerServicioArticulos().crearArticuloLocal({ nombre: 'Martillo' })
  const carrito = obtenerCarritoLocal()
  render(<PestanaProductos />, { wrapper: RaizInterfaz })
  // Queries the document again at each call, so it sees the class as it is at that moment.
  const pintada = () => document.querySelector('header')!.classList.contains('pintada')
  expect(pintada()).toBe(false)
  // The cart's change reaches the header through a MobX reaction that sets React state; act
  // flushes that update, so the class can be checked right away.
  act(() => carrito.agregar(martillo))
  expect(pintada()).toBe(true)
  // Real timers run here: the green lasts 1000 ms, and the wait allows up to 5000 before it fails.
  await vi.waitFor(() => expect(pintada()).toBe(false), 5000)
  // Removing lowers the unit count, which the header's reaction ignores. The bar must be plain
  // again before this step, or the last check would prove nothing.
  act(() => carrito.quitar(martillo.idArticulo))
  expect(pintada()).toBe(false)
})
