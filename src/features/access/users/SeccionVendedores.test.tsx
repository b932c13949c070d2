// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, it } from 'vitest'
import type { UsuarioLocal } from '#data/session/UsuariosLocales'
import { RolActual } from '#nav/access/RolActual'
import { registrar } from '#registry'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { SeccionVendedores } from './SeccionVendedores'
import type { Vendedores } from './vendedores'

// Takes the page down after each case. Otherwise the second would find "lupita" twice, and
// `getByText` fails on more than one match.
afterEach(cleanup)

it.each([
  ['pag.usuarios.admin', 0],
  ['acc.usuarios.admin', 4],
])('with %s alone there are %i things to do with the sellers', (clave, cuantas) => {
  const rol = new RolActual()
  // Registered before drawing, since the section decides while it draws which controls to show.
  registrar('RolActual', rol)
  rol.fijarPermisos('VENDEDOR', [clave])
  const lupita = { id: -1, usuario: 'lupita', activo: true } as UsuarioLocal
  render(<SeccionVendedores vendedores={{ lista: [lupita] } as unknown as Vendedores} />, {
    wrapper: RaizInterfaz,
  })
  screen.getByText('lupita')
  // The four are two buttons and a switch in the row of the seller, and "Agregar vendedor" below
  // it. Without the right his name is still there to read.
  expect([...screen.queryAllByRole('button'), ...screen.queryAllByRole('switch')]).toHaveLength(cuantas)
})
