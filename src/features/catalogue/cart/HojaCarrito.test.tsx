// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { runInAction } from 'mobx'
import { afterEach, beforeAll, expect, it } from 'vitest'
import { abrirCaja } from '#features/pos/pruebas'
import { buscar } from '#registry'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { precargarVistas } from '#ui/vistaPerezosa'
import { obtenerCarritoLocal } from '../CarritoLocal'
import { HojaCarrito } from './HojaCarrito'

// The checks below query right after rendering, without waiting, so lazy views have to be loaded
// by then.
beforeAll(precargarVistas)
afterEach(cleanup)

it('offers the till only to those who sell there: it would go into a ticket that nobody else sees', async () => {
  const { articulo } = await abrirCaja({ articulos: [{ nombre: 'Clavo' }] })
  // A function, since the button must be looked up anew after each render; it gives null when
  // there is none.
  const alaCaja = () => screen.queryByRole('button', { name: /Ir a generar venta/ })
  const abrir = (rol: string) => {
    runInAction(() => buscar('RolActual').fijarRol(rol))
    obtenerCarritoLocal().agregar(articulo('Clavo'))
    render(<HojaCarrito cerrar={() => {}} />, { wrapper: RaizInterfaz })
  }
  abrir('VENDEDOR')
  expect(alaCaja()).not.toBeNull()
  // Takes the first sheet away; its button would otherwise still be found under the second role.
  cleanup()
  abrir('INSTALADOR')
  // Clavo being visible proves that the cart was drawn, so the missing button is due to the role.
  expect([screen.queryByText('Clavo') !== null, alaCaja()]).toEqual([true, null])
})
