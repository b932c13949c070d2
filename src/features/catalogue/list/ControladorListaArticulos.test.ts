/*
 * Exercises the controller of the product list together with the real catalogue, taxonomy and
 * session services on a test database. Before each test the registry gets fresh preferences, role
 * and product list, and three products are created, so the expected names and orders rest on that
 * small stock. The tests drive the controller as the screen would, by typing, scanning, filtering
 * and marking, and then read the visible names, the summary and the chips. Where a dialog is
 * expected, they start the action without awaiting it, answer through the navigator, and await the
 * result afterwards.
 */
import { runInAction } from 'mobx'
import { beforeEach, expect, test, vi } from 'vitest'
import { SIN_VEHICULO } from '#business/document/VehiculoVenta'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { fichaDePrueba, vehiculoDePrueba } from '#features/autoparts/pruebas'
import { ControladorVenta } from '#features/pos/ControladorVenta'
import { responder } from '#features/pos/pruebas'
import { RolActual } from '#nav/access/RolActual'
import { ServicioModulos } from '#nav/access/ServicioModulos'
import { navegador } from '#nav/routes/navegador'
import { buscar, registrar } from '#registry'
import { avisos } from '#ui/dialogs/avisos'
import { ListaArticulos } from '../ListaArticulos'
import { obtenerServicioArticulos } from '../ServicioArticulos'
import { obtenerBusquedasRecientes } from '../search/BusquedasRecientes'
import { etiquetaDeNodo } from '../taxonomy/clasificar'
import { numeroDeNodo, obtenerListaTaxonomia } from '../taxonomy/ListaTaxonomia'
import { obtenerServicioTaxonomia } from '../taxonomy/ServicioTaxonomia'
import { ControladorListaArticulos, obtenerListaArticulos } from './ControladorListaArticulos'
import { eliminarArticulos, recuperarArticulos } from './eliminarArticulos'
import { DEPARTAMENTO } from './filtrosArticulos'

/**
 * Replaced before each test; the helpers below read it when called, so they follow the current
 * one.
 */
let articulos: ControladorListaArticulos

// The order matters: the services need the open database, and the product list has to be loaded
// before products are added to it.
beforeEach(async () => {
  await abrirBaseDePrueba()
  registrar('PreferenciasApp', new PreferenciasApp())
  // An administrator by default; the tests about permissions switch the role themselves.
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  await registrar('ListaArticulos', new ListaArticulos()).carga
  // Carried by Refresco alone, which makes a filter by this tag easy to tell from the others.
  const oferta = { idEtiqueta: 7, nombreEtiqueta: 'Oferta', idGrupoEtiqueta: 1, nombreGrupo: 'Promo' }
  const servicio = obtenerServicioArticulos()
  // Made without stock, so it is the one product that counts as sold out; the other two get 5 and
  // 2.
  await servicio.crearArticuloLocal({ nombre: 'Martillo', precioVenta: 80, nombreDepartamento: 'Ferretería' })
  await servicio.crearArticuloLocal(
    { nombre: 'Refresco', precioVenta: 20, etiquetas: [oferta] },
    { deltaStock: 5 },
  )
  await servicio.crearArticuloLocal({ nombre: 'Martillo de bola', precioVenta: 600 }, { deltaStock: 2 })
  articulos = obtenerListaArticulos()
})

/**
 * Reads the list anew at each call, so one test can compare before and after.
 */
const nombres = () => articulos.lista.visibles.map(a => a.nombre)
/**
 * Presses a quick filter by its key. The key must be among those on offer at that moment, or there
 * is no filter to hand over.
 */
const pulsar = (clave: string) =>
  articulos.lista.alternar(articulos.lista.filtros.find(filtro => filtro.clave === clave)!)

test('filters work together, and all go at once', () => {
  const { lista } = articulos
  // Newest first: the reverse of the order in which they were created.
  expect(nombres()).toEqual(['Martillo de bola', 'Refresco', 'Martillo'])
  expect(lista.filtros.map(filtro => filtro.clave)).toEqual(['todos', 'agotados', 'sin_costo'])
  pulsar('agotados')
  // Written in lower case while the product has «Ferretería»: the match ignores case, and the
  // summary repeats what was chosen.
  lista.elegir({ clave: 'departamento' }, 'ferretería')
  expect([nombres(), articulos.resumen]).toEqual([
    ['Martillo'],
    'Filtro: Agotados, ferretería · Orden: Recién agregados',
  ])
  // Pressed again it stays.
  pulsar('agotados')
  expect(nombres()).toEqual(['Martillo'])
  pulsar('todos')
  lista.elegir({ clave: 'departamento' }, '')
  // Of the prices 80, 20 and 600 just the last one reaches this range.
  lista.elegir({ clave: 'precio' }, '$501+')
  expect(nombres()).toEqual(['Martillo de bola'])
  lista.limpiar()
  expect(nombres()).toHaveLength(3)
})

// The form stays asked for, yet the role is checked when the state is read, so a change of role is
// enough to close it.
test('a tap opens no form for whoever takes the till over and may not change products', () => {
  articulos.fijarEditando(true)
  expect(articulos.editando).toBe(true)
  buscar('RolActual').fijarRol('VENDEDOR')
  expect(articulos.editando).toBe(false)
})

test('a service never runs out, and the filter that was chosen stays when nothing is left in it', async () => {
  const servicio = obtenerServicioArticulos()
  // Has no stock either, so it would show up among the sold out if services counted.
  await servicio.crearArticuloLocal({ nombre: 'Corte de pelo', precioVenta: 90, esServicio: true })
  pulsar('agotados')
  expect(nombres()).toEqual(['Martillo'])
  const [visto] = articulos.lista.visibles
  // Takes the last product out of the filter. The list must end up empty instead of falling back
  // to all products.
  await servicio.actualizarArticulos([{ visto: visto!, cambios: { esServicio: true } }])
  expect([nombres(), articulos.resumen]).toEqual([[], 'Filtro: Agotados · Orden: Recién agregados'])
})

// One group belongs to FERRETERÍA and the other to no department. Changing the department must
// drop the tag of the first and keep that of the second.
test('another department keeps of the tags only those that it has', async () => {
  const { lista } = articulos
  const orden = obtenerServicioTaxonomia()
  const [plomeria, ferreteria] = [
    await orden.crear('departamento', { nombre: 'PLOMERIA' }),
    await orden.crear('departamento', { nombre: 'FERRETERÍA' }),
  ]
  const deFerreteria = await orden.crear('grupo', { nombre: 'Marca', padre: ferreteria })
  const deTodos = await orden.crear('grupo', { nombre: 'Promo' })
  for (const padre of [deFerreteria, deTodos]) {
    const nodo = await orden.crear('etiqueta', { nombre: 'Truper', padre })
    articulos.alternarEtiqueta(etiquetaDeNodo(nodo, obtenerListaTaxonomia().arbol))
  }
  // Told apart by group, because both tags are called Truper.
  const quedan = () => [...articulos.etiquetas.values()].map(({ nombreGrupo }) => nombreGrupo)
  lista.elegir({ clave: 'departamento' }, ferreteria.nombre)
  expect(quedan()).toEqual(['Marca', 'Promo'])
  // Taken while both tags are in force, to put them back at the start of each round of the loop.
  const todas = articulos.etiquetas
  // Products without a department have an entry of their own, found here by its label because its
  // value is up to the list.
  const sinDepto = lista.valores.get('departamento')!.find(({ etiqueta }) => etiqueta === 'Sin depto')!
  for (const otro of [plomeria.nombre, sinDepto.valor]) {
    // Department first, tags second: the change of department could drop tags that were set before
    // it.
    lista.elegir({ clave: 'departamento' }, ferreteria.nombre)
    articulos.fijarEtiquetas(todas)
    lista.elegir({ clave: 'departamento' }, otro)
    expect(quedan()).toEqual(['Promo'])
  }
})

// The filter has to follow the department itself and not the name that was chosen: after the
// change to REFRESCOS it still shows Agua, and once the department is deleted it lets go.
test('a department keeps its products in sight when it gets another name, and all are there once it is gone', async () => {
  const { lista } = articulos
  const orden = obtenerServicioTaxonomia()
  const bebidas = await orden.crear('departamento', { nombre: 'BEBIDAS' })
  await obtenerServicioArticulos().crearArticuloLocal({
    nombre: 'Agua',
    idDepartamento: numeroDeNodo(bebidas),
    nombreDepartamento: bebidas.nombre,
  })
  // Four names, with Agua among them; the list must be back to exactly these at the end.
  const todas = nombres()
  lista.elegir(DEPARTAMENTO, bebidas.nombre)
  expect(nombres()).toEqual(['Agua'])
  await orden.actualizar(bebidas, { nombre: 'REFRESCOS' })
  // Reloads the products, so that what is checked next comes from the stored state after the
  // renaming.
  await buscar('ListaArticulos').recargar()
  expect([nombres(), articulos.nombreDepartamento]).toEqual([['Agua'], 'REFRESCOS'])
  // Looked up again by its identifier, since the node in hand dates from before the new name.
  await orden.eliminar(obtenerListaTaxonomia().porUuid(bebidas.idUuid)!)
  expect([nombres(), lista.filtrada]).toEqual([todas, false])
})

// The chosen tags follow the taxonomy: deleted or hidden ones leave the filter, renamed ones
// change their chip.
test('a tag that is deleted narrows the list no longer', async () => {
  const orden = obtenerServicioTaxonomia()
  const marca = await orden.crear('grupo', { nombre: 'Marca' })
  for (const nombre of ['Truper', 'Pretul']) {
    const nodo = await orden.crear('etiqueta', { nombre, padre: marca })
    articulos.alternarEtiqueta(etiquetaDeNodo(nodo, obtenerListaTaxonomia().arbol))
  }
  const quedan = () => articulos.lista.otros.map(({ etiqueta }) => etiqueta)
  // Fetches the node as it is now, so each step works on the result of the one before.
  const llamada = (nombre: string) => obtenerListaTaxonomia().todos.find(nodo => nodo.nombre === nombre)!
  await orden.eliminar(llamada('Truper'))
  expect(quedan()).toEqual(['Marca: Pretul'])
  await orden.actualizar(llamada('Pretul'), { nombre: 'Pretul MX' })
  expect(quedan()).toEqual(['Marca: Pretul MX'])
  // Hiding counts like deleting here: the chip goes, and all three products are back.
  await orden.ocultar(llamada('Pretul MX'))
  expect([quedan(), nombres().length]).toEqual([[], 3])
})

test('each tag has a chip that takes it away, and what both have stays', async () => {
  // Two tags of the same group, with the numbers 7 and 8. The first is the one Refresco has; no
  // product has the second.
  const [suyas, otra] = ['Oferta', 'Nuevo'].map((nombreEtiqueta, i) => ({
    idEtiqueta: 7 + i,
    nombreEtiqueta,
    idGrupoEtiqueta: 1,
    nombreGrupo: 'Promo',
  }))
  for (const una of [suyas!, otra!]) articulos.alternarEtiqueta(una)
  const chips = () => articulos.lista.otros.map(({ etiqueta }) => etiqueta)
  // Refresco stays although it lacks «Nuevo»: within a group one matching tag is enough.
  expect([chips(), nombres()]).toEqual([['Promo: Oferta', 'Promo: Nuevo'], ['Refresco']])
  articulos.lista.otros[1]!.quitar()
  expect([chips(), nombres()]).toEqual([['Promo: Oferta'], ['Refresco']])
  articulos.lista.otros[0]!.quitar()
  expect([chips(), nombres().length]).toEqual([[], 3])
})

test('a tag of a product that an older search keeps out of sight shows that product', async () => {
  const refresco = articulos.catalogo.find(({ nombre }) => nombre === 'Refresco')!
  const [oferta] = refresco.etiquetas
  // Refresco is kept out twice, by the search text and by its stock of 5 under the sold-out
  // filter.
  articulos.buscarTexto('martillo')
  pulsar('agotados')
  // The product is passed along so that the list can tell whether it would be visible; here both
  // the text and the filter have to give way.
  articulos.alternarEtiqueta(oferta!, refresco)
  expect([nombres(), articulos.textoEscrito]).toEqual([['Refresco'], ''])
  // What the list shows stays searched for.
  articulos.alternarEtiqueta(oferta!, refresco)
  // The call before took the tag off again. Now the search does find Refresco, so putting the tag
  // back must leave the text alone.
  articulos.buscarTexto('refresco')
  articulos.alternarEtiqueta(oferta!, refresco)
  expect([nombres(), articulos.textoEscrito]).toEqual([['Refresco'], 'refresco'])
})

test('what was looked for in one business isn’t in force in the next, though the owner is the same', async () => {
  registrar('EstadoSesion', new EstadoSesion()).activarUsuarioLocal()
  // Built here, once the session is registered, instead of using the shared one from the setup.
  const suya = new ControladorListaArticulos()
  suya.buscarTexto('martillo')
  suya.lista.elegir({ clave: 'departamento' }, 'Ferretería')
  suya.lista.ordenar('precio_desc')
  // Opening another database stands for changing the business: text, filters and order all return
  // to their defaults.
  await buscar('BaseLocal').abrir('otro-negocio')
  expect([suya.textoEscrito, suya.lista.filtrada, suya.lista.orden]).toEqual(['', false, 'recien_agregados'])
  suya.alCerrar()
})

test('what one has marked to delete isn’t marked for whoever signs in after him', () => {
  const sesion = registrar('EstadoSesion', new EstadoSesion())
  sesion.activarUsuarioLocal()
  const suya = new ControladorListaArticulos()
  suya.lista.marcar(suya.lista.visibles[0]!)
  const { usuarioActual } = sesion
  // A function, because the marks are compared at two different moments.
  const marcadas = () => [suya.lista.marcadas.length, suya.lista.marcando]
  sesion.cerrar()
  // The same user coming back finds the mark still there; signing out alone doesn't clear it.
  sesion.activarUsuarioLocal(usuarioActual)
  expect(marcadas()).toEqual([1, true])
  // Another user number is what makes it a different person, and that ends both the marks and the
  // marking mode.
  sesion.activarUsuarioLocal({ ...usuarioActual, idUsuario: -7, usuario: 'maria' })
  expect(marcadas()).toEqual([0, false])
  suya.alCerrar()
})

test('an aisle offers its own shelves, and another one forgets them', async () => {
  const modulos = registrar('ServicioModulos', new ServicioModulos())
  // Shelves are offered while this module is on; MobX expects observable state to be changed
  // inside an action.
  runInAction(() => {
    modulos.interruptores = { ubicacion_gavetas: true }
  })
  // The location holds aisle and shelf: P1-A2 is shelf 2 of aisle 1, while P2 names an aisle
  // without a shelf.
  for (const ubicacion of ['P1-A1', 'P1-A2', 'P2', 'P2-A9'])
    await obtenerServicioArticulos().crearArticuloLocal({ nombre: ubicacion, precioVenta: 1, ubicacion })
  const { lista } = articulos
  lista.elegir({ clave: 'pasillo' }, 'Pasillo 1')
  expect(lista.valores.get('anaquel')?.map(v => v.etiqueta)).toEqual([
    'Todos los anaqueles',
    'Anaquel 1',
    'Anaquel 2',
  ])
  lista.elegir({ clave: 'anaquel' }, 'Anaquel 2')
  expect(nombres()).toEqual(['P1-A2'])
  // Shelf 2 was in force and aisle 2 has none, so keeping it would leave the list empty. It is
  // dropped, and both products of the aisle appear.
  lista.elegir({ clave: 'pasillo' }, 'Pasillo 2')
  expect(nombres()).toEqual(['P2-A9', 'P2'])
  // Also the only one: other goods of that aisle lie on none.
  expect(lista.eleccionesUtiles.map(eleccion => eleccion.clave)).toContain('anaquel')
})

test('a search ranks by relevance unless an order was chosen, and drops the tags of before', () => {
  const { lista } = articulos
  // The second product of the catalogue is Refresco, the one with a tag.
  articulos.alternarEtiqueta(articulos.catalogo[1]!.etiquetas[0]!)
  expect([nombres(), lista.otros.map(f => f.etiqueta)]).toEqual([['Refresco'], ['Promo: Oferta']])
  articulos.buscarTexto('martillo')
  // By relevance the exact name comes first, ahead of the newer Martillo de bola.
  expect([nombres(), articulos.resumen, lista.otros]).toEqual([
    ['Martillo', 'Martillo de bola'],
    'Filtro: Todos · Orden: Relevancia',
    [],
  ])
  expect(obtenerBusquedasRecientes().textos).toEqual(['martillo'])
  // An order chosen by hand outranks relevance: 600 comes before 80.
  lista.ordenar('precio_desc')
  expect(nombres()).toEqual(['Martillo de bola', 'Martillo'])
})

test('filters can be taken away without the search, and the foot names them', () => {
  const { lista } = articulos
  articulos.buscarTexto('martillo')
  lista.elegir({ clave: 'precio' }, '$501+')
  lista.empezarCon('agotados')
  // Nothing passes both filters: Martillo is sold out but costs 80, and Martillo de bola costs 600
  // but has stock.
  expect([nombres(), articulos.resumen]).toEqual([[], 'Filtro: Agotados, $501+ · Orden: Relevancia'])
  // Takes off the filters and leaves the text, unlike the full clearing at the end of this test,
  // which removes both.
  lista.quitarFiltros()
  expect([nombres(), articulos.textoEscrito, articulos.resumen]).toEqual([
    ['Martillo', 'Martillo de bola'],
    'martillo',
    'Filtro: Todos · Orden: Relevancia',
  ])
  lista.limpiar()
  expect([articulos.textoEscrito, nombres().length]).toEqual(['', 3])
})

// Two delays run from the same keystroke: the list is narrowed within 40 ms, the suggestions
// arrive by 150 ms.
test('typing searches by itself, and suggests when it pauses', () => {
  vi.useFakeTimers()
  articulos.escribir('mar')
  // Nothing has been searched yet right after the keystroke.
  expect(nombres()).toHaveLength(3)
  vi.advanceTimersByTime(40)
  expect([nombres(), articulos.sugerencias]).toEqual([['Martillo de bola', 'Martillo'], []])
  vi.advanceTimersByTime(110)
  expect(articulos.sugerencias).toContain('martillo')
  // Fake timers would otherwise stay on for the tests that follow, whose waiting relies on real
  // ones.
  vi.useRealTimers()
})

test('a product that was deleted is no longer a way to go on', async () => {
  vi.useFakeTimers()
  articulos.escribir('ref')
  // Long enough for the search and for the suggestions, which come later.
  vi.advanceTimersByTime(200)
  // Back to real time before the database is used again.
  vi.useRealTimers()
  expect(articulos.sugerencias).toEqual(['refresco'])
  // The suggestion must go without another keystroke, just because its product left the catalogue.
  await obtenerServicioArticulos().ocultarArticulos(articulos.lista.visibles)
  expect(articulos.sugerencias).toEqual([])
})

test('the preview shows a product that the list has', () => {
  articulos.elegir(articulos.lista.visibles[1]!)
  expect(articulos.elegido?.nombre).toBe('Refresco')
  // The chosen Refresco isn't among the results, so the preview moves to the first product that
  // is.
  articulos.buscarTexto('martillo')
  expect(articulos.elegido?.nombre).toBe('Martillo')

  articulos.buscarTexto('')
  articulos.elegir(articulos.lista.visibles[1]!)
  // Typing starts over at the top, even though the chosen product is still listed.
  articulos.escribir('')
  expect(articulos.elegido).toBe(articulos.lista.visibles[0])
})

test('deletes what is marked, once the user has said yes and may do so', async () => {
  const { lista } = articulos
  // Marked while still an administrator, so the refusal below comes from deleting and not from
  // marking.
  lista.marcarTodos(true)
  buscar('RolActual').fijarRol('VENDEDOR')
  // Not awaited: it waits for the notice to be closed, which happens further down.
  void eliminarArticulos(lista.marcadas)
  await vi.waitFor(() => expect(navegador.tope?.nombre).toBe('aviso'))
  navegador.cerrarEntrada(navegador.tope!)
  expect(lista.visibles).toHaveLength(3)

  buscar('RolActual').fijarRol('ADMINISTRADOR')
  const fin = eliminarArticulos(lista.marcadas)
  await vi.waitFor(() => expect(navegador.tope).toBeDefined())
  // Closing the dialog with true is the answer yes; closing it without a value, as above, confirms
  // nothing.
  navegador.cerrarEntrada(navegador.tope!, true)
  // Deleted products leave the marks as well as the list.
  expect([await fin, lista.visibles, lista.marcadas]).toEqual([true, [], []])
})

test('says how many are gone when the rest couldn’t be deleted', async () => {
  const { lista } = articulos
  const servicio = obtenerServicioArticulos()
  // Keeps the real method before the spy takes its place; calling it by name inside the mock would
  // call the mock again.
  const ocultar = servicio.ocultarArticulos.bind(servicio)
  // Fails halfway: two of the three products are really hidden, then the error comes.
  vi.spyOn(servicio, 'ocultarArticulos').mockImplementation(async todos => {
    await ocultar(todos.slice(0, 2))
    throw new Error('disco lleno')
  })
  lista.marcarTodos(true)
  const fin = eliminarArticulos(lista.marcadas)
  await vi.waitFor(() => expect(navegador.tope).toBeDefined())
  navegador.cerrarEntrada(navegador.tope!, true)
  await vi.waitFor(() => expect(navegador.tope?.nombre).toBe('aviso'))
  // Counted from what really happened: 3 marked, 2 gone, 1 left.
  expect(navegador.tope!.argumentos).toBe('Eliminados: 2. No se pudieron eliminar: 1.')
  navegador.cerrarEntrada(navegador.tope!)
  // The one that is left stays marked, so the user can try again without picking it anew.
  expect([await fin, lista.visibles.length, lista.marcadas.length]).toEqual([false, 1, 1])
})

test('says how many came back when the rest couldn’t be brought back', async () => {
  const servicio = obtenerServicioArticulos()
  // A copy, since the visible list empties as soon as they are hidden.
  const todos = [...articulos.lista.visibles]
  await servicio.ocultarArticulos(todos)
  const recuperar = servicio.recuperarArticulos.bind(servicio)
  vi.spyOn(servicio, 'recuperarArticulos').mockImplementation(async estos => {
    await recuperar(estos.slice(0, 2))
    throw new Error('disco lleno')
  })
  const fin = recuperarArticulos(todos)
  // Bringing back asks nothing first, so the notice about the failure is the first thing to
  // appear.
  await vi.waitFor(() => expect(navegador.tope?.nombre).toBe('aviso'))
  expect(navegador.tope!.argumentos).toBe('Recuperados: 2. No se pudieron recuperar: 1.')
  navegador.cerrarEntrada(navegador.tope!)
  expect([await fin, articulos.lista.visibles.length]).toEqual([false, 2])
})

test('a code that is scanned while products are marked marks its product, and opens nothing', async () => {
  const { lista } = articulos
  const servicio = obtenerServicioArticulos()
  await servicio.crearArticuloLocal({ nombre: 'Lima', precioVenta: 30, codigoBarras: '7501055300075' })
  lista.fijarMarcando(true)
  // Sent one after the other, with the first code repeated: a second scan must leave the mark on
  // instead of taking it off. The plain name shows that a code isn't required.
  for (const codigo of ['7501055300075', 'Refresco', '7501055300075']) await articulos.enviar(codigo)
  // Sorted, so that the order of marking doesn't matter.
  expect(lista.marcadas.map(({ nombre }) => nombre).toSorted()).toEqual(['Lima', 'Refresco'])
  expect(navegador.tope).toBeUndefined()
})

test('of a label that nobody knows a new product gets the name, too', async () => {
  // The text is split at the bar: the name before it, the SKU after it.
  await articulos.enviar('Tornillo galvanizado|TG-99')
  expect(articulos.precarga).toEqual({ nombre: 'Tornillo galvanizado', sku: 'TG-99' })
  // A later search replaces what the label gave, so the new product doesn't inherit its SKU.
  articulos.buscarTexto('clavo')
  expect(articulos.precarga).toEqual({ nombre: 'clavo' })
})

test('a code that nothing had finds the product that gets it', async () => {
  // Nothing matches, but the code stays in force as the search, which is why the product made next
  // appears by itself.
  await articulos.enviar('7501055300099')
  expect(nombres()).toEqual([])
  await obtenerServicioArticulos().crearArticuloLocal({ nombre: 'Pala', codigoBarras: '7501055300099' })
  expect(nombres()).toEqual(['Pala'])
})

test('a product that was just made is in sight, whatever the list was narrowed to', async () => {
  const agregar = async (nombre: string) => {
    // Left pending on purpose: it ends when the form is answered, so the product is created in
    // between and both are awaited together.
    const hecho = articulos.agregar()
    // With a stock of 3 the new product doesn't belong under the sold-out filter, which therefore
    // has to give way.
    const nuevo = await obtenerServicioArticulos().crearArticuloLocal({ nombre }, { deltaStock: 3 })
    await Promise.all([hecho, responder(['formulario-articulo', nuevo])])
  }
  pulsar('agotados')
  await agregar('Pala')
  expect(nombres()).toContain('Pala')
  articulos.buscarTexto('Martillo')
  // Cincel doesn't match the search, so the text is cleared to show it.
  await agregar('Cincel')
  expect([nombres().includes('Cincel'), articulos.textoEscrito]).toEqual([true, ''])
  articulos.buscarTexto('Martillo')
  // This one does match, so the search stays and lists the three hammers.
  await agregar('Martillo de goma')
  expect([nombres().length, articulos.textoEscrito]).toEqual([3, 'Martillo'])
})

test('parts for a vehicle: by its name, or that of the open ticket as long as it is open', async () => {
  const modulos = registrar('ServicioModulos', new ServicioModulos())
  // Searching by vehicle depends on this module.
  runInAction(() => {
    modulos.interruptores = { compatibilidad: true }
  })
  const [tsuru, jetta] = [
    await vehiculoDePrueba({ marca: 'NISSAN', modelo: 'TSURU' }),
    await vehiculoDePrueba({ marca: 'VOLKSWAGEN', modelo: 'JETTA' }),
  ]
  const llamado = (nombre: string) => articulos.catalogo.find(articulo => articulo.nombre === nombre)!
  // Ties Martillo to the Tsuru and, below, Refresco to the Jetta, so each vehicle leaves one
  // product in sight.
  await fichaDePrueba(llamado('Martillo'), { marca_pieza: 'TRUPER' }, [{ idVehiculo: tsuru.idUuid }])
  await fichaDePrueba(llamado('Refresco'), {}, [{ idVehiculo: jetta.idUuid }])

  articulos.escribir('martillo tsuru 2004')
  // Choosing the vehicle takes its name and the year out of the text: «martillo tsuru 2004»
  // becomes the search «martillo» for a Tsuru of 2004.
  articulos.paraVehiculo.elegirVehiculoSugerido(tsuru)
  expect([articulos.textoEscrito, articulos.vehiculo.anio, nombres()]).toEqual([
    'martillo',
    2004,
    ['Martillo'],
  ])
  articulos.buscarTexto('')
  articulos.lista.elegir({ clave: 'marcaPieza' }, 'TRUPER')
  expect(nombres()).toEqual(['Martillo'])
  // Lets go of the vehicle and the brand together, or Refresco would still be missing.
  articulos.lista.limpiar()
  expect(nombres()).toHaveLength(3)
  // This code is taken as a vehicle and selects the Tsuru, so no search text is left behind.
  await articulos.enviar('3N1EB31S45K300001')
  expect([articulos.vehiculo.idVehiculo, articulos.textoEscrito]).toEqual([tsuru.idUuid, ''])
  // A plate may be typed here, too: nobody wants a product of that name.
  const { banner } = avisos
  await articulos.enviar('ABC1234')
  // The plate finds no product, and the banner is the same as before: no new notice was raised.
  expect([nombres(), avisos.banner]).toEqual([[], banner])
  // Neither the vehicle code nor the plate is remembered as a recent search.
  expect(obtenerBusquedasRecientes().textos).toEqual(['martillo'])
  articulos.lista.limpiar()

  const caja = registrar('ControladorVenta', new ControladorVenta())
  // The till has to finish opening before its current ticket can be given a vehicle.
  await caja.abierta
  caja.actual.fijarVehiculo({ ...SIN_VEHICULO, idVehiculo: jetta.idUuid, etiquetaVehiculo: 'JETTA' })
  articulos.tomarVehiculoDelTicket()
  // Once taken over, the vehicle of the ticket is no longer offered.
  expect([nombres(), articulos.vehiculoDelTicket]).toEqual([['Refresco'], undefined])
  // Another ticket is now the open one, so the Jetta stops narrowing the list without anyone
  // clearing it.
  caja.nuevaPestana()
  expect(nombres()).toHaveLength(3)
})
