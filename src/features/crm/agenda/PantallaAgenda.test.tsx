// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { idDePersona } from '#business/person/ListaUsuarios'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { ListaClientes } from '#features/customers/ListaClientes'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { RolActual } from '#nav/access/RolActual'
import { fijarLugares } from '#nav/routes/lugares'
import { abrirRuta, navegador } from '#nav/routes/navegador'
import { ContextoEntrada } from '#nav/routes/pagina'
import { buscar, registrar } from '#registry'
import { avisos } from '#ui/dialogs/avisos'
import { Emergentes } from '#ui/dialogs/Emergentes'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { fechaIso } from '#ui/text/formato'
import { ListaCitas, obtenerListaCitas } from '../ListaCitas'
import { obtenerListaTareas } from '../ListaTareas'
import { abrirFormularioCita } from './FormularioCita'
import PantallaAgenda from './PantallaAgenda'

/**
 * Filled anew for each test by abrirBaseDePrueba; the last test reaches through it to take the
 * network away.
 */
let plataforma: Awaited<ReturnType<typeof abrirBaseDePrueba>>['plataforma']
// The order matters: the session and the role are looked up in the registry by the lines that sign
// ana in, so they must be registered first. The appointments are awaited last, so that a test
// starts with a list that has been read, unless it registers another.
beforeEach(async () => {
  ;({ plataforma } = await abrirBaseDePrueba())
  registrar('EstadoSesion', new EstadoSesion())
  registrar('RolActual', new RolActual())
  registrar('ListaClientes', new ListaClientes())
  registrar('ListaProveedores', new ListaProveedores())
  buscar('EstadoSesion').activarUsuarioLocal({ idUsuario: -1, usuario: 'ana', rol: 'ADMINISTRADOR' })
  buscar('RolActual').fijarRol('ADMINISTRADOR')
  registrar('EstadoPestanasVentas', {} as never)
  fijarLugares([{ ruta: '/crm-agenda', pagina: async () => ({ default: PantallaAgenda }) }])
  await obtenerListaCitas().carga
})
afterEach(cleanup)

/**
 * Opens the route and renders the page by hand, with the navigator's entry as its context, so that
 * the query of the route reaches the page. The entry is read right after abrirRuta without waiting
 * for it, so it must be set by then. It is returned for tests that compare it with a later one.
 */
async function abrirAgenda(ruta = '/crm-agenda') {
  void abrirRuta(ruta)
  const entrada = navegador.pagina!
  render(
    <ContextoEntrada value={entrada}>
      <PantallaAgenda />
    </ContextoEntrada>,
    { wrapper: RaizInterfaz },
  )
  return entrada
}

test('who may see the others’ appointments says whose on each tab', async () => {
  const lista = obtenerListaCitas()
  await lista.guardar(
    lista.nuevo({ titulo: 'De Beto', persona: idDePersona({ usuario: 'beto' }), inicio: new Date() }),
  )
  await abrirAgenda()
  // In the two lists DeQuien passes an empty etiqueta and leaves the name to its pista, so finding
  // the combobox by "Agenda de" proves that it still has a name there.
  for (const pestana of ['Pendientes', 'Historial']) {
    fireEvent.click(screen.getByRole('tab', { name: pestana }))
    expect(screen.getByRole('combobox', { name: 'Agenda de' }).textContent).toContain('Mi agenda')
  }
})

test('one that is added from the list of what is over stands marked among those to come', async () => {
  const lista = obtenerListaCitas()
  // It began 24 hours ago, so it is over when the page opens.
  await lista.guardar(lista.nuevo({ titulo: 'Ayer', inicio: new Date(Date.now() - 86_400_000) }))
  await abrirAgenda()
  // The form opens among the Emergentes, which abrirAgenda doesn't render; without this the title
  // field would never be found.
  render(<Emergentes />, { wrapper: RaizInterfaz })
  fireEvent.click(screen.getByRole('tab', { name: 'Historial' }))
  fireEvent.click(screen.getByRole('button', { name: 'Nueva cita' }))
  fireEvent.change(await screen.findByLabelText('Título'), { target: { value: 'Visita' } })
  fireEvent.click(screen.getByRole('button', { name: 'Guardar' }))
  // Saving, turning to the other tab and marking the row happen one after the other, so the mark
  // has to be waited for.
  await waitFor(() =>
    expect(document.querySelector('.guiada [data-actual]')?.textContent).toContain('Visita'),
  )
})

test('a finger turns the pages of the calendar', async () => {
  await abrirAgenda()
  const mes = () => document.querySelector('.mes strong')!.textContent
  // Sends only the start and the end of a touch, so the page has to judge the gesture by the
  // distance between the two.
  const deslizar = (dx: number, dy = 0) => {
    // Each page has days of its own.
    const dia = document.querySelector('.dias button')!
    fireEvent.pointerDown(dia, { pointerType: 'touch', isPrimary: true, clientX: 200, clientY: 200 })
    fireEvent.pointerUp(dia, { pointerType: 'touch', clientX: 200 + dx, clientY: 200 + dy })
  }
  const antes = mes()
  // Neither of these may turn the page: 20 pixels are too short, and 60 across with 90 down is
  // more of a scroll than a swipe.
  deslizar(20)
  deslizar(60, 90)
  expect(mes()).toBe(antes)
  // Six pages to the left are 42 days in a calendar by week, longer than any month, so the heading
  // changes whether a page holds a week or a month.
  for (let semana = 0; semana < 6; semana++) deslizar(-80)
  expect(mes()).not.toBe(antes)
})

test('the next reminder of an appointment leads to it again, also from an agenda that shows another day', async () => {
  const lista = obtenerListaCitas()
  const { idUuid } = await lista.guardar(lista.nuevo({ titulo: 'Visita', inicio: new Date() }))
  const ruta = `/crm-agenda?id=${idUuid}`
  const primera = await abrirAgenda(ruta)
  // The same address is opened twice. The second time must give a new entry with the same id; toBe
  // compares the objects themselves, so an entry that was reused would fail.
  void abrirRuta(ruta)
  expect(navegador.pagina).not.toBe(primera)
  expect(navegador.pagina?.consulta).toEqual({ id: idUuid })
})

test('the appointment that a reminder led to is marked among those to come, too', async () => {
  const lista = obtenerListaCitas()
  const { idUuid } = await lista.guardar(lista.nuevo({ titulo: 'Visita', inicio: new Date() }))
  // A second appointment of the same day shows that the mark is on the one from the link and not
  // on each row.
  await lista.guardar(lista.nuevo({ titulo: 'Entrega', inicio: new Date() }))
  await abrirAgenda(`/crm-agenda?id=${idUuid}`)
  fireEvent.click(screen.getByRole('tab', { name: 'Pendientes' }))
  // Climbs from the title to its row; closest gives null where nothing around the title is marked.
  const marcada = async (titulo: string) => (await screen.findByText(titulo)).closest('.elegida') !== null
  await waitFor(async () =>
    expect([await marcada('Visita'), await marcada('Entrega')]).toEqual([true, false]),
  )
})

test('a day whose appointments are still being read doesn’t look free', async () => {
  // Replaces the list that beforeEach had waited for by one whose reading nobody awaits, so that
  // the first render still finds it loading. The progress bar is therefore looked for at once, and
  // the text for an empty day with a wait.
  registrar('ListaCitas', new ListaCitas())
  await abrirAgenda()
  expect(screen.getByRole('progressbar')).toBeTruthy()
  expect(await screen.findByText('Sin citas este día')).toBeTruthy()
  expect(screen.queryByRole('progressbar')).toBeNull()
})

test('a task that is among the appointments of its day says there whether it is done', async () => {
  fijarLugares(
    ['/crm-agenda', '/crm-tareas'].map(ruta => ({ ruta, pagina: async () => ({ default: PantallaAgenda }) })),
  )
  const tareas = obtenerListaTareas()
  await tareas.carga
  // A task is saved with its day as ISO text, not as a Date; today is the day on which the agenda
  // opens.
  const dia = fechaIso(new Date())
  await tareas.guardar(tareas.nuevo({ titulo: 'Regar', dia }))
  await tareas.guardar(tareas.nuevo({ titulo: 'Podar', dia, estado: 'COMPLETADA' }))
  await abrirAgenda()
  // Reads the text of the whole row around a title, since the state stands beside the title and
  // not in it. A task that is COMPLETADA reads "Liquidada" there.
  const fila = async (titulo: string) =>
    (await screen.findByText(titulo)).closest('.fila-seccion')?.textContent
  expect([await fila('Regar'), await fila('Podar')]).toEqual([
    expect.stringContaining('Pendiente'),
    expect.stringContaining('Liquidada'),
  ])
  // There are no appointments at all here; the two tasks alone must keep the day from being called
  // empty.
  expect(screen.queryByText('Sin citas este día')).toBeNull()
})

test('who adds one without signal reads that the others don’t know of it yet', async () => {
  render(<Emergentes />, { wrapper: RaizInterfaz })
  // Saves the form as it opens, with nothing typed. Waiting until the button is gone makes sure
  // that the form has closed before the banner is read, and that the next call doesn't press the
  // button of the last form.
  const agregar = async () => {
    void abrirFormularioCita()
    fireEvent.click(await screen.findByRole('button', { name: 'Guardar' }))
    await waitFor(() => expect(screen.queryByRole('button', { name: 'Guardar' })).toBeNull())
    return avisos.banner?.mensaje
  }
  expect(await agregar()).toBe('Cita creada')
  // The token and the lost network come after the first save, so the same steps give "Cita creada"
  // before and the message about a later upload after.
  Object.assign(buscar('EstadoSesion'), { token: 'x' })
  plataforma.red.cambiar(['ninguna'])
  expect(await agregar()).toMatch(/^Cita guardada sin conexión .*Se subirá/)
})
