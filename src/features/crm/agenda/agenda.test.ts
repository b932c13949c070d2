/*
 * Tests the rules of the agenda without rendering anything: what the controller shows, what the
 * form fills in and saves, when reminders are due and which days a calendar page holds. Each test
 * starts from a newly opened test database with ana signed in as administrator, and entrar changes
 * the user midway where the rules depend on who looks. Appointments are saved through the real
 * list, and then read back through a controller or handed to the function under test. A controller
 * that a test makes is closed with alCerrar at its end.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { idDePersona, obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { idNumericoFila } from '#data/database/ids'
import { sumarDias } from '#data/database/tiempo'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { ListaClientes } from '#features/customers/ListaClientes'
import { obtenerListaSucursalesCliente } from '#features/customers/ListaSucursalesCliente'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { RolActual } from '#nav/access/RolActual'
import { buscar, registrar } from '#registry'
import type { Lugar } from '#ui/maps/lugar'
import { fechaIso } from '#ui/text/formato'
import { type Cita, obtenerListaCitas } from '../ListaCitas'
import { ControladorAgenda } from './ControladorAgenda'
import { diasALaVista, pasarPagina, proximaHora } from './diasCalendario'
import { cambiarContacto, elegirProveedor, nuevoFormularioCita, proponerDestino } from './nuevoFormularioCita'
import { avisosDeCita } from './recordatoriosCitas'

/**
 * The colleague of these tests. His id is made from the user name alone, so no such user has to be
 * saved.
 */
const beto = idDePersona({ usuario: 'beto' })

// One test sets the clock, and this gives the real one back even if that test fails. The void
// keeps the hook from returning anything.
afterEach(() => void vi.useRealTimers())
let plataforma: Awaited<ReturnType<typeof abrirBaseDePrueba>>['plataforma']
beforeEach(async () => {
  ;({ plataforma } = await abrirBaseDePrueba())
  registrar('EstadoSesion', new EstadoSesion())
  registrar('RolActual', new RolActual())
  registrar('ListaClientes', new ListaClientes())
  registrar('ListaProveedores', new ListaProveedores())
  // Must follow the registrations, because entrar looks up both the session and the role.
  entrar('ana', 'ADMINISTRADOR')
  await obtenerListaCitas().carga
})

/**
 * Changes the user in both places that know the role; if only one were set, the session and the
 * rights would contradict each other. Controllers and lists made before stay in use and must
 * follow the new user.
 */
function entrar(usuario: string, rol: string) {
  buscar('EstadoSesion').activarUsuarioLocal({ idUsuario: -1, usuario, rol })
  buscar('RolActual').fijarRol(rol)
}

/**
 * Saves an appointment called "Visita" unless datos names it otherwise, and gives back the saved
 * one with its idUuid.
 */
const guardar = (datos: Partial<Cita>) => {
  const lista = obtenerListaCitas()
  return lista.guardar(lista.nuevo({ titulo: 'Visita', ...datos }))
}

test('one sees one’s own and what is everybody’s; who may, also that of the others', async () => {
  const inicio = new Date(2026, 0, 31, 23, 30)
  await guardar({ titulo: 'De Beto', persona: beto, inicio })
  await guardar({ titulo: 'De todos', inicio })
  const agenda = new ControladorAgenda()
  const titulos = () => agenda.deDia(inicio).map(({ titulo }) => titulo)
  // A new agenda shows one's own. For ana that leaves what has no person, which is everybody's,
  // and hides Beto's until quien is emptied.
  expect(titulos()).toEqual(['De todos'])
  agenda.quien = ''
  expect(titulos()).toEqual(['De Beto', 'De todos'])
  // The same controller goes on with another user. Beto sees the appointment that bears his name
  // and the common one, and as a technician he gets the title of an agenda that is only his.
  entrar('beto', 'TECNICO')
  expect([titulos(), agenda.titulo]).toEqual([['De Beto', 'De todos'], 'Mi agenda CRM'])
  agenda.alCerrar()
})

test('one that is added to a colleague’s agenda is his; among everybody’s it isn’t everybody’s', () => {
  const agenda = new ControladorAgenda()
  const { yo } = obtenerListaUsuarios()
  // The empty person means two things: in the filter it shows everybody's, but in an appointment
  // it would make it common to all. So for '' the form must fall back on the user himself.
  const personas = [yo, beto, ''].map(quien => {
    agenda.quien = quien
    return nuevoFormularioCita({ nueva: agenda.nueva }).datos.persona
  })
  expect(personas).toEqual([yo, beto, yo])
  agenda.alCerrar()
})

test('one that is added while a day of last week is shown is still to come; one for next week is of its day', () => {
  const agenda = new ControladorAgenda()
  const ahora = new Date()
  // Seven days back the shown day can't be used, as the appointment would be over at once; it must
  // start after now instead. Seven days ahead the shown day is kept.
  agenda.verDia(sumarDias(ahora, -7))
  expect(agenda.nueva.inicio?.getTime()).toBeGreaterThan(+ahora)
  agenda.verDia(sumarDias(ahora, 7))
  expect(fechaIso(agenda.nueva.inicio)).toBe(fechaIso(sumarDias(ahora, 7)))
  agenda.alCerrar()
})

test('one that was just saved is there to be seen, on whatever day and whosever it is', async () => {
  const inicio = new Date(2026, 5, 20, 10)
  const agenda = new ControladorAgenda()
  // The agenda was on today and on ana's own, so verCita has to change both the day and the person
  // before deDia can find this one.
  agenda.verCita(await guardar({ titulo: 'De Beto', persona: beto, inicio }))
  expect(agenda.deDia(agenda.dia).map(({ titulo }) => titulo)).toEqual(['De Beto'])
  agenda.alCerrar()
})

test('one for tomorrow that is added to the list of today shows there', async () => {
  const listas = [buscar('ListaClientes'), buscar('ListaProveedores'), obtenerListaSucursalesCliente()]
  // All four lists are read before the controller is made, because titulos reads the visible rows
  // without waiting.
  await Promise.all([...listas, obtenerListaUsuarios()].map(({ carga }) => carga))
  const agenda = new ControladorAgenda()
  const titulos = () => agenda.pendientes.visibles.map(({ titulo }) => titulo)
  const [hoy, manana] = [new Date(), new Date(Date.now() + 86_400_000)]
  agenda.listar(await guardar({ titulo: 'De hoy', inicio: hoy }))
  const cita = await guardar({ titulo: 'De mañana', inicio: manana })
  // Listing the one of today doesn't widen the filter: that of tomorrow is saved but stays out of
  // sight until it is passed to listar itself.
  expect(titulos()).toEqual(['De hoy'])
  agenda.listar(cita)
  expect(titulos()).toEqual(['De hoy', 'De mañana'])
  agenda.alCerrar()
})

test('a link names an appointment by its UUID, or by the number of that', async () => {
  const { idUuid } = await guardar({ inicio: new Date(2026, 5, 20, 10) })
  // Each form of the id gets a controller of its own, so that the second can't pass on what the
  // first has marked.
  for (const id of [idUuid, String(idNumericoFila(idUuid))]) {
    const agenda = new ControladorAgenda()
    await agenda.senalar(id)
    expect([agenda.senalada, agenda.dia.getDate()]).toEqual([idUuid, 20])
    agenda.alCerrar()
  }
})

test('an appointment that lasts over midnight stands on both days, one that ends then on its own', async () => {
  // From 23:30, 120 minutes end at 01:30 on 1 February, so "Velada" stands on both days. 30
  // minutes end exactly at midnight, and that end doesn't count as part of the next day.
  const inicio = new Date(2026, 0, 31, 23, 30)
  await guardar({ titulo: 'Velada', inicio, duracionMinutos: 120 })
  await guardar({ titulo: 'Cierre', inicio, duracionMinutos: 30 })
  const agenda = new ControladorAgenda()
  // Days 32 and 33 of January are 1 and 2 February, as Date carries them over.
  const titulos = (dia: number) => agenda.deDia(new Date(2026, 0, dia)).map(({ titulo }) => titulo)
  expect([titulos(31), titulos(32), titulos(33)]).toEqual([['Velada', 'Cierre'], ['Velada'], []])
  agenda.alCerrar()
})

test('nobody changes or deletes a colleague’s appointment, by whatever road he comes', async () => {
  const cita = await guardar({ persona: beto, inicio: new Date() })
  entrar('carla', 'TECNICO')
  const lista = obtenerListaCitas()
  // The new version also takes Beto's name off. The refusal must therefore rest on whose it was
  // before, or anybody could first make it common and then change it.
  await expect(lista.guardar({ ...cita, titulo: 'Otra', persona: '' }, cita)).rejects.toThrow('pídele')
  await expect(lista.borrar([cita])).rejects.toThrow('pídele')
  expect(lista.todos).toEqual([cita])
})

test('reminds the day before, some minutes before and at the start, each only while it is true', () => {
  const inicio = new Date(2026, 2, 5, 18)
  const cita = obtenerListaCitas().nuevo({ titulo: 'Visita', inicio, recordarMinutosAntes: 30 })
  // By default the time of asking is the start itself. Reminders whose time has passed are still
  // in the result, with the span in which each is true.
  const avisos = (datos: Partial<Cita> = {}, ahora = inicio) =>
    avisosDeCita({ ...cita, ...datos }, ahora).map(({ titulo, momento, hasta }) => [titulo, momento, hasta])
  // For 18:00 on 5 March: the first comes at 18:00 the day before and ends at midnight, when
  // "mañana" stops being right. The second comes 30 minutes before, at 17:30, and ends at the
  // start. The last holds for 48 hours from the start.
  expect(avisos()).toEqual([
    ['Cita mañana: Visita', new Date(2026, 2, 4, 18), new Date(2026, 2, 5)],
    ['Recordatorio: Visita', new Date(2026, 2, 5, 17, 30), inicio],
    ['Cita ahora: Visita', inicio, new Date(2026, 2, 7, 18)],
  ])
  // With both earlier reminders off, the one of the start comes first. Three minutes late it
  // already says "vencida" instead of "ahora".
  const solo = { recordarMinutosAntes: 0, avisarUnDiaAntes: false }
  expect(avisos(solo, new Date(2026, 2, 5, 18, 3))[0]![0]).toBe('Cita vencida: Visita')
  expect(avisos({ estado: 'CANCELADA' })).toEqual([])
})

test('the form makes one appointment, and keeps what nobody typed right', async () => {
  const f = nuevoFormularioCita({})
  // A blank title and a duration of 0 are replaced on saving, by "Cita" and 60 minutes, whereas 0
  // for the reminder is a real choice and must be kept.
  f.cambiar('titulo', ' ')
  f.cambiar('duracion', '0')
  f.cambiar('recordar', 0)
  const cita = (await f.guardar())!
  expect(cita).toMatchObject({ titulo: 'Cita', duracionMinutos: 60, recordarMinutosAntes: 0 })
  const lista = obtenerListaCitas()
  const releida = nuevoFormularioCita({ cita })
  // "No avisar" stays so.
  expect([releida.datos.recordar, lista.todos]).toEqual([0, [cita]])
})

test('the place of a phone is proposed where it may be known, never over one that was chosen; that of a till isn’t', async () => {
  plataforma.equipo = 'MOVIL'
  // Gives the label of the proposed place and whether the form counts as touched. A proposal must
  // leave tocado false, since the user has entered nothing; a place set through cambiar makes it
  // true and is not replaced.
  const proponer = async (destino?: Lugar) => {
    const f = nuevoFormularioCita({})
    if (destino) f.cambiar('destino', destino)
    await proponerDestino(f)
    return [f.datos.destino?.etiqueta, f.tocado]
  }
  expect(await proponer()).toEqual([undefined, false])
  plataforma.ubicacion.mover({ latitud: 20.5888, longitud: -100.3899, precision: 5, ms: Date.now() })
  expect(await proponer()).toEqual(['Mi ubicación · 20.58880, -100.38990', false])
  expect(await proponer({ latitud: 19, longitud: -99, etiqueta: 'Centro' })).toEqual(['Centro', true])
  plataforma.equipo = 'WEB'
  expect(await proponer()).toEqual([undefined, false])
  // Back to a phone, so that in the last case only the refused permission can be what prevents the
  // proposal.
  plataforma.equipo = 'MOVIL'
  plataforma.permisos.estados.ubicacion = 'negado'
  expect(await proponer()).toEqual([undefined, false])
})

test('whoever notes one for the next hour is reminded when it starts and not at once; others hear of it', async () => {
  const cita = (await nuevoFormularioCita({}).guardar())!
  // Works out the reminders anew on each call, since they depend on who is signed in and not only
  // on the appointment.
  const debidos = () => avisosDeCita(cita, new Date()).filter(({ momento }) => +momento <= Date.now())
  // The appointment starts at the next full hour, so the moment a day before is long past. For
  // ana, who saved it, what was already due is dropped and only the reminder of the start is left;
  // for Beto it remains.
  expect([debidos().length, avisosDeCita(cita, new Date()).length]).toEqual([0, 1])
  entrar('beto', 'TECNICO')
  expect(debidos().length).toBeGreaterThan(0)
})

test('whoever moves one to tomorrow isn’t told at once that it is tomorrow; others hear of it', async () => {
  const lista = obtenerListaCitas()
  const en = (horas: number) => new Date(Date.now() + horas * 3_600_000)
  const cita = await lista.guardar(lista.nuevo({ titulo: 'Visita', inicio: en(200) }))
  const f = nuevoFormularioCita({ cita })
  // Moved from 200 hours ahead to 23, so the reminder of the day before was due an hour ago.
  // Whoever moved it doesn't get that one, but keeps the two that are still to come.
  f.cambiar('inicio', en(23))
  const movida = (await f.guardar())!
  const titulos = () => avisosDeCita(movida, new Date()).map(({ titulo }) => titulo)
  expect(titulos()).toEqual(['Recordatorio: Visita', 'Cita ahora: Visita'])
  entrar('beto', 'TECNICO')
  expect(titulos()).toContain('Cita mañana: Visita')
})

test('a supplier must be chosen where the appointment is with one', async () => {
  const f = nuevoFormularioCita({})
  f.cambiar('contacto', 'proveedor')
  // A missing supplier isn't thrown as an error: guardar gives undefined and falla names the
  // field.
  expect(await f.guardar()).toBeUndefined()
  expect(f.falla?.campo).toBe('proveedor')
})

// Pages are whole weeks from Monday on. 1 March 2026 is a Sunday, so that month begins on 23
// February and needs six weeks, 42 days; February 2027 begins on a Monday and fits in exactly 28.
test.each([
  ['mes', new Date(2026, 2, 31), 42, new Date(2026, 1, 23)],
  ['mes', new Date(2027, 1, 10), 28, new Date(2027, 1, 1)],
  ['quincena', new Date(2026, 2, 1), 14, new Date(2026, 1, 23)],
  ['semana', new Date(2026, 2, 2), 7, new Date(2026, 2, 2)],
] as const)('a calendar by %s around %s shows %i days from %s on', (formato, dia, cuantos, primero) => {
  const dias = diasALaVista(dia, formato)
  expect([dias.length, dias[0]]).toEqual([cuantos, primero])
})

test('two weeks stay in sight while a day of either is chosen, and are turned as one page', () => {
  const agenda = new ControladorAgenda('quincena')
  const primero = () => [agenda.dias[0]?.getDate(), agenda.dia.getDate()]
  // The page from the 14th runs from Monday 12 to the 25th, so choosing the 20th doesn't move it.
  // Turning adds 14 days to both: the page begins on the 26th and the chosen day is 3 February.
  // Going back to the 20th leaves that page, and the new one begins with the Monday of its own
  // week, the 19th.
  agenda.verDia(new Date(2026, 0, 14))
  agenda.verDia(new Date(2026, 0, 20))
  expect(primero()).toEqual([12, 20])
  agenda.pasar(1)
  expect(primero()).toEqual([26, 3])
  agenda.verDia(new Date(2026, 0, 20))
  expect(primero()).toEqual([19, 20])
  agenda.alCerrar()
})

test('the month after 31 January ends on its own last day', () => {
  // Adding a month naively would give 31 February, which Date turns into 3 March and so skips a
  // month.
  expect(pasarPagina(new Date(2026, 0, 31), 'mes', 1)).toEqual(new Date(2026, 1, 28))
})

test('who changes his mind about a supplier has no appointment with one', () => {
  const f = nuevoFormularioCita({})
  // The title follows the contact only as long as it is one that the form gave itself; a typed one
  // survives the change, as the last lines show.
  const titulos = (['proveedor', 'cliente', 'proveedor', 'ninguno'] as const).map(contacto => {
    cambiarContacto(f, contacto)
    return f.datos.titulo
  })
  expect(titulos).toEqual(['Cita a proveedor', 'Cita', 'Cita a proveedor', 'Cita'])
  f.cambiar('titulo', 'Ver muestras')
  cambiarContacto(f, 'proveedor')
  expect(f.datos.titulo).toBe('Ver muestras')
})

test('one that nobody has named is called after the supplier whom it is with', async () => {
  const proveedores = buscar('ListaProveedores')
  await proveedores.carga
  const { idUuid } = await proveedores.guardar(proveedores.nuevo({ nombre: 'MADERAS' }))
  // The title is set after the contact, since cambiarContacto would otherwise fill in its own.
  // Only the empty one is then replaced by the supplier's name.
  const titulos = ['', 'Ver muestras'].map(titulo => {
    const f = nuevoFormularioCita({})
    cambiarContacto(f, 'proveedor')
    f.cambiar('titulo', titulo)
    elegirProveedor(f, idUuid)
    return f.datos.titulo
  })
  expect(titulos).toEqual(['Cita · MADERAS', 'Ver muestras'])
})

test('whose supplier got another name is found by that, in a list that stays open', async () => {
  const [citas, proveedores] = [obtenerListaCitas(), buscar('ListaProveedores')]
  await proveedores.carga
  const suyo = await proveedores.guardar(proveedores.nuevo({ nombre: 'MADERAS' }))
  await citas.guardar(citas.nuevo({ titulo: 'Muestras', inicio: new Date(), proveedor: suyo.idUuid }))
  const agenda = new ControladorAgenda()
  const hallados = (texto: string) => {
    agenda.pendientes.buscar(texto)
    return agenda.pendientes.visibles.length
  }
  // The first search is repeated until the agenda has what it needs to find the name. After the
  // new name is saved nothing is polled: the open list must find it at once, and no longer by the
  // old one.
  await expect.poll(() => hallados('maderas')).toBe(1)
  await proveedores.guardar({ ...suyo, nombre: 'TRIPLAY' }, suyo)
  expect([hallados('triplay'), hallados('maderas')]).toEqual([1, 0])
  agenda.alCerrar()
})

const NOCHE = new Date(2026, 9, 1, 23, 20)
// The hour is the next full one, put on the chosen day: 9:05 gives 10:00. At 23:20 that hour would
// be 24, so another day stops at 23:00 to stay on its date, while today passes to midnight of the
// 2nd, because 23:00 is already over.
test.each([
  [new Date(2026, 9, 1), new Date(2026, 9, 1, 9, 5), new Date(2026, 9, 1, 10)],
  [new Date(2026, 9, 15), new Date(2026, 9, 1, 9, 5), new Date(2026, 9, 15, 10)],
  [new Date(2026, 9, 15), NOCHE, new Date(2026, 9, 15, 23)],
  [new Date(2026, 9, 1), NOCHE, new Date(2026, 9, 2)],
])('on %s, added at %s, one begins at %s', (dia, ahora, inicio) => {
  expect(proximaHora(dia, ahora)).toEqual(inicio)
})

test('an agenda that stays open over night goes on with today, not with a day that somebody chose', () => {
  // Must come before the controllers are made, so that their first day and their timers follow the
  // set clock.
  vi.useFakeTimers({ now: NOCHE })
  const [deHoy, deOtro] = [new ControladorAgenda(), new ControladorAgenda()]
  deOtro.verDia(new Date(2026, 8, 20))
  // One hour after 23:20 it is 00:20 on 2 October. The agenda that stood on today moves on to the
  // 2nd; the one where 20 September was chosen stays there.
  vi.advanceTimersByTime(3_600_000)
  expect([deHoy.dia, deOtro.dia]).toEqual([new Date(2026, 9, 2), new Date(2026, 8, 20)])
  deHoy.alCerrar()
  deOtro.alCerrar()
})
