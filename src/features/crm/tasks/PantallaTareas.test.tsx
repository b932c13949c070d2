// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { folioDeUuid } from '#data/database/ids'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { ListaClientes } from '#features/customers/ListaClientes'
import { obtenerListaSucursalesCliente } from '#features/customers/ListaSucursalesCliente'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { RolActual } from '#nav/access/RolActual'
import { Entrada } from '#nav/routes/Entrada'
import { ContextoEntrada } from '#nav/routes/pagina'
import { buscar, registrar } from '#registry'
import { Emergentes } from '#ui/dialogs/Emergentes'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { obtenerListaHojas } from '../ListaHojas'
import { obtenerSeriesTareas } from '../ListaSeriesTareas'
import { obtenerListaTareas } from '../ListaTareas'
import { abrirDetalleTarea } from './DetalleTarea'
import PantallaTareas from './PantallaTareas'
import { datosTarea } from './textosTarea'

// Every test gets a newly opened database and newly registered session and role objects, signed in
// as administrator, so the permission checks behind the screen let it create and see tasks.
beforeEach(async () => {
  await abrirBaseDePrueba()
  registrar('EstadoSesion', new EstadoSesion())
  registrar('RolActual', new RolActual())
  buscar('EstadoSesion').activarUsuarioLocal({ idUsuario: -1, usuario: 'ana', rol: 'ADMINISTRADOR' })
  buscar('RolActual').fijarRol('ADMINISTRADOR')
  const listas = [
    registrar('ListaClientes', new ListaClientes()),
    registrar('ListaProveedores', new ListaProveedores()),
    obtenerListaSucursalesCliente(),
    obtenerListaTareas(),
    obtenerSeriesTareas(),
  ]
  // The lists load asynchronously; a test that rendered before this finished could meet the
  // loading state instead of its rows.
  await Promise.all(listas.map(({ carga }) => carga))
})
afterEach(cleanup)

test('who has nothing but series on his list isn’t told that it is empty', async () => {
  const series = obtenerSeriesTareas()
  render(<PantallaTareas />, { wrapper: RaizInterfaz })
  fireEvent.click(screen.getByRole('tab', { name: 'Programados' }))
  expect(await screen.findByText('Sin tareas programadas ni series activas')).toBeTruthy()
  // The series is saved while the screen is already mounted, so what follows also proves that the
  // screen picks up the change by itself.
  await series.guardar(series.nuevo({ titulo: 'Regar', dias: '1' }))
  expect(await screen.findByText('Series recurrentes')).toBeTruthy()
  expect(screen.queryByText(/^Sin tareas/)).toBeNull()
})

test.each([
  ['Mañana', 'Programados'],
  ['Repetir', 'Programados'],
  ['Hoy', 'Hoy'],
])('one that is made for "%s" is marked on the tab where it stands', async (cuando, pestana) => {
  const tareas = obtenerListaTareas()
  // These tasks, and the series below, put other rows beside the new one, so the right mark can't
  // come about just because there is a single row.
  for (const dia of ['2026-01-05', '2999-01-05']) await tareas.guardar(tareas.nuevo({ titulo: 'Podar', dia }))
  const series = obtenerSeriesTareas()
  await series.guardar(series.nuevo({ titulo: 'Barrer', dias: '1', inicio: '2999-01-05' }))
  // Creating writes the chosen tab into the Entrada, and the form opened by the button is drawn by
  // Emergentes, so this test needs both around the screen.
  render(
    <ContextoEntrada value={new Entrada({ tipo: 'pagina', nombre: '/crm-tareas' })}>
      <PantallaTareas />
      <Emergentes />
    </ContextoEntrada>,
    { wrapper: RaizInterfaz },
  )
  fireEvent.click(screen.getByRole('button', { name: 'Nueva tarea' }))
  fireEvent.change(await screen.findByLabelText(/Título/), { target: { value: 'Regar' } })
  fireEvent.click(screen.getByRole('radio', { name: cuando }))
  fireEvent.click(screen.getByRole('button', { name: 'Guardar' }))
  // The mark is set only after the form has closed and its save has finished, hence the waiting.
  await waitFor(() => expect(document.querySelector('.guiada [data-actual]')?.textContent).toContain('Regar'))
  expect(screen.getByRole('tab', { selected: true }).textContent).toBe(pestana)
})

test('a task that gets another name while it is open bears it at once', async () => {
  const tareas = obtenerListaTareas()
  const tarea = await tareas.guardar(tareas.nuevo({ titulo: 'Regar' }))
  render(<Emergentes />, { wrapper: RaizInterfaz })
  // Not awaited: the test goes on while the detail is open.
  void abrirDetalleTarea(tarea)
  expect(await screen.findByText('Regar')).toBeTruthy()
  // The copy keeps the same idUuid, so this changes the open task rather than adding a second one.
  await tareas.guardar({ ...tarea, titulo: 'Podar' }, tarea)
  expect(await screen.findByText('Podar')).toBeTruthy()
  expect(screen.queryByText('Regar')).toBeNull()
})

test('a task of a sheet without a title names it by its number', async () => {
  const hojas = obtenerListaHojas()
  // The sheets aren't among the lists loaded before each test, so this one waits for them itself.
  await hojas.carga
  const { idUuid } = await hojas.guardar(hojas.nuevo({ titulo: '' }))
  const tarea = obtenerListaTareas().nuevo({ titulo: 'Regar', hoja: idUuid })
  // The whole array is compared: a task without description, place or completion must add no blank
  // entries beside the sheet.
  expect(datosTarea(tarea)).toEqual([`Hoja #${folioDeUuid(idUuid)}`])
})
