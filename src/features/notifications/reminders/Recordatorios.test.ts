/*
 * Runs the reminder service against a test platform with a fake clock and checks what the device
 * or the program's own banner ends up showing. Each test puts its reminders in `pendientes`, which
 * the service's only source hands out whole, starts the service with `empezar` and moves time with
 * `pasar`. Session, role and preferences come from the registry, so they are set up anew before
 * each test, ahead of the service that reads them.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import type { MonitorConexion } from '#data/sync/MonitorConexion'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { RolActual } from '#nav/access/RolActual'
import { tomarRutaPendiente } from '#nav/routes/guardias'
import { fijarLugares } from '#nav/routes/lugares'
import type { PlataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { buscar, registrar } from '#registry'
import { avisos } from '#ui/dialogs/avisos'
import type { Recordatorio } from '../Recordatorio'
import { Recordatorios } from './Recordatorios'

const MEDIO_MINUTO = 30_000
const HORA = 3_600_000
const DIA = 24 * HORA
/**
 * Months count from zero: this is 31 March at 17:00, exactly thirty days after the moment at which
 * the fake clock starts.
 */
const CITA = new Date(2026, 2, 31, 17)

let plataforma: PlataformaDePrueba
let servicio: Recordatorios
let pendientes: Recordatorio[]

/**
 * Lasts two hours from `momento`; once `hasta` is reached it is no longer told.
 */
const cita = (momento: Date, ruta = '/agenda'): Recordatorio => ({
  clave: 'cita:1',
  momento,
  hasta: new Date(+momento + 2 * HORA),
  titulo: 'Cita ahora',
  cuerpo: 'Ana',
  ruta,
})

const entrar = (usuario: string) =>
  registrar('EstadoSesion', new EstadoSesion()).abrirSesionNube('t', { idUsuario: 1, usuario, rol: 'dueno' })

async function empezar() {
  // The source ignores the moment it is asked about, so the service alone decides what is due.
  servicio = new Recordatorios([async () => pendientes])
  await servicio.revisar()
}

/** Lets the device's own clock run on, and the program look as often as it does. */
async function pasar(ms: number) {
  // Setting the clock fires no interval; the advance after it does, and adds its own 30 seconds.
  // `pasar(0)` therefore still moves time by half a minute.
  vi.setSystemTime(Date.now() + ms)
  await vi.advanceTimersByTimeAsync(MEDIO_MINUTO)
  await servicio.revisar()
}
const titulos = () => plataforma.notificaciones.mostradas.map(({ titulo }) => titulo)

beforeEach(async () => {
  ;({ plataforma } = await abrirBaseDePrueba())
  // Timeouts stay real, so only the clock and the service's interval stand still between steps.
  vi.useFakeTimers({ now: new Date(2026, 2, 1, 17), toFake: ['Date', 'setInterval', 'clearInterval'] })
  const pagina = async () => ({ default: () => null })
  fijarLugares([
    { ruta: '/agenda', pagina },
    { ruta: '/ajena', pagina, abre: 'acc.x' },
    { ruta: '/auth-usuarios', pagina },
  ])
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('RolActual', new RolActual()).fijarRol('VENDEDOR')
  entrar('ana')
  pendientes = [cita(CITA)]
})
afterEach(() => {
  // Comes before the real timers return, because the service's interval belongs to the fake clock.
  servicio.alCerrar()
  vi.useRealTimers()
})

it('reminds thirty days ahead, in time and once, whatever happens to clock and program', async () => {
  await empezar()
  // One minute short, plus the 30 seconds of `pasar`, leaves the clock 30 seconds before the
  // appointment.
  await pasar(30 * DIA - MEDIO_MINUTO * 2)
  expect(titulos()).toEqual([])
  await pasar(MEDIO_MINUTO)
  expect(titulos()).toEqual(['Cita ahora'])
  servicio.alCerrar()
  await empezar()
  await pasar(-DIA)
  await pasar(DIA)
  // The new service finds the key in the stored preferences. That key holds user, `clave` and
  // moment, so a changed hour makes a new one.
  expect(titulos()).toEqual(['Cita ahora'])
  // Put off, it is another one.
  pendientes = [cita(new Date(+CITA + HORA))]
  await pasar(HORA)
  expect(titulos()).toHaveLength(2)
})

it('sounds once for all that is due in the same moment', async () => {
  pendientes = ['a', 'b', 'c'].map(clave => ({ ...cita(new Date(2026, 2, 1, 16, 30)), clave }))
  await empezar()
  // Only the first of a batch may sound; the others are handed over already muted.
  expect(plataforma.notificaciones.mostradas.map(({ callado }) => callado)).toEqual([false, true, true])
})

it('goes by the cloud’s clock on a till that is a day ahead', async () => {
  registrar('MonitorConexion', { desfaseReloj: -DIA } as MonitorConexion)
  pendientes = [cita(new Date(2026, 2, 1, 16, 30))]
  await empezar()
  expect(titulos()).toEqual([])
  await pasar(DIA)
  expect(titulos()).toHaveLength(1)
})

it('says nothing of what is over, of pages that are not his, or to whoever has signed out', async () => {
  // The first ended at 16:00, an hour ago; the second still runs until 18:00, but its page asks
  // for a right.
  pendientes = [cita(new Date(2026, 2, 1, 14)), cita(new Date(2026, 2, 1, 16), '/ajena')]
  await empezar()
  expect(titulos()).toEqual([])
  pendientes = [cita(new Date(2026, 2, 1, 16))]
  await servicio.revisar()
  expect(titulos()).toHaveLength(1)
  // Signing out also takes away the notice already shown, hence the empty list.
  buscar('EstadoSesion').cerrar()
  await pasar(0)
  expect(titulos()).toEqual([])
  pendientes = [cita(new Date(2026, 2, 1, 17))]
  await pasar(0)
  expect(titulos()).toEqual([])
})

it('reminds in the program where the device shows nothing, and a notice leads to its page once he has signed in', async () => {
  plataforma.notificaciones.permitidas = false
  plataforma.permisos.estados.notificaciones = 'negado'
  pendientes = [cita(new Date(2026, 2, 1, 16))]
  await empezar()
  expect(avisos.banner).toMatchObject({ titulo: 'Cita ahora', mensaje: 'Ana' })
  avisos.vaciar()
  // The first look offered nothing because the reminder's banner was still up. This one finds it
  // gone and asks for permission, which is remembered and so not asked again.
  await pasar(0)
  expect(avisos.banner?.accion?.etiqueta).toBe('Permitir')
  avisos.vaciar()
  await pasar(0)
  expect(avisos.banner).toBeUndefined()
  buscar('EstadoSesion').cerrar()
  plataforma.notificaciones.tocar('/agenda')
  expect(tomarRutaPendiente()).toBe('/agenda')
})

it('leaves the next days to a phone that reminds while the program is closed, and tells nothing again', async () => {
  const { notificaciones, vida } = plataforma
  const manana = cita(new Date(2026, 2, 2, 9))
  pendientes = [manana, cita(CITA)]
  await empezar()
  vida.cambiar('paused')
  await vi.waitUntil(() => notificaciones.planeadas.length > 0)
  // Tomorrow's ends at 11:00 and is missing from the answer for noon; it is kept from the answer
  // for now.
  expect(notificaciones.planeadas.map(({ desde }) => desde)).toEqual([+manana.momento, +CITA])
  // Stands for the phone having reminded by itself. Coming back, the service adds this key to
  // those shown and stays quiet.
  notificaciones.mostradasSola.push(notificaciones.planeadas[0]!.clave)
  vi.setSystemTime(new Date(2026, 2, 2, 10))
  vida.cambiar('resumed')
  await pasar(0)
  expect(titulos()).toEqual([])
  buscar('EstadoSesion').cerrar()
  await vi.waitUntil(() => notificaciones.planeadas.length === 0)
})

it('leaves to the phone also what is over before noon of the same day', async () => {
  vi.setSystemTime(new Date(2026, 2, 2, 8))
  const temprano = cita(new Date(2026, 2, 2, 9))
  pendientes = [temprano]
  await empezar()
  plataforma.vida.cambiar('paused')
  await vi.waitUntil(() => plataforma.notificaciones.planeadas.length > 0)
  expect(plataforma.notificaciones.planeadas.map(({ desde }) => desde)).toEqual([+temprano.momento])
})
