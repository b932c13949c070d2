/*
 * Takes the fleet's lists through a working day: a vehicle is assigned, its sheet opened, a fault
 * reported on it, and a drive turned into kilometres. The tests that store something open a test
 * database, register a session and a role, and let the lists load before they write. Assignments
 * decide which sheet and whose positions belong to a vehicle, so the expectations rest on the
 * order of the writes before them. The closing of a sheet at midnight needs no database, only a
 * faked clock.
 */
import { autorun } from 'mobx'
import { expect, test, vi } from 'vitest'
import { idDePersona, obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { RolActual } from '#nav/access/RolActual'
import { registrar } from '#registry'
import { diaLocal } from './diaLocal'
import { obtenerListaAsignaciones } from './ListaAsignaciones'
import { type HojaDia, hojaAbierta, obtenerListaFallos, obtenerListaHojasDia } from './ListaHojasDia'
import { obtenerListaUnidades } from './ListaUnidades'
import { recordatorioFallos } from './recordatorioFallos'
import { recorridoUnidad } from './recorridoUnidad'
import { diarioGps } from './tracking/DiarioGps'
import { mantenerUbicaciones } from './traerUbicaciones'

test('who is given another vehicle at noon opens its sheet, and what broke stays with the first; who lost his can take a free one', async () => {
  await abrirBaseDePrueba()
  registrar('EstadoSesion', new EstadoSesion())
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  const [hojas, unidades, asignaciones] = [
    obtenerListaHojasDia(),
    obtenerListaUnidades(),
    obtenerListaAsignaciones(),
  ]
  await Promise.all([hojas.carga, unidades.carga, asignaciones.carga])
  const van = await unidades.guardar(unidades.nuevo({ nombre: 'Van', odometroKm: 84_210 }))
  const moto = await unidades.guardar(unidades.nuevo({ nombre: 'Moto' }))
  const [ana, beto] = ['ana', 'beto'].map(usuario => idDePersona({ usuario })) as [string, string]
  await asignaciones.asignar(van.idUuid, ana, diaLocal())
  const revisada = { aceiteOk: true, refrigeranteOk: true, observaciones: '', combustible: 80 }
  // Opening the sheet also carries its reading over to the vehicle: the van was stored with 84,210
  // km and stands at 84,390 afterwards.
  const hoja = await hojas.abrir({ ...revisada, unidad: van.idUuid, chofer: ana, odometroKm: 84_390 })
  expect(hojas.deHoy(ana)).toEqual({ unidad: van.idUuid, hoja })
  expect(unidades.porUuid(van.idUuid)!.odometroKm).toBe(84_390)
  const fallos = obtenerListaFallos()
  await fallos.carga
  const llanta = await fallos.reportar(hoja, { titulo: 'Llanta', descripcion: '', severidad: 'ALTA' })
  expect([van, moto].map(({ idUuid }) => fallos.deHoy(idUuid))).toEqual([[llanta], []])
  // A minute ahead, so that this fault is surely the later one: deHojas lists the newest first.
  const registrado = new Date(Date.now() + 60_000)
  const freno = await fallos.guardar(fallos.nuevo({ hoja: hoja.idUuid, titulo: 'Freno', registrado }))
  expect(fallos.deHojas([hoja])).toEqual([freno, llanta])
  // The van isn't taken back first. The newer assignment of the same day decides, so deHoy names
  // the moto, whose sheet nobody has opened yet.
  await asignaciones.asignar(moto.idUuid, ana, diaLocal())
  expect(hojas.deHoy(ana)).toEqual({ unidad: moto.idUuid, hoja: undefined })
  // Giving the moto to Beto takes it from Ana, and she doesn't fall back to the van of the
  // morning: she has no vehicle at all.
  await asignaciones.asignar(moto.idUuid, beto, diaLocal())
  expect(hojas.deHoy(ana)).toEqual({ unidad: '', hoja: undefined })
})

test('who runs the fleet is told of what broke, but not of what he has reported himself', async () => {
  await abrirBaseDePrueba()
  const sesion = registrar('EstadoSesion', new EstadoSesion())
  const entrar = (usuario: string) =>
    sesion.activarUsuarioLocal({ idUsuario: -1, usuario, rol: 'ADMINISTRADOR' })
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  registrar('ServicioModulos', { activo: () => true } as never)
  const [hojas, unidades, fallos] = [obtenerListaHojasDia(), obtenerListaUnidades(), obtenerListaFallos()]
  await Promise.all([hojas.carga, unidades.carga, fallos.carga, obtenerListaAsignaciones().carga])
  // A report counts as made by whoever is signed in at that moment, so Ana has to be in before the
  // fault is reported.
  entrar('ana')
  const { idUuid: unidad } = await unidades.guardar(unidades.nuevo({ nombre: 'Van' }))
  const chofer = idDePersona({ usuario: 'beto' })
  const revisada = { aceiteOk: true, refrigeranteOk: true, observaciones: '', combustible: 80 }
  const hoja = await hojas.abrir({ ...revisada, unidad, chofer, odometroKm: 1 })
  await fallos.reportar(hoja, { titulo: 'Llanta', descripcion: '', severidad: 'ALTA' })
  const avisados = async (usuario: string) => {
    entrar(usuario)
    return (await recordatorioFallos(new Date())).length
  }
  expect([await avisados('ana'), await avisados('carla')]).toEqual([0, 1])
})

test('on a page that stays open over night the sheet closes with its day', () => {
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'], now: new Date(2027, 0, 5, 23, 59) })
  const vistas: boolean[] = []
  // autorun runs at once, which gives the true, and again only when something observable it has
  // read changes. Moving the clock from 23:59 to 00:01 wouldn't rerun it by itself, so the false
  // shows that hojaAbierta announces midnight.
  const soltar = autorun(() => vistas.push(hojaAbierta({ dia: '2027-01-05', estado: 'ABIERTA' } as HojaDia)))
  vi.advanceTimersByTime(120_000)
  soltar()
  vi.useRealTimers()
  expect(vistas).toEqual([true, false])
})

test('a shop without an account sees where its van was, as the phone that went along noted it', async () => {
  await abrirBaseDePrueba()
  registrar('EstadoSesion', new EstadoSesion()).activarUsuarioLocal()
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  const asignaciones = obtenerListaAsignaciones()
  await asignaciones.carga
  const { yo } = obtenerListaUsuarios()
  await asignaciones.asignar('van', yo, diaLocal())
  const km = () => recorridoUnidad('van', diaLocal(), 10).km
  const soltar = mantenerUbicaciones()
  // A hundredth of a degree of latitude is about 1.11 km, so three positions make two steps, some
  // 2.2 km. The added i keeps their times apart and in order.
  for (const i of [0, 1, 2]) {
    const lugar = { latitud: 20 + i / 100, longitud: -100, exactitud: 6, kmh: 40 }
    await diarioGps.anotar(yo, { ...lugar, ms: Date.now() + i, estado: 'capturado', motivo: '' })
  }
  soltar()
  mantenerUbicaciones()()
  await vi.waitUntil(() => km() > 0)
  expect(km()).toBeCloseTo(2.2, 1)
  // The owner gets an account: what he drove before is his still.
  const cuenta = { usuario: 'ana@x.mx', idCuenta: 'c1', nombre: 'Ana', activo: true, dueno: true }
  // From here on he is known by the id of his account, yet the assignment was made under the
  // earlier yo.
  await obtenerListaUsuarios().anotar([cuenta])
  expect(asignaciones.choferDe('van')).toBe(idDePersona(cuenta))
  expect(km()).toBeCloseTo(2.2, 1)
})
