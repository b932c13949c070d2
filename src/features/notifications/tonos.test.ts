/*
 * Checks who makes the sound of a reminder, the program or the device, for the chosen tone and for
 * whether the device shows notices. The sound module is replaced by spies, while preferences and
 * notices go through the test platform. What counts is the pair of results: whether something was
 * played here, and whether the notice was handed over muted.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import type { Ajustes } from '#data/settings/ajustes'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { navegador } from '#nav/routes/navegador'
import type { PlataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { registrar } from '#registry'
import { tocarNotas, tocarSonido } from '#ui/sonidos'
import { avisarConTono, probarRecordatorio } from './tonos'

// Sound counts as possible and any bytes as readable, so the code gets as far as playing, which
// the spies only record.
vi.mock('#ui/sonidos', () => ({
  puedeSonar: () => true,
  leerSonido: async () => ({}),
  tocarNotas: vi.fn(),
  tocarSonido: vi.fn(),
}))

let plataforma: PlataformaDePrueba
beforeEach(async () => {
  vi.clearAllMocks()
  ;({ plataforma } = await abrirBaseDePrueba())
})

/**
 * The default tone calls `tocarNotas` with an empty list, which is no sound; only a call with
 * notes counts.
 */
const suena = () =>
  vi.mocked(tocarNotas).mock.calls.some(([notas]) => notas.length > 0) ||
  vi.mocked(tocarSonido).mock.calls.length > 0

// The last column is `callado` of the notice shown, left out where none is. With the default tone
// and notices refused, the two notes of `notificacion` step in, so it sounds here.
it.each<[Ajustes['agendaTono'], boolean, boolean, boolean?]>([
  // The device has a sound of its own, but only for what it shows.
  ['predeterminado', true, false, false],
  ['predeterminado', false, true],
  ['alarma', true, true, true],
  ['alarma', false, true],
  ['silencio', true, false, true],
  ['silencio', false, false],
])(
  '%s, on a device that shows notices (%s), sounds here: %s',
  async (agendaTono, permitidas, aqui, callado) => {
    await registrar('PreferenciasApp', new PreferenciasApp()).cambiar({ agendaTono })
    plataforma.notificaciones.permitidas = permitidas
    await probarRecordatorio()
    expect(suena()).toBe(aqui)
    expect(plataforma.notificaciones.mostradas[0]?.callado).toBe(callado)
  },
)

it('says so where the file that was chosen is gone', async () => {
  const propio = { agendaTonoRuta: 'tonos_agenda/propio', agendaTonoNombre: 'gallo.mp3' }
  const preferencias = registrar('PreferenciasApp', new PreferenciasApp())
  await preferencias.cambiar({ ...propio, agendaTono: 'personalizado' })
  // No file was ever stored at that path, so the trial ends in the error message before any notice
  // is sent.
  void probarRecordatorio()
  await vi.waitUntil(() => navegador.tope?.argumentos)
  expect(navegador.tope?.argumentos).toMatch(/gallo.mp3. Vuelve a elegir el tono/)
  expect(plataforma.notificaciones.mostradas).toEqual([])
})

it('shows a reminder also where its own sound can not be read', async () => {
  const preferencias = registrar('PreferenciasApp', new PreferenciasApp())
  await preferencias.cambiar({ agendaTonoRuta: 'tonos_agenda/propio', agendaTono: 'personalizado' })
  // The failed read counts as no sound of its own: the notice goes out unmuted and the device
  // sounds instead.
  vi.spyOn(plataforma.archivos, 'leer').mockRejectedValue(new Error('disk'))
  await avisarConTono({ clave: 'cita', titulo: 'Cita', cuerpo: 'Ana', ruta: '/' })
  expect(plataforma.notificaciones.mostradas).toMatchObject([{ titulo: 'Cita', callado: false }])
})
