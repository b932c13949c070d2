import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { subir } from '#cloud/filas'
import { agregarPersona, crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { ClienteApi } from '#data/cloud/ClienteApi'
import { nuevoUuid } from '#data/database/ids'
import { entrarDePrueba } from '#data/sync/pruebas'
import { vaciarRegistro } from '#registry'
import { PersonalSucursales } from './PersonalSucursales'

let servidor: ServidorNube
const norte = nuevoUuid()
beforeEach(async () => {
  servidor = new ServidorNube()
  await servidor.escuchar()
  const { nube } = servidor
  const { negocio } = crearCuenta(nube, { correo: 'ana@x.mx', contrasena: 'secreta123', negocio: 'Ana' })
  const { cuenta } = crearCuenta(nube, { correo: 'beto@x.mx', nombre: 'Beto', negocio: 'Otro' })
  agregarPersona(nube, negocio, cuenta, 'encargado')
  subir(nube.almacen, negocio, 'dueno', [{ tabla: 'sucursales', id: norte, campos: { nombre: 'Norte' } }])
  // Signing in has to come before the controller is made, which loads in its constructor only if
  // there is a session token.
  await entrarDePrueba(servidor.url)
})
afterEach(async () => {
  vaciarRegistro()
  await servidor.cerrar()
})

test('who serves where is read, changed and read again; without network it says so, and nothing moves', async () => {
  const personal = new PersonalSucursales()
  // The constructor doesn't wait for its first load, so the test must.
  await vi.waitFor(() => expect(personal.cargando).toBe(false))
  // A function, because each load puts new objects in the list; one kept from before would show
  // old branches.
  const beto = () => personal.empleados[0]!
  expect([personal.empleados.length, beto().nombre, beto().rol]).toEqual([1, 'Beto', 'encargado'])
  const [sucursal] = personal.sucursales
  expect(sucursal).toEqual({ id: norte, nombre: 'Norte' })
  await personal.asignar(beto(), sucursal!, true)
  expect(beto().sucursales.has(norte)).toBe(true)

  // Fails once only: the first removal is refused and Beto keeps the branch, the same call
  // repeated goes through.
  servidor.fallar({ ruta: 'POST /v1/personal/asignar', veces: 1, estado: 503 })
  await personal.asignar(beto(), sucursal!, false)
  expect(beto().sucursales.has(norte)).toBe(true)
  await personal.asignar(beto(), sucursal!, false)
  expect(beto().sucursales.has(norte)).toBe(false)

  // A reply cut short must leave a message and end the loading state too.
  servidor.fallar({ ruta: 'GET /v1/personal/sucursales', respuesta: 'cortada' })
  await personal.cargar()
  expect([personal.falla, personal.cargando]).toEqual([expect.stringMatching(/\w/), false])
})

test('what was read before another box was changed says nothing, though it arrives last', async () => {
  const personal = new PersonalSucursales()
  await vi.waitFor(() => expect(personal.cargando).toBe(false))
  let llegar = (_: unknown) => {}
  const vieja = new Promise<unknown>(cumplir => {
    llegar = cumplir
  })
  // Replaced only after the first load, so that the two prepared answers go to the two calls
  // below, in that order.
  const pedir = vi.spyOn(ClienteApi.prototype, 'get')
  pedir.mockReturnValueOnce(vieja)
  pedir.mockResolvedValueOnce({ empleados: [{ nombre: 'Beto', sucursales: [{ id_sucursal: norte }] }] })
  const primera = personal.cargar()
  await personal.cargar()
  // The older answer arrives last and gives Beto no branches. Were it applied, the check below
  // would find his set empty.
  llegar({ empleados: [{ nombre: 'Beto' }] })
  await primera
  expect(personal.empleados[0]!.sucursales.has(norte)).toBe(true)
  pedir.mockRestore()
})
