/*
 * Checks which entries of the settings menu a profile gets, against the program's own places,
 * which the bare import loads for its side effects.
 */
import '#app/lugares'
import { expect, it } from 'vitest'
import { perfilDeJson, perfilDeRol } from '#nav/access/PerfilAcceso'
import { lugares } from '#nav/routes/lugares'
import { entradasPermitidas } from './entradasConfiguracion'

const titulos = (perfil: Parameters<typeof entradasPermitidas>[0]) =>
  entradasPermitidas(perfil).map(({ titulo }) => titulo)

it('shows everything to an administrator, and to a helper only what is everybody’s', () => {
  // Counts the places that have `ajustes` instead of naming a number, so a new settings page
  // doesn't break this.
  expect(titulos(perfilDeRol('ADMINISTRADOR'))).toHaveLength(
    lugares().filter(({ ajustes }) => ajustes).length,
  )
  // The order counts too: `toEqual` compares the sorted list position by position.
  expect(titulos(perfilDeRol('COBRADOR'))).toEqual([
    'Ajustes generales',
    'Impresoras',
    'Ayuda',
    'Sincronización',
    'Privacidad',
    'Pantalla del cliente',
    'Consola del sistema',
    'Consola GPS',
  ])
})

// Each row gives the only permission held, a title it must open and one it must not.
it.each([
  [['pag.empresa.datos'], 'Datos de empresa', 'Correo'],
  [['acc.usuarios.admin'], 'Sucursales', 'Datos de empresa'],
  [['pag.ventas.crear'], 'Báscula', 'Usuarios'],
])('%j opens %s and not %s', (permisos, si, no) => {
  const vistos = titulos(perfilDeJson({ rol: 'VENDEDOR', permisos }))
  expect([vistos.includes(si), vistos.includes(no)]).toEqual([true, false])
})

it('keeps the card terminal for the owner, also from a super-administrator', () => {
  const vistos = titulos({ ...perfilDeRol('INSTALADOR'), esSuperAdmin: true })
  expect(vistos).toContain('Inteligencia artificial')
  expect(vistos).not.toContain('Terminal Mercado Pago')
})
