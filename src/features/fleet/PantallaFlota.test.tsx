// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, beforeAll, expect, it } from 'vitest'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { RolActual } from '#nav/access/RolActual'
import { abrirEmergente, navegador } from '#nav/routes/navegador'
import { registrar } from '#registry'
import { Emergentes } from '#ui/dialogs/Emergentes'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { precargarVistas } from '#ui/vistaPerezosa'
import PantallaFlota from './PantallaFlota'

beforeAll(precargarVistas)
afterEach(() => {
  cleanup()
  navegador.retirar([...navegador.pila])
})

it.each([
  [['mod.flota', 'pag.flota.unidades', 'acc.flota.asignar'], 5, 'Unidades'],
  [['mod.flota', 'acc.flota.asignar'], 4, 'Recorridos'],
  [['pag.flota.hoja_dia'], 1, 'Hoja del día'],
])('whoever may %j has %i tabs and begins with "%s"', async (permisos, cuantas, primera) => {
  await abrirBaseDePrueba()
  registrar('EstadoSesion', new EstadoSesion())
  registrar('RolActual', new RolActual()).fijarPermisos('VENDEDOR', permisos)
  render(<Emergentes />, { wrapper: RaizInterfaz })
  void abrirEmergente(() => <PantallaFlota />, { tipo: 'modal', nombre: 'flota' })
  expect(await screen.findAllByRole('tab')).toHaveLength(cuantas)
  expect(screen.getByRole('tab', { selected: true }).textContent).toContain(primera)
})
