/*
 * Checks that a device which changes settings before its first synchronization neither overwrites
 * what the shop already has in the cloud nor stays ignorant of it. The setup writes the shop's
 * settings straight into the cloud's store, signs the device in and registers its services. Each
 * test acts first, then calls oirDeLaNube and compares the outcome in the cloud, on the device, or
 * both.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { anotar, vivas } from '#cloud/filas'
import { crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { nuevoUuid } from '#data/database/ids'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { MonitorConexion } from '#data/sync/MonitorConexion'
import { entrarDePrueba } from '#data/sync/pruebas'
import { ServicioSincronizacion } from '#data/sync/ServicioSincronizacion'
import { ServicioModulos } from '#nav/access/ServicioModulos'
import { fijarLugares } from '#nav/routes/lugares'
import { navegador } from '#nav/routes/navegador'
import { buscar, registrar } from '#registry'
import { ConfiguracionNegocio } from './ConfiguracionNegocio'
import { nuevoFormularioEmpresa } from './company/formularioEmpresa'
import { cambiarModulo } from './modules/cambiarModulo'
import { pedirModulo } from './modules/pedirModulo'

let nube: ServidorNube
let negocio: string

/**
 * Writes a settings row on the server side, without going through the device. It needs negocio,
 * which the setup fills in from the new account.
 */
const poner = (campos: Record<string, unknown>) =>
  anotar(nube.nube.almacen, negocio, { tabla: 'configuracion', id: nuevoUuid(), campos })
/**
 * Gives undefined when no live row has that key.
 */
const enNube = (cual: string) =>
  vivas(nube.nube.almacen, negocio, 'configuracion').find(({ clave }) => clave === cual)

/** A new device of a shop, before it has heard how that is set up. */
beforeEach(async () => {
  nube = new ServidorNube()
  await nube.escuchar()
  const cuenta = { correo: 'ana@x.mx', contrasena: 'secreta123', negocio: 'Ferretería' }
  negocio = crearCuenta(nube.nube, cuenta).negocio
  // The modules go in as JSON text here, while the first test expects an object in the same field
  // after synchronizing.
  const valor = JSON.stringify({ nueva_venta: true, deudas: true, cfdi: true, tipo_negocio: 'ferreteria' })
  poner({ clave: 'modulos', valor })
  poner({ clave: 'negocio', nombre_comercial: 'La Esquina', direccion: 'Calle 5', telefono: '3312345678' })
  await entrarDePrueba(nube.url)
  // The three module routes carry the name of their module and the first route carries none. The
  // cleanup empties the list again, so no test leaves its places to the next.
  fijarLugares([
    { ruta: '/modulos-vavo', pagina: vi.fn() },
    ...['promociones', 'variantes', 'cfdi'].map(modulo => ({ ruta: `/${modulo}`, modulo, pagina: vi.fn() })),
  ])
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('ServicioModulos', new ServicioModulos())
  registrar('ServicioSincronizacion', new ServicioSincronizacion())
  // Waits for the initial load, so that a test doesn't change settings halfway through it.
  await registrar('ConfiguracionNegocio', new ConfiguracionNegocio()).carga
})
afterEach(async () => {
  fijarLugares([])
  buscar('ConfiguracionNegocio').alCerrar()
  await nube.cerrar()
})

const oirDeLaNube = async () => {
  // The monitor is registered only here, so whatever a test did earlier happened before the device
  // was told that it is online.
  registrar('MonitorConexion', new MonitorConexion()).enLinea = true
  await buscar('ServicioSincronizacion').sincronizar()
}

it('what is switched on a new device at once takes no module from the shop', async () => {
  // Neither of these two modules is in the cloud's row, and the device hasn't heard of deudas or
  // cfdi. The result must be the union of both sides.
  await cambiarModulo('promociones', true)
  await cambiarModulo('variantes', true)
  await oirDeLaNube()
  await buscar('ServicioSincronizacion').sincronizar()
  const todos = { deudas: true, cfdi: true, promociones: true, variantes: true }
  expect(enNube('modulos')?.valor).toMatchObject({ ...todos, tipo_negocio: 'ferreteria' })
  expect(buscar('ServicioModulos')).toMatchObject({ giro: 'ferreteria', interruptores: todos })
})

it('another name, given there at once, leaves the address of the shop as it is', async () => {
  const formulario = nuevoFormularioEmpresa()
  // Only the name is changed. The address and the phone are still unknown to this device, and must
  // not reach the cloud as blanks.
  formulario.cambiar('nombreEmpresa', 'La Nueva Esquina')
  await formulario.guardar()
  await oirDeLaNube()
  const datos = { nombre_comercial: 'La Nueva Esquina', direccion: 'Calle 5', telefono: '3312345678' }
  expect(enNube('negocio')).toMatchObject(datos)
  expect(buscar('PreferenciasApp').empresaDireccion).toBe('Calle 5')
})

it('a module that turns out to be on is opened without an answer', async () => {
  // Not awaited yet: the promise stays open together with what it shows on top, until
  // synchronizing reveals that cfdi is on. That alone must settle it with true and close it.
  const abierto = pedirModulo('cfdi')
  expect(navegador.tope).toBeDefined()
  await oirDeLaNube()
  expect(await abierto).toBe(true)
  expect(navegador.tope).toBeUndefined()
})
