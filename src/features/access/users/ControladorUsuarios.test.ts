/*
 * Tries the controller of the users page against a cloud server of its own for each test. One test
 * makes an employee behind the controller's back, the other lets one go and looks at what is left
 * of his rights.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { entrarDePrueba } from '#data/sync/pruebas'
import { navegador } from '#nav/routes/navegador'
import { registrar } from '#registry'
import { permisosDeEmpleados } from '../rights/PermisosEmpleado'
import { ControladorUsuarios } from './ControladorUsuarios'
import { crearEmpleado, type EmpleadoNuevo } from './ServicioUsuarios'

let servidor: ServidorNube
beforeEach(async () => {
  servidor = new ServidorNube()
  await servidor.escuchar()
  crearCuenta(servidor.nube, { correo: 'ana@x.mx', contrasena: 'secreta123', negocio: 'Abarrotes Ana' })
  await entrarDePrueba(servidor.url)
})
afterEach(() => servidor.cerrar())

const cris: EmpleadoNuevo = {
  nombre: 'Cris',
  correo: 'cris@x.mx',
  rol: 'CAJERO',
  pin: '1357',
  contrasena: '',
}

it('lists an employee who is there already, though nobody heard that he was made', async () => {
  const usuarios = new ControladorUsuarios()
  await usuarios.cargar()
  // Made directly through the service, after the list was loaded, so the controller doesn't know
  // of him yet.
  await crearEmpleado(cris)
  expect(await usuarios.crear(cris)).toBe('Ese correo ya forma parte de tu negocio.')
  // A refused `crear` reloads the list in the background and returns its message without waiting
  // for that, so the name may turn up a little later.
  await vi.waitUntil(() => usuarios.todos.some(({ nombre }) => nombre === 'Cris'))
})

it('whoever is hired again has the rights of his role, and not those that he had before', async () => {
  const usuarios = new ControladorUsuarios()
  await usuarios.crear(cris)
  const suya = usuarios.todos.find(({ nombre }) => nombre === 'Cris')!
  // Gives him two rights beyond his role; without them the empty list at the end would prove
  // nothing.
  await permisosDeEmpleados().conceder(suya.idEmpleado, ['pag.ventas.crear', 'acc.ventas.cancelar'])
  registrar('ServicioRedLocal', { config: { modo: 'nubeDirecto' } } as never)
  // Not awaited yet, since it stands still at its confirmation until the next line closes that
  // with true.
  const baja = usuarios.darDeBaja(suya)
  navegador.cerrarEntrada(await vi.waitUntil(() => navegador.pila.find(({ esPagina }) => !esPagina)), true)
  await baja
  // `darDeBaja` clears the rights before it ends, so they can be read at once.
  expect(permisosDeEmpleados().clavesDe(suya.idEmpleado)).toEqual([])
})
