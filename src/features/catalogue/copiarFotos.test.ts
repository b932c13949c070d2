/*
 * Runs the copying of product photos against a test database, with the HTTP requests faked, to see
 * which addresses are asked for, when they are asked again and when a copy goes. The first test
 * calls copiarFotos run by run; the second lets cuidarFotos start the runs and moves its interval
 * by hand.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { archivosNegocio } from '#data/media/archivosNegocio'
import { CopiasImagenes } from '#data/media/CopiasImagenes'
import { MediaLocalStore } from '#data/media/MediaLocalStore'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { perfilDeRol } from '#nav/access/PerfilAcceso'
import { RolActual } from '#nav/access/RolActual'
import { ErrorRed } from '#platform/Http'
import { plataforma } from '#platform/Plataforma'
import { buscar, registrar } from '#registry'
import { copiarFotos, cuidarFotos } from './copiarFotos'
import { ListaArticulos } from './ListaArticulos'
import { obtenerServicioArticulos } from './ServicioArticulos'

// Each test gets new stores, and the product list has finished loading before it begins.
beforeEach(async () => {
  await abrirBaseDePrueba()
  registrar('RolActual', new RolActual()).fijarPerfil(perfilDeRol('ADMINISTRADOR'))
  registrar('MediaLocalStore', new MediaLocalStore())
  registrar('MonitorConexion', { enLinea: true } as never)
  await registrar('ListaArticulos', new ListaArticulos()).carga
  registrar('CopiasImagenes', new CopiasImagenes())
})

it('photos that another till took are here without a line, until no product has them', async () => {
  const url = (nombre: string) => `https://nube.mx/${nombre}.jpg`
  const pedir = vi.spyOn(plataforma().http, 'pedir').mockImplementation(async solicitud => {
    // One photo fails as a network error does, while the other arrives as a single byte, 7.
    if (solicitud.url === url('Té')) throw new ErrorRed('otra', '')
    return { estado: 200, encabezados: {}, cuerpo: Uint8Array.of(7) }
  })
  const [cafe] = await obtenerServicioArticulos().crearArticulosLocales(
    ['Café', 'Té', 'Pan'].map(nombre => ({
      nombre,
      imagenUrl: nombre === 'Pan' ? 'media/pan.jpg' : url(nombre),
    })),
  )
  await copiarFotos()
  // A second run straight away asks for nothing: one photo is here, and the failed one has to
  // wait.
  await copiarFotos()
  const pedidas = () => pedir.mock.calls.map(([solicitud]) => solicitud.url)
  expect(pedidas()).toEqual([url('Café'), url('Té')])
  // Moves only the clock, by one day, and leaves the timers real so that the awaited work goes on.
  // After it the failed photo is asked for again, but not the one already copied.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 86_400_000 })
  await copiarFotos()
  vi.useRealTimers()
  expect(pedidas().slice(2)).toEqual([url('Té')])

  // A new instance has to find the copy after loading, which shows that it was stored and not just
  // held in memory.
  const copias = registrar('CopiasImagenes', new CopiasImagenes())
  await copias.carga
  const copia = copias.copiaDe(url('Café'))!
  expect([...(await archivosNegocio().leer(copia))!]).toEqual([7])
  // Takes the address off the only product that had it; the next run must then drop both the entry
  // and the file.
  await obtenerServicioArticulos().actualizarArticuloSinConexion(
    buscar('ListaArticulos').porUuid(cafe!.idUuid)!,
    {
      imagenUrl: null,
    },
  )
  await copiarFotos()
  expect([copias.copiaDe(url('Café')), await archivosNegocio().existe(copia)]).toEqual([undefined, false])
})

it('goes on with the photos of a large shop while the line stays', async () => {
  // One more than the 400 that the first run asks for, and only this last one exists; the others
  // answer 404.
  const urls = Array.from({ length: 401 }, (_, i) => `https://nube.mx/${i}.jpg`)
  const ultima = urls.at(-1)!
  const pedir = vi.spyOn(plataforma().http, 'pedir').mockImplementation(async ({ url }) => ({
    estado: url === ultima ? 200 : 404,
    encabezados: {},
    cuerpo: Uint8Array.of(7),
  }))
  registrar('ListaArticulos', { cargada: true, todos: urls.map(imagenUrl => ({ imagenUrl })) } as never)
  // Just the intervals are faked, so the next run comes when the test says so.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  cuidarFotos()
  await vi.waitUntil(() => pedir.mock.calls.length === 400)
  expect(buscar('CopiasImagenes').copiaDe(ultima)).toBeUndefined()
  // The first run has ended.
  await buscar('CopiasImagenes').guardar([])
  // Fires the interval that cuidarFotos set. The second run has to get past the 400 that failed
  // and reach the last photo.
  vi.advanceTimersToNextTimer()
  await vi.waitUntil(() => buscar('CopiasImagenes').copiaDe(ultima))
  vi.useRealTimers()
})
