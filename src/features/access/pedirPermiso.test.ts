/*
 * Checks when a permission is handed out and whether the owner is asked for it, with his answer
 * replaced by a fixed one.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { perfilDeRol } from '#nav/access/PerfilAcceso'
import { RolActual } from '#nav/access/RolActual'
import { registrar } from '#registry'
import * as autorizar from './autorizar'
import { pedirPermiso } from './pedirPermiso'

afterEach(() => vi.restoreAllMocks())

// The number is how often he is asked. An administrator's own right is enough, so the owner's
// false in the first row changes nothing.
test.each([
  ['ADMINISTRADOR', false, 0, true],
  ['VENDEDOR', true, 1, true],
  ['VENDEDOR', false, 1, false],
])('%s, whose owner says %s', async (rol, consiente, preguntas, dado) => {
  const servicio = registrar('RolActual', new RolActual())
  servicio.fijarPerfil(perfilDeRol(rol))
  const preguntar = vi.spyOn(autorizar, 'autorizarConCodigo').mockResolvedValue(consiente)
  const permiso = await pedirPermiso('acc.proveedores.eliminar', { titulo: 'Eliminar', lineas: ['X'] })
  expect(permiso?.clave).toBe(dado ? 'acc.proveedores.eliminar' : undefined)
  expect(preguntar).toHaveBeenCalledTimes(preguntas)
})
