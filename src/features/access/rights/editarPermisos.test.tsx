// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, it } from 'vitest'
import { nuevoUuid } from '#data/database/ids'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { RolActual } from '#nav/access/RolActual'
import { navegador } from '#nav/routes/navegador'
import { ContextoEntrada } from '#nav/routes/pagina'
import { registrar } from '#registry'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { editarPermisos } from './editarPermisos'
import { permisosDeEmpleados } from './PermisosEmpleado'

afterEach(cleanup)

it('what somebody has ticked waits when he goes to another section, and is saved by F2', async () => {
  await abrirBaseDePrueba()
  registrar('EstadoSesion', new EstadoSesion()).activarUsuarioLocal()
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  const idEmpleado = nuevoUuid()
  void editarPermisos({ idEmpleado, nombre: 'Ana', rol: 'VENDEDOR' })
  await waitFor(() => expect(navegador.tope).toBeDefined())
  const entrada = navegador.tope!
  render(<ContextoEntrada value={entrada}>{entrada.dibujar!(() => {})}</ContextoEntrada>, {
    wrapper: RaizInterfaz,
  })
  const [casilla] = await screen.findAllByRole('checkbox')
  expect(entrada.alDejarPendiente).toBeUndefined()
  fireEvent.click(casilla!)
  expect(entrada.alDejarPendiente?.()).toMatchObject({ titulo: 'Permisos · Ana' })
  fireEvent.click(casilla!)
  expect(entrada.alDejarPendiente).toBeUndefined()

  fireEvent.click(casilla!)
  expect(permisosDeEmpleados().clavesDe(idEmpleado)).toEqual([])
  fireEvent.keyDown(window, { key: 'F2' })
  await waitFor(() => expect(permisosDeEmpleados().clavesDe(idEmpleado)).not.toEqual([]))
})
