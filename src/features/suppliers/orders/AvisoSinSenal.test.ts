/*
 * Checks `reintentar` against a test server whose answers are first cut off and then restored,
 * reading the outcome from the notice banner. The order of the setup matters: session first, then
 * the registered lists and services, then an order that is saved and sent up before the failure
 * begins.
 */
import { afterEach, expect, it } from 'vitest'
import { crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { MonitorConexion } from '#data/sync/MonitorConexion'
import { entrarDePrueba } from '#data/sync/pruebas'
import { ServicioSincronizacion } from '#data/sync/ServicioSincronizacion'
import { ListaArticulos } from '#features/catalogue/ListaArticulos'
import { ServicioArticulos } from '#features/catalogue/ServicioArticulos'
import { registrar } from '#registry'
import { avisos } from '#ui/dialogs/avisos'
import { ListaProveedores } from '../ListaProveedores'
import { reintentar } from './AvisoSinSenal'
import { pedirPedido } from './permisoPedido'
import { ServicioPedidosProveedor } from './ServicioPedidosProveedor'

const servidor = new ServidorNube()
afterEach(() => servidor.cerrar())

it('sends what was ticked off as soon as somebody says that the signal is back', async () => {
  await servidor.escuchar()
  crearCuenta(servidor.nube, { correo: 'ana@x.mx', contrasena: 'secreta123', negocio: 'Abarrotes Ana' })
  await entrarDePrueba(servidor.url)
  await registrar('ListaArticulos', new ListaArticulos()).carga
  registrar('ListaProveedores', new ListaProveedores())
  const monitor = registrar('MonitorConexion', new MonitorConexion())
  const sincronizacion = registrar('ServicioSincronizacion', new ServicioSincronizacion({}))
  await monitor.iniciar()

  const permiso = (await pedirPedido(''))!
  const clavo = await new ServicioArticulos().crearArticuloLocal({ nombre: 'Clavo' })
  const servicio = new ServicioPedidosProveedor()
  const pedido = await servicio.crear('', [{ articulo: clavo, cantidad: 5 }], permiso)
  // Sends the new order up while the server still answers, so that the later count has to do with
  // the tick alone.
  await sincronizacion.sincronizar({ bajar: false })
  servidor.fallar({ respuesta: 'cortada' })
  // One look that fails may be chance.
  await monitor.comprobar()
  expect(await monitor.comprobar()).toBe(false)
  const vistas = servicio.lineasDe(pedido)
  // Ticked copies, because saving takes the lines as they were seen beside the changed ones.
  const marcadas = vistas.map(linea => ({ ...linea, marcado: true }))
  await servicio.guardarLineas(pedido, marcadas, vistas, permiso)

  // Nothing could leave the queue, so the count is the same before and after, and a difference of
  // 0 gives the "no signal" text.
  await reintentar(marcadas)
  expect(avisos.banner?.mensaje).toContain('Aún no hay señal')
  servidor.sinFallas()
  // One tick waited before and none does after: 1 - 0 = 1, the number in the banner.
  await reintentar(marcadas)
  expect(avisos.banner?.mensaje).toBe('Palomitas sincronizadas (1)')
  monitor.detener()
})
