/*
 * Sets up a shop with a terminal for tests, against a test cloud that really listens on an
 * address. `tiendaConTerminal` comes first: it signs in and registers the payment services.
 * `abrirMostrador` then adds what selling needs, and the remaining helpers work on what those two
 * registered. State is shared through the registry, so registering a service anew changes what
 * later lookups find.
 */
import type { ReactElement } from 'react'
import { vi } from 'vitest'
import { crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { MonitorConexion } from '#data/sync/MonitorConexion'
import { entrarDePrueba } from '#data/sync/pruebas'
import { ServicioSincronizacion } from '#data/sync/ServicioSincronizacion'
import { ListaArticulos } from '#features/catalogue/ListaArticulos'
import { ListaClientes } from '#features/customers/ListaClientes'
import { ServicioCaja } from '#features/sales/cash/ServicioCaja'
import { ListaVentas } from '#features/sales/ListaVentas'
import { ServicioVentas } from '#features/sales/ServicioVentas'
import { ServicioModulos } from '#nav/access/ServicioModulos'
import { navegador } from '#nav/routes/navegador'
import { buscar, registrar } from '#registry'
import { CobroEnCurso, type CobroPedido } from './charge/CobroEnCurso'
import { CobrosAbiertos } from './charge/CobrosAbiertos'
import { ServicioMercadoPago } from './ServicioMercadoPago'

/**
 * Has to be an id that the test cloud reports, since the terminal is looked for first and then
 * changed by this id.
 */
export const TERMINAL = 'PAX_A910__1'

/** For tests: a shop that charges by one terminal, "Mostrador", with a stand-in of the cloud. */
export async function tiendaConTerminal() {
  const nube = new ServidorNube()
  // The address exists once the server listens, and signing in needs both the address and the
  // account.
  await nube.escuchar()
  crearCuenta(nube.nube, { correo: 'ana@x.mx', contrasena: 'secreta123', negocio: 'Abarrotes Ana' })
  await entrarDePrueba(nube.url)
  registrar('MonitorConexion', new MonitorConexion()).enLinea = true
  const servicio = registrar('ServicioMercadoPago', new ServicioMercadoPago())
  registrar('CobrosAbiertos', new CobrosAbiertos())
  // The order counts: the key is saved before the cloud is asked for terminals, and a terminal is
  // found before it gets its name and is switched on. The last read brings the config up to date
  // with all of that.
  await servicio.guardarConfig({
    accessToken: 'secreto-1234',
    webhookSecret: '',
    activo: true,
    modoPrueba: true,
  })
  await servicio.buscarTerminales()
  await servicio.cambiarTerminal(TERMINAL, { alias: 'Mostrador', activo: true })
  await servicio.leerConfig()
  // The caller owns the server and has to close it.
  return nube
}

/** … and sells. */
export async function abrirMostrador() {
  // Windows left open by an earlier test go first. A copy is passed, so the stack may shrink while
  // the list is walked.
  navegador.retirar([...navegador.pila])
  // Frames become plain timers, so code that waits for a frame goes on where nothing is painted.
  vi.stubGlobal('requestAnimationFrame', setTimeout)
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('ServicioModulos', new ServicioModulos())
  registrar('ServicioVentas', new ServicioVentas())
  registrar('ListaArticulos', new ListaArticulos())
  registrar('ListaClientes', new ListaClientes())
  // Both this list and the till are awaited, so a test doesn't start on half-read data.
  await registrar('ListaVentas', new ListaVentas()).carga
  await registrar('ServicioCaja', new ServicioCaja()).lectura
  registrar('ServicioSincronizacion', new ServicioSincronizacion({}))
}

/**
 * One way only: sales go up, and nothing comes down that could change what the test has set.
 */
export const subir = () => buscar('ServicioSincronizacion').sincronizar({ bajar: false, forzar: true })

/** The program starts again: only what was written down is known. */
export const reiniciarCobros = () => registrar('CobrosAbiertos', new CobrosAbiertos())

/**
 * Looked up at each call, so after `reiniciarCobros` it gives the new instance and not the one
 * from before.
 */
export const abiertos = () => buscar('CobrosAbiertos')

/** The window that came up to charge, without its view. */
export async function enVentana(): Promise<CobroEnCurso> {
  // `waitUntil` gives back the first truthy value, here the entry itself. It looks every
  // millisecond, so a short-lived window isn't missed.
  const entrada = await vi.waitUntil(() => navegador.tope?.nombre === 'cobro-terminal' && navegador.tope, {
    interval: 1,
  })
  // The entry is drawn to an element that is never mounted; just its props are read, to get at the
  // request the caller made.
  const { pedido } = (entrada.dibujar!(() => {}) as ReactElement<{ pedido: CobroPedido }>).props
  // Closing passes the charge on through the entry, so whoever opened the window gets its result
  // as from the real view.
  const ventana = new CobroEnCurso(pedido, cobro => navegador.cerrarEntrada(entrada, cobro))
  await ventana.iniciar()
  return ventana
}
