import { expect, it } from 'vitest'
import { navegador } from '#nav/routes/navegador'
import { registrar } from '#registry'
import { piezaAbierta } from './piezaAbierta'

it('tells the tabs of the shell apart', () => {
  const ver = (nombre: string, pestanaActual: string) => {
    navegador.pila = [{ nombre, esPagina: true } as never]
    registrar('EstadoPestanasVentas', { pestanaActual } as never)
    return piezaAbierta()
  }
  expect(ver('/', 'inicio')).toBe('/')
  expect(ver('/', 'crearVenta')).toBe('/crear-venta')
  expect(ver('/menu-principal-ventas', 'productos')).toBe('/listar-articulos')
  expect(ver('/cobranza', 'productos')).toBe('/cobranza')
})
