/*
 * Plays a day of watching the team on MonitorEquipo: positions are written straight into the list
 * of locations, and the monitor is asked what it shows. A refresh reads that list, lets the trails
 * grow and then moves the map, so the tests save first, await refrescar and only then look. It
 * changes nothing while the monitor is closed, which is why abrir comes before it, and the
 * function that abrir returns stops the timers at the end. Tests about days alone call elegir,
 * verDia and verRuta without opening it.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { Permiso } from '#business/consent/pedirPermiso'
import { idDePersona, obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { RolActual } from '#nav/access/RolActual'
import type { PlataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { plataforma } from '#platform/Plataforma'
import type { EstadoVida } from '#platform/Sistema'
import { registrar } from '#registry'
import { ajustesMonitoreo } from '../AjustesMonitoreo'
import { diaLocal } from '../diaLocal'
import { empacarPuntos } from '../empacarPuntos'
import { obtenerListaUbicaciones } from '../ListaUbicaciones'
import { MonitorEquipo } from './MonitorEquipo'

beforeEach(async () => {
  await abrirBaseDePrueba()
  registrar('EstadoSesion', new EstadoSesion())
  registrar('RolActual', new RolActual())
  registrar('ServicioModulos', { activo: () => false } as never)
})
// Runs after a failed test, too, so that a stopped clock doesn't reach the next one.
afterEach(() => void vi.useRealTimers())

it('a monitor that stays open over night shows the ways of the new day, unless somebody chose another', () => {
  vi.useFakeTimers({ now: new Date(2026, 9, 1, 20), toFake: ['Date'] })
  const monitor = new MonitorEquipo()
  const persona = idDePersona({ usuario: 'beto' })
  // No day has been chosen, so dia asks the clock anew and moves on to the second of October.
  vi.setSystemTime(new Date(2026, 9, 2, 8))
  monitor.elegir(persona)
  expect([monitor.dia, monitor.esHoy]).toEqual(['2026-10-02', true])
  // Another day than today is kept in otroDia, which goes before the clock. Neither that day nor
  // those beside it have points, so no neighbour takes its place.
  monitor.verDia('2026-09-30')
  vi.setSystemTime(new Date(2026, 9, 3, 8))
  expect([monitor.dia, monitor.esHoy]).toEqual(['2026-09-30', false])
})

it('the map goes along with whom somebody looks at, but not while he looks around', async () => {
  const beto = { usuario: 'beto', nombre: 'Beto', activo: true }
  await obtenerListaUsuarios().anotar([beto])
  const lista = obtenerListaUbicaciones()
  const persona = idDePersona(beto)
  // Keeps to one live row: the first call makes it, later ones reuse its id and hand over the row
  // they replace, so he moves instead of being there twice.
  const conducir = (latitud: number) =>
    lista.guardar(
      lista.nuevo({
        idUuid: lista.todos[0]?.idUuid ?? lista.nuevo().idUuid,
        persona,
        dia: diaLocal(),
        ms: Date.now(),
        latitud,
        longitud: -100,
        compartiendo: true,
      }),
      lista.todos[0],
    )
  await conducir(20)
  const monitor = new MonitorEquipo()
  const cerrar = monitor.abrir()
  monitor.elegir(persona)
  // His finger is on it.
  monitor.mando.enMano = true
  await conducir(20.05)
  await monitor.refrescar()
  expect(monitor.mando.centro.latitud).toBe(20)
  monitor.mando.enMano = false
  await conducir(20.1)
  await monitor.refrescar()
  expect(monitor.mando.centro.latitud).toBe(20.1)
  monitor.mando.mover({ latitud: 19, longitud: -99 })
  // Stands for a drag by hand. It sets the time of the last adjustment 80 seconds ahead, and until
  // then seguir leaves the map alone, so the refresh below keeps it at 19.
  monitor.mando.alMover!()
  await conducir(20.2)
  await monitor.refrescar()
  expect(monitor.mando.centro.latitud).toBe(19)
  // Asking for it outright isn't held back by that wait.
  monitor.ajustar()
  expect(monitor.mando.centro.latitud).toBe(20.2)
  cerrar()
})

it('begins with where somebody is now, shows his whole way on demand, and draws no trail that was cleared, here or for all', async () => {
  const inicio = new Date(2026, 9, 1, 8).getTime()
  vi.useFakeTimers({ now: inicio + 180_000, toFake: ['Date'] })
  const beto = { usuario: 'beto', nombre: 'Beto', activo: true }
  await obtenerListaUsuarios().anotar([beto])
  const persona = idDePersona(beto)
  const lista = obtenerListaUbicaciones()
  /** So many positions, one each half a minute and half a kilometre. */
  const conducir = (cuantas: number) => {
    const puntos = Array.from({ length: cuantas }, (_, i) => ({
      latitud: 20 + i * 0.0045,
      longitud: -100,
      ms: inicio + i * 30_000,
      kmh: 60,
    }))
    const [antes] = lista.todos
    const fila = { persona, clase: 'vivo' as const, dia: diaLocal(), compartiendo: true, intervalo: 5 }
    // What is left of the old row keeps its identity, while the last position becomes the live
    // one: with three, 20.009 at a minute past eight.
    return lista.guardar(
      lista.nuevo({ ...antes, ...fila, ...puntos.at(-1)!, puntos: empacarPuntos(puntos) }),
      antes,
    )
  }
  await conducir(3)
  const monitor = new MonitorEquipo()
  const cerrar = monitor.abrir()
  await monitor.refrescar()
  // Positions come a minute at a time: what lies between them belongs to the trail.
  await conducir(6)
  await monitor.refrescar()
  // One length for each stretch drawn. A chosen person whose way has two points or more has no
  // trail here, as his way is drawn instead.
  const rastros = () =>
    monitor.lineas.filter(({ clave }) => clave.startsWith('rastro')).map(l => l.puntos.length)
  expect(rastros()).toEqual([6])

  monitor.elegir(persona)
  expect(monitor.miembro?.enLinea).toBe(true)
  // His speed is that of half a minute ago.
  expect(monitor.marcas.find(({ clave }) => clave === persona)?.detalle).toMatch(/^60 km\/h · Hace 30s/)
  // The sixth position is 20 + 5 × 0.0045 = 20.0225. Choosing him goes there at close zoom rather
  // than fitting his whole way.
  expect([monitor.mando.centro.latitud, monitor.mando.zoom]).toEqual([20.0225, 15])
  const ajustar = vi.spyOn(monitor.mando, 'ajustar')
  const mover = vi.spyOn(monitor.mando, 'mover')
  // Now the whole way is fitted, and the map is held there for 80 seconds. The refresh after it
  // must not call mover, or he would lose sight of the way he asked for.
  monitor.ajustar()
  await monitor.refrescar()
  expect([ajustar.mock.calls.length, mover.mock.calls.length]).toEqual([1, 0])

  // The same person once more lets go of him, which brings his trail back among the lines.
  monitor.elegir(persona)
  // The office has cleared his first minute and a half.
  const permiso = { constancia: 'Autorizó Ana' } as Permiso<'acc.flota.limpiar_gps'>
  // The end counts as well: the positions at 0, 30, 60 and 90 seconds go, and those at 120 and 150
  // remain, hence a trail of 2.
  await ajustesMonitoreo().limpiar(
    persona,
    { dia: diaLocal(), desde: inicio, hasta: inicio + 90_000 },
    permiso,
  )
  await monitor.refrescar()
  expect(rastros()).toEqual([2])

  // Keeps the last position of each trail as its new beginning. A single point draws no line, and
  // the refresh adds only what is later than it, so the cleared part doesn't return.
  monitor.limpiarRastros()
  await monitor.refrescar()
  expect([rastros(), monitor.cuantosRastros]).toEqual([[], 0])
  cerrar()
})

it('where the cloud gives no answer, nobody is said to have lost his signal', async () => {
  const revisar = vi.fn()
  registrar('VigiaSenal', { revisar } as never)
  const monitor = new MonitorEquipo()
  const cerrar = monitor.abrir()
  // Nor that there is nobody, as long as it may still come.
  expect(monitor.porLlegar).toBe(true)
  // The first attempt ends the waiting even without an answer, but revisar is called only when the
  // cloud has given one.
  await monitor.refrescar()
  expect(monitor.porLlegar).toBe(false)
  expect(revisar).not.toHaveBeenCalled()
  cerrar()
})

it('a day without a way shows the one before it on demand, with the ways of both phones that somebody used', async () => {
  const ayer = new Date()
  ayer.setDate(ayer.getDate() - 1)
  const persona = idDePersona({ usuario: 'beto' })
  const lista = obtenerListaUbicaciones()
  /** So many positions from that hour on, one a minute. */
  const conducir = (dispositivo: string, hora: number, cuantas: number) => {
    // The hour goes into the latitude, so its whole degrees tell the phones apart: 28 is the one
    // from eight o'clock, 29 the one from nine.
    const puntos = Array.from({ length: cuantas }, (_, i) => ({
      latitud: 20 + hora + i / 1000,
      longitud: -100,
      ms: new Date(ayer).setHours(hora, i, 0, 0),
      kmh: 9,
    }))
    const fila = { persona, dispositivo, clase: 'dia' as const, dia: diaLocal(+ayer) }
    return lista.guardar(lista.nuevo({ ...fila, puntos: empacarPuntos(puntos) }))
  }
  await conducir('celular', 8, 3)
  await conducir('tableta', 9, 4)
  // It lay in the van all along.
  await conducir('otro', 9, 2)
  const monitor = new MonitorEquipo()
  monitor.elegir(persona)
  expect([monitor.esHoy, monitor.recorrido.length]).toEqual([true, 0])
  // What his litres will be reckoned by.
  expect(monitor.cifras).toEqual({ puntos: 0, km: 0, litros: 0, consumo: 10 })
  // Asks for today, which has no points. Yesterday has more than tomorrow, so it is shown as the
  // neighbour, and otroDia stays empty; choosing Carla then drops the neighbour and is back at
  // today.
  monitor.verRuta()
  expect(monitor.dia).toBe(diaLocal(+ayer))
  // Three and four points in order of time: the two of the phone left in the van add nothing.
  expect(monitor.recorrido.map(({ latitud }) => Math.floor(latitud))).toEqual([28, 28, 28, 29, 29, 29, 29])
  // Nobody has chosen that day: the next one is looked at as he is now.
  monitor.elegir(idDePersona({ usuario: 'carla' }))
  expect(monitor.esHoy).toBe(true)
})

it('goes on as fast on a second screen, and slower where nobody sees it', async () => {
  const { vida } = plataforma() as PlataformaDePrueba
  const monitor = new MonitorEquipo()
  const cerrar = monitor.abrir()
  const reloj = vi.spyOn(globalThis, 'setTimeout')
  // A refresh ends by setting the timer for the next one, so the delay last given to setTimeout is
  // the wait chosen for that state.
  const esperaCon = async (estado: EstadoVida) => {
    vida.cambiar(estado)
    await monitor.refrescar()
    return Number(reloj.mock.calls.at(-1)?.[1])
  }
  const normal = await esperaCon('resumed')
  expect([await esperaCon('inactive'), (await esperaCon('paused')) > normal]).toEqual([normal, true])
  cerrar()
  reloj.mockRestore()
})
