/*
 * Drives the tracker of a simulated phone against a cloud server running in the test, and follows
 * positions from the diary on the device through upload and download to what the office reads. Two
 * clocks are in play: the faked system date, and `ahora`, which is handed to the tracker;
 * `avanzar` moves both, while some tests move just one on purpose. Before each test somebody is
 * signed in and monitoring is switched on, but the test starts the tracker itself. Much happens in
 * the background, so results are awaited with `vi.waitUntil` in real time.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { Permiso } from '#business/consent/pedirPermiso'
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { cambios, subir } from '#cloud/filas'
import { agregarPersona, crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { nuevoUuid } from '#data/database/ids'
import { EstadoBloqueo } from '#data/session/EstadoBloqueo'
import { Bajada } from '#data/sync/Bajada'
import type { CambioFila } from '#data/sync/filasPendientes'
import { type CursorTabla, type NubeSync, NubeSyncApi, type PaginaCambios } from '#data/sync/NubeSync'
import { entrarDePrueba } from '#data/sync/pruebas'
import { preguntasCuenta } from '#features/access/preguntasCuenta'
import { cerrarSesionOBloquear } from '#features/access/salir'
import { responder } from '#features/pos/pruebas'
import { ServicioModulos } from '#nav/access/ServicioModulos'
import type { PlataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { ErrorUbicacion, type FallaUbicacion } from '#platform/Ubicacion'
import { buscar, registrar } from '#registry'
import { avisos } from '#ui/dialogs/avisos'
import { ajustesMonitoreo } from '../AjustesMonitoreo'
import { distancia } from '../distancias'
import { textoRecorrido } from '../gps-log/descargarRecorrido'
import { obtenerListaUbicaciones } from '../ListaUbicaciones'
import { estaEnLinea } from '../monitor/presencia'
import { dividirTramos, kmRecorridos } from '../recorrido'
import { cuidarUbicaciones, olvidarUbicaciones, traerUbicaciones } from '../traerUbicaciones'
import { diarioGps } from './DiarioGps'
import { RastreadorGps } from './RastreadorGps'

let servidor: ServidorNube
let telefono: PlataformaDePrueba
let base: Awaited<ReturnType<typeof entrarDePrueba>>['base']
/**
 * Milliseconds since `INICIO` on the tracker's own clock. It is read anew at each call, so
 * assigning it is enough to let time pass.
 */
let ahora: number
let rastreador: RastreadorGps
/**
 * Seven in the morning of 15 June, local time, as months count from 0. The longest test lasts
 * 5,000 · 5 s, just under seven hours, and so stays within the day '2026-06-15'.
 */
const INICIO = new Date(2026, 5, 15, 7).getTime()

beforeEach(async () => {
  // Only the date is faked: `setTimeout`, the server and the waits need timers that really run.
  vi.useFakeTimers({ toFake: ['Date'], now: INICIO })
  servidor = new ServidorNube()
  await servidor.escuchar()
  crearCuenta(servidor.nube, { correo: 'ana@x.mx', contrasena: 'secreta123', negocio: 'Abarrotes Ana' })
  const equipo = await entrarDePrueba(servidor.url)
  telefono = equipo.plataforma
  base = equipo.base
  // Without this the tracker takes the device for one that shares nothing, which two tests bring
  // about by clearing it.
  telefono.equipo = 'MOVIL'
  ahora = 0
  const modulos = registrar('ServicioModulos', new ServicioModulos())
  await modulos.guardar({ monitoreo: true })
})
afterEach(async () => {
  // The tracker ends first, while the server it uploads to is still there.
  rastreador?.alCerrar()
  vi.useRealTimers()
  await servidor.cerrar()
})

/** The stand-in without its line. Every tenth upload gets no answer, though it was taken; others are refused. */
class NubeConFallas implements NubeSync {
  private pedidos = 0
  /**
   * Business and account are read once, when the object is built, so it has to be created after
   * somebody has signed in.
   */
  private negocio = buscar('BaseLocal').claveEmpresa ?? ''
  private cuenta = buscar('EstadoSesion').usuarioActual.idCuenta ?? ''

  async bajar(tabla: string, cursor: CursorTabla | undefined, limite: number) {
    const consulta = new URLSearchParams({ tabla, limite: String(limite), ...cursor })
    return cambios(servidor.nube.almacen, this.negocio, consulta) as PaginaCambios
  }

  async subir(filas: readonly CambioFila[]) {
    this.pedidos++
    // Refusals come at requests 3, 10, 17 and so on, and are decided before anything is stored.
    // Request 10 is therefore refused, and 20 is the first to be stored and then left without an
    // answer.
    if (this.pedidos % 7 === 3) return filas.map(() => ({ estado: 'rechazado', codigo: 'lleno' }))
    const respuesta = subir(servidor.nube.almacen, this.negocio, 'cajero', filas, this.cuenta)
    // The rows are already stored here. The phone can't know that and sends them again, which must
    // not make two of them.
    if (this.pedidos % 10 === 0) throw new Error('sin respuesta')
    return respuesta
  }
}

async function arrancar(nube: NubeSync = new NubeSyncApi()) {
  rastreador = new RastreadorGps(nube, () => ahora)
  rastreador.iniciar()
  // `iniciar` returns before the device is being followed; a position sent earlier would test the
  // start and not the tracking.
  await vi.waitUntil(() => rastreador.activo && telefono.ubicacion.seguida, { interval: 1, timeout: 20_000 })
}

const seguirEnTiempoReal = () => {
  const lista = ajustesMonitoreo()
  // Keeps the rest of the person's settings and changes the interval alone.
  return lista.guardar({ ...lista.ajusteDe(obtenerListaUsuarios().yo), intervalo: 5 })
}

async function calentar(bateria: number) {
  telefono.ubicacion.calor = { bateria }
  await rastreador.latir()
  // 40 is merely a divide between the values used here, 45 and 38. Between 39 and 42 degrees,
  // `estaCaliente` depends on whether the device was hot before.
  expect(rastreador.tiempoReal).toBe(bateria < 40)
}

/**
 * Takes the first person on the server, which is unambiguous only until somebody belongs to a
 * second business.
 */
const negocioDe = () =>
  servidor.nube.almacen.una<{ negocio: string }>('SELECT id_negocio negocio FROM personal')!.negocio

const METRO = 1 / 111_194.93
/**
 * `i` counts steps of 5 s from the start and `metros` is the distance from the start, not from the
 * last position. The position is also left with the device, for when the tracker asks for it by
 * itself.
 */
async function avanzar(i: number, metros: number, precision = 6) {
  ahora = i * 5000
  vi.setSystemTime(INICIO + ahora)
  const posicion = { latitud: 20 + metros * METRO, longitud: -100, precision, ms: INICIO + ahora }
  telefono.ubicacion.posicion = posicion
  await rastreador.recibir(posicion)
}

it('says of a phone that has just started what it is about to do, not that nobody follows it', async () => {
  rastreador = new RastreadorGps(new NubeSyncApi(), () => ahora)
  expect(rastreador.estado).toBe('Buscando tu ubicación…')
  telefono.equipo = undefined
  // The kind of device is cleared before this second tracker is made.
  expect(new RastreadorGps().estado).toBe('Este equipo no comparte su ubicación.')
})

it('a whole day reaches the office once and in order, through tunnels, refusals and an empty battery', async () => {
  const { yo } = obtenerListaUsuarios()
  await seguirEnTiempoReal()
  // With this cloud, uploads fail again and again along the day, so the result shows that retries
  // neither lose nor repeat a point.
  await arrancar(new NubeConFallas())
  expect(rastreador.tiempoReal).toBe(true)
  // 40 m in 5 s are 28.8 km/h, a plausible speed, so the filter has no reason to refuse a
  // position.
  for (let i = 1; i <= 5000; i++) {
    // A tunnel: neither positions nor a network. Then the battery is empty for a while.
    if (i > 1000 && i < 1060) continue
    // From here to step 2,600 positions still arrive but can't be sent; the diary has to keep
    // them.
    if (i === 2000) telefono.red.cambiar(['ninguna'])
    if (i === 2600) telefono.red.cambiar(['movil'])
    if (i === 3000) {
      // The new tracker starts with an empty memory and a new count of requests: what was not yet
      // sent can come only from the diary.
      rastreador.alCerrar()
      await arrancar(new NubeConFallas())
    }
    // In the sun it rests; the way is whole all the same.
    if (i === 3500) await calentar(45)
    if (i === 3800) await calentar(38)
    await avanzar(i, i * 40)
  }
  // Repeated because a single upload may be refused or lose its answer.
  for (let i = 0; i < 4; i++) await rastreador.subir({ ya: true })
  const esperados = await diarioGps.puntos(yo, '2026-06-15')
  // 59 positions fell into the tunnel, steps 1,001 to 1,059. Of the 300 between 3,500 and 3,799,
  // when the phone was hot, one in six was kept: 5,000 − 59 − 250 = 4,691.
  expect(esperados.length).toBe(5000 - 59 - (300 - 300 / 6))

  await new Bajada({ base, nube: new NubeConFallas() }).correr(['ubicaciones_usuario'])
  const ubicaciones = obtenerListaUbicaciones()
  await ubicaciones.carga
  const puntos = ubicaciones.recorrido(yo, '2026-06-15')
  // Equal times in equal order rule out lost, repeated and swapped points at once.
  expect(puntos.map(({ ms }) => ms)).toEqual(esperados.map(({ ms }) => ms))
  expect(Math.max(...puntos.map((punto, i) => distancia(punto, esperados[i]!)))).toBeLessThan(1)
  // 4,999 steps of 40 m are 199.96 km. The tunnel counts too, as the straight line between its two
  // ends.
  expect(kmRecorridos(puntos)).toBeCloseTo(4999 * 0.04, 0)
}, 120_000)

it('a way on the highway is one line, though nobody follows it in real time', async () => {
  await arrancar()
  // At 110 km/h a step of 5 s covers 153 m. Stretches break beyond 800 m, so at most five steps,
  // 764 m, may lie between two points that are kept.
  for (let i = 1; i <= 60; i++) await avanzar(i, i * 5 * (110 / 3.6))
  const puntos = await diarioGps.puntos(obtenerListaUsuarios().yo, '2026-06-15')
  expect(dividirTramos(puntos).map(tramo => tramo.length)).toEqual([puntos.length])
  expect(puntos.length).toBeLessThan(20)
})

it('who may not know where others are has none of it on his device, also where the owner had looked', async () => {
  const tabla = 'ubicaciones_usuario'
  const { negocio, cuenta } = servidor.nube.almacen.una<{ negocio: string; cuenta: string }>(
    'SELECT id_negocio negocio, id_cuenta cuenta FROM personal',
  )!
  const fila = { tabla, id: nuevoUuid(), campos: { id_cuenta: cuenta, clase: 'vivo' } }
  // Written straight to the server, so that there is something to fetch without a tracker running.
  expect(subir(servidor.nube.almacen, negocio, 'cajero', [fila], cuenta)).toMatchObject([
    { estado: 'aceptado' },
  ])
  const filas = () => base.consultar('SELECT id FROM sync_hecho WHERE tabla = ?', [tabla])
  expect([await traerUbicaciones(), await filas()]).toEqual([true, [{ id: fila.id }]])
  const rol = buscar('RolActual')
  rol.fijarRol('VENDEDOR')
  const soltar = cuidarUbicaciones()
  // Changing the role alone doesn't empty the device at once: the rows go in the background after
  // `cuidarUbicaciones` has been called.
  await vi.waitUntil(async () => !(await filas()).length, { timeout: 20_000 })
  expect(await traerUbicaciones()).toBe(false)
  // A full download must not bring back what this role may not have.
  await new Bajada({ base, nube: new NubeSyncApi() }).correr()
  expect(await filas()).toEqual([])
  soltar()
  // The owner finds all of it again.
  rol.fijarRol('ADMINISTRADOR')
  // The row has not changed on the server since it was first fetched. Finding it again shows that
  // forgetting also makes the next download start over.
  expect([await traerUbicaciones(), await filas()]).toEqual([true, [{ id: fila.id }]])
})

it('tells nobody without an account that others see him', async () => {
  // Replaces the account that was signed in before the test with a local user.
  buscar('EstadoSesion').activarUsuarioLocal()
  await arrancar()
  await avanzar(1, 0)
  expect(avisos.banner?.mensaje).toBe('Tu recorrido se guarda en este equipo')
})

it('says why the cloud takes nothing, and keeps it', async () => {
  const nube = new NubeSyncApi()
  // Replaces the upload on this one object; every row gets the refusal, as the answer must have
  // one entry for each.
  nube.subir = async filas => filas.map(() => ({ estado: 'rechazado', codigo: 'lleno' }))
  await arrancar(nube)
  await avanzar(1, 0)
  await rastreador.subir({ ya: true })
  expect(rastreador.estado).toBe('Compartiendo ubicación con el equipo · La nube no la aceptó (lleno)')
  // A refused point stays 'capturado', and so is still counted as waiting.
  expect(await diarioGps.porEnviar(obtenerListaUsuarios().yo)).toBe(1)
})

it('follows phones and nobody else, and only while the shop wants it', async () => {
  await arrancar()
  await avanzar(1, 0)
  await buscar('ServicioModulos').guardar({})
  await vi.waitUntil(() => !telefono.ubicacion.seguida, { interval: 1 })
  rastreador.alCerrar()
  // A till on the counter.
  telefono.equipo = undefined
  rastreador = new RastreadorGps()
  rastreador.iniciar()
  await buscar('ServicioModulos').guardar({ monitoreo: true })
  // That nothing happens can't be waited for, so the tracker gets a fixed moment in which it could
  // wrongly start.
  await new Promise(listo => setTimeout(listo, 20))
  expect([rastreador.activo, telefono.ubicacion.seguida]).toEqual([false, false])
})

const OTRO_NEGOCIO = '0190a000-0000-4000-8000-0000000000ff'
async function irAOtroNegocio() {
  const { almacen } = servidor.nube
  const { cuenta } = almacen.una<{ cuenta: string }>('SELECT id_cuenta cuenta FROM personal')!
  almacen.hacer("INSERT INTO negocios (id, nombre) VALUES (?, 'Ferretería')", OTRO_NEGOCIO)
  // The same account now belongs to two businesses, which is what makes a change possible.
  agregarPersona(servidor.nube, OTRO_NEGOCIO, cuenta, 'dueno')
  const sesion = buscar('ServicioSesion')
  sesion.preguntas = preguntasCuenta
  const eleccion = await sesion.identificar({ correo: 'ana@x.mx', contrasena: 'secreta123' })
  // Entering waits for an answer on the screen, so both have to run together: awaiting the first
  // alone would never end.
  await Promise.all([
    sesion.entrarANegocio(eleccion, OTRO_NEGOCIO),
    responder(['app-modal-pantalla-completa', true]),
  ])
  // There he goes on.
  await vi.waitUntil(() => rastreador.activo, { interval: 1, timeout: 20_000 })
}

it.each([
  ['signs out', cerrarSesionOBloquear, false],
  ['changes to another business', irAOtroNegocio, true],
])('whoever %s is told of no more, and the end of his way is in the office', async (_, irse, conSesion) => {
  // `irse` is handed no tracker, so this one is registered under its name for others to find.
  registrar('RastreadorGps', new RastreadorGps(undefined, () => ahora))
  rastreador = buscar('RastreadorGps')
  rastreador.iniciar()
  await vi.waitUntil(() => rastreador.activo && telefono.ubicacion.seguida, { interval: 1, timeout: 20_000 })
  await avanzar(1, 0)
  await rastreador.subir({ ya: true })
  // Less than a minute later nothing goes up by itself.
  await avanzar(8, 200)
  registrar('EstadoBloqueo', new EstadoBloqueo())
  // Read before leaving, while the person has the one business whose rows are checked afterwards.
  const negocio = negocioDe()
  const enNube = () => {
    const [fila] = cambios(
      servidor.nube.almacen,
      negocio,
      new URLSearchParams({ tabla: 'ubicaciones_usuario' }),
    ).filas as Record<string, unknown>[]
    return [fila?.compartiendo, Number(fila?.latitud)]
  }
  // The second position came 35 s after the first and is still on the phone: the cloud shows
  // latitude 20, without the 200 m.
  expect(enNube()).toEqual([true, 20])
  await irse()
  // Leaving has to send the last position and end the sharing while the session still allows it;
  // later the office would see him at the old place, still sharing.
  expect([buscar('EstadoSesion').tieneSesion, ...enNube()]).toEqual([conSesion, false, 20 + 200 * METRO])
})

it('whoever is followed again after a moment is on the map with his first position', async () => {
  const compartiendo = () => {
    const consulta = new URLSearchParams({ tabla: 'ubicaciones_usuario' })
    const [fila] = cambios(servidor.nube.almacen, negocioDe(), consulta).filas as { compartiendo?: boolean }[]
    return fila?.compartiendo
  }
  await arrancar()
  await avanzar(1, 0)
  await buscar('ServicioModulos').guardar({ monitoreo: false })
  // The cloud must have been told that he stopped before he starts again, or the last check could
  // pass on the old value.
  await vi.waitUntil(() => compartiendo() === false)
  await buscar('ServicioModulos').guardar({ monitoreo: true })
  await vi.waitUntil(() => rastreador.activo && telefono.ubicacion.seguida)
  // Just 10 s after the first position. If it waited for the usual minute, the cloud would still
  // say that he doesn't share.
  await avanzar(3, 0)
  expect(compartiendo()).toBe(true)
})

it('lives with a device that tells nothing, and goes on with the next position', async () => {
  await arrancar()
  telefono.ubicacion.fallar('negada')
  telefono.ubicacion.fallar('negada')
  // The failure is noted in the background, so the diary may still be empty right after it.
  await vi.waitUntil(async () => (await diarioGps.delDia(obtenerListaUsuarios().yo, '2026-06-15')).length)
  await avanzar(1, 0)
  const fijos = await diarioGps.delDia(obtenerListaUsuarios().yo, '2026-06-15')
  // Two refusals leave one entry. Whether the point has been uploaded yet is a matter of timing,
  // hence both states; 'permiso' sorts after either.
  expect([rastreador.falla, fijos.map(({ estado }) => estado).sort()]).toEqual([
    undefined,
    [expect.stringMatching('capturado|enviado'), 'permiso'],
  ])
})

it('notes and tells once that the system keeps the location from a browser that may know it', async () => {
  await arrancar()
  avisos.vaciar()
  const { ubicacion } = telefono
  const seguir = ubicacion.seguir.bind(ubicacion)
  ubicacion.seguir = (alLlegar, alFallar) => {
    // Fails on each new attempt, though the permission itself is not denied. The delay lets
    // `seguir` return first, as a real device reports later.
    setTimeout(() => alFallar(new ErrorUbicacion('negada')))
    return seguir(alLlegar, alFallar)
  }
  ubicacion.fallar('negada')
  // Eight beats of 15 s make two minutes in which the tracker may try again; without a limit each
  // failure would add an entry.
  for (const _ of Array(8)) {
    ahora += 15_000
    await rastreador.latir()
    await new Promise(listo => setTimeout(listo, 5))
  }
  const fijos = await diarioGps.delDia(obtenerListaUsuarios().yo, '2026-06-15')
  expect(fijos.length).toBeLessThan(3)
  await vi.waitUntil(() => avisos.banner)
})

it('has the device not ask whoever would rather not tell, and follows him once he allows it', async () => {
  const { permisos, ubicacion } = telefono
  permisos.estados = { ubicacion: 'negado', ubicacionSiempre: 'negado' }
  rastreador = new RastreadorGps(new NubeSyncApi(), () => ahora)
  rastreador.iniciar()
  await vi.waitUntil(() => rastreador.activo)
  // Nobody has asked him yet.
  expect(rastreador.estado).toBe('Buscando tu ubicación…')
  // This answers the app's own question, which comes before the one of the device.
  await responder(['permiso', false])
  await vi.waitUntil(() => rastreador.falla === 'negada')
  await rastreador.latir()
  // No request has reached the device: a refusal there could be final, while the app can ask
  // again.
  expect([ubicacion.seguida, permisos.pedidos]).toEqual([false, []])
  // Stands for allowing it in the settings of the device, of which the tracker hears nothing until
  // its next beat.
  permisos.estados = {}
  await rastreador.latir()
  expect([ubicacion.seguida, rastreador.falla]).toEqual([true, undefined])
})

it('asks where somebody is whose device tells nothing new while he stands still', async () => {
  await arrancar()
  await avanzar(1, 0)
  const { yo } = obtenerListaUsuarios()
  const puntos = () => diarioGps.puntos(yo, '2026-06-15')
  // Moves the tracker's clock and the time of the position, not the system date. No position is
  // delivered: the tracker has to ask for it.
  const esperar = async (minutos: number) => {
    ahora += minutos * 60_000
    telefono.ubicacion.posicion = { ...telefono.ubicacion.posicion!, ms: INICIO + ahora }
    await rastreador.latir()
  }
  await esperar(4)
  expect(await puntos()).toHaveLength(1)
  // Six minutes in all since the last position; four were not enough.
  await esperar(2)
  await vi.waitUntil(async () => (await puntos()).length === 2)
  // In real time the office takes him for gone after a minute and a half.
  await seguirEnTiempoReal()
  // 48 s, which in real time is already enough to ask, and leaves room before the minute and a
  // half are over.
  await esperar(0.8)
  await vi.waitUntil(async () => (await puntos()).length === 3)
})

it('nobody takes him for gone whose phone is so hot that it rests between two positions', async () => {
  await seguirEnTiempoReal()
  await arrancar()
  await avanzar(1, 0)
  // Uploads and fetches the state first, then judges it as the office would so many seconds later,
  // without moving any clock.
  const enLineaTras = async (segundos: number) => {
    await rastreador.subir({ ya: true })
    await traerUbicaciones()
    const lista = obtenerListaUbicaciones()
    await lista.carga
    return estaEnLinea(lista.vivoDe(obtenerListaUsuarios().yo), INICIO + ahora + segundos * 1000)
  }
  expect(await enLineaTras(120)).toBe(false)
  await calentar(45)
  // The same 120 s now count as online, so what was uploaded must tell that longer pauses are to
  // be expected.
  expect(await enLineaTras(120)).toBe(true)
})

it('a phone that goes into a pocket says where it is first, and is followed again once it is out', async () => {
  await arrancar()
  await avanzar(1, 0)
  await avanzar(8, 200)
  const porEnviar = () => diarioGps.porEnviar(obtenerListaUsuarios().yo)
  // Again 35 s after the first upload, so the second position is still waiting when the app goes
  // to the background.
  expect(await porEnviar()).toBe(1)
  telefono.vida.cambiar('paused')
  await vi.waitUntil(async () => !(await porEnviar()))
  // Meanwhile the system has ended it.
  const seguir = vi.spyOn(telefono.ubicacion, 'seguir')
  // The spy was set after the pause, so it counts just the call made on return.
  telefono.vida.cambiar('resumed')
  expect(seguir).toHaveBeenCalledOnce()
})

it('tells once who has switched his location off, and leaves who drives through a tunnel alone', async () => {
  await arrancar()
  const avisado = async (falla: FallaUbicacion, segundos: number) => {
    // Earlier banners are cleared, so a title that comes back belongs to this failure. The wait in
    // real time gives a banner the chance to appear where none is expected.
    avisos.vaciar()
    telefono.ubicacion.fallar(falla)
    ahora += segundos * 1000
    await rastreador.latir()
    await new Promise(listo => setTimeout(listo, 30))
    return avisos.banner?.titulo
  }
  expect(await avisado('apagada', 40)).toBeUndefined()
  // The first 40 s were too short to tell him; after 80 s he is told, and 400 s later not again.
  expect(await avisado('apagada', 40)).toBe('GPS apagado')
  expect(await avisado('apagada', 400)).toBeUndefined()
  expect(await avisado('sinSenal', 400)).toBeUndefined()
})

it('tells who allows only an approximate location, not who still looks for satellites', async () => {
  await arrancar()
  await avanzar(1, 0, 2000)
  // 60 s after the first position: as imprecise as before, but `PrecisionGps` allows 120 s for
  // finding satellites.
  await avanzar(13, 0, 2000)
  expect(rastreador.aproximada).toBe(false)
  await avanzar(30, 0, 2000)
  await avanzar(40, 0, 2000)
  expect(rastreador.estado).toBe('Compartiendo ubicación con el equipo · Ubicación aproximada')
  const fijos = await diarioGps.delDia(obtenerListaUsuarios().yo, '2026-06-15')
  // Both later positions, at 150 and 200 s, find the location approximate, yet the diary notes it
  // once.
  expect(fijos.filter(({ estado }) => estado === 'permiso')).toHaveLength(1)
  // He has allowed the precise one meanwhile.
  await avanzar(50, 0)
  expect(rastreador.aproximada).toBe(false)
})

it('what the office clears is gone on every screen, and does not come back with the phone', async () => {
  await arrancar()
  const { yo } = obtenerListaUsuarios()
  // One position a minute, 100 m apart, so that all ten are kept.
  for (let i = 1; i <= 10; i++) await avanzar(i * 12, i * 100)
  await rastreador.subir({ ya: true })
  const traer = () => new Bajada({ base, nube: new NubeSyncApi() }).correr(['ubicaciones_usuario'])
  await traer()
  const ubicaciones = obtenerListaUbicaciones()
  await ubicaciones.carga
  const dia = '2026-06-15'
  const antes = ubicaciones.recorrido(yo, dia)
  expect(antes.length).toBe(10)

  // The morning goes; what he drove afterwards stays.
  const hasta = antes[6]!.ms
  const permiso = { constancia: 'Autorizó Ana' } as Permiso<'acc.flota.limpiar_gps'>
  await ajustesMonitoreo().limpiar(yo, { dia, desde: 0, hasta }, permiso)
  expect(ubicaciones.recorrido(yo, dia)).toEqual(antes.slice(7))
  // The phone's own diary has to drop them as well, or the next upload would put the cleared part
  // back.
  await vi.waitUntil(async () => (await diarioGps.puntos(yo, dia)).length === 3, { timeout: 5000 })
  await rastreador.subir({ ya: true })
  await traer()
  expect(ubicaciones.recorrido(yo, dia)).toEqual(antes.slice(7))
})

it('after two weeks the phone forgets a day, and the cloud keeps what is drawn of it', async () => {
  await seguirEnTiempoReal()
  await arrancar()
  const { yo } = obtenerListaUsuarios()
  // Half an hour before a door, then away.
  for (let i = 1; i <= 60; i++) await avanzar(i * 6, i <= 40 ? i % 3 : (i - 40) * 200)
  telefono.red.cambiar(['ninguna'])
  const dia = '2026-06-15'
  const antes = await diarioGps.puntos(yo, dia)
  // It was off for three weeks, and has waited with all of it.
  vi.setSystemTime(INICIO + 21 * 86_400_000)
  rastreador.alCerrar()
  await arrancar()
  telefono.red.cambiar(['wifi'])
  await rastreador.subir({ ya: true })
  // The day may go from the phone only now that the cloud has it whole.
  expect(await diarioGps.puntos(yo, dia)).toEqual([])
  await new Bajada({ base, nube: new NubeSyncApi() }).correr(['ubicaciones_usuario'])
  const ubicaciones = obtenerListaUbicaciones()
  await ubicaciones.carga
  const puntos = ubicaciones.recorrido(yo, dia)
  expect(puntos.length).toBeLessThan(antes.length / 2)
  // Fewer points, the same way: the distance may differ by less than 50 m.
  expect(kmRecorridos(puntos)).toBeCloseTo(kmRecorridos(antes), 1)

  // Its driver, who may know of nobody else, has his way all the same.
  const lineas = puntos.map(({ latitud, longitud }) => `${latitud},${longitud}`)
  // Forgotten before the role changes, so the text below can't come from what the owner had
  // fetched.
  await olvidarUbicaciones()
  buscar('RolActual').fijarRol('VENDEDOR')
  expect(ubicaciones.recorrido(yo, dia)).toEqual([])
  expect(await textoRecorrido(dia)).toEqual(lineas)
  // Asking for his own way must not leave it in the shared list, which stays as empty as before.
  expect(ubicaciones.recorrido(yo, dia)).toEqual([])
})
