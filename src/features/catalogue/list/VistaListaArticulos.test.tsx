// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen, within } from '@testing-library/react'
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { RolActual } from '#nav/access/RolActual'
import { fijarLugares } from '#nav/routes/lugares'
import { navegador } from '#nav/routes/navegador'
import { registrar } from '#registry'
import { Emergentes } from '#ui/dialogs/Emergentes'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { precargarVistas } from '#ui/vistaPerezosa'
import { ListaArticulos } from '../ListaArticulos'
import { obtenerListaLinks } from '../links/ListaLinks'
import { obtenerServicioArticulos } from '../ServicioArticulos'
import { obtenerBusquedasRecientes } from '../search/BusquedasRecientes'
import { obtenerListaTaxonomia } from '../taxonomy/ListaTaxonomia'
import { obtenerServicioTaxonomia } from '../taxonomy/ServicioTaxonomia'
import { obtenerListaArticulos } from './ControladorListaArticulos'
import { PanelVistaPrevia } from './PanelVistaPrevia'
import { VistaListaArticulos } from './VistaListaArticulos'

beforeAll(precargarVistas)
afterEach(cleanup)

/**
 * The Window type knows nothing of happyDOM, hence the cast. The tests choose between phone,
 * tablet and desktop layout by this width alone.
 */
function fijarAncho(width: number) {
  const { happyDOM } = window as unknown as { happyDOM: { setViewport(vista: { width: number }): void } }
  happyDOM.setViewport({ width })
}
// Set before each test, or the 800 or 390 of one would carry over to the next.
beforeEach(() => fijarAncho(1024))

// The tests lean on these two: Martillo has no stock, Refresco has 5, and neither has a tag or a
// photo. The database comes first because the lists load from it, and their loading is awaited
// before products are created. The role of administrator is what lets the buttons for editing and
// quick stock appear.
beforeEach(async () => {
  await abrirBaseDePrueba()
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  registrar('PreferenciasApp', new PreferenciasApp())
  await registrar('ListaArticulos', new ListaArticulos()).carga
  await obtenerListaTaxonomia().carga
  const servicio = obtenerServicioArticulos()
  await servicio.crearArticuloLocal({ nombre: 'Martillo', precioVenta: 80 })
  await servicio.crearArticuloLocal({ nombre: 'Refresco', precioVenta: 20 }, { deltaStock: 5 })
})

it('a search counts as one of the last also for whoever never presses Enter', async () => {
  render(<VistaListaArticulos />, { wrapper: RaizInterfaz })
  fireEvent.change(document.querySelector('[data-control=buscador]')!, { target: { value: 'marti' } })
  await vi.waitFor(() => expect(obtenerListaArticulos().consulta).toBe('marti'))
  // The search already filters here and is still not remembered; it is the click on a result that
  // records it.
  expect(obtenerBusquedasRecientes().textos).toEqual([])
  fireEvent.click(screen.getByRole('gridcell', { name: 'Martillo' }))
  expect(obtenerBusquedasRecientes().textos).toEqual(['marti'])
})

it('whoever opened it to delete can narrow it down meanwhile', async () => {
  const { lista } = obtenerListaArticulos()
  render(<VistaListaArticulos paraEliminar />, { wrapper: RaizInterfaz })
  // Set by hand, since the page that turns marking on for this mode is not rendered here.
  act(() => lista.fijarMarcando(true))
  expect(screen.getByRole('toolbar', { name: 'Con los marcados' })).toBeTruthy()
  fireEvent.click(screen.getByRole('button', { name: /Agotados/ }))
  expect(lista.visibles.map(({ nombre }) => nombre)).toEqual(['Martillo'])
})

// By name, Pala falls between Martillo and Refresco, so a row simply put at the start or the end
// would fail. Emergentes is rendered too because the form opens as a dialog.
it('brings a new product into view wherever its order puts it, also by another name than was looked for', async () => {
  const { lista } = obtenerListaArticulos()
  lista.ordenar('nombre_asc')
  render(
    <>
      <VistaListaArticulos />
      <Emergentes />
    </>,
    { wrapper: RaizInterfaz },
  )
  fireEvent.change(document.querySelector('[data-control=buscador]')!, { target: { value: 'xqwz' } })
  fireEvent.click(await screen.findByText('Agregar «xqwz»'))
  // The new name does not contain "xqwz", so the search has to give way before the row can be
  // seen. That all three products are visible at the end shows that it did.
  fireEvent.change(await screen.findByLabelText(/^Nombre/), { target: { value: 'Pala' } })
  fireEvent.change(screen.getByLabelText(/^Precio/), { target: { value: '150' } })
  fireEvent.click(screen.getByText('Guardar'))
  await vi.waitFor(() =>
    expect(document.querySelector('.guiada [data-actual]')?.textContent).toContain('Pala'),
  )
  expect(document.querySelector('.vista-previa')!.textContent).toContain('Pala')
  expect(lista.visibles.map(({ nombre }) => nombre)).toEqual(['Martillo', 'Pala', 'Refresco'])
})

it('draws a description for whoever opens it, and closes it with the next product', async () => {
  const servicio = obtenerServicioArticulos()
  const conTexto = (nombre: string) =>
    servicio.crearArticuloLocal({ nombre, descripcion: `<p>Del ${nombre}</p>` })
  // One is created after the other, and the first is chosen before the panel is rendered, so that
  // it has a product from the start.
  const [pala, pico] = [await conTexto('Pala'), await conTexto('Pico')]
  const lista = obtenerListaArticulos()
  const texto = () => document.querySelector('.vista-previa')!.textContent
  act(() => lista.elegir(pala))
  render(<PanelVistaPrevia lista={lista} />, { wrapper: RaizInterfaz })
  expect(texto()).not.toContain('Del Pala')
  fireEvent.click(screen.getByRole('button', { name: /Descripción/ }))
  expect(texto()).toContain('Del Pala')
  act(() => lista.elegir(pico))
  // Looks for the text of the second product. That of the first would be gone even if the section
  // had wrongly stayed open.
  expect(texto()).not.toContain('Del Pico')
})

it('leads from a product whose page is gone to all of those, not to the product', async () => {
  const cafe = await obtenerServicioArticulos().crearArticuloLocal({ nombre: 'Café', urlWeb: 'x.mx/cafe' })
  const links = obtenerListaLinks()
  await links.carga
  // Takes the link that the list already gives for this product and overwrites its state, as the
  // badge appears for "ROTO" and nothing else.
  await links.guardar({ ...links.deArticulo(cafe)!, idUuid: cafe.idUuid, estado: 'ROTO' })
  registrar('EstadoSesion', new EstadoSesion()).activarUsuarioLocal()
  registrar('EstadoPestanasVentas', {} as never)
  // The route needs a page to go to; one that draws nothing will do, for just the path is checked.
  fijarLugares([{ ruta: '/articulos-links', pagina: async () => ({ default: () => null }) }])
  render(<VistaListaArticulos />, { wrapper: RaizInterfaz })
  const fila = within(screen.getByRole('gridcell', { name: 'Café' }))
  // The badge is a button in the wide row only; on a phone it is a mere sign without a click.
  fireEvent.click(await fila.findByRole('button', { name: 'Link roto' }))
  await vi.waitFor(() => expect(navegador.rutaActual).toBe('/articulos-links'))
})

it('a tablet has room for the tags beside the list, which follows each of them at once', async () => {
  fijarAncho(800)
  const orden = obtenerServicioTaxonomia()
  // The inner await runs first: the group must exist before the tag can name it as its parent.
  await orden.crear('etiqueta', { nombre: 'Truper', padre: await orden.crear('grupo', { nombre: 'Marca' }) })
  render(<VistaListaArticulos />, { wrapper: RaizInterfaz })
  fireEvent.click(screen.getByRole('button', { name: 'Etiquetas' }))
  const menu = within(screen.getByRole('complementary', { name: 'Etiquetas' }))
  fireEvent.click(menu.getByRole('button', { name: 'Truper' }))
  // Neither product bears the tag, so an empty list proves that the filter took effect with the
  // click.
  expect(obtenerListaArticulos().lista.visibles).toEqual([])
})

it('shares and receives a product from its row where there is no preview beside the list', async () => {
  // Renders at the current width and returns which of the two labels the row has, in the order
  // given here.
  const enFila = () => {
    render(<VistaListaArticulos />, { wrapper: RaizInterfaz })
    const fila = within(screen.getByRole('gridcell', { name: 'Martillo' }))
    return ['Compartir con precio', 'Ingreso rápido de stock'].filter(name =>
      fila.queryByRole('button', { name }),
    )
  }
  expect(enFila()).toEqual([])
  // Without this the second rendering would leave two cells called Martillo, and getByRole fails
  // on more than one.
  cleanup()
  fijarAncho(800)
  expect(enFila()).toEqual(['Compartir con precio', 'Ingreso rápido de stock'])
})

it('the compact list of a phone keeps room for photos once some product has one', async () => {
  fijarAncho(390)
  await act(() => obtenerListaArticulos().alternarVistaCompacta())
  render(<VistaListaArticulos />, { wrapper: RaizInterfaz })
  const enFila = (nombre: string) => screen.getByRole('gridcell', { name: nombre }).querySelector('.foto')
  // No product has a photo yet, and compact rows leave the picture out until one does.
  expect(enFila('Martillo')).toBeNull()
  await act(() =>
    obtenerServicioArticulos().crearArticuloLocal({ nombre: 'Pala', imagenUrl: 'https://x.mx/pala.jpg' }),
  )
  expect(enFila('Pala')?.getAttribute('aria-label')).toBe('Ver fotos de Pala')
  expect(enFila('Martillo')).toBeTruthy()
})
