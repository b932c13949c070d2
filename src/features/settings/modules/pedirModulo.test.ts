/*
 * Runs cambiarModulo and pedirModulo against a real ServidorNube started for each test. The setup
 * stores the shop's modules in the cloud and registers fresh services on the device; a test then
 * switches or requests a module and calls oirDeLaNube to bring the cloud's state in. What it does
 * before that call stands for a device acting on its own, ignorant state.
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
import { ConfiguracionNegocio } from '../ConfiguracionNegocio'
import { cambiarModulo } from './cambiarModulo'
import { pedirModulo } from './pedirModulo'

let nube: ServidorNube
let negocio: string

/** A new device of a shop that has its modules, before it has heard of them. */
beforeEach(async () => {
  nube = new ServidorNube()
  await nube.escuchar()
  const cuenta = { correo: 'ana@x.mx', contrasena: 'secreta123', negocio: 'Ferretería' }
  negocio = crearCuenta(nube.nube, cuenta).negocio
  const valor = JSON.stringify({ nueva_venta: true, deudas: true, cfdi: true, tipo_negocio: 'ferreteria' })
  const campos = { clave: 'modulos', valor }
  anotar(nube.nube.almacen, negocio, { tabla: 'configuracion', id: nuevoUuid(), campos })
  await entrarDePrueba(nube.url)
  // pedirModulo checks the guards of '/modulos-vavo' before it opens its question, so that route
  // has to be among the places.
  fijarLugares([
    { ruta: '/modulos-vavo', pagina: vi.fn() },
    ...['promociones', 'variantes', 'cfdi'].map(modulo => ({ ruta: `/${modulo}`, modulo, pagina: vi.fn() })),
  ])
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('ServicioModulos', new ServicioModulos())
  registrar('ServicioSincronizacion', new ServicioSincronizacion())
  // Waits for the configuration to finish loading, so that no test starts halfway through it.
  await registrar('ConfiguracionNegocio', new ConfiguracionNegocio()).carga
})
afterEach(async () => {
  fijarLugares([])
  buscar('ConfiguracionNegocio').alCerrar()
  await nube.cerrar()
})

const oirDeLaNube = async () => {
  registrar('MonitorConexion', new MonitorConexion()).enLinea = true
  await buscar('ServicioSincronizacion').sincronizar()
}

it('what is switched on a new device at once takes no module from the shop', async () => {
  await cambiarModulo('promociones', true)
  await cambiarModulo('variantes', true)
  await oirDeLaNube()
  await buscar('ServicioSincronizacion').sincronizar()
  const fila = vivas(nube.nube.almacen, negocio, 'configuracion').find(({ clave }) => clave === 'modulos')
  const todos = { deudas: true, cfdi: true, promociones: true, variantes: true }
  // The cloud began with deudas and cfdi, the device added promociones and variantes: all four
  // must survive the merge. toMatchObject ignores further keys, such as nueva_venta.
  expect(fila?.valor).toMatchObject({ ...todos, tipo_negocio: 'ferreteria' })
  expect(buscar('ServicioModulos')).toMatchObject({ giro: 'ferreteria', interruptores: todos })
})

it('a module that turns out to be on is opened without an answer', async () => {
  // Not awaited here: the promise settles only once the question is closed, which the sync below
  // brings about.
  const abierto = pedirModulo('cfdi')
  expect(navegador.tope).toBeDefined()
  await oirDeLaNube()
  // The question closes without a yes, yet the result is true because pedirModulo looks at the
  // module's state again before it looks at the answer.
  expect(await abierto).toBe(true)
  expect(navegador.tope).toBeUndefined()
})
