/*
 * Checks the refresh action of a page header: that the page is read again after synchronising,
 * that a slow download doesn't hold it up, and that the user hears when nothing new can have come.
 * The services are plain objects put in the registry, which the action looks up when pressed.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { registrar, vaciarRegistro } from '#registry'
import { avisos } from '#ui/dialogs/avisos'
import { accionActualizar } from './accionActualizar'

// Fake timers and registered services would otherwise carry over into the next test.
afterEach(() => {
  vi.useRealTimers()
  vaciarRegistro()
})

it('works a page out anew once what the others did is here', async () => {
  const hecho: unknown[] = []
  registrar('MonitorConexion', { activo: true, revisada: true, enLinea: true } as never)
  // The wait before noting the call makes the order count: a page read without waiting for the
  // download would come first in the list.
  const sincronizar = async (opciones: unknown) => {
    await Promise.resolve()
    hecho.push(opciones)
  }
  registrar('ServicioSincronizacion', { sincronizar } as never)
  await accionActualizar('Reportes', async () => hecho.push('leído')).alPresionar?.()
  expect(hecho).toEqual([{ forzar: true }, 'leído'])
})

it('shows what is here already while a long download goes on, and the rest after it', async () => {
  vi.useFakeTimers()
  // Holds the resolver of the promise, so that the test decides when the download ends.
  let acabar = () => {}
  const sincronizar = () => new Promise<void>(cumplir => (acabar = cumplir))
  registrar('MonitorConexion', { activo: true, revisada: true, enLinea: true } as never)
  registrar('ServicioSincronizacion', { sincronizar } as never)
  const leer = vi.fn(async () => {})
  const hecho = accionActualizar('Reportes', leer).alPresionar?.()
  // A minute is well past the 4000 ms after which the action reads what is already here; the
  // download is still open, so there is just one reading.
  await vi.advanceTimersByTimeAsync(60_000)
  expect(leer).toHaveBeenCalledTimes(1)
  acabar()
  await hecho
  expect(leer).toHaveBeenCalledTimes(2)
})

it.each([
  ['the line is back since its last look', { vuelve: true }, undefined],
  ['there is a network, but no way to the cloud', {}, 'Sin internet: ves lo último que llegó a este equipo.'],
  ['the shop’s own server tells what the others did', { enlace: true }, undefined],
  [
    'the cloud answers with an error',
    { vuelve: true, ultimoError: 'Error 500' },
    'No se pudo preguntar a la nube: ves lo último que llegó a este equipo.',
  ],
  [
    'a station without an account finds no server',
    { token: '', enlace: false },
    'Sin Servidor Local: ves lo último que llegó a este equipo.',
  ],
])('says whether anything new can have come: %s', async (_, caso, dicho) => {
  // What a case leaves out gets its default: the line stays down and the session has a token.
  const { vuelve = false, token = 'si', enlace, ultimoError } = caso as Record<string, never>
  const monitor = { activo: true, revisada: true, enLinea: false, sinNube: 'Sin internet' }
  // The action calls this because enLinea starts as false.
  const comprobar = async () => (monitor.enLinea = vuelve)
  const sincronizar = vi.fn(async () => {})
  registrar('EstadoSesion', { token } as never)
  registrar('MonitorConexion', Object.assign(monitor, { comprobar }) as never)
  registrar('EnlaceLan', { conectado: enlace, intercambiar: async () => {} } as never)
  registrar('ServicioSincronizacion', { sincronizar, ultimoError } as never)
  // The spy outlives a case, so its earlier calls are cleared.
  const decir = vi.spyOn(avisos, 'poner').mockClear()
  await accionActualizar('Reportes').alPresionar?.()
  // Without a warning there is no last call, which gives the undefined that the quiet cases
  // expect.
  expect(decir.mock.lastCall?.[0].mensaje).toBe(dicho)
  expect(sincronizar).toHaveBeenCalledTimes(vuelve ? 1 : 0)
})
