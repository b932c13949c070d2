/*
 * Drives the PIN dialogs against a cloud server that runs inside the test, with an account made
 * anew for each test and a session opened by the helper. A dialog is started without awaiting it,
 * its questions are answered one by one through the navigation stack, and only then is its result
 * awaited.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { esPinDeLaCuenta, subirPinCuenta, tienePinLaCuenta } from '#data/session/pinDeLaCuenta'
import { entrarDePrueba } from '#data/sync/pruebas'
import { navegador } from '#nav/routes/navegador'
import { buscar } from '#registry'
import { abrirNuevoVendedor } from '../users/dialogosVendedor'
import { abrirPinPropio } from './DialogoPinPropio'

let nube: ServidorNube
beforeEach(async () => {
  // The clock is asked anew on each call, so a Date that a test fakes later ages the server's
  // sessions too.
  nube = new ServidorNube({ reloj: () => Date.now() })
  await nube.escuchar()
  crearCuenta(nube.nube, { correo: 'ana@x.mx', contrasena: 'secreta123', negocio: 'Abarrotes Ana' })
  await entrarDePrueba(nube.url)
})
afterEach(() => {
  vi.useRealTimers()
  return nube.cerrar()
})

/** The question that stands open now, answered. */
async function responder(respuesta: unknown): Promise<void> {
  // Polls until something that isn't a page lies on the stack. Awaiting the dialog before
  // answering would hang, since nobody else answers it.
  const entrada = await vi.waitUntil(() => navegador.pila.find(({ esPagina }) => !esPagina))
  navegador.cerrarEntrada(entrada, respuesta)
}

it('whose account has a PIN already hears of it before he makes another', async () => {
  const token = buscar('EstadoSesion').token!
  await subirPinCuenta(token, '2468')
  expect(await tienePinLaCuenta(token)).toBe(true)
  // Who goes back has the same as before.
  expect(await Promise.all([abrirPinPropio(false), responder(undefined)])).toEqual([false, undefined])
  const propio = abrirPinPropio(false)
  await responder(true)
  await responder('2468')
  expect(await propio).toBe(true)
  expect(buscar('ServicioSesion').tienePin).toBe(true)
})

it('who needs one for his sellers types the one of his account, too', async () => {
  const token = buscar('EstadoSesion').token!
  await subirPinCuenta(token, '2468')
  const alta = abrirNuevoVendedor({} as never)
  await responder('2468')
  // Without this wait the next answer could land on the PIN question while that still lies on the
  // stack.
  await vi.waitUntil(() => buscar('EstadoAcceso').tieneClaveLocal)
  // His seller's name comes next.
  await responder(undefined)
  await alta
  expect(await esPinDeLaCuenta(token, '2468')).toBe(true)
})

it('a session that ran out while he was at work hides no PIN', async () => {
  await subirPinCuenta(buscar('EstadoSesion').token!, '2468')
  // Moves the date one hour on (3,600,000 ms) and leaves real timers alone, so polling and network
  // calls go on.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 3_600_000 })
  const propio = abrirPinPropio(false)
  await responder(true)
  await responder('2468')
  expect(await propio).toBe(true)
})

it('the PIN that he chooses then is that of his account at once', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 3_600_000 })
  await buscar('ServicioSesion').cambiarPin('1357')
  expect(await esPinDeLaCuenta(buscar('EstadoSesion').token!, '1357')).toBe(true)
})
