/*
 * Drives the product form as a person would, by texts typed into its fields, and compares what is
 * stored, shown or refused. `beforeEach` opens a test database and registers the shared lists and
 * the role, which the tests then reach through the registry. Most tests fill an editor, save its
 * form and read the lists again; sizes are typed through the editor's `variante`. A save that asks
 * something is started without awaiting it, and `responder` answers while it waits.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { type Articulo, leerArticuloJson } from '#business/article/Articulo'
import { leerVariante, type VarianteProducto } from '#business/article/VarianteProducto'
import { obtenerSeries } from '#business/goods/ListaSeries'
import { moverMercancia } from '#business/goods/moverMercancia'
import { precioConIva } from '#business/price/precioConIva'
import { precioDeVenta } from '#business/price/precioDeVenta'
import { nuevoUuid } from '#data/database/ids'
import { revisarLibro } from '#data/ledger/revisarLibro'
import { archivosNegocio } from '#data/media/archivosNegocio'
import { MediaLocalStore } from '#data/media/MediaLocalStore'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { registrarOperacion } from '#data/sync/operaciones'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { responder } from '#features/pos/pruebas'
import { perfilDeJson } from '#nav/access/PerfilAcceso'
import { RolActual } from '#nav/access/RolActual'
import type { BaseAbierta } from '#platform/BaseSqlite'
import { plataforma } from '#platform/Plataforma'
import { buscar, registrar } from '#registry'
import { avisos } from '#ui/dialogs/avisos'
import { ListaArticulos } from '../ListaArticulos'
import { obtenerListaKits } from '../ListaKits'
import { obtenerListaVariantes } from '../ListaVariantes'
import { obtenerServicioArticulos } from '../ServicioArticulos'
import { leerCodigo } from '../search/leerCodigo'
import { etiqueta } from '../search/pruebas'
import { obtenerListaTaxonomia } from '../taxonomy/ListaTaxonomia'
import { obtenerServicioTaxonomia } from '../taxonomy/ServicioTaxonomia'
import type { CampoVariante } from './CapturaVariante'
import { type DatosArticulo, datosNuevos } from './DatosArticulo'
import { EditorArticulo } from './EditorArticulo'
import { existenciaConVariantes } from './existenciaConVariantes'
import { limpiarUrlWeb } from './limpiarUrlWeb'
import { precargaDeTexto } from './precargaDeTexto'
import { margenDe } from './revisarArticulo'
import { prefijoSku, sugerirSku } from './sugerirSku'

/**
 * Set anew before each test; used directly where a test has to look at the outbox itself.
 */
let base: BaseAbierta

beforeEach(async () => {
  ;({ base } = await abrirBaseDePrueba())
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  // Only the module for sizes is on. The cast lets a stub with a single method stand in for the
  // service.
  registrar('ServicioModulos', { activo: (clave: string) => clave === 'variantes' } as never)
  // The loads are awaited, because tests read the lists right away and would otherwise find them
  // still loading.
  await obtenerListaTaxonomia().carga
  await obtenerListaVariantes().carga
  await registrar('ListaArticulos', new ListaArticulos()).carga
})

/**
 * Writes straight into the form, in the order of the keys. What the editor's own methods do
 * besides, such as changing the invoice key along with the unit, doesn't happen this way.
 */
const llenar = (editor: EditorArticulo, datos: Partial<DatosArticulo>) => {
  for (const [campo, valor] of Object.entries(datos))
    editor.formulario.cambiar(campo as keyof DatosArticulo, valor as never)
  return editor
}
/**
 * For saves that must succeed: a refusal fails the test here, with its message. Tests that expect
 * one call `formulario.guardar` themselves.
 */
const guardar = async (datos: Partial<DatosArticulo>, articulo?: Articulo) => {
  const editor = llenar(new EditorArticulo(articulo), datos)
  const guardado = await editor.formulario.guardar()
  expect(editor.formulario.falla).toBeUndefined()
  return guardado!
}
const releer = async ({ idUuid }: Articulo) => {
  // Reloaded first, so that the comparison is with what was stored and not with the object that
  // the save left in memory.
  await buscar('ListaArticulos').recargar()
  return buscar('ListaArticulos').porUuid(idUuid)!
}
/**
 * All rows still waiting to be sent, out of all operations. Only table and fields are kept, so a
 * test can compare them whole without knowing the ids.
 */
const filasEnCola = async () =>
  (await base.consultar<{ payloadJson: string }>("SELECT payloadJson FROM outbox WHERE estado <> 'hecho'"))
    .flatMap(fila => JSON.parse(fila.payloadJson).filas as { tabla: string; campos: object }[])
    .map(({ tabla, campos }) => ({ tabla, campos }))

async function productoLleno() {
  // From the top down, since each level needs the record above it as its parent.
  const orden = obtenerServicioTaxonomia()
  const departamento = await orden.crear('departamento', { nombre: 'ROPA' })
  const categoria = await orden.crear('categoria', { nombre: 'Playeras', padre: departamento })
  const grupo = await orden.crear('grupo', { nombre: 'Marca', padre: categoria })
  const etiqueta = await orden.crear('etiqueta', { nombre: 'Rinbros', padre: grupo })
  const variante = { idProducto: '', stock: 0, sku: '', codigoBarras: '', nombre: '' }
  // Not awaited here: with `controlaSerie` the save stops at a dialog for serial numbers, and
  // would wait forever for the answer given below.
  const alta = guardar({
    nombre: 'Playera lisa',
    codigoBarras: '7501',
    sku: 'pla-1',
    precio: '7',
    existencia: '12.5',
    permiteDecimales: true,
    descripcion: '<p><strong>Algodón</strong></p>',
    notasInternas: 'pedir en mayo',
    urlWeb: 'tienda.mx/p',
    fotos: [1, 2, 3, 4, 5].map(n => ({ url: `media/productos/${n}.jpg` })),
    proveedor: '019b0000-0000-7000-8000-000000000009',
    skuProveedor: 'x9',
    claveProveedor: 'b2',
    claveProdServ: '53101602',
    claveUnidad: 'h87',
    objetoImp: '02',
    costo: '3.33',
    precioMayoreo: '6.5',
    cantidadMinMayoreo: '12',
    stockMinimo: '2',
    unidadMedida: 'CAJA',
    ubicacion: ' pasillo  3 ',
    controlaSerie: true,
    separarGananciaInventario: true,
    excluirMasVendidos: true,
    usaBascula: true,
    perecedero: true,
    vidaUtilDias: '7',
    plu: '45',
    kilosPorEmpaque: '1.5',
    precioEmpaque: '90',
    margenObjetivo: '20',
    calidad: 'Primera',
    tasaIva: '0',
    departamento: departamento.idUuid,
    categoria: categoria.idUuid,
    etiquetas: [etiqueta.idUuid],
    variantes: [
      { ...variante, idUuid: '019b0000-0000-7000-8000-000000000001', talla: 'M', color: 'Rojo' },
      { ...variante, idUuid: '019b0000-0000-7000-8000-000000000002', talla: 'L', color: 'Azul' },
    ],
  })
  // Its first pieces have numbers.
  await responder(['dialogo', 's-1'])
  return alta
}

// Guards both directions of the mapping: a field forgotten when reading or writing shows up either
// in the first comparison or as a difference after the second save.
test('a product with everything filled comes back whole, and one changed field changes no other', async () => {
  const lleno = await releer(await productoLleno())
  // Prices are stored divided by 1.16 whatever the rate: 7 gives 6.034483 even at 0 %. The first
  // three pictures have fields of their own, so only the fourth and fifth are extra.
  expect(lleno).toMatchObject({
    sku: 'PLA-1',
    precioVenta: 6.034483,
    precioMayoreo: 5.603448,
    stock: 12.5,
    ubicacion: 'PASILLO 3',
    urlWeb: 'https://tienda.mx/p',
    imagenesExtra: [{ url: 'media/productos/4.jpg' }, { url: 'media/productos/5.jpg' }],
    nombreCategoriaArticulo: 'Playeras',
    etiquetas: [{ nombreEtiqueta: 'Rinbros', nombreGrupo: 'Marca' }],
  })
  const variantes = obtenerListaVariantes().deArticulo(lleno.idUuid)
  expect(variantes.map(v => v.talla)).toEqual(['M', 'L'])
  expect(
    obtenerSeries()
      .enAlmacen(lleno)
      .map(({ serie }) => serie),
  ).toEqual(['S-1'])

  // Marks what the first save queued as done, so that the queue afterwards holds the rows of the
  // next save alone.
  await base.ejecutar("UPDATE outbox SET estado = 'hecho'")
  const cambiado = await releer(await guardar({ notasInternas: 'pedir en junio' }, lleno))
  expect(cambiado).toEqual({ ...lleno, notasInternas: 'pedir en junio' })
  expect(obtenerListaVariantes().deArticulo(lleno.idUuid)).toEqual(variantes)
  // The notes go out in one row of `configuracion` with three fields, and nothing else is queued:
  // no price, no size, no stock.
  const [ficha, ...otras] = await filasEnCola()
  expect(ficha).toMatchObject({ tabla: 'configuracion', campos: { notas_internas: 'pedir en junio' } })
  expect([Object.keys(ficha!.campos).length, otras]).toEqual([3, []])
  await base.ejecutar("UPDATE outbox SET estado = 'hecho'")

  // Starts from the product as last saved. From an older copy, the notes would differ as well.
  await guardar({ nombre: 'Playera' }, cambiado)
  expect(await filasEnCola()).toEqual([{ tabla: 'productos', campos: { nombre: 'Playera' } }])
})

test('whoever saves what another till has deleted reads that, and not that it was saved', async () => {
  const pala = await guardar({ nombre: 'Pala', precio: '90' })
  // The form is opened before the product is deleted, so it still holds a product that the save no
  // longer finds.
  const { formulario } = llenar(new EditorArticulo(pala), { precio: '95' })
  await obtenerServicioArticulos().ocultarArticulos([pala])
  // Not awaited: the outcome is read from `sinGuardar`, which is polled until it has a text.
  void formulario.guardar()
  expect(await vi.waitUntil(() => formulario.sinGuardar)).toBe(
    'Pala ya no existe: se eliminó mientras lo editabas.',
  )
})

// The product is only hidden, so its sizes have to drop out of `vendibles` along with it.
test('nobody is offered the sizes of a deleted product to search by', async () => {
  const lleno = await releer(await productoLleno())
  expect(obtenerListaVariantes().vendibles).toHaveLength(2)
  await obtenerServicioArticulos().ocultarArticulos([lleno])
  expect(obtenerListaVariantes().vendibles).toEqual([])
})

test('every field of the form reads as it was written', async () => {
  const lleno = await releer(await productoLleno())
  const { formulario } = new EditorArticulo(lleno)
  // Turning a product into texts must not look like typing, or everybody who only looked would be
  // asked on leaving.
  expect(formulario.tocado).toBe(false)
  expect(formulario.datos).toMatchObject({
    precio: '7.00',
    precioMayoreo: '6.50',
    costo: '3.33',
    vidaUtilDias: '7',
  })
  // Looking at a price the other way changes nothing.
  const editor = new EditorArticulo(lleno)
  // At a rate of 0 the price without VAT is the same. 6.034483 × 1.16 is a hair above 7, which
  // `textoNeto` takes for rounding and shows as '7.00'.
  editor.alternarIva('conIva')
  expect(editor.formulario.datos.precio).toBe('7.00')
  await editor.formulario.guardar()
  // Saved while shown the other way, the price must come out at the same six decimals.
  expect(await releer(lleno)).toEqual(lleno)
})

test('a pasted picture leaves the text of the description, and becomes a file of this device', async () => {
  // Needed by this test only, which is why `beforeEach` doesn't register it.
  registrar('MediaLocalStore', new MediaLocalStore())
  const pegada = '<p><img src="data:image/png;base64,AQID"/>fuerte<img src="https://a.mx/f.png"/></p>'
  const { descripcion = '' } = await guardar({ nombre: 'Taladro', precio: '900', descripcion: pegada })
  // Matches the whole description: the text between the pictures and the linked picture have to
  // stay, and only the embedded one becomes a path, which the group captures.
  const ruta =
    /^<p><img src="(media\/productos\/[^"]+)"\/>fuerte<img src="https:\/\/a.mx\/f.png"\/><\/p>$/.exec(
      descripcion,
    )
  expect([...(await archivosNegocio().leer(ruta![1]!))!]).toEqual([1, 2, 3])
})

test('a variant taken off is gone, and the next product starts empty in the same department', async () => {
  const lleno = await productoLleno()
  const [primera] = obtenerListaVariantes().deArticulo(lleno.idUuid)
  // The form takes its list as the full one, so a size missing from it is deleted.
  await guardar({ variantes: [primera!] }, lleno)
  expect(obtenerListaVariantes().deArticulo(lleno.idUuid)).toEqual([primera])
  const editor = llenar(new EditorArticulo(), { nombre: 'Gorra', precio: '50', departamento: 'd' })
  await editor.formulario.guardar()
  // Clears the form for the next product. It counts as untouched although the department is
  // filled, since that is where the new form starts.
  editor.otro()
  expect(editor.formulario.datos).toMatchObject({ nombre: '', precio: '', departamento: 'd' })
  expect(editor.formulario.tocado).toBe(false)
})

/**
 * Types through `escribir`, so drafts begin, are compared with their start and vanish as they do
 * on the screen.
 */
const escribirVariante = ({ variante }: EditorArticulo, datos: Partial<Record<CampoVariante, string>>) => {
  for (const [campo, valor] of Object.entries(datos)) variante.escribir(campo as CampoVariante, valor)
}

test('a size that was only typed is saved too, and its barcode finds the product', async () => {
  const editor = llenar(new EditorArticulo(), { nombre: 'Bota', precio: '500', codigoBarras: '7777' })
  const { variante } = editor
  // The code is that of the very product being entered. It isn't saved yet, so only the comparison
  // with the form itself can find it.
  escribirVariante(editor, { talla: '27', codigoBarras: '7777' })
  expect([variante.agregar(), variante.falla]).toEqual([false, 'Ya está en el artículo Bota'])
  escribirVariante(editor, { codigoBarras: '888827' })
  expect(variante.agregar()).toBe(true)
  // Outer spaces don't make another size: ' 27 ' is the 27 that is in the list.
  escribirVariante(editor, { talla: ' 27 ' })
  expect([variante.agregar(), variante.falla]).toEqual([false, 'Ya está en la lista'])
  // Left as a draft on purpose, without `agregar`: saving the form has to take it in.
  escribirVariante(editor, { talla: '28', codigoBarras: '888828' })
  const bota = await editor.formulario.guardar()
  expect(
    obtenerListaVariantes()
      .deArticulo(bota!.idUuid)
      .map(v => v.talla),
  ).toEqual(['27', '28'])
  // All of it is saved; half a size is a reason to ask whoever leaves.
  const abierta = new EditorArticulo(bota)
  expect([editor.formulario.tocado, abierta.formulario.tocado]).toEqual([false, false])
  escribirVariante(abierta, { talla: '29' })
  expect(abierta.formulario.tocado).toBe(true)
  // Emptied again, the draft equals its start and becomes null, so nobody is asked on leaving.
  escribirVariante(abierta, { talla: '' })
  expect(abierta.formulario.tocado).toBe(false)
  // A size's barcode leads to its product, as an exact hit.
  expect(leerCodigo('888828')).toMatchObject({ exacto: true, articulos: [bota] })
  // The other way round: a product may not take a code that a size of another one has.
  const { formulario } = llenar(new EditorArticulo(), { nombre: 'Otra', precio: '1', codigoBarras: '888828' })
  void formulario.guardar()
  expect(formulario.falla?.mensaje).toContain('Bota')

  // Entered anew after it was deleted: the code is that of the new one.
  await obtenerServicioArticulos().ocultarArticulos([bota!])
  const otra = llenar(new EditorArticulo(), { nombre: 'Bota', precio: '550' })
  escribirVariante(otra, { talla: '28', codigoBarras: '888828' })
  // The code belongs to nobody between the deletion and the save; a draft in an open form doesn't
  // count as an owner.
  expect(leerCodigo('888828').exacto).toBe(false)
  const nueva = await otra.formulario.guardar()
  expect(leerCodigo('888828')).toMatchObject({ exacto: true, articulos: [nueva] })
})

// Nothing is saved here; the rows are read from the form as `agregar` leaves them.
test('sizes and colours that are typed with commas come in all combinations', () => {
  const { variante, formulario } = new EditorArticulo()
  const agregar = (talla: string, color: string, codigoBarras = '') => {
    variante.escribir('talla', talla)
    variante.escribir('color', color)
    variante.escribir('codigoBarras', codigoBarras)
    return variante.agregar()
  }
  const hay = () => formulario.datos.variantes.map(({ talla, color }) => `${talla} ${color}`)
  // Two sizes in two colours are four rows, and one barcode can't be that of four. The draft stays
  // as it was typed.
  expect(agregar('ch, m', 'Blanco,Negro', '7501')).toBe(false)
  expect(variante.falla).toContain('su propio código')
  expect(agregar('ch, m', 'Blanco,Negro')).toBe(true)
  // Those that are there stay as they are.
  expect(agregar('M, G', 'Negro')).toBe(true)
  expect(hay()).toEqual(['CH Blanco', 'CH Negro', 'M Blanco', 'M Negro', 'G Negro'])
  // Both exist once case is ignored, so there is no row to add and the size is reported as
  // repeated.
  expect(agregar('g,m', 'negro')).toBe(false)
  expect(variante.falla).toContain('Ya está')
  agregar('25,26,26,5', '')
  // The last comma is a decimal one, "26,5" being half a size. Without a colour the joined text
  // ends in a space.
  expect(hay().slice(5)).toEqual(['25 ', '26 ', '26.5 '])
})

test('each size has a stock of its own, and the product what they come to', async () => {
  // Reloads both lists, then gives the stock of the product first and that of each size after it.
  const existencias = async ({ idUuid }: Articulo) => {
    await Promise.all([obtenerListaVariantes().recargar(), buscar('ListaArticulos').recargar()])
    const tallas = obtenerListaVariantes().deArticulo(idUuid)
    return [buscar('ListaArticulos').porUuid(idUuid)?.stock, ...tallas.map(v => `${v.talla} ${v.stock}`)]
  }
  const editor = llenar(new EditorArticulo(), { nombre: 'Playera', precio: '90' })
  // No stock is typed for the product: 5 and 3 bring it to 8 by themselves.
  for (const [talla, existencia] of [
    ['S', '5'],
    ['M', '3'],
  ]) {
    escribirVariante(editor, { talla: talla!, existencia: existencia! })
    editor.variante.agregar()
  }
  const playera = (await editor.formulario.guardar())!
  expect(await existencias(playera)).toEqual([8, 'S 5', 'M 3'])

  // Sold by its size: the line names it.
  const [s, m] = obtenerListaVariantes().deArticulo(playera.idUuid)
  const id_venta = nuevoUuid()
  // Names the product and the size, so a sale has to lower both figures.
  const linea = { id_venta, id_producto: playera.idUuid, id_variante: s!.idUuid, cantidad: 2 }
  // Writes the same sale each time with another state, and adds a new line of 2 pieces only when
  // it closes.
  const vender = (estado: string) =>
    registrarOperacion({
      tipo: 'venta.crear',
      descripcion: '',
      filas: [
        { tabla: 'ventas', id: id_venta, campos: { estado } },
        ...(estado === 'cerrada' ? [{ tabla: 'venta_detalle', id: nuevoUuid(), campos: linea }] : []),
      ],
    })
  await vender('cerrada')
  expect(await existencias(playera)).toEqual([6, 'S 3', 'M 3'])
  // Cancelling adds no line of its own; the sale's new state alone gives the 2 pieces back.
  await vender('cancelada')
  expect(await existencias(playera)).toEqual([8, 'S 5', 'M 3'])

  // One M less than the list says; the other sizes stay.
  const otro = new EditorArticulo(buscar('ListaArticulos').porUuid(playera.idUuid))
  otro.variante.corregir(m!)
  // One M less takes one from the product as well, 8 to 7. The draft isn't added by hand; the save
  // does it.
  escribirVariante(otro, { existencia: '2' })
  await otro.formulario.guardar()
  expect(await existencias(playera)).toEqual([7, 'S 5', 'M 2'])

  // More were sold than there were: whoever corrects its code has nothing to do with that.
  for (let veces = 0; veces < 3; veces++) await vender('cerrada')
  expect((await existencias(playera))[1]).toBe('S -3')
  const vendida = new EditorArticulo(buscar('ListaArticulos').porUuid(playera.idUuid))
  vendida.variante.corregir(obtenerListaVariantes().deArticulo(playera.idUuid)[0]!)
  // The stock still reads as it was shown, so it isn't checked, although -3 could not be typed for
  // a new size.
  escribirVariante(vendida, { codigoBarras: '7500' })
  expect(vendida.variante.falla).toBeUndefined()

  // Of 10, somebody has counted only the large ones; later he finds another one of no size.
  const gorra = llenar(new EditorArticulo(), { nombre: 'Gorra', precio: '90', existencia: '10' })
  // 4 of the 10 get a size and the other 6 stay without one, so the product keeps its 10.
  escribirVariante(gorra, { talla: 'L', existencia: '4' })
  const nueva = (await gorra.formulario.guardar())!
  expect(await existencias(nueva)).toEqual([10, 'L 4'])
  const contada = new EditorArticulo(buscar('ListaArticulos').porUuid(nueva.idUuid))
  contada.variante.corregir(obtenerListaVariantes().deArticulo(nueva.idUuid)[0]!)
  escribirVariante(contada, { existencia: '7' })
  contada.variante.agregar()
  // Typed after the size was added, so it stands as typed: 11 in all, 7 of them large, 4 of no
  // size.
  contada.formulario.cambiar('existencia', '11')
  await contada.formulario.guardar()
  expect(await existencias(nueva)).toEqual([11, 'L 7'])
  // After all these movements the ledger has to agree with the figures in the lists.
  expect(await revisarLibro()).toEqual([])
})

describe('what others do to sizes while a form is open', () => {
  const tallas = ({ idUuid }: Articulo) =>
    obtenerListaVariantes()
      .deArticulo(idUuid)
      .map(({ talla, precio = 0, stock }) => `${talla} $${precio} ${stock}`)
  // Without a reload: what is in the list at that moment is what a form would be opened with.
  const vigente = ({ idUuid }: Articulo) => buscar('ListaArticulos').porUuid(idUuid)!
  let playera: Articulo

  beforeEach(async () => {
    const editor = llenar(new EditorArticulo(), { nombre: 'Playera', precio: '90' })
    // One draft makes two sizes with 3 pieces each, so every test here begins with a product of 6.
    escribirVariante(editor, { talla: 'S, M', existencia: '3' })
    playera = (await editor.formulario.guardar())!
  })

  test('stays: one has another price, one is gone', async () => {
    // Opened before the others change anything, so its list still has M, and S without a price.
    const editor = llenar(new EditorArticulo(playera), { nombre: 'Playera lisa' })
    const lista = obtenerListaVariantes()
    const [s, m] = lista.deArticulo(playera.idUuid)
    await lista.guardar({ ...s!, precio: 120 }, s)
    await lista.borrar([m!])
    // Only the name was touched. If the save wrote its whole list, it would bring M back and take
    // the 120 from S.
    await editor.formulario.guardar()
    expect(tallas(playera)).toEqual(['S $120 3'])
  })

  test('counts, also where the program ended before the form was saved', async () => {
    const clave = 'borrador.playera'
    const antes = new EditorArticulo(playera)
    // Keeps what is typed under this key, so that a later form can take it up; the returned
    // function ends that.
    const soltar = antes.formulario.recordar(clave)
    escribirVariante(antes, { talla: 'G', existencia: '2' })
    antes.variante.agregar()
    // One more that has no size yet.
    antes.formulario.cambiar('existencia', '9')
    // The form is left without a save, as when the program ends. Only the remembered draft is left
    // of it.
    soltar()
    const [s] = obtenerListaVariantes().deArticulo(playera.idUuid)
    // One S is sold meanwhile, which neither the draft nor its starting figures know of.
    const vendida = { articulo: playera.idUuid, variante: s!.idUuid, cantidad: -1 }
    await registrarOperacion({
      tipo: 'inventario.ajuste',
      descripcion: '',
      ...(await moverMercancia([vendida], { documento: nuevoUuid(), motivo: 'CORRECCION', nota: '' })),
    })
    expect([vigente(playera).stock, ...tallas(playera)]).toEqual([5, 'S $0 2', 'M $0 3'])

    const despues = new EditorArticulo(vigente(playera))
    // The same key brings the draft back into a form that was opened on the newer stock.
    despues.formulario.recordar(clave)
    await despues.formulario.guardar()
    // The draft counts as a difference: 5 + 3 is 8. Written as a figure, its 9 would undo the
    // sale.
    expect([vigente(playera).stock, ...tallas(playera)]).toEqual([8, 'S $0 2', 'M $0 3', 'G $0 2'])
    expect(await revisarLibro()).toEqual([])
  })

  // Without a sale the stored figures equal the draft's; with one they don't. In neither case may
  // the draft be applied a second time.
  test.each([0, 1])(
    'counts once where the power went out right after the form was saved, and %s were sold',
    async vendidas => {
      const clave = 'borrador.playera'
      const antes = new EditorArticulo(playera)
      const soltar = antes.formulario.recordar(clave)
      // S goes from 3 to 5 and G comes with 2, which makes the 6 pieces 10.
      antes.variante.corregir(obtenerListaVariantes().deArticulo(playera.idUuid)[0]!)
      escribirVariante(antes, { existencia: '5' })
      antes.variante.agregar()
      escribirVariante(antes, { talla: 'G', existencia: '2' })
      antes.variante.agregar()
      // The save goes through, but the draft isn't removed from the preferences, just as if the
      // power had gone in between.
      const quitar = vi.spyOn(plataforma().preferencias, 'quitar').mockResolvedValue()
      await antes.formulario.guardar()
      soltar()
      quitar.mockRestore()
      const guardada = [10, 'S $0 5', 'M $0 3', 'G $0 2']
      expect([vigente(playera).stock, ...tallas(playera)]).toEqual(guardada)

      const [s] = obtenerListaVariantes().deArticulo(playera.idUuid)
      const vendida = { articulo: playera.idUuid, variante: s!.idUuid, cantidad: -vendidas }
      await registrarOperacion({
        tipo: 'inventario.ajuste',
        descripcion: '',
        ...(await moverMercancia([vendida], { documento: nuevoUuid(), motivo: 'CORRECCION', nota: '' })),
      })
      // Finds a draft whose changes are stored already. Applied again, it would add the 4 pieces
      // once more, or set S back to 5 after the sale.
      const despues = new EditorArticulo(vigente(playera))
      despues.formulario.recordar(clave)
      await despues.formulario.guardar()
      const quedan = [10 - vendidas, `S $0 ${5 - vendidas}`, 'M $0 3', 'G $0 2']
      expect([vigente(playera).stock, ...tallas(playera)]).toEqual(quedan)
      expect(despues.formulario.tocado).toBe(false)
    },
  )
})

test('the pieces of each size are asked for their numbers', async () => {
  // Sorted, because the order in which the warehouse lists them is of no matter here.
  const series = ({ idUuid }: Articulo) =>
    obtenerSeries()
      .enAlmacen({ idUuid })
      .map(({ serie }) => serie)
      .sort()
  const editor = llenar(new EditorArticulo(), { nombre: 'Taladro', precio: '900', controlaSerie: true })
  for (const talla of ['110 V', '220 V']) {
    escribirVariante(editor, { talla, existencia: '1' })
    editor.variante.agregar()
  }
  // Stays open until both dialogs are answered; each size asks for its own numbers, in the order
  // of the list.
  const alta = editor.formulario.guardar()
  await responder(['dialogo', 'A-1'], ['dialogo', 'B-1'])
  const taladro = (await alta)!
  expect(series(taladro)).toEqual(['A-1', 'B-1'])

  const otro = new EditorArticulo(await releer(taladro))
  const [primera] = obtenerListaVariantes().deArticulo(taladro.idUuid)
  otro.variante.corregir(primera!)
  // Going from 1 to 0, the save has to learn which piece is gone. The answer names A-1, so B-1
  // must be what is left.
  escribirVariante(otro, { existencia: '0' })
  const cambio = otro.formulario.guardar()
  await responder(['dialogo', 'A-1'])
  await cambio
  expect(series(taladro)).toEqual(['B-1'])
  expect(obtenerListaVariantes().deArticulo(taladro.idUuid)).toMatchObject([{ stock: 0 }, { stock: 1 }])
  expect((await releer(taladro)).stock).toBe(1)
  expect(await revisarLibro()).toEqual([])
})

test('whoever may not change what goods cost may not do it by their sizes either', async () => {
  // Saved as administrator, with the size on the product's cost; the lesser role is set only
  // afterwards.
  const nuevo = llenar(new EditorArticulo(), { nombre: 'Playera', precio: '90', costo: '40' })
  escribirVariante(nuevo, { talla: 'S' })
  const playera = (await nuevo.formulario.guardar())!
  const costo = () => obtenerListaVariantes().deArticulo(playera.idUuid)[0]!.costo
  const permisos = ['acc.articulos.mutar', 'acc.inventario.cambio_costo']
  buscar('RolActual').fijarPerfil(perfilDeJson({ rol: 'ENCARGADO', permisos }))
  // With `mismoCosto` on, a cost typed for the size would be ignored, and the test would prove
  // nothing.
  const editor = llenar(new EditorArticulo(playera), { mismoCosto: false })
  editor.variante.corregir(editor.formulario.datos.variantes[0]!)
  escribirVariante(editor, { costo: '4' })
  const guardarCon = async (respuesta: boolean) => {
    // Started together, because the save waits for the very answer that `responder` gives.
    await Promise.all([editor.formulario.guardar(), responder(['autorizacion', respuesta])])
    return costo()
  }
  // The order matters: refused first, which leaves the size without a cost, then allowed with the
  // same form, which still has the 4.
  expect([await guardarCon(false), await guardarCon(true)]).toEqual([undefined, 4])
})

test('a size without a price of its own follows that of the product, whoever changes it', async () => {
  const editor = llenar(new EditorArticulo(), { nombre: 'Playera', precio: '90', costo: '40' })
  escribirVariante(editor, { talla: 'S' })
  const playera = (await editor.formulario.guardar())!
  const [variante] = obtenerListaVariantes().deArticulo(playera.idUuid)
  // What the till would charge with VAT, rounded to cents, and the cost it reckons with, both
  // looked up anew at every call.
  const enCaja = () => {
    const articulo = buscar('ListaArticulos').porUuid(playera.idUuid)!
    const [variante] = obtenerListaVariantes().deArticulo(playera.idUuid)
    const { deLinea, costo } = precioDeVenta(articulo, { cantidad: 1, variante })
    return [Math.round(deLinea.precioUnitario * 116) / 100, costo]
  }
  expect(enCaja()).toEqual([90, 40])
  // Changes the product alone, past the form, so the size can follow only by having no price of
  // its own.
  await obtenerServicioArticulos().actualizarArticuloSinConexion(playera, {
    precioVenta: 100 / 1.16,
    precioCompra: 50,
  })
  expect(enCaja()).toEqual([100, 50])
  // What another program writes where there is none.
  expect(leerVariante({ costo: 0, precio: 0 })).toMatchObject({ costo: undefined, precio: undefined })

  // Another program has written the product's price on the size, in cents.
  await obtenerListaVariantes().guardar({ ...variante!, precio: 86.21, costo: 50 }, variante)
  const subir = (pesos: number) =>
    obtenerServicioArticulos().actualizarArticulos([
      { visto: buscar('ListaArticulos').porUuid(playera.idUuid)!, cambios: { precioVenta: pesos / 1.16 } },
    ])
  await subir(120)
  // The size went along with the product, although a figure was written on it.
  expect(enCaja()).toEqual([120, 50])
  const aviso = () => new EditorArticulo(buscar('ListaArticulos').porUuid(playera.idUuid)).precioPropio
  expect(aviso()).toBe('')
  // A price of its own stays, and whoever changes that of the product reads so.
  const [suya] = obtenerListaVariantes().deArticulo(playera.idUuid)
  // This one does differ from the product's 120, so it is the size's own.
  await obtenerListaVariantes().guardar({ ...suya!, precio: 150 / 1.16 }, suya)
  expect(aviso()).toBe('Hay tallas con precio propio')
  await subir(130)
  expect(enCaja()).toEqual([150, 50])
})

// The columns are the stock, the sizes before, the sizes after, and the stock expected. Pieces
// without a size are kept: 10 with 8 in sizes, counted as 6, leave 8.
test.each([
  ['a new product', 0, [], [4], 4],
  ['pieces that had no size', 10, [], [4], 10],
  ['more than there were', 10, [8], [12], 12],
  ['fewer of a size', 10, [8], [6], 8],
  ['sold without a size, counted since', 8, [5, 5], [3, 5], 8],
])('%s: %d with %o of each size is, with %o, %d', (_, existencia, antes, ahora, esperada) => {
  // Only the stock of a size matters here, so the rest is left out and the type is cast.
  const tallas = (cuantas: readonly number[]) => cuantas.map(stock => ({ stock }) as VarianteProducto)
  expect(existenciaConVariantes(existencia, tallas(antes), tallas(ahora))).toBe(esperada)
})

describe('refuses, and says where', () => {
  // Each row has what is typed, the field that must carry the fault, and a part of its message. In
  // the row with the margin, 10 with VAT at 16 % holds 8.62, which is less than the cost of 9.
  test.each<[Partial<DatosArticulo>, string, string]>([
    [{ nombre: ' ' }, 'nombre', 'obligatorio'],
    [{ codigoBarras: '7501' }, 'codigoBarras', 'Playera lisa'],
    [{ codigoBarras: 'Lenteja|ABA-1' }, 'codigoBarras', 'QR de etiqueta'],
    [{ sku: 'pla-1' }, 'sku', 'Playera lisa'],
    [{ sku: 'Lenteja|ABA-1' }, 'sku', 'QR de etiqueta'],
    [{ skuProveedor: 'X9' }, 'skuProveedor', 'Playera lisa'],
    [{ precio: '10%' }, 'precio', 'solo un número'],
    [{ precioMayoreo: '9' }, 'cantidadMinMayoreo', 'juntos'],
    [{ precioMayoreo: '11', cantidadMinMayoreo: '3' }, 'precioMayoreo', 'mayor al precio de venta'],
    [{ separarGananciaInventario: true, costo: '9' }, 'precio', 'margen'],
    [{ separarGananciaInventario: true }, 'costo', 'cuesta'],
    [{ existencia: '-1' }, 'existencia', 'negativ'],
    [{ claveProdServ: '1234567' }, 'claveProdServ', '8 dígitos'],
    [{ urlWeb: 'ftp://a.mx' }, 'urlWeb', 'no es válido'],
    [{ margenObjetivo: '100' }, 'margenObjetivo', 'menos de 100'],
  ])('%o', async (datos, campo, mensaje) => {
    // Provides the owner of the codes that some rows repeat; they differ in case, which must not
    // let them through.
    await productoLleno()
    // The row comes last and so replaces the valid name and price. Everything else is in order,
    // which leaves a single thing to refuse.
    const { formulario } = llenar(new EditorArticulo(), { nombre: 'Otra', precio: '10', ...datos })
    void formulario.guardar()
    expect(formulario.falla?.campo).toBe(campo)
    expect(formulario.falla?.mensaje).toContain(mensaje)
  })
})

test('shows a field that a dialog doesn’t begin with, and says what is wrong with it', async () => {
  const taza = await guardar({ nombre: 'Taza', precio: '100', precioMayoreo: '90', cantidadMinMayoreo: '10' })
  // '10%' is wrong in a field that the small dialog has, so that stays small. A price of 80 puts
  // the wholesale price of 90 above it, and that field is seen only in the full form.
  for (const [precio, campo, completo] of [
    ['10%', 'precio', false],
    ['80', 'precioMayoreo', true],
  ] as const) {
    const editor = llenar(new EditorArticulo(taza), { precio })
    void editor.formulario.guardar()
    expect(editor.formulario.falla?.campo).toBe(campo)
    // The fault gets a title exactly when the dialog had to open up for it.
    expect([editor.completo, Boolean(editor.formulario.falla?.titulo)]).toEqual([completo, completo])
  }
})

test('whoever may not know what a product cost can change its price, and learns nothing by it', async () => {
  const taza = await guardar({ nombre: 'Taza', precio: '100', costo: '50', separarGananciaInventario: true })
  buscar('RolActual').fijarPerfil(perfilDeJson({ rol: 'ENCARGADO', permisos: ['acc.articulos.mutar'] }))
  // At 40 it is sold below its cost of 50, and with the profit kept apart that is normally
  // refused. A refusal here would tell him the cost, and `guardar` expects none.
  expect(precioConIva((await guardar({ precio: '40' }, taza)).precioVenta)).toBe(40)
})

test('takes no shelf label of another product for a barcode', () => {
  const editor = llenar(new EditorArticulo(), { codigoBarras: '7501' })
  // A shelf label is turned away and the code in the field stays; an ordinary one replaces it.
  expect([editor.leerCodigoBarras('Lenteja|ABA-1'), editor.formulario.datos.codigoBarras]).toEqual([
    false,
    '7501',
  ])
  expect([editor.leerCodigoBarras('7502'), editor.formulario.datos.codigoBarras]).toEqual([true, '7502'])
})

test('takes the label of a bag for its PLU, and leaves alone what has such a code already', async () => {
  await guardar({ nombre: 'Jamón', precio: '100', unidadMedida: 'KG', usaBascula: true })
  const bolsa = etiqueta('200004201250')
  // Scans the label and gives the four fields that tell a weighed product from one by the piece.
  // `antes` goes on to the editor as it is.
  const leida = (editor: EditorArticulo, antes?: string) => {
    editor.leerCodigoBarras(bolsa, antes)
    const { plu, codigoBarras, usaBascula, permiteDecimales } = editor.formulario.datos
    return [plu, codigoBarras, usaBascula, permiteDecimales]
  }
  expect(leida(new EditorArticulo())).toEqual(['42', '', true, true])
  // The label is the product's barcode already, so it stays that: no PLU, no scale, no decimals.
  expect(leida(llenar(new EditorArticulo(), { codigoBarras: bolsa }), bolsa)).toEqual([
    '',
    bolsa,
    false,
    false,
  ])
  // What was bought goes by the piece, whatever its code looks like.
  for (const editor of [new EditorArticulo(), new EditorArticulo(undefined, precargaDeTexto(bolsa))]) {
    leida(editor, '')
    // The action is the way back to a piece, and `mientras` tells whether it still applies.
    const { alPresionar, mientras } = avisos.banner!.accion!
    expect(mientras!()).toBe(true)
    await alPresionar()
    // Nor may it be said of the next product.
    expect(mientras!()).toBe(false)
    // Scanned once more, the same label stays a barcode: the choice holds for this product.
    expect(leida(editor, '')).toEqual(['', bolsa, false, false])
    expect(editor.formulario.datos.unidadMedida).toBe('PIEZA')
  }
})

test('says while a code is being typed whose it is already', async () => {
  await productoLleno()
  await obtenerListaKits().carga
  // Kits have keys as well, so the search for an owner has to cover them. It is typed in lower
  // case below and must be found all the same.
  await obtenerListaKits().guardar(obtenerListaKits().nuevo({ nombreKit: 'Frenos', sku: 'KIT-1' }))
  const codigos = { sku: 'kit-1', skuProveedor: 'x9', codigoBarras: '7509', plu: '45' }
  const editor = llenar(new EditorArticulo(), codigos)
  expect(editor.duenoDe('sku')).toContain('el kit «Frenos»')
  expect(editor.duenoDe('plu')).toContain('Playera lisa')
  expect(editor.duenoDe('skuProveedor')).toContain('Playera lisa')
  // A code that nobody has gives no owner, so the warnings above don't come for just anything.
  expect(editor.duenoDe('codigoBarras')).toBeUndefined()
  // Scanned, a size would come in the place of the kit.
  editor.variante.escribir('codigoBarras', 'KIT-1')
  expect(editor.variante.falla).toContain('el kit «Frenos»')
})

test('what a list brought in wrong keeps nobody from putting the price right', async () => {
  const producto = await guardar({ nombre: 'Jabón', precio: '20' })
  // Two faults that typing would not get past: a tax key of three digits, and a wholesale quantity
  // without its price.
  const importado = { ...producto, claveProdServ: '123', cantidadMinMayoreo: 12 }
  // Neither of them was touched, so neither is checked, and the price can be saved.
  expect(await guardar({ precio: '21' }, importado)).toMatchObject({ nombre: 'Jabón' })
  // Once somebody touches the quantity, the rule that both go together applies again.
  const { formulario } = llenar(new EditorArticulo(importado), { cantidadMinMayoreo: '6' })
  void formulario.guardar()
  expect(formulario.falla?.mensaje).toContain('juntos')
})

test('a service has neither stock nor cost, and another unit on the invoice', async () => {
  const editor = llenar(new EditorArticulo(), {
    nombre: 'Instalación',
    precio: '500',
    costo: '9',
    existencia: '4',
  })
  // Cost and stock were typed before the change, so the save has to drop them and not merely hide
  // their fields.
  editor.cambiarTipo(true)
  expect(await editor.formulario.guardar()).toMatchObject({ precioCompra: 0, stock: 0, claveUnidad: 'E48' })
})

test('what goes by the piece from now on has no half left that nobody could sell', () => {
  const cable = leerArticuloJson({ nombre: 'Cable', stock: 12.5, permiteDecimales: true })
  const editor = new EditorArticulo(cable)
  editor.cambiarDecimales(false)
  // 12.5 is rounded up to 13, since a half can't be sold by the piece.
  expect(editor.formulario.cambios).toMatchObject({ permiteDecimales: false, existencia: '13' })
  editor.cambiarDecimales(true)
  // Back to decimals, the 12.5 itself returns and not a 13, so nothing is left to save.
  expect(editor.formulario.cambios).toEqual({})
})

test('whoever tries the kilo and goes back to pieces sells whole ones', () => {
  const nuevo = new EditorArticulo()
  const porCajas = new EditorArticulo(
    leerArticuloJson({ nombre: 'Uva', unidadMedida: 'CAJA', permiteDecimales: true }),
  )
  // Weighing switches decimals on. Leaving the kilo must bring back what the product had before:
  // whole pieces for the new one, decimals for the grapes.
  const alVolver = ([editor, unidad]: [EditorArticulo, string]) => {
    editor.cambiarUnidad('KG')
    editor.cambiarUnidad(unidad)
    return editor.formulario.datos.permiteDecimales
  }
  expect([alVolver([nuevo, 'PIEZA']), alVolver([porCajas, 'CAJA'])]).toEqual([false, true])
})

test.each([
  { nombre: 'Foco', stock: 3 },
  { nombre: 'Cable', stock: 2.5, unidadMedida: 'METRO', claveUnidad: 'MTR', permiteDecimales: true },
  { nombre: 'Harina', unidadMedida: 'KG', claveUnidad: 'KGM', permiteDecimales: true },
])('whoever only tries the scale, or another unit, sells $nombre as before', datos => {
  // Each product goes through the scale and through another unit; unit, invoice key, decimals and
  // stock all have to come back, since `cambios` must be empty.
  const editor = new EditorArticulo(leerArticuloJson(datos))
  const { formulario: f } = editor
  const { unidadMedida } = f.datos
  editor.cambiarBascula(true)
  expect(f.datos).toMatchObject({ unidadMedida: 'KG', usaBascula: true })
  editor.cambiarBascula(false)
  expect(f.cambios).toEqual({})
  editor.cambiarUnidad('CAJA')
  editor.cambiarUnidad(unidadMedida)
  expect(f.cambios).toEqual({})
})

test('what was rounded of one product is no stock of the next', () => {
  const editor = llenar(new EditorArticulo(), { permiteDecimales: true, existencia: '2.5' })
  const { formulario: f } = editor
  editor.cambiarDecimales(false)
  expect(f.datos.existencia).toBe('3')
  // The next product must not inherit the 2.5 that was remembered when rounding. Its 3 was typed,
  // so it stays 3 with decimals allowed.
  editor.otro()
  f.cambiar('existencia', '3')
  editor.cambiarDecimales(true)
  expect(f.datos.existencia).toBe('3')
})

test('an invoice calls goods by the unit in which they are sold, unless somebody chose another', () => {
  const editor = new EditorArticulo()
  const { formulario } = editor
  editor.cambiarUnidad('METRO')
  expect([formulario.datos.claveUnidad, formulario.datos.permiteDecimales]).toEqual(['MTR', true])
  // Not the key that comes with metres, so it counts as chosen by hand and a change of unit leaves
  // it alone.
  formulario.cambiar('claveUnidad', 'XRO')
  editor.cambiarUnidad('PIEZA')
  expect(formulario.datos.claveUnidad).toBe('XRO')
  // Weighed food has VAT at 0 %, which isn't the same as being no matter of VAT.
  const pesado = datosNuevos(leerArticuloJson({}), {}, { porPeso: true })
  expect([pesado.claveUnidad, pesado.tasaIva, pesado.objetoImp]).toEqual(['KGM', '0', '02'])
})

test.each([
  ['central_abasto', 'KG', '0'],
  ['abarrotes', 'PIEZA', '16'],
])('where prices change every day, %s begins a product as %s', (giro, unidadMedida, tasaIva) => {
  // Takes the place of the stub from `beforeEach`, this time with a line of business, and has to
  // come before the editor, which reads its starting values from it.
  registrar('ServicioModulos', { activo: () => true, giro } as never)
  const editor = new EditorArticulo()
  expect(editor.formulario.datos).toMatchObject({ unidadMedida, tasaIva })
  // Nobody weighs a delivery, and it has its VAT.
  editor.cambiarTipo(true)
  expect(editor.formulario.datos).toMatchObject({
    unidadMedida: 'PIEZA',
    tasaIva: '16',
    claveUnidad: 'E48',
    perecedero: false,
  })
  // Back to goods, the product gets the unit and the rate of this kind of shop again, not those of
  // the service.
  editor.cambiarTipo(false)
  expect(editor.formulario.datos).toMatchObject({ unidadMedida, tasaIva })
})

// Accents go, words of one letter are joined, a first word of five letters stays whole and one of
// eight is cut to four. Without letters there is a fixed prefix.
test.each([
  ['Cable de cobre calibre 12', 'CABLE'],
  ['Tornillo hexagonal', 'TORN'],
  ['Ñandú', 'NANDU'],
  ['A y O', 'AYO'],
  ['12 34', 'ART'],
])('the key of «%s» begins with %s', (nombre, prefijo) => {
  expect(prefijoSku(nombre)).toBe(prefijo)
})

test('suggests a key that is free', async () => {
  await guardar({ nombre: 'Foco', sku: 'FOCO1', precio: '1' })
  await obtenerListaKits().carga
  await obtenerListaKits().guardar(obtenerListaKits().nuevo({ nombreKit: 'Focos', sku: 'FOCO2' }))
  // FOCO1 is a product's and FOCO2 a kit's, so the number has to be free in both lists.
  expect(sugerirSku('Foco LED')).toBe('FOCO3')
})

// Spaces are dropped and a missing scheme becomes https. Other schemes, and a host without a dot,
// give no link at all.
test.each([
  [' //tienda.mx/a b ', 'https://tienda.mx/ab'],
  ['HTTP://x.mx', 'HTTP://x.mx'],
  ['ftp://x.mx', undefined],
  ['localhost/a', undefined],
  ['javascript:alert(1)', undefined],
])('the link «%s»', (texto, url) => {
  expect(limpiarUrlWeb(texto)).toBe(url)
})

// At 16 % the VAT comes off both: 116 is 100 and 174 is 150, which leaves 50. At 0 % nothing comes
// off, and 58 are left.
test.each([
  ['16', 100, 150, 50],
  // Nothing of it is for the tax authority: eggs sold above their cost earn something.
  ['0', 116, 174, 58],
] as const)('at %s %% earns what is left without VAT', (tasaIva, costo, venta, ganancia) => {
  const { datos } = llenar(new EditorArticulo(), {
    precio: '174',
    costo: '116',
    costoConIva: true,
    tasaIva,
  }).formulario
  const margen = margenDe(datos)
  // Compared at four decimals, because the divisions by 1.16 don't come out exactly.
  expect([margen.costo, margen.venta, margen.ganancia].map(monto => monto?.toFixed(4))).toEqual(
    [costo, venta, ganancia].map(monto => monto.toFixed(4)),
  )
})

test('keeps a cost and a price of untaxed goods as they were typed, with VAT or without', async () => {
  for (const con of [true, false]) {
    const huevo = { nombre: `Huevo ${con}`, precio: '42', conIva: con, costo: '38', costoConIva: con }
    const guardado = await guardar({ ...huevo, tasaIva: '0' })
    // The cost is stored as typed, having no VAT in it. The price is stored as 42 / 1.16 even so,
    // and only the rate tells how it reads without VAT.
    expect([guardado.precioCompra, guardado.precioVenta]).toEqual([38, 36.206897])
    const editor = new EditorArticulo(guardado)
    const seLee = () => [editor.formulario.datos.costo, editor.formulario.datos.precio]
    expect(seLee()).toEqual(['38.00', '42.00'])
    editor.alternarIva('conIva')
    expect(seLee()).toEqual(['38.00', '42.00'])
    // The same price of taxed goods is less without VAT.
    editor.alternarIva('conIva')
    // Set in the form directly and not with `cambiarTasa`, so the texts stay until the next switch
    // renders them at the new rate.
    editor.formulario.cambiar('tasaIva', '16')
    editor.alternarIva('conIva')
    // No whole cent, so all six decimals are shown; rounding to 36.21 would change the price on
    // saving.
    expect(seLee()).toEqual(['38.00', '36.206897'])
  }
})

test('a price typed without VAT reads as it was typed, at the rate of the border, too', async () => {
  // 10.02 at 8 % is 10.8216 with VAT, which is stored divided by 1.16 and cut to six decimals.
  // Coming back it is off in the last one, and must still read 10.02.
  const guardado = await guardar({ nombre: 'Jabón', precio: '10.02', conIva: false, tasaIva: '8' })
  const editor = new EditorArticulo(guardado)
  editor.alternarIva('conIva')
  expect(editor.formulario.datos.precio).toBe('10.02')
})

test('another VAT rate moves neither the price on the shelf nor the cost, however they are shown', async () => {
  const frijol = await guardar({ nombre: 'Frijol', precio: '116', costo: '50' })
  const editor = new EditorArticulo(frijol)
  const { formulario: f } = editor
  editor.alternarIva('conIva')
  editor.alternarIva('costoConIva')
  // Each amount is now shown the opposite way to how it began: 116 without VAT is 100, and 50 with
  // it is 58.
  expect([f.datos.precio, f.datos.costo]).toEqual(['100.00', '58.00'])
  editor.cambiarTasa('0')
  // At 0 % both ways read the same, so the shelf price shows as 116 and the cost as 50.
  expect([f.datos.precio, f.datos.costo]).toEqual(['116.00', '50.00'])
  const { precioVenta, precioCompra, tasaIva } = (await f.guardar())!
  expect([precioVenta, precioCompra, tasaIva]).toEqual([frijol.precioVenta, frijol.precioCompra, '0'])
})

test('a size that is put right keeps its price and cost, however they are shown by then', async () => {
  const editor = llenar(new EditorArticulo(), { nombre: 'Playera', precio: '90', mismoPrecio: false })
  llenar(editor, { costo: '40', mismoCosto: false })
  // Stored as 100 and 50: the price is typed with VAT, the cost without.
  escribirVariante(editor, { talla: 'XL', precio: '116', costo: '50' })
  const playera = (await editor.formulario.guardar())!
  const otro = new EditorArticulo(playera)
  const montos = () => [otro.variante.datos.precio, otro.variante.datos.costo]
  otro.variante.corregir(otro.formulario.datos.variantes[0]!)
  // Nothing has been typed yet, so only the starting texts can change. The colour below begins a
  // draft, and the second switch has to translate that as well.
  otro.alternarIva('conIva')
  escribirVariante(otro, { color: 'Rojo' })
  otro.alternarIva('costoConIva')
  expect(montos()).toEqual(['100.00', '58.00'])
  await otro.formulario.guardar()
  expect(obtenerListaVariantes().deArticulo(playera.idUuid)).toMatchObject([
    { color: 'Rojo', precio: 100, costo: 50 },
  ])
  // Somebody who has typed one means it as it stands there then.
  otro.variante.corregir(otro.formulario.datos.variantes[0]!)
  escribirVariante(otro, { precio: '120' })
  otro.alternarIva('conIva')
  // 120 is no longer the text that was rendered, so it stays and now means a price without VAT or
  // with it, as the switch says. The cost was not typed and stays 58.
  expect(montos()).toEqual(['120', '58.00'])
})

test('right after a start a product waits for the catalogue: another one may have its code', async () => {
  await guardar({ nombre: 'Refresco', precio: '18', codigoBarras: '7501000111222' })
  // A new list whose load isn't awaited, as it is right after a start.
  registrar('ListaArticulos', new ListaArticulos())
  const editor = new EditorArticulo()
  llenar(editor, { nombre: 'Refresco de cola', precio: '18', codigoBarras: '7501000111222' })
  // Without waiting for the load, the save would find no owner of the code and let a second one
  // in.
  expect(await editor.formulario.guardar()).toBeUndefined()
  expect(editor.formulario.falla?.mensaje).toContain('Refresco')
})

test('whoever could have an account reads that his data are safer with one; an employee can do nothing about it', async () => {
  const { nube } = plataforma()
  // Gives the cloud an address to log in at, so that there is an account to be had.
  vi.spyOn(nube, 'direcciones', 'get').mockReturnValue({ ...nube.direcciones, login: 'https://nube.mx' })
  await guardar({ nombre: 'Clavo', precio: '3' })
  expect(avisos.banner?.mensaje).toContain('en este equipo. Regístrate para no perder tus datos.')
  buscar('RolActual').fijarPermisos('ENCARGADO', ['acc.articulos.mutar'])
  await guardar({ nombre: 'Pija', precio: '3' })
  // Compared whole, so that no invitation can be left at the end of it.
  expect(avisos.banner?.mensaje).toBe('Producto Pija guardado en este equipo.')
})
