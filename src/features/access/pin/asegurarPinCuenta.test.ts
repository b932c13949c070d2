/*
 * Plays the typing of an existing account PIN against a test server that fails at the moment of
 * checking, and reads the notice the user gets.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { entrarDePrueba } from '#data/sync/pruebas'
import { navegador } from '#nav/routes/navegador'
import { buscar } from '#registry'
import { avisos } from '#ui/dialogs/avisos'
import { escribirPinExistente } from './asegurarPinCuenta'

let servidor: ServidorNube
beforeEach(async () => {
  servidor = new ServidorNube()
  await servidor.escuchar()
  crearCuenta(servidor.nube, { correo: 'ana@x.mx', contrasena: 'secreta123', negocio: 'Abarrotes Ana' })
  await entrarDePrueba(servidor.url)
})
afterEach(() => servidor.cerrar())

/**
 * The question is the first entry on the navigation stack that isn't a page; it may take a while
 * to appear.
 */
const pregunta = () => vi.waitUntil(() => navegador.pila.find(({ esPagina }) => !esPagina), 10_000)

it('calls no PIN a wrong one that the cloud couldn’t check', async () => {
  await buscar('ServicioSesion').cambiarPin('2468')
  // One failure, set after the PIN was saved. The PIN typed next is the right one, so calling it
  // wrong would be untrue.
  servidor.fallar({ ruta: 'POST /v1/cuenta/pin/verificar', estado: 503, veces: 1 })
  const escrito = escribirPinExistente()
  navegador.cerrarEntrada(await pregunta(), '2468')
  await escrito
  expect(avisos.banner?.mensaje).toContain('No se pudo comprobar')
})
