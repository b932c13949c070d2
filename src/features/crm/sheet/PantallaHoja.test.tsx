// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { abrirCaja, responder } from '#features/pos/pruebas'
import { fijarLugares } from '#nav/routes/lugares'
import { abrirRuta, navegador } from '#nav/routes/navegador'
import { ContextoEntrada } from '#nav/routes/pagina'
import { registrar } from '#registry'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { cotizarMateriales } from '../cotizarMateriales'
import { materialesDe, obtenerListaHojas, obtenerMaterialesHoja } from '../ListaHojas'
import { obtenerListaTareas } from '../ListaTareas'
import PantallaHoja from './PantallaHoja'

// The tests look texts up on the whole screen, so a page left over from one test would be found by
// the next.
afterEach(cleanup)

/**
 * Prepares the till, registers the sheet's route and stores a new sheet, whose uuid it returns.
 * Both lists are awaited before the first save, so a test can read and write sheets and materials
 * straight away. The page itself isn't opened: each test goes to the address it needs.
 */
async function abrirHoja(titulo: string) {
  await abrirCaja()
  registrar('EstadoPestanasVentas', {} as never)
  fijarLugares([{ ruta: '/crm-servicio-detalle', pagina: async () => ({ default: PantallaHoja }) }])
  const hojas = obtenerListaHojas()
  await Promise.all([hojas.carga, obtenerMaterialesHoja().carga])
  const { idUuid } = await hojas.guardar(hojas.nuevo({ titulo }))
  return idUuid
}

/** The page that is open. */
const pintar = () =>
  render(
    <ContextoEntrada value={navegador.pagina!}>
      <PantallaHoja />
    </ContextoEntrada>,
    { wrapper: RaizInterfaz },
  )

// Columns are the lines entered beforehand, the answer given to the dialog, and the descriptions
// left in the list. With no line before it, "Sello" at 80 is stored without a question. With "Mano
// de obra" entered and left without a price, a dialog comes up, and answering "salir" leaves
// nothing stored, not even "Sello".
test.each([
  // Nothing else is missing: it is saved by itself, with what stands typed.
  [[], undefined, ['Sello']],
  [['Mano de obra'], 'salir', []],
])(
  'going back with a material typed beside its price, and %j without: %s',
  async (sueltos, salida, quedan) => {
    const idUuid = await abrirHoja('Bomba')
    void abrirRuta(`/crm-servicio-detalle?id=${idUuid}&tab=materiales`)
    const pagina = navegador.pagina!
    const { unmount } = render(
      <ContextoEntrada value={pagina}>
        <PantallaHoja />
      </ContextoEntrada>,
      { wrapper: RaizInterfaz },
    )
    // Matched by its beginning, because the tab is also given a count of its lines.
    fireEvent.click(await screen.findByRole('tab', { name: /^Materiales/ }))
    const buscador = await screen.findByPlaceholderText('Buscar o escanear artículo')
    const escribir = (campo: HTMLElement, value: string) => fireEvent.change(campo, { target: { value } })
    // Enter turns the typed text into a line. Waiting for that text keeps the next entry from
    // overwriting the search field too early.
    for (const texto of sueltos) {
      escribir(buscador, texto)
      fireEvent.keyDown(buscador, { key: 'Enter' })
      await screen.findByText(texto)
    }
    // No Enter follows here: "Sello" and its price stay in the entry fields, and it is the way out
    // that must pick them up.
    escribir(buscador, 'Sello')
    escribir(screen.getAllByPlaceholderText('Precio')[0]!, '80')
    // True is expected in both rows, whether or not a dialog follows.
    expect(pagina.alRegresar?.()).toBe(true)
    if (salida) await responder(['dialogo', salida])
    // Gives a save begun by going back time to end before the page is taken away.
    await new Promise(listo => setTimeout(listo, 50))
    // Unmounting runs the clean-up that takes what is still typed, so a second pause follows
    // before the list is read.
    unmount()
    await new Promise(listo => setTimeout(listo, 50))
    // Read from the list and not from the screen, which is gone by now.
    expect(materialesDe(idUuid).map(({ descripcion }) => descripcion)).toEqual(quedan)
  },
)

test('what was used still tells its price once the sheet is closed', async () => {
  const idUuid = await abrirHoja('Bomba')
  const [hojas, materiales] = [obtenerListaHojas(), obtenerMaterialesHoja()]
  await materiales.guardar(materiales.nuevo({ hoja: idUuid, descripcion: 'Sello', cantidad: 2, precio: 80 }))
  const hoja = hojas.porUuid(idUuid)!
  // The second argument is the record as it stood before the change.
  await hojas.guardar({ ...hoja, estado: 'CERRADA' }, hoja)
  void abrirRuta(`/crm-servicio-detalle?id=${idUuid}&tab=materiales`)
  pintar()
  fireEvent.click(await screen.findByRole('tab', { name: /^Materiales/ }))
  // 2 × 80 = 160: the quantity with its price is found by its text, and the amount must stand
  // within the same parent element.
  expect((await screen.findByText('2 × $80.00')).parentElement?.textContent).toContain('$160.00')
})

// Two units are quoted, then the quantity rises to 3, so the line must say that 2 of them are in
// the quote. "Sello" is added after quoting and must show nothing beside its name.
test('a material tells in which quote it stands already, also labour, and how much of it', async () => {
  const idUuid = await abrirHoja('Bomba')
  const [hojas, materiales] = [obtenerListaHojas(), obtenerMaterialesHoja()]
  const usado = materiales.nuevo({ hoja: idUuid, descripcion: 'Mano de obra', cantidad: 2, precio: 80 })
  // The stored record is kept, since the later change to 3 hands it over as the earlier state.
  const visto = await materiales.guardar(usado)
  const { folio } = (await cotizarMateriales(hojas.porUuid(idUuid)!))!
  await materiales.guardar({ ...visto, cantidad: 3 }, visto)
  await materiales.guardar(materiales.nuevo({ hoja: idUuid, descripcion: 'Sello', precio: 80 }))
  void abrirRuta(`/crm-servicio-detalle?id=${idUuid}&tab=materiales`)
  pintar()
  fireEvent.click(await screen.findByRole('tab', { name: /^Materiales/ }))
  // The parent's text joins name and detail with no space between them, hence "Mano de obra2 en …"
  // in the expected value.
  const textos = (nombre: string) => screen.getByText(nombre).parentElement?.textContent
  // The lookups in `textos` don't wait, so the lines have to be on screen before they run.
  await screen.findByText('Sello')
  expect([textos('Mano de obra'), textos('Sello')]).toEqual([`Mano de obra2 en Cotización ${folio}`, 'Sello'])
})

test('a shop that keeps no tasks isn’t offered any on a sheet: nobody would be reminded of them', async () => {
  const idUuid = await abrirHoja('Bomba')
  void abrirRuta(`/crm-servicio-detalle?id=${idUuid}`)
  // Opens the same sheet with the tasks module on or off and tells whether its section is there;
  // every other module counts as active.
  const abrir = async (conTareas: boolean) => {
    registrar('ServicioModulos', {
      interruptores: {},
      activo: (clave: string) => clave !== 'tareas' || conTareas,
    } as never)
    pintar()
    // The documents' section stands in the same column. Once it is there, a missing tasks section
    // is really left out and not merely late.
    await screen.findByText('Ventas y cotizaciones')
    const ofrecidas = screen.queryByText('Tareas vinculadas') !== null
    // Takes the first page away, or its section would still be found on the second opening.
    cleanup()
    return ofrecidas
  }
  expect([await abrir(true), await abrir(false)]).toEqual([true, false])
})

test('where the address names no sheet, none is said to have been deleted', async () => {
  await abrirHoja('Bomba')
  // The same route without an id: the page must ask for a choice instead of reporting a lost
  // record, although a sheet exists.
  void abrirRuta('/crm-servicio-detalle')
  pintar()
  await screen.findByText('Falta elegir cuál')
})

test('a task of the sheet that is everybody’s says so', async () => {
  const hoja = await abrirHoja('Bomba')
  registrar('ServicioModulos', { interruptores: {}, activo: () => true } as never)
  const tareas = obtenerListaTareas()
  await tareas.guardar(tareas.nuevo({ titulo: 'Llamar', hoja, dia: '2026-03-05' }))
  void abrirRuta(`/crm-servicio-detalle?id=${hoja}`)
  pintar()
  await screen.findByText('Llamar')
  expect(screen.getByText(/Todos/)).toBeTruthy()
})
