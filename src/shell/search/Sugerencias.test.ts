/*
 * Checks how typed text, local matches and cloud proposals become one list with one selected
 * entry. The ranking and the cloud service are the real ones; only `ClienteApi.post` is replaced,
 * fake timers stand in for the typing pause, and a registered session token makes the cloud
 * available. Each test builds its own Sugerencias, and with it an empty memory of answers.
 */
import { afterEach, beforeEach, expect, it, type MockInstance, vi } from 'vitest'
import { ClienteApi } from '#data/cloud/ClienteApi'
import { ErrorApi } from '#data/cloud/errores'
import { registrar, vaciarRegistro } from '#registry'
import { buscarEnPaleta } from './buscarEnPaleta'
import type { ComandoPaleta } from './comandosPaleta'
import { Sugerencias } from './Sugerencias'

const lugar = (ruta: string, titulo: string, palabrasClave = ''): ComandoPaleta => ({
  ruta,
  titulo,
  palabrasClave,
  seccion: 'Reportes',
  icono: '',
  accion: () => ruta,
})
const LUGARES = [
  lugar('/estado-resultados', 'Estado de resultados', 'utilidad contador'),
  lugar('/historial-cortes', 'Cortes de caja'),
  lugar('/clientes', 'Clientes', 'dinero negocio'),
]
let post: MockInstance<ClienteApi['post']>
const nuevas = () =>
  new Sugerencias(
    texto => {
      // Whether a match is weak is decided by the palette's own ranking, so these tests also
      // depend on its thresholds.
      const { entradas, debil } = buscarEnPaleta(LUGARES, texto, 12)
      return { comandos: entradas, debil }
    },
    () => LUGARES,
  )
const titulos = ({ resultados }: Sugerencias) => resultados.map(({ titulo }) => titulo)

beforeEach(() => {
  vi.useFakeTimers()
  post = vi.spyOn(ClienteApi.prototype, 'post')
  // The offer to ask the cloud hangs on this token; the last test takes it away.
  registrar('EstadoSesion', { token: 'abierta' } as never)
})
afterEach(() => {
  vi.useRealTimers()
  vaciarRegistro()
})

it('asks the cloud once somebody stops typing what nothing fits, and only then', async () => {
  post.mockResolvedValue({
    ok: true,
    rutas: ['/nada', '/estado-resultados', '/estado-resultados'],
    explicacion: 'Ahí',
  })
  const busca = nuevas()
  // This fits a title well, so no timer is started.
  busca.escribir('cortes')
  busca.escribir('voy bien')
  await vi.advanceTimersByTimeAsync(500)
  // Typing again at 500 ms cancels the first timer before its 550 ms are over, and the pause
  // starts anew.
  busca.escribir('voy bien o mal')
  await vi.advanceTimersByTimeAsync(500)
  expect(post).not.toHaveBeenCalled()
  // 600 ms after the last key, the one remaining timer has fired.
  await vi.advanceTimersByTimeAsync(100)
  expect(post).toHaveBeenCalledOnce()
  expect(post.mock.calls[0]?.[1]).toMatchObject({ consulta: 'voy bien o mal', opciones: { length: 3 } })
  // The cloud named an unknown route and the same one twice; one proposal is left.
  expect(titulos(busca)).toEqual(['Estado de resultados'])
  expect(busca).toMatchObject({ mensajeIa: 'Ahí', elegido: { deIa: true, ruta: '/estado-resultados' } })
  // Other signs and capitals make this a new text for the list, but the service normalises it to
  // the same key and answers from memory.
  busca.escribir('¿Voy bien o mal?')
  await busca.preguntar()
  expect(post).toHaveBeenCalledOnce()
})

it('what Enter would take stays the same when proposals come before it', async () => {
  post.mockResolvedValue({ ok: true, rutas: ['/historial-cortes'] })
  const busca = nuevas()
  busca.escribir('clientes')
  expect(busca.elegido?.titulo).toBe('Clientes')
  await busca.preguntar()
  // The proposal takes place 0, so the selection has to move from 0 to 1 to stay on the same
  // entry.
  expect(titulos(busca)).toEqual(['Cortes de caja', 'Clientes'])
  expect(busca.elegido?.titulo).toBe('Clientes')
})

it('asks for every page, however many settings there are before it', async () => {
  post.mockResolvedValue({ ok: true, rutas: ['/clientes'] })
  // With 120 settings in front, the three pages would fall outside the 120 places that are sent,
  // and the answer '/clientes' would be dropped as never offered. Sorting pages before settings
  // prevents that.
  const ajustes = Array.from({ length: 120 }, (_, n) => ({
    ...lugar('/ajustes', `Ajuste ${n}`),
    ajuste: `${n}`,
  }))
  const busca = new Sugerencias(
    () => ({ comandos: [], debil: true }),
    () => [...ajustes, ...LUGARES],
  )
  busca.escribir('xyzw')
  await busca.preguntar()
  expect(titulos(busca)).toEqual(['Clientes'])
})

it('a late answer to another text counts for nothing', async () => {
  let contestar = (_: unknown) => {}
  // The promise hands out its resolver, so the test decides when the cloud answers.
  post.mockReturnValueOnce(new Promise(listo => (contestar = listo)))
  const busca = nuevas()
  busca.escribir('xyz')
  const primera = busca.preguntar()
  busca.escribir('xyzw')
  contestar({ ok: true, rutas: ['/clientes'] })
  await primera
  // The answer is kept under 'xyz', but the list only uses one whose text equals what is in the
  // field now.
  expect(titulos(busca)).toEqual(['Buscar "xyzw" con IA'])
})

it('tells whoever asked that nothing was found, though the list is full of other things', async () => {
  post.mockResolvedValue({ ok: true, rutas: [] })
  const busca = nuevas()
  busca.escribir('clientes')
  await busca.preguntar()
  // A local match doesn't silence the message, because this question was asked outright, and
  // asking again stays possible.
  expect([busca.mensajeIa, ...titulos(busca)]).toEqual([
    'La IA no encontró a dónde llevarte.',
    'Clientes',
    'Volver a intentar con IA',
  ])
})

it('says why there is no answer to whoever asked, and offers nothing where there is no cloud', async () => {
  post.mockRejectedValue(new ErrorApi({ metodo: 'POST', ruta: '', url: '' }, { falla: 'sin-red' }))
  const busca = nuevas()
  busca.escribir('xyzw')
  await vi.runAllTimersAsync()
  // The timer asked, not the user: the failure stays silent and shows only in the changed wording
  // of the offer.
  expect([busca.mensajeIa, ...titulos(busca)]).toEqual(['', 'Volver a intentar con IA'])
  await busca.preguntar()
  expect(busca.mensajeIa).toBe('No hay conexión con el servidor.')
  expect(titulos(busca)).toEqual(['Volver a intentar con IA'])
  registrar('EstadoSesion', { token: undefined } as never)
  const sinCuenta = nuevas()
  sinCuenta.escribir('xyzw')
  await vi.runAllTimersAsync()
  expect(titulos(sinCuenta)).toEqual([])
  // One call from the timer and one from the explicit question; failures aren't remembered, and
  // without a token nothing is sent.
  expect(post).toHaveBeenCalledTimes(2)
})
