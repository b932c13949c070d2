// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen, waitFor, within } from '@testing-library/react'
import { afterEach, beforeAll, beforeEach, expect, it } from 'vitest'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { RolActual } from '#nav/access/RolActual'
import { navegador } from '#nav/routes/navegador'
import { registrar } from '#registry'
import { avisos } from '#ui/dialogs/avisos'
import { Emergentes } from '#ui/dialogs/Emergentes'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { precargarVistas } from '#ui/vistaPerezosa'
import { ListaArticulos } from '../ListaArticulos'
import { editarNodo, ocultarDeUnaVez } from '../taxonomy/accionesTaxonomia'
import { obtenerListaTaxonomia } from '../taxonomy/ListaTaxonomia'
import type { NodoTaxonomia } from '../taxonomy/NodoTaxonomia'
import { obtenerServicioTaxonomia } from '../taxonomy/ServicioTaxonomia'
import { EditorArticulo } from './EditorArticulo'
import { EtiquetasArticulo } from './EtiquetasArticulo'
import { gruposAplicables, marcarEtiqueta } from './etiquetasEditor'
import { SeccionClasificacion } from './SeccionClasificacion'

// Checks how departments, categories, groups and tags are chosen, made and hidden while a product
// is being edited. The tests build a small taxonomy through the service, then act on it by
// clicking in rendered sections or by calling the functions under them, and look at the editor's
// form, the taxonomy list or the screen. Setup opens a test database and registers the role,
// settings, modules and product list that the editor looks up. Dialogs appear in `Emergentes`, so
// a test that expects one renders it too. Saving is asynchronous, hence the waiting between a
// click on a save button and the check of what it did.
beforeAll(precargarVistas)
afterEach(() => {
  cleanup()
  // The navigator is imported once and outlives a test, so what stays on its pile would still be
  // there for the next one. Spreading the pile into a new array keeps the list of what to take off
  // steady while the pile shrinks.
  navegador.retirar([...navegador.pila])
})

beforeEach(async () => {
  // The database comes first because the lists are loaded after it. Both loads are awaited, so
  // that no test starts while a list is still being filled.
  await abrirBaseDePrueba()
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  registrar('PreferenciasApp', new PreferenciasApp())
  // Says no to whatever module is asked about, and has no `giro`, so a new editor doesn't begin
  // with the values for weighed goods.
  registrar('ServicioModulos', { activo: () => false } as never)
  await registrar('ListaArticulos', new ListaArticulos()).carga
  await obtenerListaTaxonomia().carga
})

it('a new tag takes the place of the other one in a group for one at a time', async () => {
  const orden = obtenerServicioTaxonomia()
  // Without a `padre` the group belongs to no department, so it also applies to a product that has
  // none, as here. `permiteMultiples: false` is what makes the new tag push out the old one.
  const marca = await orden.crear('grupo', { nombre: 'Marca', permiteMultiples: false })
  const truper = await orden.crear('etiqueta', { nombre: 'Truper', padre: marca })
  const editor = new EditorArticulo()
  const f = editor.formulario
  f.cambiar('etiquetas', [truper.idUuid])
  // Worked out once, before the dialog adds a tag. The checks below therefore read the form and
  // the list, not the rendered tags.
  const grupos = gruposAplicables(obtenerListaTaxonomia().arbol, f.datos)
  render(
    <>
      <EtiquetasArticulo editor={editor} grupos={grupos} />
      <Emergentes />
    </>,
    { wrapper: RaizInterfaz },
  )

  fireEvent.click(screen.getByRole('button', { name: 'Nueva' }))
  fireEvent.change(await screen.findByLabelText(/^Nombre/), { target: { value: 'Pretul' } })
  fireEvent.click(screen.getByRole('button', { name: 'Guardar', hidden: true }))
  // The test can't know the uuid of the tag made by the dialog, so it waits for the old one to go
  // and then compares names. Exactly `['Pretul']` shows a replacement: a tag merely added would
  // leave two.
  await waitFor(() => expect(f.datos.etiquetas).not.toContain(truper.idUuid))
  expect(f.datos.etiquetas.map(uuid => obtenerListaTaxonomia().porUuid(uuid)?.nombre)).toEqual(['Pretul'])
})

it('a new tag that was put elsewhere takes no product there but into another category of its department', async () => {
  const orden = obtenerServicioTaxonomia()
  const ropa = await orden.crear('departamento', { nombre: 'ROPA' })
  const pan = await orden.crear('departamento', { nombre: 'PAN' })
  const [gorras, playeras, dulce] = await Promise.all([
    orden.crear('categoria', { nombre: 'Gorras', padre: ropa }),
    orden.crear('categoria', { nombre: 'Playeras', padre: ropa }),
    orden.crear('categoria', { nombre: 'Dulce', padre: pan }),
  ])
  // The group must exist before the tag that names it as `padre`, hence the inner await. Three
  // calls make three groups and three tags of equal names, so the uuids alone tell them apart
  // below.
  const etiquetaEn = async (padre: NodoTaxonomia) =>
    orden.crear('etiqueta', { nombre: 'Una', padre: await orden.crear('grupo', { nombre: 'Marca', padre }) })
  const [deGorras, dePlayeras, deDulce] = [
    await etiquetaEn(gorras),
    await etiquetaEn(playeras),
    await etiquetaEn(dulce),
  ]
  const { formulario: f } = new EditorArticulo()
  f.cambiar('departamento', ropa.idUuid)
  f.cambiar('categoria', gorras.idUuid)
  // The product is in ROPA, Gorras. The first tag lies there and is added; the second lies under
  // PAN, another department, and changes neither category nor tags.
  for (const etiqueta of [deGorras, deDulce]) marcarEtiqueta(f, etiqueta)
  expect([f.datos.categoria, f.datos.etiquetas]).toEqual([gorras.idUuid, [deGorras.idUuid]])
  // Playeras is in the same department, so the product moves there. The tag of Gorras goes with
  // the category it belonged to, which leaves one tag and not two.
  marcarEtiqueta(f, dePlayeras)
  expect([f.datos.categoria, f.datos.etiquetas]).toEqual([playeras.idUuid, [dePlayeras.idUuid]])
})

it('a tag of the department from which a product has come can be taken off, and none is added there', async () => {
  const orden = obtenerServicioTaxonomia()
  const [ropa, pan] = [
    await orden.crear('departamento', { nombre: 'ROPA' }),
    await orden.crear('departamento', { nombre: 'PAN' }),
  ]
  const marca = await orden.crear('grupo', { nombre: 'Marca', padre: ropa })
  const rinbros = await orden.crear('etiqueta', { nombre: 'Rinbros', padre: marca })
  const editor = new EditorArticulo()
  const f = editor.formulario
  f.cambiar('departamento', pan.idUuid)
  // Written straight into the form: this is the state of a product that was moved from ROPA to PAN
  // and kept its old tag.
  f.cambiar('etiquetas', [rinbros.idUuid])
  render(<SeccionClasificacion editor={editor} />, { wrapper: RaizInterfaz })
  const grupo = within(screen.getByRole('group', { name: 'ROPA › Marca' }))
  expect(grupo.queryByRole('button', { name: 'Nueva' })).toBeNull()
  fireEvent.click(grupo.getByText('Rinbros'))
  expect(f.datos.etiquetas).toEqual([])
  // The group was on screen because of that one tag. Once it is off, nothing ties the product to
  // ROPA and the group disappears.
  expect(screen.queryByRole('group', { name: 'ROPA › Marca' })).toBeNull()
})

it("a new category that was put into another department is not taken for one of the product's", async () => {
  const orden = obtenerServicioTaxonomia()
  const ropa = await orden.crear('departamento', { nombre: 'ROPA' })
  await orden.crear('departamento', { nombre: 'PAN' })
  const editor = new EditorArticulo()
  // `datos` is taken once and read after both dialogs, which relies on the form changing that same
  // object instead of replacing it.
  const { datos, cambiar } = editor.formulario
  cambiar('departamento', ropa.idUuid)
  render(
    <>
      <SeccionClasificacion editor={editor} />
      <Emergentes />
    </>,
    { wrapper: RaizInterfaz },
  )
  const crearEn = async (departamento: string, nombre: string) => {
    // Several buttons may bear this name; the first one is the category's. `hidden` also finds
    // buttons that are kept out of the accessibility tree.
    fireEvent.click(screen.getAllByRole('button', { name: 'Nueva', hidden: true })[0]!)
    const dialogo = within(await screen.findByRole('dialog'))
    fireEvent.change(dialogo.getByLabelText(/^Nombre/), { target: { value: nombre } })
    fireEvent.click(dialogo.getByLabelText(/^Departamento/))
    const busqueda = screen.getByLabelText('Buscar en Departamento')
    fireEvent.change(busqueda, { target: { value: departamento } })
    fireEvent.keyDown(busqueda, { key: 'Enter' })
    fireEvent.click(dialogo.getByRole('button', { name: 'Guardar', hidden: true }))
    // The next call looks for a dialog by role alone, so the old one must be gone before this
    // returns.
    await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull())
    return obtenerListaTaxonomia().todos.find(nodo => nodo.nombre === nombre)?.idUuid
  }
  // Proves that the category was really made. Otherwise the empty category in the next check would
  // also be found after a save that failed.
  expect(await crearEn('PAN', 'Dulce')).toBeTruthy()
  expect([datos.departamento, datos.categoria]).toEqual([ropa.idUuid, ''])
  // `datos.categoria` is read after the await, so it is the value that saving left there.
  expect(await crearEn('ROPA', 'Gorras')).toBe(datos.categoria)
})

it('shows the hidden category of a product, and offers subgroups only where there is a group for them', async () => {
  const orden = obtenerServicioTaxonomia()
  const ropa = await orden.crear('departamento', { nombre: 'ROPA' })
  const gorras = await orden.crear('categoria', { nombre: 'Gorras', padre: ropa })
  await orden.ocultar(gorras)
  // What this gives the department is not enough for a subgroup to be offered; the button comes
  // with the group Marca further down.
  await orden.globalesDe(ropa)
  const editor = new EditorArticulo()
  editor.formulario.cambiar('departamento', ropa.idUuid)
  editor.formulario.cambiar('categoria', gorras.idUuid)
  render(<SeccionClasificacion editor={editor} />, { wrapper: RaizInterfaz })
  expect(screen.getByLabelText(/^Categoría/).textContent).toContain('Gorras')
  expect(screen.queryByRole('button', { name: 'Nuevo subgrupo' })).toBeNull()
  // Inside `act`, so that the section has been drawn again before the next line looks for the
  // button without waiting.
  await act(() => orden.crear('grupo', { nombre: 'Marca', padre: ropa }))
  expect(screen.getByRole('button', { name: 'Nuevo subgrupo' })).toBeTruthy()
})

it('a tag for a whole department brings the group for it along, and whoever goes back leaves nothing', async () => {
  const ropa = await obtenerServicioTaxonomia().crear('departamento', { nombre: 'ROPA' })
  const editor = new EditorArticulo()
  editor.formulario.cambiar('departamento', ropa.idUuid)
  render(
    <>
      <SeccionClasificacion editor={editor} />
      <Emergentes />
    </>,
    { wrapper: RaizInterfaz },
  )
  const pedir = async () => {
    fireEvent.click(screen.getByRole('button', { name: 'Nueva etiqueta', hidden: true }))
    return screen.findByLabelText(/^Nombre de la etiqueta/)
  }
  await pedir()
  expect(screen.getByLabelText(/^Grupo/).textContent).toContain('ROPA › Globales')
  await act(async () => void navegador.retroceder())
  await waitFor(() => expect(screen.queryByLabelText(/^Nombre de la etiqueta/)).toBeNull())
  // The dialog already showed the group as «ROPA › Globales», yet nothing of it was stored: the
  // list still holds the department alone. The group is made when the tag is saved.
  expect(obtenerListaTaxonomia().todos).toEqual([ropa])

  fireEvent.change(await pedir(), { target: { value: 'Oferta' } })
  fireEvent.click(screen.getByRole('button', { name: 'Guardar', hidden: true }))
  await waitFor(() => expect(editor.formulario.datos.etiquetas).toHaveLength(1))
  const { arbol } = obtenerListaTaxonomia()
  const [oferta] = editor.formulario.datos.etiquetas
  expect(arbol.ruta(arbol.nodo(oferta)!).map(({ nombre }) => nombre)).toEqual(['ROPA', 'Globales', 'Oferta'])
})

it('whoever edits what lies in a hidden department reads where that is', async () => {
  const orden = obtenerServicioTaxonomia()
  const ropa = await orden.crear('departamento', { nombre: 'ROPA' })
  // A visible department beside the hidden one, so that the field would have something else to
  // show.
  await orden.crear('departamento', { nombre: 'ZAPATOS' })
  const gorras = await orden.crear('categoria', { nombre: 'Gorras', padre: ropa })
  await orden.ocultar(ropa)
  render(<Emergentes />, { wrapper: RaizInterfaz })
  // `void` gives `act` nothing to wait for: the dialog has to be still open when its field is
  // read.
  act(() => void editarNodo(gorras))
  expect((await screen.findByLabelText(/^Departamento/)).textContent).toContain('ROPA')
})

it('a department that was put away from its list shows again once it is named anew there', async () => {
  const ropa = await obtenerServicioTaxonomia().crear('departamento', { nombre: 'ROPA' })
  // Reads the list anew at each call, since `ropa` is the node as it was when created, before it
  // was hidden and renamed.
  const ahora = () => obtenerListaTaxonomia().porUuid(ropa.idUuid)
  await ocultarDeUnaVez(ropa)
  expect(ahora()?.oculto).toBe(true)
  render(<Emergentes />, { wrapper: RaizInterfaz })
  act(() => void editarNodo(ahora()!, true))
  fireEvent.change(await screen.findByLabelText(/^Nombre/), { target: { value: 'ROPA NUEVA' } })
  fireEvent.click(screen.getByRole('button', { name: 'Actualizar' }))
  await waitFor(() => expect(ahora()).toMatchObject({ nombre: 'ROPA NUEVA', oculto: false }))
})

it('Escape empties the search among many tags, and leaves the product open', async () => {
  const orden = obtenerServicioTaxonomia()
  const marca = await orden.crear('grupo', { nombre: 'Marca' })
  // Makes 25 tags, 10 to 34. With two digits in each, a search for «12» fits Marca 12 and no
  // other.
  for (let n = 10; n < 35; n++) await orden.crear('etiqueta', { nombre: `Marca ${n}`, padre: marca })
  const editor = new EditorArticulo()
  const grupos = gruposAplicables(obtenerListaTaxonomia().arbol, editor.formulario.datos)
  render(<EtiquetasArticulo editor={editor} grupos={grupos} />, { wrapper: RaizInterfaz })
  const campo = screen.getByPlaceholderText<HTMLInputElement>('Buscar etiqueta…')
  act(() => campo.focus())
  fireEvent.change(campo, { target: { value: '12' } })
  expect(screen.getAllByRole('button', { name: /^Marca \d/ })).toHaveLength(1)
  // Built by hand so that `defaultPrevented` can be read afterwards. It must be cancelable, or
  // preventing it would leave no trace, and must bubble to reach React's listener at the root.
  const tecla = new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true })
  act(() => void campo.dispatchEvent(tecla))
  expect([campo.value, tecla.defaultPrevented]).toEqual(['', true])
})

it('a new tag takes a product without a department along to its own, once there is a group for it', async () => {
  const editor = new EditorArticulo()
  render(
    <>
      <SeccionClasificacion editor={editor} />
      <Emergentes />
    </>,
    { wrapper: RaizInterfaz },
  )
  const pedir = () => fireEvent.click(screen.getByRole('button', { name: 'Nueva etiqueta', hidden: true }))
  pedir()
  // With no group to put a tag in, the same button gives a notice instead of the dialog.
  await waitFor(() => expect(avisos.banner?.mensaje).toBe('Primero crea un grupo de etiquetas'))
  const orden = obtenerServicioTaxonomia()
  const ropa = await orden.crear('departamento', { nombre: 'ROPA' })
  await act(() => orden.crear('grupo', { nombre: 'Marca', padre: ropa }))
  pedir()
  fireEvent.change(await screen.findByLabelText(/^Nombre de la etiqueta/), { target: { value: 'Rinbros' } })
  expect(screen.getByRole('dialog', { name: 'Nueva etiqueta en Marca' })).toBeTruthy()
  fireEvent.click(screen.getByRole('button', { name: 'Guardar', hidden: true }))
  await waitFor(() => expect(editor.formulario.datos.etiquetas).toHaveLength(1))
  // The test never sets a department: it comes from the new tag, whose group Marca lies in ROPA.
  expect(editor.formulario.datos.departamento).toBe(ropa.idUuid)
})
