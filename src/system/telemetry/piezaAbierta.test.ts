/*
 * Checks which module counts as open for the page on top and the current tab.
 */
import { expect, it } from 'vitest'
import { fijarLugares } from '#nav/routes/lugares'
import { navegador } from '#nav/routes/navegador'
import { registrar } from '#registry'
import { piezaAbierta } from './piezaAbierta'

it('tells the module of a page, and the tabs of the shell apart', () => {
  fijarLugares([
    { ruta: '/crear-venta', modulo: 'nueva_venta' },
    { ruta: '/listar-articulos', modulo: 'productos' },
    { ruta: '/cobranza', modulo: 'cobranza' },
    { ruta: '/configuracion' },
  ])
  // Sets page and tab anew for each check, so the order of the checks doesn't matter.
  const ver = (nombre: string, pestanaActual: string) => {
    navegador.pila = [{ nombre, esPagina: true } as never]
    registrar('EstadoPestanasVentas', { pestanaActual } as never)
    return piezaAbierta()
  }
  expect(ver('/', 'inicio')).toBeUndefined()
  // On the two shell routes the tab decides; `/cobranza` below ignores it. The start tab and a
  // page without `modulo` give undefined.
  expect(ver('/', 'crearVenta')).toBe('nueva_venta')
  expect(ver('/menu-principal-ventas', 'productos')).toBe('productos')
  expect(ver('/cobranza', 'productos')).toBe('cobranza')
  expect(ver('/configuracion', 'inicio')).toBeUndefined()
})
