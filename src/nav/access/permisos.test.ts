/*
 * Checks how a role and a list of keys together decide what a profile may do. An empty list leaves
 * the answer to the role's rules, a filled one replaces them, and ADMINISTRADOR passes either way.
 * The cases hand tienePermiso a profile directly or let it take the one in force from the
 * registered RolActual, and perfilDeJson is held to the same rule for a server's answer.
 */
import { afterEach, describe, expect, it } from 'vitest'
import { registrar, vaciarRegistro } from '#registry'
import { perfilDeJson, perfilDeRol, perfilSesionCerrada } from './PerfilAcceso'
import { puedeVer, tienePermiso } from './permisos'
import { RolActual } from './RolActual'

// The registry outlives a test: a RolActual left in it would spoil the case of puedeVer that
// expects none.
afterEach(vaciarRegistro)

describe('tienePermiso', () => {
  // The padded lower-case role passes only because perfilDeRol normalises it; tienePermiso itself
  // compares role names exactly.
  const casos: [rol: string, claves: string[], clave: string, permitido: boolean][] = [
    [' vendedor ', [], 'pag.ventas.crear', true],
    ['VENDEDOR', [], 'acc.ventas.cobrar', false],
    ['VENDEDOR', [], 'acc.ventas.precio_bajo_catalogo', true],
    ['VENDEDOR', [], 'acc.ventas.auth_precio_por_mensaje', true],
    ['VENDEDOR', ['acc.ventas.precio_bajo_catalogo'], 'acc.ventas.auth_precio_por_mensaje', false],
    ['VENDEDOR', [], 'campo.articulos.proveedor', true],
    ['VENDEDOR', ['mod.reportes'], 'mod.reportes', true],
    ['VENDEDOR', ['mod.reportes'], 'pag.ventas.crear', false],
    ['ADMINISTRADOR', ['mod.ventas'], 'mod.reportes', true],
    ['ADMINISTRADOR', [], 'acc.ventas.auth_precio_por_mensaje', true],
    ['COBRADOR', [], 'mod.ventas', true],
    ['COBRADOR', [], 'acc.ventas.cobrar', true],
    ['COBRADOR', [], 'pag.ventas.crear', false],
    ['ENCARGADO', [], 'acc.promociones.mutar', true],
    ['ENCARGADO', [], 'mod.ventas', false],
    ['INSTALADOR', [], 'pag.crm.hojas', true],
    ['INSTALADOR', [], 'acc.tareas.cancelar', false],
    ['INSTALADOR', [], 'acc.reportes.nl', false],
    ['CAJERO', [], 'mod.articulos', false],
  ]
  it.each(casos)('%s with %j: %s is %s', (rol, claves, clave, permitido) => {
    expect(tienePermiso(clave, { ...perfilDeRol(rol), permisos: new Set(claves) })).toBe(permitido)
  })

  it('follows the profile in force, and a closed session denies everything', () => {
    const rol = registrar('RolActual', new RolActual())
    // A fresh RolActual has no role yet, and that already denies.
    expect(tienePermiso('pag.ventas.crear')).toBe(false)
    rol.fijarRol('vendedor')
    expect(tienePermiso('pag.ventas.crear')).toBe(true)
    rol.fijarPerfil(perfilSesionCerrada)
    expect(tienePermiso('mod.articulos')).toBe(false)
  })
})

describe('perfilDeJson', () => {
  it('takes the role’s rules when the list is empty, and the keys alone when it is not', () => {
    // A list of blanks counts as empty, so the role's rules apply.
    expect(perfilDeJson({ rol: 'VENDEDOR', permisos: [' '] })).toMatchObject({
      vende: true,
      verProveedor: true,
    })
    expect(perfilDeJson({ permisos: [] }).rol).toBe('INSTALADOR')
    expect(perfilDeJson({ rol: 'VENDEDOR', permisos: ['pag.ventas.crear'] })).toMatchObject({
      vende: true,
      cobra: false,
      verProveedor: false,
    })
    // Only a real boolean grants a field: the text 'true' doesn't.
    expect(
      perfilDeJson({ rol: 'VENDEDOR', permisos: ['mod.ventas'], campos: { verPrecioCompra: 'true' } }),
    ).toMatchObject({ verPrecioCompra: false })
  })

  it('gives a cashier who runs the shop by now all of it, whatever list she had before', () => {
    // permisos is left out because the two profiles may differ there; the remaining fields must
    // match.
    const { permisos: _, ...todo } = perfilDeRol('ADMINISTRADOR')
    expect(perfilDeJson({ rol: 'ADMINISTRADOR', permisos: ['pag.ventas.crear'] })).toMatchObject(todo)
  })

  it('refuses an answer whose list is no list', () => {
    expect(() => perfilDeJson({ rol: 'ADMINISTRADOR', permisos: 'todos' })).toThrow()
  })
})

describe('areas', () => {
  it('shows everything before the role service exists, then what the role may see', () => {
    expect(puedeVer('deudas')).toBe(true)
    registrar('RolActual', new RolActual()).fijarRol('VENDEDOR')
    expect(puedeVer('deudas')).toBe(false)
    expect(puedeVer('ventas')).toBe(true)
  })
})
