/*
 * Tries out the numbering of map squares, the store that keeps them and the download of a whole
 * zone. Each test begins with an empty registry, its own server and its own platform, so the store
 * has nothing in memory and fetches from that server. The zone tests also go through the
 * preferences, where descargarZona leaves what zonaCubre and zonaGuardada later judge by.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { ServidorNube } from '#cloud/ServidorNube'
import { type PlataformaDePrueba, plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma } from '#platform/Plataforma'
import { vaciarRegistro } from '#registry'
import { almacenTeselas } from './AlmacenTeselas'
import { columnaTesela, filaTesela } from './teselas'
import { descargarZona, vaciarMapas, zonaCubre, zonaGuardada } from './zonaMapas'

let servidor: ServidorNube
let equipo: PlataformaDePrueba
beforeEach(async () => {
  vaciarRegistro()
  servidor = new ServidorNube()
  await servidor.escuchar()
  equipo = await plataformaDePrueba(undefined, servidor.url)
  instalarPlataforma(equipo)
})
afterEach(() => servidor.cerrar().catch(() => {}))

const AQUI = { latitud: 19.43, longitud: -99.13 }
/**
 * Holds AQUI at zoom 11: (-99.13 + 180) / 360 * 2048 is 460.06, so column 460.
 */
const tesela = { z: 11, x: 460, y: 911 }

it('numbers the squares of the world, its edges included', () => {
  // Longitude 180 gives 8 at zoom 3, one past the last column, and is held at 7.
  expect([columnaTesela(1, 0), columnaTesela(3, -180), columnaTesela(3, 180)]).toEqual([1, 0, 7])
  expect([filaTesela(1, 0), filaTesela(2, 90), filaTesela(2, -90)]).toEqual([1, 0, 3])
})

it('what was seen once is there without a network, also after a restart', async () => {
  const vista = await almacenTeselas().leer(tesela)
  await servidor.cerrar()
  // Drops the store with its memory, so the next read can be answered only from the database file.
  vaciarRegistro()
  expect(await almacenTeselas().leer(tesela)).toEqual(vista)
  await expect(almacenTeselas().leer({ ...tesela, x: 461 })).rejects.toThrow()
})

it('takes no page of a network’s entrance for a street', async () => {
  equipo.nube.direcciones.mapa = `${servidor.url}/maps/dir/?z={z}&x={x}&y={y}`
  expect(await almacenTeselas().leer(tesela)).toBeUndefined()
  expect(await almacenTeselas().tamano()).toBe(0)
})

it('counts all streets of a view, though they come at once', async () => {
  const { bases } = equipo
  const abrir = bases.abrir.bind(bases)
  vi.spyOn(bases, 'abrir').mockImplementation(async (...cual) => {
    const base = await abrir(...cual)
    const ejecutar = base.ejecutar.bind(base)
    // A phone takes its time to write.
    vi.spyOn(base, 'ejecutar').mockImplementation(async (...que) => {
      const hecho = await ejecutar(...que)
      // Twenty writes stay open together, so a total read before the wait and put back after it
      // would lose what the others added.
      await new Promise(seguir => setTimeout(seguir, 2))
      return hecho
    })
    return base
  })
  const vistas = await Promise.all(
    Array.from({ length: 20 }, (_, i) => almacenTeselas().leer({ ...tesela, x: tesela.x + i })),
  )
  const suman = vistas.reduce((suma, vista) => suma + vista!.length, 0)
  expect(await almacenTeselas().tamano()).toBe(suman)
})

it('fetches a zone once, knows where it helps, and forgets it when emptied', async () => {
  const zona = { radioKm: 25, minZ: 11, maxZ: 14 }
  const primera = await descargarZona(AQUI, { pausa: 0, zona })
  expect(primera).toMatchObject({ errores: 0, yaEstaban: 0 })
  expect(primera?.nuevas).toBeGreaterThan(600)
  expect(await descargarZona(AQUI, { pausa: 0 })).toMatchObject({ nuevas: 0, yaEstaban: primera?.nuevas })
  // 0.17 degrees to the north is about 18.9 km, beyond the 10.5 km within which a zone counts.
  expect([zonaCubre(AQUI), zonaCubre({ ...AQUI, latitud: 19.6 })]).toEqual([true, false])
  await vaciarMapas()
  expect([await almacenTeselas().tamano(), zonaGuardada()]).toEqual([0, undefined])
})

it('has no zone yet where the Wi-Fi went half-way, and fetches only the rest of it', async () => {
  let hechas = 0
  // The 301st question ends it, and what is left counts as errors: far more than the 5 percent
  // that may be missing.
  const aMedias = await descargarZona(AQUI, { pausa: 0, mientras: () => hechas++ < 300 })
  expect([aMedias?.nuevas, zonaCubre(AQUI)]).toEqual([300, false])
  expect(await descargarZona(AQUI, { pausa: 0 })).toMatchObject({ yaEstaban: 300, errores: 0 })
  expect(zonaCubre(AQUI)).toBe(true)
})

it('keeps nothing of a zone that is thrown away while it comes', async () => {
  const enCurso = descargarZona(AQUI, { pausa: 1 })
  // The download noted the count of emptyings before its first await; this raises it, so the loop
  // gives up and saves no zone.
  await vaciarMapas()
  expect([await enCurso, zonaGuardada()]).toEqual([undefined, undefined])
})
