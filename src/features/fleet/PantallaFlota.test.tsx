// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeAll, expect, it, vi } from 'vitest'
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { RolActual } from '#nav/access/RolActual'
import { abrirEmergente, navegador } from '#nav/routes/navegador'
import { registrar } from '#registry'
import { Emergentes } from '#ui/dialogs/Emergentes'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { precargarVistas } from '#ui/vistaPerezosa'
import { diaLocal } from './diaLocal'
import { ListaAsignaciones, obtenerListaAsignaciones } from './ListaAsignaciones'
import { obtenerListaUnidades } from './ListaUnidades'
import PantallaFlota from './PantallaFlota'

// Runs once for all the tests here, and its promise is awaited before the first of them starts.
beforeAll(precargarVistas)
afterEach(() => {
  cleanup()
  // A copy of the stack is handed over, so that taking entries off cannot disturb the list being
  // gone through. Without this the screen that one test opened would still be on the stack in the
  // next.
  navegador.retirar([...navegador.pila])
})

// With both permissions all five tabs stay and the first one opens. Who only assigns loses
// Detalle, which leaves four, and starts at Recorridos although Unidades still stands before it.
// With neither, only the day sheet is left.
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

// The vehicle is given to the current user before the screen opens, so a text that calls it free
// would be wrong at any moment.
it('calls no vehicle free before it knows who has it', async () => {
  await abrirBaseDePrueba()
  registrar('EstadoSesion', new EstadoSesion())
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  const unidad = await obtenerListaUnidades().guardar(obtenerListaUnidades().nuevo({ nombre: 'Moto' }))
  await obtenerListaAsignaciones().asignar(unidad.idUuid, obtenerListaUsuarios().yo, diaLocal())
  // As after a start: the vehicles are read first.
  registrar('ListaAsignaciones', new ListaAsignaciones())
  render(<Emergentes />, { wrapper: RaizInterfaz })
  void abrirEmergente(() => <PantallaFlota />, { tipo: 'modal', nombre: 'flota' })
  const dicho = new Set<string>()
  // A look at the end would miss a text that stood there only briefly, so the whole body is noted
  // after each batch of changes. The set keeps equal texts once.
  const mirar = new MutationObserver(() => dicho.add(document.body.textContent ?? ''))
  mirar.observe(document.body, { childList: true, subtree: true, characterData: true })
  await screen.findByText(/8.5 L\/100 km/)
  mirar.disconnect()
  // Comparing the texts themselves, not a yes or no, makes a failure print what was said.
  expect([...dicho].filter(texto => /Sin chofer|Libre/.test(texto))).toEqual([])
})

it('whoever waits for what the others did asks for it', async () => {
  await abrirBaseDePrueba()
  registrar('EstadoSesion', new EstadoSesion())
  registrar('RolActual', new RolActual()).fijarPermisos('VENDEDOR', ['pag.flota.hoja_dia'])
  // Plain objects take the place of both services, and `as never` lets them past the registry's
  // types.
  registrar('MonitorConexion', { activo: true, revisada: true, enLinea: true } as never)
  const sincronizar = vi.fn()
  registrar('ServicioSincronizacion', { sincronizar } as never)
  render(<Emergentes />, { wrapper: RaizInterfaz })
  void abrirEmergente(() => <PantallaFlota />, { tipo: 'modal', nombre: 'flota' })
  fireEvent.click(await screen.findByRole('button', { name: 'Actualizar' }))
  // The call may come some time after the click, hence the wait.
  await vi.waitFor(() => expect(sincronizar).toHaveBeenCalledWith({ forzar: true }))
})
