/*
 * Sends attachments to a cloud server that the test starts and tells to refuse chosen requests.
 * The helper signs in, adds photos and returns the uploader; the tests then call subir and compare
 * what the server holds with what the queue still has.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { PreferenciasNegocio } from '#data/settings/PreferenciasNegocio'
import { apurarCola, descartarRegistro, leerCola } from '#data/sync/cuidarCola'
import { entrarDePrueba } from '#data/sync/pruebas'
import { buscar, registrar, vaciarRegistro } from '#registry'
import { Adjuntos, adjuntosPorSubir } from './Adjuntos'
import { SincronizadorMedia } from './SincronizadorMedia'
import * as subida from './subirMedio'

let servidor: ServidorNube
afterEach(async () => {
  vaciarRegistro()
  await servidor.cerrar()
})

async function entrarConFotos(cuantas: number, antes?: () => Promise<unknown>) {
  servidor = new ServidorNube()
  await servidor.escuchar()
  crearCuenta(servidor.nube, { correo: 'ana@x.mx', contrasena: 'secreta123', negocio: 'Abarrotes Ana' })
  await entrarDePrueba(servidor.url, antes)
  const de = new Adjuntos({ de: 'x', id: 'a' })
  // Photo n holds the single byte n, so the first byte of each stored content tells which photos
  // arrived.
  for (let n = 1; n <= cuantas; n++)
    await de.agregar({ nombre: `${n}.jpg`, tipo: 'image/jpeg', bytes: Uint8Array.of(n) })
  const enNube = () =>
    servidor.nube.almacen
      .todas<{ contenido: Buffer }>('SELECT contenido FROM medios')
      .map(m => m.contenido[0])
  return { de, enNube, medios: new SincronizadorMedia([adjuntosPorSubir]) }
}

test('a photo that the cloud refuses is counted, tried eight times, and left to the user; it holds up no other', async () => {
  const { de, enNube, medios } = await entrarConFotos(2)
  const cola = buscar('ColaOutbox')
  servidor.fallar({ ruta: 'POST /v1/medios', veces: 1, estado: 413 })
  await medios.subir()
  // Photo 1 met the one refusal and keeps its entry; the loop went on to photo 2.
  expect([enNube(), cola.pendientes]).toEqual([[2], 1])
  // Its time hasn't come: nothing is sent.
  await medios.subir()
  expect(enNube()).toEqual([2])

  servidor.fallar({ ruta: 'POST /v1/medios', veces: 99, estado: 413 })
  // Seven more refusals on top of the first make eight. A 413 is below 500, so the attempts aren't
  // held at six as they are for server errors.
  for (let vez = 1; vez < 8; vez++) {
    await apurarCola()
    await medios.subir()
  }
  const { rechazadas } = await leerCola()
  expect(rechazadas).toMatchObject([
    { intentos: 8, error: expect.stringMatching(/^No se pudo subir la foto \(.*HTTP 413\)/) },
  ])
  expect([cola.pendientes, cola.conflictos]).toEqual([1, 1])

  await descartarRegistro(rechazadas[0]!)
  // The first run calls dejarAqui for the discarded photo and deletes its entry. The second shows
  // that it stays away: a photo still listed without an entry would be queued as new.
  for (const _ of [1, 2]) await medios.subir()
  expect([cola.pendientes, de.todos.map(({ soloAqui }) => soloAqui)]).toEqual([0, [true, false]])
})

test('a paper that a cloud with room for pictures alone refuses stays here, and nobody is asked about it', async () => {
  const { de, medios } = await entrarConFotos(0)
  await de.agregar({ nombre: 'factura.pdf', tipo: 'application/pdf', bytes: Uint8Array.of(9) })
  servidor.fallar({ ruta: 'POST /v1/medios', veces: 1, estado: 422 })
  await medios.subir()
  // An error out of the photo's or paper's subir would have left a failed entry; none pending
  // means the refusal was settled before that.
  expect([buscar('ColaOutbox').pendientes, de.todos[0]!.soloAqui]).toEqual([0, true])
})

test('without a line nothing is held against a photo, and it goes by itself later on', async () => {
  const { enNube, medios } = await entrarConFotos(1)
  servidor.fallar({ ruta: 'POST /v1/medios', veces: 1, estado: 429 })
  // Set before subir, so that the one-minute retry lands on the fake clock and can be fired at
  // once.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  await medios.subir()
  // This refusal ends the run before marcarFallida, hence no attempt is counted.
  expect((await leerCola()).abiertas).toMatchObject([{ intentos: 0, estado: 'pendiente' }])
  vi.runOnlyPendingTimers()
  vi.useRealTimers()
  await vi.waitUntil(() => enNube().length)
})

test('photos of a business wait for it where another one comes in while they go up', async () => {
  const { enNube, medios } = await entrarConFotos(3, async () =>
    registrar('PreferenciasNegocio', new PreferenciasNegocio()),
  )
  const local = buscar('BaseLocal')
  const suya = local.claveEmpresa
  const { subirMedio } = subida
  // The other business opens while the first upload is under way, and the upload is still awaited.
  vi.spyOn(subida, 'subirMedio').mockImplementationOnce(async medio => {
    const enCamino = subirMedio(medio)
    await local.abrir('otro')
    return enCamino
  })
  await medios.subir()
  // Photo 1 was already on its way, so nothing is asked about it here; the run stops before 2 and
  // 3 because the open database has changed.
  expect(enNube()).not.toContain(2)
  expect(enNube()).not.toContain(3)
  await local.abrir(suya)
  await medios.subir()
  // The exact list also demands that photo 1 isn't there twice.
  expect(enNube().sort()).toEqual([1, 2, 3])
})
