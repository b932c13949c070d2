/*
 * Tries out tasks and the series that make them: which day a series has to make, who may change
 * what, how a form's choices are saved, and who is reminded. Each test begins with its own test
 * database, the session, role and name lists registered, and ana entered as administrator; entrar
 * changes who acts midway. Functions that take a day are given a fixed one, while forms and the
 * controller go by the clock, so those tests reckon from the current day or fake the date. Dialogs
 * are answered by responder alongside the action that opened them.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { idDePersona, obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { ListaClientes } from '#features/customers/ListaClientes'
import { obtenerListaSucursalesCliente } from '#features/customers/ListaSucursalesCliente'
import { responder, ultimoAviso } from '#features/pos/pruebas'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { RolActual } from '#nav/access/RolActual'
import type { BaseAbierta } from '#platform/BaseSqlite'
import { buscar, registrar } from '#registry'
import { fechaIso } from '#ui/text/formato'
import { obtenerListaHojas } from './ListaHojas'
import {
  diaPorHacer,
  diasDe,
  hacerTareasDeSeries,
  haTerminado,
  obtenerSeriesTareas,
  type SerieTareas,
} from './ListaSeriesTareas'
import { momentoDe, notaNueva, obtenerListaTareas, type Tarea } from './ListaTareas'
import { liquidar, NotaEnCurso, pasarTarea } from './tasks/accionesTarea'
import { ControladorTareas } from './tasks/ControladorTareas'
import { nuevoFormularioTarea } from './tasks/nuevoFormularioTarea'
import { recordatorioTareas } from './tasks/recordatorioTareas'
import { datosTarea, horaTexto } from './tasks/textosTarea'

// Done here and not at the end of a test, so that one that fails doesn't leave its faked date to
// the next.
afterEach(() => void vi.useRealTimers())

let base: BaseAbierta
let plataforma: Awaited<ReturnType<typeof abrirBaseDePrueba>>['plataforma']
// The order counts: entrar looks up the session and the role, so both are registered before it,
// and the lists are awaited once somebody has entered.
beforeEach(async () => {
  ;({ base, plataforma } = await abrirBaseDePrueba())
  registrar('EstadoSesion', new EstadoSesion())
  registrar('RolActual', new RolActual())
  entrar('ana', 'ADMINISTRADOR')
  const nombres = [
    registrar('ListaClientes', new ListaClientes()),
    registrar('ListaProveedores', new ListaProveedores()),
  ]
  await Promise.all(
    [...nombres, obtenerListaSucursalesCliente(), obtenerListaUsuarios()].map(({ carga }) => carga),
  )
  await obtenerListaTareas().carga
})

/**
 * Both have to change together: the session says who acts, the role what he may do. Lists that are
 * loaded already stay as they are.
 */
function entrar(usuario: string, rol: string) {
  buscar('EstadoSesion').activarUsuarioLocal({ idUsuario: -1, usuario, rol })
  buscar('RolActual').fijarRol(rol)
}

/**
 * Mondays and Thursdays from Monday, 2 March 2026, without an end, unless datos says otherwise.
 */
const nuevaSerie = (datos: Partial<SerieTareas> = {}) => {
  const series = obtenerSeriesTareas()
  return series.guardar(series.nuevo({ titulo: 'Regar', dias: '1,4', inicio: '2026-03-02', ...datos }))
}

/**
 * Months count from 0, so these are 5 and 9 March 2026 at nine, a Thursday and a Monday: both are
 * chosen days of nuevaSerie.
 */
const JUEVES = new Date(2026, 2, 5, 9)
const LUNES = new Date(2026, 2, 9, 9)

test('a series makes the task of its last chosen day, once, and none that was deleted', async () => {
  await nuevaSerie({ limite: 'REPETICIONES', veces: 2 })
  await hacerTareasDeSeries(JUEVES)
  // The same day a second time, which must not make a second task.
  await hacerTareasDeSeries(JUEVES)
  const lista = obtenerListaTareas()
  // Monday the 2nd was a chosen day, too, but only the latest one up to today is made, not each
  // that was missed.
  expect(lista.todos.map(({ titulo, dia }) => [titulo, dia])).toEqual([['Regar', '2026-03-05']])
  await lista.borrar(lista.todos)
  // On Friday the latest chosen day is still Thursday the 5th. Its task was made and deleted, and
  // doesn't come back.
  await hacerTareasDeSeries(new Date(2026, 2, 6))
  expect(lista.todos).toEqual([])
  await hacerTareasDeSeries(LUNES)
  // The deleted one counts.
  await hacerTareasDeSeries(new Date(2026, 2, 12))
  // The 5th and the 9th use up the two repetitions, so Thursday the 12th gets nothing, although
  // one of the two was deleted.
  expect(lista.todos.map(({ dia }) => dia)).toEqual(['2026-03-09'])
})

test('a series that two devices went on with apart, each counting its own tasks, makes no more than it should', async () => {
  const { idUuid } = await nuevaSerie({ limite: 'REPETICIONES', veces: 2 })
  await hacerTareasDeSeries(JUEVES)
  const series = obtenerSeriesTareas()
  // Taken before Monday's run, so it still has the count after one task, which is written back
  // below.
  const deOtra = series.porUuid(idUuid)!
  await hacerTareasDeSeries(LUNES)
  // The word of the other one holds: it has made one.
  await series.guardar({ ...series.porUuid(idUuid)!, hechas: deOtra.hechas })
  await hacerTareasDeSeries(new Date(2026, 2, 12))
  expect(obtenerListaTareas().todos.map(({ dia }) => dia)).toEqual(['2026-03-05', '2026-03-09'])
  // The count was set back to 1 after the second task. Still no third one is made, and the count
  // is 2 again.
  expect(series.porUuid(idUuid)?.hechas).toBe(2)
})

test('what another station made, settled or deleted isn’t undone by making it here, too', async () => {
  const serie = await nuevaSerie()
  await hacerTareasDeSeries(JUEVES)
  const lista = obtenerListaTareas()
  await lista.borrar(lista.todos)
  const series = obtenerSeriesTareas()
  // As if the word of the series hadn't come yet.
  await series.guardar({ ...series.porUuid(serie.idUuid)!, ultima: '', hechas: 0 })
  // By its own word the series has made nothing yet, but the deleted task of that day isn't
  // brought back, and the count stays at 0.
  await hacerTareasDeSeries(JUEVES)
  expect([lista.todos, series.todos.map(({ hechas }) => hechas)]).toEqual([[], [0]])

  const { filas } = lista.nacida(lista.nuevo({ titulo: 'Regar', dia: '2026-03-05' }))
  // A new row carries only the fields that say something. State or notes aren't among them, so
  // they can't overwrite what another station has put there.
  expect(Object.keys(filas[0]!.campos).sort()).toEqual(['clave', 'fecha_programada', 'titulo'])
})

test('a colleague who was let go gets no tasks; whoever has his series now does', async () => {
  const usuarios = obtenerListaUsuarios()
  const beto = { usuario: 'beto', nombre: 'Beto', activo: true }
  await usuarios.anotar([beto])
  const serie = await nuevaSerie({ persona: idDePersona(beto) })
  // The same user, and so the same id: the series still points to him, but he is no longer active.
  await usuarios.anotar([{ ...beto, activo: false }])
  await hacerTareasDeSeries(JUEVES)
  const lista = obtenerListaTareas()
  expect(lista.todos).toEqual([])
  const de = new ControladorTareas()
  // His series isn't dropped: it is listed as one without an owner until somebody takes it.
  expect(de.seriesSinDueno).toMatchObject([{ titulo: 'Regar' }])
  await obtenerSeriesTareas().guardar({ ...serie, persona: usuarios.yo }, serie)
  await hacerTareasDeSeries(JUEVES)
  // The run that made nothing didn't use up the day, so the same Thursday gives a task once the
  // series has a new owner.
  expect([lista.todos.map(({ persona }) => persona), de.seriesSinDueno]).toEqual([[usuarios.yo], []])
  de.alCerrar()
})

test('a series that gets other days begins with them today, not with a task that is late already', async () => {
  const haceDias = (dias: number) => new Date(new Date().setDate(new Date().getDate() - dias))
  // getDay gives 0 for Sunday, while the form counts the days from 1 to 7.
  const en = (dias: number) => haceDias(dias).getDay() || 7
  // The chosen day was three days ago and is noted as made, so nothing is due before the days are
  // changed.
  const serie = await nuevaSerie({ dias: String(en(3)), ultima: fechaIso(haceDias(3)) })
  const f = nuevoFormularioTarea({ serie })
  f.cambiar('dias', [en(2)])
  await f.guardar()
  // The new day was two days ago, later than the last one made. Its task would be late from the
  // start, so none comes.
  expect(obtenerListaTareas().todos).toEqual([])
  const otra = nuevoFormularioTarea({ serie: obtenerSeriesTareas().porUuid(serie.idUuid) })
  otra.cambiar('dias', [en(0), en(2)])
  await otra.guardar()
  // Now today is among the days: its task is made, and still not the one of two days ago.
  expect(obtenerListaTareas().todos.map(({ dia }) => dia)).toEqual([fechaIso(new Date())])
})

test('a new series that would end before its first day says so; one that has begun may end now', async () => {
  const enDias = (dias: number) => new Date(new Date().setDate(new Date().getDate() + dias))
  // Gives the field that the form complains about, or undefined once it has been saved.
  const guardar = async (serie: SerieTareas | undefined, fin: Date) => {
    const f = nuevoFormularioTarea({ serie })
    f.cambiar('titulo', 'Regar')
    f.cambiar('cuando', 'repetir')
    f.cambiar('dias', [enDias(3).getDay() || 7])
    f.cambiar('limite', 'FECHA')
    f.cambiar('fin', fin)
    await f.guardar()
    return f.falla?.campo
  }
  // The only chosen day comes in three days. An end in two days leaves no task and is refused; an
  // end on that very day leaves one.
  expect([await guardar(undefined, enDias(2)), await guardar(undefined, enDias(3))]).toEqual([
    'fin',
    undefined,
  ])
  // The refused form left no row behind.
  expect(obtenerSeriesTareas().todos).toHaveLength(1)
  // With one task made the series has begun, so an end before its next day simply stops it.
  expect(await guardar(await nuevaSerie({ hechas: 1 }), enDias(2))).toBeUndefined()
})

test('a series that has made more tasks than somebody lets it make goes on until he says how many more', async () => {
  const serie = await nuevaSerie({ hechas: 50, ultima: fechaIso(new Date()) })
  const f = nuevoFormularioTarea({ serie })
  f.cambiar('limite', 'REPETICIONES')
  // The number is a total and not what is still to come: 58 leaves 8 beyond the 50 already made.
  expect(f.datos.veces).toBe('58')
  f.cambiar('veces', '8')
  await f.guardar()
  // 8 is less than the 50 made so far, so it is refused instead of ending the series unnoticed.
  expect(f.falla?.mensaje).toBe('Ya se creó 50 veces: escribe un número mayor')
  f.cambiar('veces', '51')
  await f.guardar()
  // 51 leaves exactly one more to make.
  expect(haTerminado(obtenerSeriesTareas().todos[0]!, new Date())).toBe(false)
})

// Two reasons why a series rests. The first row goes on because the form raises its repetitions
// from 3 to 6, the second because it gets an active owner.
test.each([
  ['had ended', { limite: 'REPETICIONES', veces: 3, hechas: 3 }],
  ['was a former colleague’s', { persona: idDePersona({ usuario: 'beto' }) }],
] as const)('a series that %s and goes on has no task that is late already', async (_, datos) => {
  const usuarios = obtenerListaUsuarios()
  await usuarios.anotar([{ usuario: 'beto', nombre: 'Beto', activo: false }])
  const haceDias = (dias: number) => new Date(new Date().setDate(new Date().getDate() - dias))
  const dias = String(haceDias(2).getDay() || 7)
  const f = nuevoFormularioTarea({ serie: await nuevaSerie({ dias, inicio: '2020-01-01', ...datos }) })
  f.cambiar('veces', '6')
  f.cambiar('persona', usuarios.yo)
  await f.guardar()
  // Its chosen day was two days ago and its start lies years back, but a series that goes on does
  // so from today.
  expect([obtenerSeriesTareas().todos[0]?.persona, obtenerListaTareas().todos]).toEqual([usuarios.yo, []])
})

test('who runs the team changes and stops its series, also where he may make no tasks', async () => {
  const serie = await nuevaSerie()
  const como = (...permisos: string[]) => buscar('RolActual').fijarPermisos('VENDEDOR', permisos)
  como('pag.tareas.equipo')
  const series = obtenerSeriesTareas()
  // The right to the team covers the series that exist, not making one.
  await expect(nuevaSerie()).rejects.toThrow('No puedes crear tareas')
  const cambiada = await series.guardar({ ...serie, titulo: 'Podar' }, serie)
  como('pag.tareas.lista')
  // Stopping a series is an edit that hides it. Whoever may only see the list of tasks is refused,
  // though the same edit passes with the team's right below.
  await expect(series.guardar({ ...cambiada, oculto: true }, cambiada)).rejects.toThrow(
    'No puedes editar series',
  )
  como('pag.tareas.equipo')
  await series.guardar({ ...cambiada, oculto: true }, cambiada)
  expect(series.activos).toEqual([])
})

// The expected day is the latest chosen one up to today, unless it is before the start, made
// already or past the end. Sunday the 8th still gives Thursday the 5th; an end on the 4th rules
// that Thursday out and gives Monday the 2nd. Day 0 is Sunday, and without a start nothing holds
// it back.
test.each([
  [{}, JUEVES, '2026-03-05'],
  [{}, new Date(2026, 2, 8), '2026-03-05'],
  [{ ultima: '2026-03-05' }, JUEVES, undefined],
  [{ inicio: '2026-03-06' }, JUEVES, undefined],
  [{ limite: 'FECHA', fin: '2026-03-04' }, JUEVES, '2026-03-02'],
  [{ limite: 'REPETICIONES', veces: 3, hechas: 3 }, JUEVES, undefined],
  [{ oculto: true }, JUEVES, undefined],
  [{ dias: '0', inicio: '' }, JUEVES, '2026-03-01'],
] as const)('a series %o has on %s the task of %s to make', (datos, hoy, dia) => {
  const serie = obtenerSeriesTareas().nuevo({ dias: '1,4', inicio: '2026-03-02', ...datos })
  expect(diaPorHacer(serie, hoy)).toBe(dia)
})

test('days of the week are read however they are written', () => {
  // Semicolons, spaces and commas all separate. 0 and 7 both mean Sunday and give a single 7,
  // while 8 is no day of the week and falls out.
  expect([diasDe({ dias: '1; 3 5' }), diasDe({ dias: '0,8,7' }), diasDe({ dias: '' })]).toEqual([
    [1, 3, 5],
    [7],
    [],
  ])
})

test('two people may write notes about the same task at once', async () => {
  const lista = obtenerListaTareas()
  const tarea = await lista.guardar(lista.nuevo({ titulo: 'Pintar' }))
  await lista.guardar({ ...tarea, notas: [notaNueva('Falta rodillo', 'Ana')] }, tarea)
  // Starts from the same tarea as the save before, so it doesn't know Ana's note, as if written on
  // another phone. Notes are joined, not replaced.
  await lista.guardar({ ...tarea, notas: [notaNueva('Ya lo llevo', 'Beto')] }, tarea)
  expect(lista.porUuid(tarea.idUuid)!.notas.map(({ texto }) => texto)).toEqual([
    'Falta rodillo',
    'Ya lo llevo',
  ])
  // The second note is found in exactly one record, so joining the notes didn't write it again.
  expect(await base.consultar("SELECT 1 FROM sync_hecho WHERE json LIKE '%Ya lo llevo%'")).toHaveLength(1)
})

test('nobody changes a colleague’s task, nor makes one without the right to', async () => {
  const lista = obtenerListaTareas()
  // Ana makes it and gives it to beto, so carla, who enters next, is neither its maker nor its
  // owner.
  const tarea = await lista.guardar(
    lista.nuevo({ titulo: 'Pintar', persona: idDePersona({ usuario: 'beto' }) }),
  )
  entrar('carla', 'COBRADOR')
  await expect(lista.guardar({ ...tarea, titulo: 'Otra' }, tarea)).rejects.toThrow('pídele')
  await expect(lista.guardar(lista.nuevo({ titulo: 'Nueva' }))).rejects.toThrow('No puedes crear tareas')
})

test('who gave a task to a colleague puts it right, and whoever sees it on a sheet writes a note', async () => {
  entrar('carla', 'INSTALADOR')
  const lista = obtenerListaTareas()
  const f = nuevoFormularioTarea({ nueva: { titulo: 'Pintra', persona: idDePersona({ usuario: 'beto' }) } })
  const tarea = (await f.guardar()) as Tarea
  // The task is beto's, but carla made it, which is enough to correct it.
  await lista.guardar({ ...tarea, titulo: 'Pintar' }, tarea)
  // Dora neither made the task nor has it: her note is accepted, deleting it is refused.
  entrar('dora', 'INSTALADOR')
  const nota = new NotaEnCurso(tarea.idUuid)
  nota.escribir('Abren a las diez')
  await nota.guardar()
  expect(lista.todos).toMatchObject([{ titulo: 'Pintar', notas: [{ texto: 'Abren a las diez' }] }])
  await expect(lista.borrar(lista.todos)).rejects.toThrow('pídele')
})

// An hour that can't be read counts as eight and is shown as such. Without an hour the task is due
// at eight, too, but none is shown, and without a day it is never due.
test.each([
  ['2026-03-05', '14:30', new Date(2026, 2, 5, 14, 30), '2:30 p. m.'],
  ['2026-03-05', '08:00', new Date(2026, 2, 5, 8), '8:00 a. m.'],
  ['2026-03-05', 'tarde', new Date(2026, 2, 5, 8), '8:00 a. m.'],
  // As a debt, which is to be paid some time that day.
  ['2026-03-05', '', new Date(2026, 2, 5, 8), ''],
  ['', '14:30', undefined, ''],
])('a task of %s at %s is due at %s', (dia, hora, momento, texto) => {
  expect([momentoDe({ dia, hora }), horaTexto({ dia, hora })]).toEqual([momento, texto])
})

test('each list has its own: late ones are still of today, settled ones are history', async () => {
  const lista = obtenerListaTareas()
  // Whole days in milliseconds, added to the present moment.
  const dia = (dias: number) => fechaIso(new Date(Date.now() + dias * 86_400_000))
  for (const datos of [
    { titulo: 'De ayer', dia: dia(-1) },
    { titulo: 'De mañana', dia: dia(1) },
    { titulo: 'De Beto', dia: dia(0), persona: idDePersona({ usuario: 'beto' }) },
    { titulo: 'Hecha', dia: dia(0), estado: 'COMPLETADA' as const },
  ])
    await lista.guardar(lista.nuevo(datos))
  const de = new ControladorTareas()
  const titulos = [de.hoy, de.pendientes, de.programados, de.historial, de.equipo].map(una =>
    una.visibles.map(({ titulo }) => titulo),
  )
  // What is late stands both in today's list and among the pending ones. Beto's task is only in
  // the team's, next to ana's own, and the settled one only in the history.
  expect(titulos).toEqual([
    ['De ayer'],
    ['De ayer', 'De mañana'],
    ['De mañana'],
    ['Hecha'],
    ['De ayer', 'De Beto', 'De mañana'],
  ])
  de.alCerrar()
})

test('the form makes a task for tomorrow, or a series that begins to work at once', async () => {
  const f = nuevoFormularioTarea({})
  f.cambiar('titulo', 'Pintar')
  f.cambiar('cuando', 'manana')
  await f.guardar()
  expect(obtenerListaTareas().todos.map(({ dia }) => dia)).toEqual([
    fechaIso(new Date(new Date().setDate(new Date().getDate() + 1))),
  ])
  const serie = nuevoFormularioTarea({})
  serie.cambiar('titulo', 'Regar')
  serie.cambiar('cuando', 'repetir')
  serie.cambiar('dias', [])
  // A series without days would never make a task, so nothing is saved and the form names the
  // field.
  expect([await serie.guardar(), serie.falla?.campo]).toEqual([undefined, 'dias'])
  // With all seven days chosen today is one of them, whenever the test runs.
  serie.cambiar('dias', [1, 2, 3, 4, 5, 6, 7])
  await serie.guardar()
  // The task for tomorrow is in the list as well; only those made by a series name one.
  expect(
    obtenerListaTareas()
      .todos.filter(({ serie }) => serie)
      .map(({ dia }) => dia),
  ).toEqual([fechaIso(new Date())])
})

test('today is the day on which a task is saved, however long its form was open', async () => {
  // Only Date is faked: real timers go on, so that awaited work which uses them doesn't stand
  // still.
  vi.useFakeTimers({ now: new Date(2026, 9, 1, 23, 59), toFake: ['Date'] })
  const f = nuevoFormularioTarea({})
  f.cambiar('titulo', 'Abrir')
  // Two minutes later it is another day. The form was opened on the 1st, but the task gets the
  // 2nd, since the day is settled at saving.
  vi.setSystemTime(new Date(2026, 9, 2, 0, 1))
  expect(await f.guardar()).toMatchObject({ dia: '2026-10-02' })
})

test('who notes a task for now isn’t reminded of it a moment later, but a colleague to whom he gives it is', async () => {
  registrar('ServicioModulos', { activo: () => true } as never)
  const usuarios = obtenerListaUsuarios()
  await usuarios.anotar([{ usuario: 'beto', nombre: 'Beto', activo: true }])
  // The same task twice, once for ana herself and once for beto.
  for (const persona of [usuarios.yo, idDePersona({ usuario: 'beto' })]) {
    const f = nuevoFormularioTarea({ nueva: { persona } })
    f.cambiar('titulo', 'Llevar escalera')
    await f.guardar()
  }
  // Counts for whoever has entered at the time of the call, so the same function serves both
  // people.
  const recordadas = async () => (await recordatorioTareas(new Date())).length
  expect(await recordadas()).toBe(0)
  entrar('beto', 'VENDEDOR')
  // Of the two tasks just his own: he didn't write it, so he has to be told.
  expect(await recordadas()).toBe(1)
})

test('who leaves a late task for today isn’t reminded of its hour a moment later, but whose it is is', async () => {
  registrar('ServicioModulos', { activo: () => true } as never)
  vi.useFakeTimers({ now: new Date(2026, 2, 5, 9), toFake: ['Date'] })
  const lista = obtenerListaTareas()
  const tarea = await lista.guardar(lista.nuevo({ titulo: 'Regar', dia: '2026-03-06', hora: '10:00' }))
  // The task was for the 6th at ten, and it is now three in the afternoon of the 7th. Left for
  // today, its hour is five hours past at once.
  vi.setSystemTime(new Date(2026, 2, 7, 15))
  await Promise.all([pasarTarea(tarea, 'hoy'), responder(['dialogo', true])])
  const recordadas = async () => (await recordatorioTareas(new Date())).length
  expect(await recordadas()).toBe(0)
  entrar('beto', 'VENDEDOR')
  // The task was made without naming a person. Beto didn't move it, so for him its hour is news.
  expect(await recordadas()).toBe(1)
  entrar('ana', 'ADMINISTRADOR')
  await Promise.all([pasarTarea(lista.porUuid(tarea.idUuid)!, 'manana'), responder(['dialogo', true])])
  // Moved to tomorrow its hour lies ahead again, and ana is reminded although she moved it
  // herself.
  expect(await recordadas()).toBe(1)
})

test('a settled task that gets another day is to be done again, if that is what was meant', async () => {
  const lista = obtenerListaTareas()
  const hecha = { estado: 'COMPLETADA', completadaEn: new Date(), dia: '2026-03-05' } as const
  const tarea = await lista.guardar(lista.nuevo({ titulo: 'Regar', ...hecha }))
  const f = nuevoFormularioTarea({ tarea })
  f.cambiar('titulo', 'Regar el patio')
  // The day wasn't touched, so the task stays settled and no dialog has to be answered.
  expect(await f.guardar()).toMatchObject({ estado: 'COMPLETADA', titulo: 'Regar el patio' })
  const otra = nuevoFormularioTarea({ tarea: lista.porUuid(tarea.idUuid)! })
  otra.cambiar('cuando', 'manana')
  // The form waits for the answer, so both run side by side; the first result is what the form
  // gave.
  const intentar = async (si: boolean) => (await Promise.all([otra.guardar(), responder(['dialogo', si])]))[0]
  expect(await intentar(false)).toBeUndefined()
  // A no leaves the whole task as it was, the new day included.
  expect(lista.porUuid(tarea.idUuid)).toMatchObject({ estado: 'COMPLETADA', dia: '2026-03-05' })
  // Done again means open again: the moment at which it was settled is cleared along with the
  // state.
  expect(await intentar(true)).toMatchObject({ estado: 'PENDIENTE', completadaEn: undefined })
})

test('a note that is being written when its task is settled stays with it', async () => {
  const lista = obtenerListaTareas()
  const tarea = await lista.guardar(lista.nuevo({ titulo: 'Bomba', dia: '2026-03-05' }))
  const nota = new NotaEnCurso(tarea.idUuid)
  // The spaces around it are gone in the note that is saved.
  nota.escribir(' Se cambió el empaque ')
  await Promise.all([liquidar(tarea), responder(['dialogo', true])])
  await Promise.all([nota.preguntar(), responder(['dialogo', true])])
  // Nobody answers a dialog here: the note is saved by now, so asking again has to end by itself
  // and must not add it twice.
  await nota.preguntar()
  expect(lista.porUuid(tarea.idUuid)).toMatchObject({
    estado: 'COMPLETADA',
    notas: [{ texto: 'Se cambió el empaque' }],
  })
})

// Judged on Thursday, 5 March. The last day itself still counts, so an end on the 4th is over and
// one on the 5th isn't. Without a limit no number of tasks made ends a series.
test.each([
  [{ limite: 'REPETICIONES', veces: 3, hechas: 3 }, true],
  [{ limite: 'REPETICIONES', veces: 3, hechas: 2 }, false],
  [{ limite: 'FECHA', fin: '2026-03-04' }, true],
  [{ limite: 'FECHA', fin: '2026-03-05' }, false],
  [{ hechas: 9 }, false],
] as const)('a series %o has ended: %s', (datos, fin) => {
  expect(haTerminado(obtenerSeriesTareas().nuevo(datos), JUEVES)).toBe(fin)
})

test('the row of a task names its sheet, and says that it has a place', async () => {
  const hojas = obtenerListaHojas()
  await hojas.carga
  const suya = await hojas.guardar(hojas.nuevo({ titulo: 'Cámaras de Ana' }))
  const { idUuid: hoja } = suya
  const tarea = obtenerListaTareas().nuevo({
    hoja,
    latitud: 20,
    longitud: -100,
    descripcion: 'Llevar escalera',
  })
  expect(datosTarea(tarea)).toEqual(['Hoja: Cámaras de Ana', 'Con ubicación en mapa', 'Llevar escalera'])
  await hojas.borrar([suya])
  // Once the sheet is deleted its entry falls away, instead of standing there without a name.
  expect(datosTarea(tarea)).toEqual(['Con ubicación en mapa', 'Llevar escalera'])
  expect(datosTarea(obtenerListaTareas().nuevo())).toEqual([])
  const hecha = { ...obtenerListaTareas().nuevo(), dia: '2026-03-05', completadaEn: new Date(2026, 2, 4, 23) }
  // The day of settling is told only where it differs from the planned one: settled on the 4th,
  // planned for the 5th. With both on the 4th there is nothing to add.
  expect(datosTarea(hecha)).toEqual(['Liquidada el 04/03/2026'])
  expect(datosTarea({ ...hecha, dia: '2026-03-04' })).toEqual([])
})

test('whoever makes a task is shown it, also where it is for somebody else or another day', () => {
  const de = new ControladorTareas()
  const { yo } = obtenerListaUsuarios()
  const tarea = (persona: string, dia: string) => obtenerListaTareas().nuevo({ persona, dia })
  // Far enough ahead to be a later day whenever the test runs.
  const [hoy, despues] = [fechaIso(new Date()), '2999-01-01']
  // The second argument is the tab that is open. It is kept if the task shows there, as a later
  // one does among the pending; the history has only settled ones, so a new task leads away from
  // it.
  expect(de.pestanaDe(tarea(yo, hoy), 'historial')).toBe('hoy')
  expect(de.pestanaDe(tarea(yo, despues), 'hoy')).toBe('programados')
  expect(de.pestanaDe(tarea(yo, despues), 'pendientes')).toBe('pendientes')
  expect(de.pestanaDe(tarea('otro', hoy), 'hoy')).toBe('equipo')
  // A series is no task of today, even if it is one's own, and is shown with what is planned.
  expect(de.pestanaDe(obtenerSeriesTareas().nuevo(), 'hoy')).toBe('programados')
})

test('who settles a task without signal reads that the others don’t know of it yet', async () => {
  const lista = obtenerListaTareas()
  // Makes and settles a fresh task each time, so that both notices come from the same steps and
  // differ only by the state of session and network.
  const liquidarUna = async () => {
    await Promise.all([liquidar(await lista.guardar(lista.nuevo())), responder(['dialogo', true])])
    return ultimoAviso()
  }
  expect(await liquidarUna()).not.toContain('red')
  Object.assign(buscar('EstadoSesion'), { token: 'x' })
  plataforma.red.cambiar(['ninguna'])
  // Settling works without a network, too; only the notice changes.
  expect(await liquidarUna()).toBe('Tarea liquidada: Se sincronizará al volver la red')
})
