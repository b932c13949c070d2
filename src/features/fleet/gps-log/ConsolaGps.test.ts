/*
 * Runs ConsolaGps, the diary of positions and the comparison against a test database. One test
 * follows a cleared day through new entries, the exported way and a table that can't be read; the
 * other compares one phone's entries with what two devices of the same person have stored.
 */
import { expect, test, vi } from 'vitest'
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { responder } from '#features/pos/pruebas'
import { registrar } from '#registry'
import { diaLocal } from '../diaLocal'
import { empacarPuntos } from '../empacarPuntos'
import { obtenerListaUbicaciones } from '../ListaUbicaciones'
import { diarioGps, TABLA_GPS } from '../tracking/DiarioGps'
import { ConsolaGps } from './ConsolaGps'
import { compararGps } from './compararGps'
import { textoRecorrido } from './descargarRecorrido'

test('a driver who clears the list of a day takes nothing of his way from the office', async () => {
  const { base } = await abrirBaseDePrueba()
  registrar('EstadoSesion', new EstadoSesion()).activarUsuarioLocal()
  await obtenerListaUsuarios().carga
  const { yo } = obtenerListaUsuarios()
  const anotar = (latitud: number) =>
    diarioGps.anotar(yo, {
      ms: Date.now(),
      estado: 'capturado',
      motivo: '',
      latitud,
      longitud: -100,
      exactitud: 6,
      kmh: 0,
    })
  await anotar(20)
  const consola = new ConsolaGps()
  const soltar = consola.abrir()
  await vi.waitUntil(() => consola.fijos.length === 1)
  // limpiar waits for its dialog, so the answer has to run beside it; awaiting limpiar first would
  // hang.
  await Promise.all([consola.limpiar(), responder(['app-modal-pantalla-completa', true])])
  expect(consola.fijos).toEqual([])

  // Clearing hid the entry from the list, yet the diary still has to return it.
  const puntos = await diarioGps.puntos(yo, diaLocal())
  expect(puntos).toHaveLength(1)
  // That it has gone up meanwhile brings it back into no list.
  await diarioGps.confirmar(puntos)
  // The new entry has a higher id than the cleared one, so it alone appears.
  await anotar(21)
  await vi.waitUntil(() => consola.fijos.length > 0)
  expect(consola.fijos.map(({ latitud }) => latitud)).toEqual([21])
  soltar()
  expect(await textoRecorrido(diaLocal())).toEqual(['20,-100', '21,-100'])

  // What was noted today isn't that of another day that nobody can read.
  await base.ejecutar(`ALTER TABLE ${TABLA_GPS} RENAME TO perdida`)
  // Not awaited yet: the old entries must be gone as soon as the day is chosen, before the read
  // has failed.
  const otro = consola.elegirDia('2026-01-02')
  expect([consola.fijos, consola.leida]).toEqual([[], false])
  await otro
  expect([consola.leida, consola.falla]).toEqual([false, expect.stringMatching(/^No se pudo leer/)])
})

test('what a phone has sent is there, though a tablet that went along has told more', async () => {
  await abrirBaseDePrueba()
  registrar('EstadoSesion', new EstadoSesion()).activarUsuarioLocal()
  const lista = obtenerListaUbicaciones()
  const [persona, dia] = ['beto', diaLocal()]
  const mediodia = new Date(`${dia}T12:00:00`).getTime()
  const camino = (cuantos: number, cada: number) =>
    Array.from({ length: cuantos }, (_, i) => ({
      ms: mediodia + i * cada,
      latitud: 20 + i / 1000,
      longitud: -100,
      kmh: 30,
    }))
  // The phone reports three times, a minute apart, the tablet thirty times, 7 seconds apart, so
  // noon is the one moment that they share.
  const [telefono, tableta] = [camino(3, 60_000), camino(30, 7000)]
  for (const [dispositivo, puntos] of Object.entries({ telefono, tableta }))
    await lista.guardar(
      lista.nuevo({ persona, dia, dispositivo, clase: 'dia', puntos: empacarPuntos(puntos) }),
    )
  const fijos = telefono.map((punto, id) => ({ ...punto, id, estado: 'enviado' as const, motivo: '' }))
  const { entrega, diferencias } = compararGps(fijos, lista.llegados(persona, dia, 'telefono'))
  // The three phone points arrived, so delivery is full; the tablet's surplus may show as
  // soloNube, but not as a loss.
  expect(entrega).toBe(100)
  expect(new Set(diferencias.map(({ clase }) => clase))).toEqual(new Set(['soloNube']))
})
