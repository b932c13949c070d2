/*
 * Checks on a real navigation stack that losing a right removes the pages it opened, both when
 * such a page is on top and when it lies underneath.
 */
import '#app/lugares'
import { expect, it } from 'vitest'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { RolActual } from '#nav/access/RolActual'
import { abrirRuta, limpiarYAbrirRuta, navegador } from '#nav/routes/navegador'
import { registrar } from '#registry'
import { cerrarSinPermiso } from './VigiaSesion'

// With the forbidden page on top everything goes back to the start, so even the permitted
// '/listar-clientes' below it is gone.
it.each([
  [
    ['/menu-almacen', '/listar-clientes'],
    ['/', '/listar-clientes'],
  ],
  [['/listar-clientes', '/menu-almacen'], ['/']],
])('a right that is taken away closes its page, wherever it lies: %j', (abiertas, quedan) => {
  registrar('EstadoSesion', new EstadoSesion()).activarUsuarioLocal()
  registrar('EstadoPestanasVentas', { reiniciar() {} } as never)
  const rol = registrar('RolActual', new RolActual())
  rol.fijarRol('ADMINISTRADOR')
  void limpiarYAbrirRuta('/')
  for (const ruta of abiertas) void abrirRuta(ruta)
  rol.fijarRol('VENDEDOR')
  // Called by hand, since no watcher is created here to react to the role.
  cerrarSinPermiso()
  const paginas = navegador.pila.filter(({ esPagina }) => esPagina)
  expect(paginas.map(({ nombre }) => nombre)).toEqual(quedan)
})
