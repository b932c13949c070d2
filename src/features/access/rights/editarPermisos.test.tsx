// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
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

// An editor left over from the test before could answer to F2 on the window as well.
afterEach(cleanup)

/**
 * Shared by all tests; each one opens a test database anew, so he starts without rights of his
 * own.
 */
const idEmpleado = nuevoUuid()

beforeEach(async () => {
  await abrirBaseDePrueba()
  registrar('EstadoSesion', new EstadoSesion()).activarUsuarioLocal()
  // Saving goes through conceder, which throws for anybody who doesn't administer the shop.
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
})

/**
 * Gives back whatever dialog comes up, be it the editor or the warning that the rights haven't
 * arrived.
 */
async function abrir() {
  const antes = navegador.tope
  // Not awaited: the call waits for its dialog, which nobody has closed yet.
  void editarPermisos({ idEmpleado, nombre: 'Ana', rol: 'VENDEDOR' })
  await waitFor(() => expect(navegador.tope).not.toBe(antes))
  return navegador.tope!
}

/**
 * Draws the dialog's content under its own navigation entry, so that unsaved ticks are reported to
 * the very entry the test looks at.
 */
async function abrirEditor(cerrar = () => {}) {
  const entrada = await abrir()
  render(<ContextoEntrada value={entrada}>{entrada.dibujar!(cerrar)}</ContextoEntrada>, {
    wrapper: RaizInterfaz,
  })
  const [casilla] = await screen.findAllByRole('checkbox')
  return { entrada, casilla }
}

it('waits for what a new device hasn’t heard yet, and leaves what another one changes meanwhile', async () => {
  // Neither settings nor a download so far: yaLlegaron answers no and the warning opens.
  const nube = { puedeSincronizar: true, conAjustes: false, ultimaDescarga: undefined as Date | undefined }
  registrar('ServicioSincronizacion', nube as never)
  expect((await abrir()).argumentos).toContain('aún no llegan de la nube')
  await permisosDeEmpleados().conceder(idEmpleado, ['pag.ventas.crear', 'acc.ventas.descuento'])
  // A finished download is enough, though conAjustes is still false.
  nube.ultimaDescarga = new Date()
  const { casilla } = await abrirEditor()
  fireEvent.click(casilla!)
  // Plays the other device, which swaps descuento for cancelar while the editor is open.
  await permisosDeEmpleados().conceder(idEmpleado, ['pag.ventas.crear', 'acc.ventas.cancelar'])
  fireEvent.keyDown(window, { key: 'F2' })
  const claves = () => permisosDeEmpleados().clavesDe(idEmpleado)
  // The stored list has two keys until the save adds the new tick, so a third one shows that F2
  // has been dealt with.
  await waitFor(() => expect(claves().length).toBeGreaterThan(2))
  expect(claves()).toEqual(expect.arrayContaining(['pag.ventas.crear', 'acc.ventas.cancelar']))
  expect(claves()).not.toContain('acc.ventas.descuento')
})

it('what somebody has ticked waits when he goes to another section, and is saved by F2', async () => {
  const { entrada, casilla } = await abrirEditor()
  expect(entrada.alDejarPendiente).toBeUndefined()
  fireEvent.click(casilla!)
  expect(entrada.alDejarPendiente?.()).toMatchObject({ titulo: 'Permisos · Ana' })
  // The second click leads back to the set he started with, so nothing is pending any more.
  fireEvent.click(casilla!)
  expect(entrada.alDejarPendiente).toBeUndefined()

  fireEvent.click(casilla!)
  expect(permisosDeEmpleados().clavesDe(idEmpleado)).toEqual([])
  fireEvent.keyDown(window, { key: 'F2' })
  await waitFor(() => expect(permisosDeEmpleados().clavesDe(idEmpleado)).not.toEqual([]))
})

// No module has that word, only the authorisations do; the message about no results must stay away
// all the same.
it('finds under «crédito» what he may do with the owner’s consent', async () => {
  await abrirEditor()
  fireEvent.change(screen.getByPlaceholderText('Buscar un permiso'), { target: { value: 'crédito' } })
  await waitFor(() => expect(screen.queryByText('Dar descuentos')).toBeNull())
  expect(screen.getByText('Crédito especial')).toBeTruthy()
  expect(screen.queryByText('No hay permisos con esa palabra.')).toBeNull()
})

it('shows what the role allows once he has no more than that, and keeps to the role when that is saved', async () => {
  await permisosDeEmpleados().conceder(idEmpleado, ['acc.ventas.cancelar'])
  const cerrar = vi.fn()
  await abrirEditor(cerrar)
  const vender = screen.getByRole<HTMLInputElement>('checkbox', { name: /^Vender y cobrar/ })
  // His own list holds just acc.ventas.cancelar, and it replaces the role's rights instead of
  // adding to them.
  expect(vender.checked).toBe(false)
  fireEvent.click(screen.getByText('Restablecer rol'))
  await waitFor(() => expect(vender.checked).toBe(true))
  expect(cerrar).not.toHaveBeenCalled()
  // Saving with nothing touched stores the empty list again, not the role's keys that are ticked
  // on screen.
  fireEvent.click(screen.getByText('Guardar'))
  await waitFor(() => expect(cerrar).toHaveBeenCalled())
  expect(permisosDeEmpleados().clavesDe(idEmpleado)).toEqual([])
})
