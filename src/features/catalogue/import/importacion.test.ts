/*
 * Runs product imports end to end against a test database: a table of text cells is read into rows
 * and errors, the rows are imported, and the lists of products, sizes, suppliers and departments
 * are compared with what should be there. Reading alone changes no product, so many tests look
 * only at the rows, errors and warnings it gives. Those that import go on with the same lists, and
 * the order of their steps matters, since each import is matched against what the one before has
 * left. Taking an import back is tried both right after it and after other work on the same goods.
 * Prices in the tables include VAT while stored ones don't, hence the conversions in the
 * expectations.
 */
import { autorun } from 'mobx'
import { beforeEach, expect, it } from 'vitest'
import type { Articulo } from '#business/article/Articulo'
import { obtenerLotes } from '#business/goods/ListaLotes'
import { parteMovida } from '#business/goods/moverMercancia'
import { precioConIva, precioSinIva } from '#business/price/precioConIva'
import { revisarLibro } from '#data/ledger/revisarLibro'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { registrarOperacion } from '#data/sync/operaciones'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { archivoReporte } from '#features/documents/exportarReporte'
import { responder } from '#features/pos/pruebas'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { perfilDeJson, perfilDeRol } from '#nav/access/PerfilAcceso'
import { RolActual } from '#nav/access/RolActual'
import { buscar, registrar } from '#registry'
import { Progreso } from '#ui/dialogs/Progreso'
import { ControladorImportar } from '#ui/files/ControladorImportar'
import { escribirCsv } from '#ui/files/escribirCsv'
import { leerTabla } from '#ui/files/leerTabla'
import { fechaIso } from '#ui/text/formato'
import { ListaArticulos } from '../ListaArticulos'
import { obtenerListaVariantes } from '../ListaVariantes'
import { reporteInventario } from '../list/exportarInventario'
import { obtenerServicioArticulos } from '../ServicioArticulos'
import { numeroDeNodo, obtenerListaTaxonomia } from '../taxonomy/ListaTaxonomia'
import { obtenerServicioTaxonomia } from '../taxonomy/ServicioTaxonomia'
import { ImportacionProductos } from './ImportacionProductos'
import { type FilaProducto, leerFilasProductos } from './leerProductos'

/**
 * The list that imports write to and expectations read from. It is built anew before each test, so
 * helpers have to read it when they are called and not keep products from an earlier moment.
 */
let lista: ListaArticulos

// The database has to be open before the lists that load from it are made, and both loads are
// awaited so that a test doesn't match its rows against a list that is still filling. The module
// for sizes isn't switched on here: tests that need it register ServicioModulos themselves.
beforeEach(async () => {
  await abrirBaseDePrueba()
  registrar('PreferenciasApp', new PreferenciasApp())
  // An administrator, so that permissions don't get in the way. The tests about permissions put a
  // narrower profile in its place.
  registrar('RolActual', new RolActual()).fijarPerfil(perfilDeRol('ADMINISTRADOR'))
  registrar('ListaProveedores', new ListaProveedores())
  await obtenerListaTaxonomia().carga
  lista = registrar('ListaArticulos', new ListaArticulos())
  await lista.carga
})

/**
 * A new one for each import, so that a cancelled one can't stop the next. The test that cancels
 * keeps hold of its own.
 */
const progreso = () => new Progreso('')

// The refusal has to come before departments and suppliers are prepared, as those are records of
// their own, made apart from the products. The row names one of each, so a check that came too
// late would leave something in one of the three lists.
it('makes no supplier or department for whoever may not change products', async () => {
  const proveedores = buscar('ListaProveedores')
  buscar('RolActual').fijarPerfil(perfilDeRol('VENDEDOR'))
  const filas = [{ datos: { nombre: 'Clavo' }, proveedor: 'Norte', departamento: 'Ferretería' }]
  await expect(new ImportacionProductos().importar(filas, progreso())).rejects.toThrow('No tienes permiso')
  expect([...proveedores.todos, ...obtenerListaTaxonomia().todos, ...lista.todos]).toEqual([])
})

/**
 * Rows below follow this order and may end early: a stock needs blanks for price and unit before
 * it, a VAT rate one more, a photo two more.
 */
const CABEZA = ['Nombre', 'Código de barras', 'Precio', 'Unidad', 'Stock', 'IVA', 'Foto']
/**
 * The header counts as row 1, so the first row passed in is row 2 in the errors, as a person sees
 * it in the spreadsheet.
 */
const leer = (...filas: string[][]) => leerFilasProductos([CABEZA, ...filas])

// Each row has one fault, and the message has to name that one. An empty name with a barcode
// beside it is a fault and not a blank row. The stock of 2.5 is refused because the unit column is
// there and its cell is empty, which counts as pza; a table without such a column takes a broken
// number as a sign of goods sold in parts.
it.each([
  [['', '7501'], 'Falta el nombre'],
  [['-clavo'], 'La celda empieza con = + - o @ (pega solo el valor)'],
  [['Clavo', '7.50E+12'], 'Excel acortó el código: da a la columna formato de número, sin decimales'],
  [['Clavo', '', 'diez'], 'Precio de venta: «diez» no es un número'],
  [['Clavo', '', '=formula'], 'Precio de venta: pega solo el valor, sin la fórmula'],
  [['Clavo', '', '#DIV/0!'], 'Precio de venta: «#DIV/0!» no es un número'],
  [['Clavo', '', '-3'], 'Precio de venta: -3 es menos que nada'],
  [['#N/A', '7501'], 'Una celda tiene un error de la hoja: #N/A'],
  [['Clavo', '', '1', '', '2.5'], 'La existencia debe ser entera si la unidad es pza'],
  [['Clavo', '', '1', 'xyz'], '«xyz» no es una unidad (usa pza, kg, l, m, caja…)'],
  [['Clavo', '', '1', '', '', '12'], 'IVA no válido (usa 16, 8, 0 o exento)'],
  [['Tortilla', '', '1', '', '', 'No aplica'], 'IVA no válido (usa 16, 8, 0 o exento)'],
  [['Tortilla', '', '1', '', 'Ninguna'], 'Existencia: «Ninguna» no es un número'],
  [['Clavo', '', '1', '', '', '', 'http://2130706433/a.jpg'], 'Esa URL de imagen no está permitida'],
])('leaves %j out and says why', async (fila, mensaje) => {
  // An array in toMatchObject has to agree in length too, so this also proves that the row gives
  // one error and no more, and that nothing of it is left among the good rows.
  expect(await leer(fila)).toMatchObject({ filas: [], errores: [{ fila: 2, mensaje }] })
})

// Covers two things: fillers such as 0, S/C, «Sin código» and «Sin clave» leave the field unset,
// and what a spreadsheet wraps around a code is taken off. Two rows with the filler 0 must not
// count as a repeated barcode either.
it('what stands there for no code is none, and one on the labels of the shop or in groups is a barcode', async () => {
  const { filas, errores } = await leerFilasProductos([
    ['Nombre', 'Código de barras', 'SKU', 'Clave SAT', 'Costo'],
    ['Clavo', '0', '', '0', '1'],
    ['Pija', '0', 'S/C', 'Sin clave', '1'],
    ['Taquete', 'Sin código', 'TAQ', '', '1'],
    ['Broca', '101', 'BRO', '', '1'],
    ['Lija', '7 501055 300013', '', '', '1'],
    ['Cuña', '7501055300020.0', '', '', '1'],
    ['Rafia', '="7501055300037"', "'0012", '', '1'],
  ])
  expect(errores).toEqual([])
  // Spaces within 7 501055 300013 go, as do the .0 of a number, the =\"\" around a text and the
  // apostrophe before 0012, whose zeros stay. The short 101 remains a barcode because it stands in
  // the barcode column, with an SKU of its own beside it. toEqual passes over undefined fields, so
  // a missing code may be absent or undefined.
  expect(filas.map(({ datos }) => datos)).toEqual([
    { nombre: 'Clavo', precioCompra: 1 },
    { nombre: 'Pija', precioCompra: 1 },
    { nombre: 'Taquete', sku: 'TAQ', precioCompra: 1 },
    { nombre: 'Broca', codigoBarras: '101', sku: 'BRO', precioCompra: 1 },
    { nombre: 'Lija', codigoBarras: '7501055300013', precioCompra: 1 },
    { nombre: 'Cuña', codigoBarras: '7501055300020', precioCompra: 1 },
    { nombre: 'Rafia', codigoBarras: '7501055300037', sku: '0012', precioCompra: 1 },
  ])
})

// The header isn't the first row here: a title stands above it and has to be skipped. Of the two
// price columns the new one wins, and the old one is reported as unused instead of being dropped
// in silence.
it('understands the price list of a shop for auto parts, and takes the new price of two', async () => {
  const { filas, columnasSinUso } = await leerFilasProductos([
    ['LISTA DE PRECIOS'],
    ['No. PARTE', 'DESCRIPCION DEL ARTICULO', 'PRECIO', 'NUEVO PRECIO'],
    ['BAL-2201', 'Balata', '100', '116'],
  ])
  // 116 with 16% VAT is stored as 116 / 1.16 = 100. The old column also says 100, but read as a
  // price with VAT it would have given about 86.21, so the two can't be mixed up.
  expect([columnasSinUso, filas]).toMatchObject([
    ['PRECIO'],
    [{ datos: { nombre: 'Balata', sku: 'BAL-2201', precioVenta: 100 } }],
  ])
})

// Only a single lost zero is put back: 1010101 has seven digits and becomes 01010101, while 31161
// has five and is refused, since nothing tells which digits are gone.
it('a SAT key that a spreadsheet took for a number has its first zero again', async () => {
  const { filas, errores } = await leerFilasProductos([
    ['Nombre', 'Clave SAT'],
    ['Clavo', '1010101'],
    ['Tornillo', '31161'],
  ])
  expect(filas).toMatchObject([{ datos: { nombre: 'Clavo', claveProdServ: '01010101' } }])
  expect(errores).toEqual([{ fila: 3, mensaje: 'La clave SAT debe tener 8 dígitos' }])
})

it('reads its own template, and says beforehand which amounts have VAT in them', async () => {
  // Both members are used without their object from here on, so describir has to work when it is
  // called detached. Another test hands it straight to map.
  const { plantilla, describir } = new ImportacionProductos()
  // Goes through the program's own CSV writer and reader, so the template is tested as a file that
  // a user would fill in and not just as an array.
  const tabla = leerTabla(escribirCsv(plantilla.hojas[0]!.filas as string[][]), 'a.csv')
  const { filas, errores, columnasSinUso, formato } = await leerFilasProductos(tabla)
  // No unused column means that each heading of the template is one the reader knows. A heading
  // renamed on one side alone would show up here.
  expect([errores, columnasSinUso, formato]).toEqual([[], [], 'Plantilla Tiendora'])
  expect((await leerFilasProductos([['Cosa'], ['Clavo']])).formato).toBe('Formato no reconocido')
  expect(filas).toMatchObject([{ datos: { sku: 'TEST_GAL01', precioCompra: 10 }, existencia: 12 }])
  // The amount is stored without VAT, and adding the VAT again has to give 15.50 to the cent. The
  // description tells the user the same: price with VAT, cost without.
  expect(precioConIva(filas[0]!.datos.precioVenta!)).toBe(15.5)
  expect(describir(filas[0]!).detalle).toContain('$15.50 c/IVA · costo $10.00 sin IVA')
  // Filled in below its example, that one is nobody's.
  const llena = await leerFilasProductos([...tabla, ['Clavo']])
  // With nothing else in the file the example is read like any row, as seen above. As soon as a
  // row of the user's own follows, it is left out and reported as row 2, so that it doesn't end up
  // among the goods.
  expect(llena.filas.map(({ datos }) => datos.nombre)).toEqual(['Clavo'])
  expect(llena.errores).toEqual([{ fila: 2, mensaje: 'Es el ejemplo de la plantilla' }])
})

// The abbreviation in the cell has to set two fields: the unit itself, and that it may be sold in
// parts, which a metre may.
it.each(['U.M.', 'Unid.', 'Unidad de medida'])('takes the unit from the column %s', async unidad => {
  const { filas } = await leerFilasProductos([
    ['Descripción', unidad],
    ['Cable', 'm'],
  ])
  expect(filas[0]!.datos).toMatchObject({ unidadMedida: 'METRO', permiteDecimales: true })
})

// The same cell, 11.6, is read under each heading, so the heading alone decides what becomes of
// it: a price loses its VAT (11.6 / 1.16 = 10), a barcode stays text, and a minimum stock is the
// plain number.
it.each([
  ['Precio de venta c/IVA', { precioVenta: 10 }],
  ['Precio venta con IVA', { precioVenta: 10 }],
  ['Código de barra', { codigoBarras: '11.6' }],
  ['Stock mín.', { stockMinimo: 11.6 }],
])('takes %s for what it is', async (columna, datos) => {
  const { filas } = await leerFilasProductos([
    ['Nombre', columna],
    ['Cable', '11.6'],
  ])
  expect(filas[0]!.datos).toEqual({ nombre: 'Cable', ...datos })
})

// A leading minus is refused in a bare table when it begins a name such as -clavo. Here the name
// has gone through the program's own CSV writer and must come back whole, in the column's sample
// as well as in the row. The e followed by a combining accent becomes the single letter é, so that
// both spellings compare as equal.
it('reads a name back as the program exported it, and an accent of two characters as one', async () => {
  const tabla = leerTabla(escribirCsv([['nombre'], ['-5 rollos'], ['Cafe\u0301']]), 'a.csv')
  const { filas, columnas } = await leerFilasProductos(tabla)
  expect(columnas).toMatchObject([{ muestra: '-5 rollos' }])
  expect(filas.map(({ datos }) => datos.nombre)).toEqual(['-5 rollos', 'Café'])
})

// Goods that don't keep come in as a batch of their own.
it.each([false, true])(
  'says beforehand that a list from this morning brings back what was sold since, perishable: %s',
  async perecedero => {
    // The shop has 14 pieces at the start. The flag for perishable goods changes how stock comes
    // in, so both kinds have to be compared with the same total.
    await obtenerServicioArticulos().crearArticuloLocal(
      { nombre: 'Clavo', codigoBarras: '7501', precioVenta: 10, perecedero },
      { deltaStock: 14 },
    )
    // The price differs from the stored one and Pija is new with 9 pieces, yet neither may cause
    // the warning: it is about a stock above the present one for a product that is already there.
    const leida = async (existencia: string) =>
      new ImportacionProductos().leer([
        CABEZA,
        ['Clavo', '7501', '12.53', '', existencia],
        ['Pija', '7502', '1', '', '9'],
      ])
    // 14 in the file against 14 in the shop changes nothing. With 15 the import would add a piece,
    // which may be one sold after the list was made, so the user is told of it.
    expect((await leida('14')).avisos).toEqual([])
    expect((await leida('15')).avisos).toEqual([
      expect.stringContaining('1 artículo que ya tienes, como Clavo: 14 → 15.'),
    ])
  },
)

it('says beforehand that a lower price leaves the one for many above it', async () => {
  // Stored prices are without VAT, so both are converted first. The file and the warning speak of
  // the amounts with VAT, 100 for one and 90 for many.
  const [precioVenta, precioMayoreo] = [100, 90].map(precioSinIva)
  const clavo = { nombre: 'Clavo', codigoBarras: '7501', precioVenta, precioMayoreo, cantidadMinMayoreo: 10 }
  await obtenerServicioArticulos().crearArticuloLocal(clavo)
  // This only reads and doesn't import, so both calls are compared with the stored price of 100
  // and the first can't influence the second.
  const avisos = async (precio: string) =>
    (await new ImportacionProductos().leer([CABEZA, ['Clavo', '7501', precio]])).avisos
  // 95 for one still lies above the 90 for many, so the prices agree. At 80 a customer would pay
  // more per piece for buying many, and the warning quotes both amounts.
  expect(await avisos('95')).toEqual([])
  expect(await avisos('80')).toEqual([
    expect.stringContaining('el mayoreo está en $90.00, y uno solo en $80.00'),
  ])
})

// Both headings could mean the name. The first from the left gets it, and the other is counted as
// unused, which is why exactly one column is left over in either order.
it.each([
  [['Producto', 'Descripción', 'Precio'], 'Clavo'],
  [['Precio', 'Descripción', 'Producto'], 'de acero'],
])('of %o the name is what stands first', async (cabeza, nombre) => {
  // Cells are looked up by heading, so that they move along with the columns and only the order
  // differs between the two cases.
  const valores: Record<string, string> = { Producto: 'Clavo', Descripción: 'de acero', Precio: '5' }
  const { filas, columnasSinUso } = await leerFilasProductos([cabeza, cabeza.map(una => valores[una]!)])
  expect([filas[0]!.datos.nombre, columnasSinUso.length]).toEqual([nombre, 1])
})

// The 3.5 itself shows that the goods are sold in parts when there is no unit column. In the
// second table the unit cell is empty, but the key KGM beside it tells the unit, so the stock
// isn't measured by the rule for whole pieces.
it('takes a stock of 3.5 of what is weighed, also where no column tells the unit', async () => {
  const datos = async (...tabla: string[][]) => (await leerFilasProductos(tabla)).filas[0]
  expect([
    await datos(['nombre', 'existencia'], ['Frijol', '3.5']),
    await datos(['nombre', 'existencia', 'unidad', 'clave_unidad'], ['Frijol', '3.5', '', 'KGM']),
  ]).toMatchObject([
    { existencia: 3.5, datos: { permiteDecimales: true } },
    { existencia: 3.5, datos: { permiteDecimales: true, unidadMedida: 'KG' } },
  ])
})

// The scale is a default for a product that is new. Once it exists, a unit of kg in the file must
// not switch the scale on again after somebody has turned it off, or each monthly list would undo
// that choice.
it('lets the till weigh what comes in by the kilo, unless somebody has decided otherwise', async () => {
  const importar = async (unidad: string) =>
    new ImportacionProductos().importar((await leer(['Clavo', '7501', '40', unidad])).filas, progreso())
  // Looks the product up at each call, so that the expectations see it as the last write left it.
  const clavo = () => lista.porCodigo('7501')!
  await importar('kg')
  expect(clavo()).toMatchObject({ unidadMedida: 'KG', usaBascula: true, claveUnidad: 'KGM' })
  await obtenerServicioArticulos().actualizarArticuloSinConexion(clavo(), { usaBascula: false })
  // The same row as before: the only difference is the choice made in between, which has to hold.
  await importar('kg')
  expect(clavo().usaBascula).toBe(false)
})

// Plurals, capitals, abbreviations, a missing accent or a SAT key all lead to one set of units;
// KILOGRAMO and KGM both give KG. The codes carry a control character in front and a zero-width
// space behind. If these stayed, a scanned 7501000 would not match the code it looks identical to.
it('takes units as people write them, and a code without what nobody sees in it', async () => {
  const unidades = ['Piezas', 'KILOGRAMO', 'Lts', 'cajas', 'Galón', 'paquetes', 'KGM', 'm2']
  const { filas, errores } = await leer(
    ...unidades.map((unidad, i) => [`Clavo ${i}`, `\u001d750100${i}\u200b`, '1', unidad]),
  )
  expect(errores).toEqual([])
  expect(filas.map(({ datos }) => datos.unidadMedida)).toEqual([
    ...['PIEZA', 'KG', 'LITRO', 'CAJA', 'GALON', 'PAQUETE', 'KG', 'M2'],
  ])
  expect(filas[0]!.datos.codigoBarras).toBe('7501000')
})

it('takes no small print for a product, and finds the cost whatever it is called', async () => {
  // Only the heading of the cost changes between calls. The third row of goods has a text but no
  // code, price or cost, while its neighbours have all of them.
  const lista = (costo: string) =>
    leerFilasProductos([
      ['Clave', 'Descripción', 'Precio c/IVA', costo],
      ['C-1', 'Clavo', '10', '6'],
      ['C-2', 'Pija', '12', '7'],
      ['', 'Precios sujetos a cambio sin previo aviso', '', ''],
    ])
  // This heading is plainly a cost and needs no warning. «Costo de fábrica» is taken as cost too,
  // but the user is told, because that is a guess from part of the heading.
  const { filas, errores, avisos } = await lista('Costo s/IVA')
  expect(filas.map(({ datos }) => [datos.nombre, datos.precioCompra])).toEqual([
    ['Clavo', 6],
    ['Pija', 7],
  ])
  // Row 4, as the header is row 1. It is reported and not dropped silently, in case it was a
  // product after all.
  expect(errores).toEqual([{ fila: 4, mensaje: expect.stringContaining('no parece un artículo') }])
  expect(avisos).toEqual([])
  expect((await lista('Costo de fábrica')).avisos).toEqual([expect.stringContaining('como costo')])
  // A list of names is one.
  const nombres = await leerFilasProductos([
    ['nombre', 'precio'],
    ['Clavo', ''],
    ['Pija', ''],
  ])
  // Here no row has a price, so a missing one says nothing about a single row. The test for small
  // print has to compare a row with the others and can't go by its empty cells alone.
  expect(nombres.filas).toHaveLength(2)
})

// A category hangs under one department. Tubos belongs to PLOMERIA, so it must go when the product
// moves elsewhere, or the product would have a category outside its department.
it('takes a product out of its category where the list puts it into another department', async () => {
  const [orden, servicio] = [obtenerServicioTaxonomia(), obtenerServicioArticulos()]
  const plomeria = await orden.crear('departamento', { nombre: 'PLOMERIA' })
  const tubos = await orden.crear('categoria', { nombre: 'Tubos', padre: plomeria })
  const [idDepartamento, idCategoriaArticulo] = [plomeria, tubos].map(numeroDeNodo)
  await servicio.crearArticuloLocal({ nombre: 'Cinta', idDepartamento, idCategoriaArticulo })
  const importar = async (departamento: string) => {
    const { filas } = await leerFilasProductos([
      ['nombre', 'departamento'],
      ['Cinta', departamento],
    ])
    await new ImportacionProductos().importar(filas, progreso())
    return lista.todos[0]!.nombreCategoriaArticulo
  }
  // «Plomería» and PLOMERIA are the same department once accents and capitals are set aside, so
  // nothing moves and the category stays. This has to run first: the next import makes Eléctrico,
  // moves the product there and clears the category.
  expect(await importar('Plomería')).toBe('Tubos')
  expect(await importar('Eléctrico')).toBeUndefined()
})

// The column is only called «Código», and a number as short as 12 goes into the SKU and not the
// barcode. A stock of 2.5 without a unit column makes the product one that is sold in parts, and
// the thousands comma in the price must not cause an error.
it('reads what another program exported, half kilos and short codes too', async () => {
  const { filas, errores, formato } = await leerFilasProductos([
    ['Código', 'Descripción', 'Precio Costo', 'Precio Venta', 'Precio Mayoreo', 'Inventario', 'Departamento'],
    ['12', 'Jamón', '$80.00', '$1,100.50', '90', '2.5', 'Salchichonería'],
  ])
  expect([errores, formato]).toEqual([[], 'Eleventa (convertido)'])
  expect(filas).toMatchObject([
    { datos: { sku: '12', permiteDecimales: true }, existencia: 2.5, departamento: 'Salchichonería' },
  ])
})

// Dashes and «- Sin Departamento -» are this format's way of leaving a field empty. Taken
// literally they would make a department and suppliers with those names. N/A as stock gives no
// error here, and a name that begins with + is kept as it is.
it('takes what another program writes for a product without a department, and names as it has them', async () => {
  const { filas, errores, formato } = await leerFilasProductos([
    ['Código', 'Descripción', 'P. Venta', 'Departamento', 'Proveedor', 'Existencia', 'Tipo de venta'],
    ['7501', 'Refresco', '15', '- Sin Departamento -', '-', 'N/A', 'Menudeo'],
    ['7502', '+Cota aceite', '15', 'Abarrotes', '--', '3', 'GRANEL'],
  ])
  expect([errores, formato]).toEqual([[], 'Eleventa (convertido)'])
  expect(filas.map(({ datos, departamento, proveedor }) => [datos.nombre, departamento, proveedor])).toEqual([
    ['Refresco', undefined, undefined],
    ['+Cota aceite', 'Abarrotes', undefined],
  ])
  // What is sold loose is sold in parts.
  expect(filas.map(({ datos }) => datos.permiteDecimales)).toEqual([undefined, true])
})

// The headings have to be split at their capitals before they can be recognised, and Precio1 is
// the sale price. 11.60 with VAT becomes 10, while the cost of 6 is stored as given, since costs
// are without VAT.
it('reads headers whose words were run together', async () => {
  const { filas, formato, avisos } = await leerFilasProductos([
    ['CodigoBarras', 'NombreArticulo', 'Precio1', 'PrecioCompra'],
    ['7501', 'Clavo', '11.60', '6'],
  ])
  expect([formato, avisos]).toEqual(['SICAR (convertido)', []])
  expect(filas).toMatchObject([
    { datos: { nombre: 'Clavo', codigoBarras: '7501', precioVenta: 10, precioCompra: 6 } },
  ])
})

it('takes a code for the same with and without the zeros it begins with', async () => {
  // Builds the expected error; both numbers are rows of the file, with the header as row 1.
  const repetido = (fila: number, en: number) => ({
    fila,
    mensaje: `Código de barras repetido en el archivo: ya está en la fila ${en}`,
  })
  // Three pairs, each one code with a different number of leading zeros. The first of a pair is
  // kept and the second refused, which leaves three rows and errors at rows 3, 5 and 7.
  const { filas, errores } = await leer(
    ['Clavo', '750123456789'],
    ['Clavo 2"', '0750123456789'],
    // A number to the spreadsheet, that was 036000291452.
    ['Jabón', '36000291452'],
    ['Jabón 150 g', '0036000291452'],
    ['Sal', '7501234500035'],
    ['Sal fina', '07501234500035'],
  )
  expect([filas.length, errores]).toEqual([3, [repetido(3, 2), repetido(5, 4), repetido(7, 6)]])

  await new ImportacionProductos().importar(filas, progreso())
  // The stored code is 36000291452, as the spreadsheet left it, and the scanner's form with a zero
  // in front has to find it all the same.
  expect(lista.porCodigo('036000291452')?.nombre).toBe('Jabón')
  const entero = await leer(['Jabón', '0036000291452'])
  const importacion = new ImportacionProductos()
  // The row finds the existing product and gives it the fuller code, which counts as a change.
  expect(await importacion.importar(entero.filas, progreso())).toMatchObject({ creados: 0, actualizados: 1 })
  // The older file has the shorter code. That isn't taken for a change, so a longer form replaces
  // a shorter one but not the reverse; otherwise two lists would switch the code back and forth.
  expect(await importacion.importar(filas, progreso())).toMatchObject({ actualizados: 0, iguales: 3 })
  expect(lista.porCodigo('36000291452')?.codigoBarras).toBe('0036000291452')
})

it('reads the list of an old program, whose columns, codes, amounts and suppliers are as they came', async () => {
  // Brings together what such reports contain: a title above the header, amounts with a spaced
  // peso sign, a dash for no cost, a stock below zero and one supplier in three spellings. A
  // negative stock is accepted, unlike a negative price.
  const { filas, errores, columnasSinUso, avisos } = await leerFilasProductos([
    ['REPORTE DE INVENTARIO'],
    [
      'Código',
      'Descripción',
      'Código de barras',
      'P. Costo',
      'P. Venta',
      'P. Mayoreo',
      'Exist.',
      'Proveedor',
    ],
    ['12', 'Jitomate', '', '$ 18.00', '$32.90', '30', '-2', 'Distribuidora López'],
    ['13', 'Taladro', '7501055300075', ' $   - ', '$1,899.00', '', '1', 'DISTRIBUIDORA LOPEZ, S.A. de C.V.'],
    ['14', 'Lija', '', '', '8', '', '3', 'distribuidora  lopez SA DE CV'],
  ])
  // Every heading is recognised, the abbreviated ones included, and the one warning concerns the
  // wholesale price.
  expect([errores, columnasSinUso]).toEqual([[], []])
  expect(avisos).toEqual([expect.stringContaining('mayoreo')])
  await new ImportacionProductos().importar(filas, progreso())
  // Capitals, accents, double spaces and the legal form at the end don't make another supplier.
  // The name comes from the first spelling, put into capitals, and the second variable being
  // undefined proves that no other was made.
  const [proveedor, otro] = buscar('ListaProveedores').todos
  expect([proveedor?.nombre, otro]).toEqual(['DISTRIBUIDORA LÓPEZ', undefined])
  // Codes 12, 13 and 14 stand in «Código» next to a real barcode column, so they are SKUs and the
  // barcode stays empty where the file has none. All three products point to the one supplier.
  expect(
    lista.todos.map(a => [
      a.sku,
      a.codigoBarras,
      precioConIva(a.precioVenta),
      a.stock,
      a.idProveedorPreferido,
    ]),
  ).toEqual([
    ['12', '', 32.9, -2, proveedor!.idProveedor],
    ['13', '7501055300075', 1899, 1, proveedor!.idProveedor],
    ['14', '', 8, 3, proveedor!.idProveedor],
  ])
})

it('asks which of two columns of one name counts, and takes any column for what the user says', async () => {
  const doble = [
    ['Producto', 'Precio', 'Precio', 'Llegó'],
    ['Clavo', '2', '3', '5'],
  ]
  const lectura = await leerFilasProductos(doble)
  // Choosing between 2 and 3 would be a guess about money, so no row is read at all until the user
  // decides. The error belongs to row 1, the header, and names the columns by their spreadsheet
  // letters.
  expect(lectura).toMatchObject({
    filas: [],
    errores: [
      { fila: 1, mensaje: expect.stringContaining('«Precio» está dos veces, en las columnas B y C') },
    ],
  })
  expect(lectura.columnas?.map(({ campo }) => campo)).toEqual(['nombre', '', '', ''])
  // Keys are column positions counted from zero: 2 is the second «Precio», column C, and 3 is
  // «Llegó», a heading the reader doesn't know by itself.
  const elegidas = new Map([
    [2, 'precio_venta'],
    [3, 'existencia'],
  ])
  // With the choice made, the price is 3 and not 2, and the «Precio» in column B is the one
  // reported as unused.
  const { filas, columnasSinUso } = await leerFilasProductos(doble, elegidas)
  expect(columnasSinUso).toEqual(['Precio'])
  expect(filas).toMatchObject([{ datos: { precioVenta: precioSinIva(3) }, existencia: 5 }])

  // Nobody called a column "nombre", and above them stands a title.
  const ajena = [['Lista 2026'], ['Qué es', 'Vale'], ['Clavo', '2']]
  // The error points at row 2, so the reader has told the title from the header even though it
  // knows none of the headings.
  expect((await leerFilasProductos(ajena)).errores).toEqual([{ fila: 2, mensaje: expect.any(String) }])
  const conNombre = await leerFilasProductos(ajena, new Map([[0, 'nombre']]))
  // Once the first column is the name the row can be read, but «Vale» is still unknown. The
  // product would come in without a price, and the warning says so.
  expect([conNombre.filas.length, conNombre.avisos]).toEqual([1, [expect.stringContaining('$0.00')]])
})

it('takes no code that a spreadsheet has cut short for a code of the shop', async () => {
  const fila = ['7.50E+12', 'Jamón', '80']
  // Both rows get the message about the code itself. If 7.50E+12 were accepted as an SKU, the
  // first row would come in with it and the second would be called a repetition.
  expect(await leerFilasProductos([['Código', 'Descripción', 'Precio'], fila, fila])).toMatchObject({
    filas: [],
    errores: [{ fila: 2 }, { fila: 3 }],
  })
})

// The three rows mean one product by barcode, by SKU and by name in turn, so comparing codes
// within the file can't show it; only the match with the shop's list can. The fourth row has just
// a name, the same as row 4 apart from capitals, and is refused when the file is read.
it('counts a product once that several rows mean', async () => {
  const clavo = { nombre: 'Clavo', codigoBarras: '7501', sku: 'C1' }
  await obtenerServicioArticulos().crearArticuloLocal(clavo, { deltaStock: 5 })
  const { filas, errores } = await leerFilasProductos([
    ['nombre', 'codigo_barras', 'sku', 'existencia', 'precio'],
    ['Clavo', '7501', '', '8', '2'],
    ['Clavo', '', 'C1', '10'],
    ['Clavo', '', '', '12'],
    ['CLAVO', '', '', '1'],
  ])
  expect(errores).toEqual([{ fila: 5, mensaje: 'Producto repetido en el archivo: ya está en la fila 4' }])
  const importacion = new ImportacionProductos()
  // Each description compares its row with the stock now in the shop, so all start from 5. They
  // don't build on one another.
  expect(filas.map(fila => importacion.describir(fila).detalle)).toEqual([
    expect.stringContaining('stock 5 → 8'),
    expect.stringContaining('stock 5 → 10'),
    'stock 5 → 12',
  ])
  const resultado = await importacion.importar(filas, progreso())
  // One product updated, not three. The last row decides the stock, 12, and not the sum of 8, 10
  // and 12. The price of 2 from the first row stays, because the later rows have no price and an
  // empty cell doesn't erase anything.
  expect(resultado).toMatchObject({ creados: 0, actualizados: 1 })
  expect(lista.todos.map(a => [a.stock, precioConIva(a.precioVenta)])).toEqual([[12, 2]])
})

it('leaves a code with the product that has it, unless the list gives that one another', async () => {
  await obtenerServicioArticulos().crearArticulosLocales([
    { nombre: 'Clavo', codigoBarras: '75010001', sku: 'C1' },
    { nombre: 'Tornillo', codigoBarras: '75010002', sku: 'T1' },
  ])
  const importacion = new ImportacionProductos()
  // Returns the warnings from reading together with the SKUs after the import, so that each step
  // shows both what was announced and what was done. The steps build on each other.
  const importar = async (...filas: string[][]) => {
    const leida = await importacion.leer([['nombre', 'codigo_barras', 'sku', 'precio'], ...filas])
    await importacion.importar(leida.filas, progreso())
    return [leida.avisos, ['Clavo', 'Tornillo'].map(uno => lista.todos.find(a => a.nombre === uno)!.sku)]
  }
  // Tornillo isn't in this file, so T1 remains its code and Clavo keeps C1. Only the code is held
  // back: the price of 5 from the same row still comes in.
  expect(await importar(['Clavo', '75010001', 'T1', '5'])).toEqual([
    ['1 artículo no toma el código del archivo, como Clavo: T1 ya es de Tornillo.'],
    ['C1', 'T1'],
  ])
  expect(precioConIva(lista.porCodigo('75010001')!.precioVenta)).toBe(5)
  const cambiados = [
    ['Clavo', '75010001', 'T1', '5'],
    ['Tornillo', '75010002', 'C1', '5'],
  ]
  // Now both rows are there and each gives up what the other wants, so the codes can change places
  // without a warning.
  expect(await importar(...cambiados)).toEqual([[], ['T1', 'C1']])
  // A column that has slipped by a row: the last one has nothing to give.
  await obtenerServicioArticulos().crearArticuloLocal({ nombre: 'Pija', codigoBarras: '75010003', sku: 'P1' })
  const corridos = [
    ['Clavo', '75010001', 'C1', '5'],
    ['Tornillo', '75010002', 'P1', '5'],
    ['Pija', '75010003', '', '5'],
  ]
  // Pija's row has no SKU, which means no change, so P1 isn't free. Tornillo therefore keeps C1,
  // and for that reason Clavo can't have C1 either. One code that isn't given up holds back the
  // whole chain, which makes two products in the warning.
  expect(await importar(...corridos)).toEqual([
    [expect.stringContaining('2 artículos no toman el código')],
    ['T1', 'C1'],
  ])
})

// Matching by barcode first would write Tornillo's name and price onto Clavo. As the list also
// names the product that owns the code, the name decides: each price lands on its own product and
// all barcodes stay where they were.
it('keeps each product who it is where the barcodes of a list have slipped by a row', async () => {
  await obtenerServicioArticulos().crearArticulosLocales([
    { nombre: 'Clavo', codigoBarras: '75010001', precioVenta: precioSinIva(1) },
    { nombre: 'Tornillo', codigoBarras: '75010002', precioVenta: precioSinIva(2) },
    { nombre: 'Pija', codigoBarras: '75010003', precioVenta: precioSinIva(3) },
  ])
  const importacion = new ImportacionProductos()
  const importar = async (...filas: string[][]) => {
    const leida = await importacion.leer([['nombre', 'codigo_barras', 'precio'], ...filas])
    await importacion.importar(leida.filas, progreso())
    return lista.todos.map(a => [a.nombre, a.codigoBarras, precioConIva(a.precioVenta)].join(' ')).sort()
  }
  expect(
    await importar(['Clavo', '', '10'], ['Tornillo', '75010001', '20'], ['Pija', '75010002', '30']),
  ).toEqual(['Clavo 75010001 10', 'Pija 75010003 30', 'Tornillo 75010002 20'])
  // By itself it has another name from now on.
  expect(await importar(['Pija de 1 pulgada', '75010003', '30'])).toContain('Pija de 1 pulgada 75010003 30')
})

// Tuerca isn't in the shop yet and asks for the code of Tornillo, which has a row of its own in
// this file. Treating it as a renamed Tornillo would lose that product.
it('makes what is new of a row whose code belongs to something else that the list tells of', async () => {
  await obtenerServicioArticulos().crearArticulosLocales([
    { nombre: 'Clavo', codigoBarras: '75010001' },
    { nombre: 'Tornillo', codigoBarras: '75010002' },
  ])
  const importacion = new ImportacionProductos()
  const leida = await importacion.leer([
    ['nombre', 'codigo_barras', 'precio'],
    ['Clavo', '', '10'],
    ['Tornillo', '75010001', '20'],
    ['Tuerca', '75010002', '30'],
  ])
  // The two are Tornillo, which asks for Clavo's code, and Tuerca, which asks for Tornillo's.
  expect(leida.avisos).toEqual([expect.stringContaining('2 artículos no toman el código')])
  await importacion.importar(leida.filas, progreso())
  // The double space after Tuerca is its empty barcode: it was created with its price but without
  // the code.
  expect(
    lista.todos.map(a => [a.nombre, a.codigoBarras, precioConIva(a.precioVenta)].join(' ')).sort(),
  ).toEqual(['Clavo 75010001 10', 'Tornillo 75010002 20', 'Tuerca  30'])
})

it('knows a product by its code, whichever column that stood in before', async () => {
  const importar = async (columna: string) => {
    const { filas } = await leerFilasProductos([
      ['nombre', columna],
      ['Pan', '7501'],
    ])
    return new ImportacionProductos().importar(filas, progreso())
  }
  expect(await importar('clave')).toMatchObject({ creados: 1 })
  // The code is now in the barcode column, while the product has it as SKU. It has to be looked
  // for in both, or the second file would create another Pan; then the barcode is filled in and
  // the SKU stays.
  expect(await importar('codigo_barras')).toMatchObject({ creados: 0, actualizados: 1 })
  expect(lista.todos).toMatchObject([{ sku: '7501', codigoBarras: '7501' }])
})

// LECHE has neither code nor price, so a row may fill it in by name, though the row brings a code.
// Pan already has a price, so a row with an unknown barcode is another product of the same name.
it('fills in what a new shop begins with by name alone, and makes no second one of it', async () => {
  await obtenerServicioArticulos().crearArticuloLocal({ nombre: 'LECHE' })
  await obtenerServicioArticulos().crearArticuloLocal({ nombre: 'Pan', precioVenta: 5 })
  const importacion = new ImportacionProductos()
  const { filas } = await leerFilasProductos([
    ['nombre', 'codigo_barras', 'precio', 'existencia'],
    ['Leche', '7501', '28.50', '30'],
    ['Leche', '7502', '31', '4'],
    ['Pan', '7503', '45', '8'],
  ])
  // The first Leche row takes the bare product. The second has a different code and is created, as
  // is the Pan with 7503: two created, one updated.
  expect(await importacion.importar(filas, progreso())).toMatchObject({ creados: 2, actualizados: 1 })
  expect(lista.todos.map(a => `${a.nombre} ${a.codigoBarras} ${a.stock}`).toSorted()).toEqual([
    'Leche 7501 30',
    'Leche 7502 4',
    'Pan  0',
    'Pan 7503 8',
  ])
  await importacion.deshacerUltima(progreso())
  // Both new products are gone and LECHE has its own spelling back, without code or stock.
  expect(lista.todos.map(a => `${a.nombre} ${a.codigoBarras} ${a.stock}`).toSorted()).toEqual([
    'LECHE  0',
    'Pan  0',
  ])
})

/** Without what every write changes. */
const todos = () =>
  lista.todos.map(
    ({ nombre, codigoBarras, precioVenta, precioCompra, stock, ubicacion, ...a }: Articulo) => ({
      nombre,
      codigoBarras,
      precioVenta,
      precioCompra,
      stock,
      ubicacion,
      departamento: a.nombreDepartamento,
    }),
  )

it.each(['xlsx', 'csv'] as const)('takes the exported inventory back as it was, from %s', async forma => {
  const servicio = obtenerServicioArticulos()
  // The products are chosen for what a file could spoil: stock in halves, a zero VAT rate, a name
  // that begins with +, contains a quotation mark and is very long, a code with a leading zero,
  // and amounts finer than a cent. 6.03 without VAT is 6.9948 with 16%, so rounding in the
  // exported file must not lead to a different stored price.
  const huevo = { nombre: 'Huevo', sku: 'H-1', precioVenta: precioSinIva(42.5), precioCompra: 38 }
  await servicio.crearArticuloLocal({ ...huevo, tasaIva: '0', permiteDecimales: true }, { deltaStock: 2.5 })
  const clavo = `+Clavo 2" ${'para concreto '.repeat(12)}negro`
  const datos = { nombre: clavo, codigoBarras: '012345678905', precioVenta: 6.03, precioCompra: 0.0345 }
  await servicio.crearArticuloLocal(datos)
  // A copy, so that the comparison at the end holds against the values from before, even if the
  // import should change the list's objects in place.
  const antes = structuredClone(lista.todos)
  const { nombre, bytes } = archivoReporte(reporteInventario(lista.todos), forma)
  const { filas, errores, columnasSinUso } = await leerFilasProductos(leerTabla(bytes, nombre))
  // Every column the export writes has to be one that the import reads, or it would turn up as
  // unused.
  expect([errores, columnasSinUso, filas.length]).toEqual([[], [], 2])
  await new ImportacionProductos().importar(filas, progreso())
  expect(lista.todos).toEqual(antes)
})

it('changes only what the file tells, brings nothing in twice, and takes it back', async () => {
  const servicio = obtenerServicioArticulos()
  // The cost and the place on the shelf aren't columns of the file, so they have to survive the
  // import. The code in the file has one more zero in front and still means this product.
  const clavo = { nombre: 'Clavo', codigoBarras: '012345678905', precioCompra: 3, ubicacion: 'P1' }
  await servicio.crearArticuloLocal(clavo, { deltaStock: 5 })
  const antes = todos()
  const { filas } = await leerFilasProductos([
    ['nombre', 'codigo_barras', 'existencia', 'departamento'],
    ['Clavo de acero', '0012345678905', '8', 'Ferretería'],
    ['Martillo', '', '', 'ferretería'],
  ])
  const importacion = new ImportacionProductos()
  expect(await importacion.importar(filas, progreso())).toMatchObject({ creados: 1, actualizados: 1 })
  const esperado = [
    {
      ...antes[0]!,
      nombre: 'Clavo de acero',
      codigoBarras: '0012345678905',
      stock: 8,
      departamento: 'Ferretería',
    },
    expect.objectContaining({ nombre: 'Martillo', stock: 0, departamento: 'Ferretería' }),
  ]
  expect(todos()).toEqual(esperado)
  // Both spellings of the department, with a capital and without, give one department.
  expect(obtenerListaTaxonomia().todos).toHaveLength(1)

  // Lost since.
  const merma = parteMovida([{ articulo: lista.todos[0]!.idUuid, cantidad: -1 }], {
    motivo: 'MERMA',
    nota: '',
  })
  await registrarOperacion({ tipo: 'inventario.ajuste', descripcion: 'Merma', ...merma })
  // The array is evaluated from left to right: there is something to take back, taking it back
  // concerns two products, and afterwards there is nothing left.
  expect([
    importacion.hayUltima,
    await importacion.deshacerUltima(progreso()),
    importacion.hayUltima,
  ]).toEqual([true, 2, false])
  // Taking back subtracts what the import added and doesn't restore the old figure. Stock went 5 →
  // 8 by the import and 8 → 7 by the loss, and 7 - 3 = 4 keeps that loss on the books.
  expect(todos()).toEqual([{ ...antes[0]!, stock: 4 }])
  // The department came with the file, and no product is in it any more, so it goes as well.
  expect(obtenerListaTaxonomia().todos).toEqual([])

  await importacion.importar(filas, progreso())
  // The second run of the same rows finds nothing to change, the product without any code
  // included, which is recognised by its name.
  expect(await importacion.importar(filas, progreso())).toEqual({ creados: 0, actualizados: 0, iguales: 2 })
})

// Five products come in with 5 pieces each. Four are then touched in different ways: a price, a
// stock, a photo and a recorded loss. Serrucho alone is left as the import made it.
it('takes back no product with which the shop has worked since, and says so beforehand', async () => {
  const { filas } = await leerFilasProductos([
    ['nombre', 'existencia'],
    ...['Martillo', 'Serrucho', 'Pinza', 'Broca', 'Lija'].map(nombre => [nombre, '5']),
  ])
  const importacion = new ImportacionProductos()
  await importacion.importar(filas, progreso())
  const suyo = (de: string) => lista.todos.find(({ nombre }) => nombre === de)!
  const servicio = obtenerServicioArticulos()
  await servicio.actualizarArticuloSinConexion(suyo('Pinza'), { precioVenta: 40 })
  await servicio.actualizarArticuloSinConexion(suyo('Broca'), {}, { deltaStock: 2 })
  await servicio.actualizarArticuloSinConexion(suyo('Lija'), { imagenUrl: 'foto' })
  const martillo = suyo('Martillo')
  const merma = parteMovida([{ articulo: martillo.idUuid, cantidad: -1 }], { motivo: 'MERMA', nota: '' })
  await registrarOperacion({ tipo: 'inventario.ajuste', descripcion: 'Merma', ...merma })
  // The count is asked for before taking back, since it tells the user what is about to happen.
  // Its 1 and 4 have to agree with what deshacerUltima then really does.
  expect(await importacion.contarUltima()).toBe(
    '1 producto se elimina en todas las cajas. 4 se quedan, porque ya se vendió, recibió, contó o cambió.',
  )
  await importacion.deshacerUltima(progreso())
  // Those that stay keep their present stock, the imported pieces included: 5 - 1 = 4 for Martillo
  // and 5 + 2 = 7 for Broca.
  expect(todos().map(({ nombre, stock }) => `${nombre} ${stock}`)).toEqual([
    'Martillo 4',
    'Pinza 5',
    'Broca 7',
    'Lija 5',
  ])
})

it('stopped half-way and gone on with, it is taken back as a whole, with the suppliers that came with it', async () => {
  const servicio = obtenerServicioArticulos()
  const proveedores = buscar('ListaProveedores')
  const crear = (nombre: string) =>
    servicio.crearArticuloLocal({ nombre, codigoBarras: `75-${nombre}` }, { deltaStock: 5 })
  // These two already exist and match the first two rows by code, so a stopped import contains
  // both changed and created products.
  await crear('0')
  await crear('1')
  const { filas } = await leerFilasProductos([
    ['nombre', 'codigo', 'existencia', 'proveedor'],
    ...Array.from({ length: 3000 }, (_, i) => [`Clavo ${i}`, `75-${i}`, '8', i % 2 ? 'Norte' : 'NORTE ']),
  ])
  const importacion = new ImportacionProductos()
  const avance = progreso()
  // Cancels as soon as the progress passes 2%, from within the running import, as a user would
  // with the button. The reaction is disposed of after the import.
  const alto = autorun(() => (avance.fraccion ?? 0) > 0.02 && avance.cancelar())
  const hecho = await importacion.importar(filas, avance)
  alto()
  expect(hecho.actualizados).toBe(2)
  // 2% of 3000 rows is 60, so some goods must be there. The upper bound proves that the cancel
  // took effect before the end. The exact number depends on how the work is divided, so it isn't
  // fixed here.
  expect(hecho.creados).toBeGreaterThan(50)
  expect(hecho.creados).toBeLessThan(2000)
  expect(lista.todos).toHaveLength(2 + hecho.creados)
  const [norte] = proveedores.todos
  // «Norte» and «NORTE » are one supplier, made before the products, so each product that did come
  // in already points to it.
  expect(proveedores.todos).toHaveLength(1)
  expect(lista.todos.every(a => a.idProveedorPreferido === norte!.idProveedor)).toBe(true)

  // The rest comes in after all, and all of it goes together.
  expect(await importacion.importar(filas, progreso())).toEqual({
    creados: 2998 - hecho.creados,
    actualizados: 0,
    iguales: 2 + hecho.creados,
  })
  // Somebody has counted one of them since.
  await servicio.actualizarArticuloSinConexion(lista.porCodigo('75-1')!, {}, { deltaStock: 12 })
  // A new importer, so what can be taken back is remembered outside the object that did the
  // import. Both halves go in one step.
  const despues = new ImportacionProductos()
  await despues.deshacerUltima(progreso())
  // Product 1 went from 5 to 8 and then by 12 to 20. Its stock stays at 20, since the later count
  // stands, whereas its name and supplier go back. Product 0, untouched since, returns to 5.
  expect(lista.todos.map(a => [a.nombre, a.stock, a.idProveedorPreferido])).toEqual([
    ['0', 5, undefined],
    ['1', 20, undefined],
  ])
  // Once no product refers to the supplier that came with the file, it goes too.
  expect([proveedores.todos, despues.hayUltima]).toEqual([[], false])
})

it('knows next month what the user has said of the columns of this list', async () => {
  // Each call makes a new controller and a new importer, as opening the page another day would,
  // with the same headings and another price.
  const abrir = async (precio: number) => {
    const c = new ControladorImportar(new ImportacionProductos())
    await c.leer('lista.csv', new TextEncoder().encode(`Nombre,Vale\nClavo,${precio}`))
    return c
  }
  const precioDe = ({ lectura }: ControladorImportar<FilaProducto>) =>
    precioConIva(lectura.filas[0]!.datos.precioVenta ?? 0)
  const primera = await abrir(5)
  // «Vale» isn't a known heading, so there is no price yet and the helper gives 0.
  expect(precioDe(primera)).toBe(0)
  await primera.usarColumna(1, 'precio_venta')
  // Telling the first controller about the column reads its file again and gives 5. The second was
  // told nothing and still reads 6, so the choice was stored for lists with these headings.
  expect([precioDe(primera), precioDe(await abrir(6))]).toEqual([5, 6])
})

// The first time there is one Pan, and the row without a code means that one. Afterwards there are
// two, and the name alone would fit both.
it('means the same product by a name the next time, though the list has brought another of that name', async () => {
  await obtenerServicioArticulos().crearArticuloLocal({ nombre: 'Pan', codigoBarras: '75-1' })
  const { filas } = await leerFilasProductos([
    ['nombre', 'codigo', 'costo'],
    ['Pan', '75-2', '9'],
    ['PAN', '', '7'],
  ])
  const importacion = new ImportacionProductos()
  await importacion.importar(filas, progreso())
  // If the second run took the name for the newer Pan, the cost of 7 would be written over the 9
  // and one product would count as updated.
  expect(await importacion.importar(filas, progreso())).toEqual({ creados: 0, actualizados: 0, iguales: 2 })
  expect(lista.todos.map(a => a.precioCompra)).toEqual([7, 9])
})

// The second run changes nothing, so it must not take the place of the first as the import that
// can be taken back; otherwise Clavo could no longer be removed.
it('keeps the way back from an import when the same file comes once more', async () => {
  const { filas } = await leerFilasProductos([['nombre'], ['Clavo']])
  const importacion = new ImportacionProductos()
  await importacion.importar(filas, progreso())
  await importacion.importar(filas, progreso())
  expect(importacion.hayUltima).toBe(true)
  await importacion.deshacerUltima(progreso())
  expect(lista.todos).toEqual([])
})

it('takes the code of one size for that size, not for a product of its own', async () => {
  // Switches on the module for sizes. The object has just the one method that is asked for, hence
  // the cast.
  registrar('ServicioModulos', { activo: (clave: string) => clave === 'variantes' } as never)
  const tallas = obtenerListaVariantes()
  const importacion = new ImportacionProductos()
  const importar = async (...filas: string[][]) => {
    const leida = await importacion.leer([['Nombre', 'Talla', 'Código', 'Precio', 'Existencia'], ...filas])
    await importacion.importar(leida.filas, progreso())
  }
  await importar(['Polo', 'M', '75010001', '100', '3'], ['Polo', 'G', '75010002', '100', '3'])
  await importar(['POLO CAB. GDE', '', '75010002', '120', '4'])
  // The row has another name and no size, but its code is that of G. It sets G to 4 pieces and
  // renames nothing: 3 of M and 4 of G make 7.
  expect(lista.todos).toMatchObject([{ nombre: 'Polo', stock: 7 }])
  const deTallas = () =>
    tallas.todos.map(({ talla, stock, precio }) => [talla, stock, precio && precioConIva(precio)])
  // M has no price of its own and follows the product's 100, while G keeps 120 as its own.
  expect(deTallas()).toEqual([
    ['M', 3, undefined],
    ['G', 4, 120],
  ])
  // Whatever the list calls that size, it is the one with this code.
  await importar(['Polo', 'GRANDE', '75010002', '120', '4'])
  // A size that is written differently but has the known code must not become a third one.
  expect(deTallas()).toHaveLength(2)
  // A row for all of them counts none of them twice.
  await importar(['Polo', '', '75010002', '120', '5'], ['Polo', '', '', '100', '8'])
  // The first row sets G to 5, and the second says 8 for the whole shirt. 3 + 5 is 8 already, so
  // nothing more is added; counting both rows would give 13.
  expect([lista.todos[0]!.stock, deTallas()[1]]).toEqual([8, ['G', 5, 120]])
  // A code that all of them have is none of a single one.
  await obtenerServicioArticulos().actualizarArticuloSinConexion(lista.todos[0]!, {
    codigoBarras: '75010000',
  })
  await importar(['Polo', 'M', '75010000', '100', '2'])
  // 75010000 belongs to the shirt as a whole, so the row for M may not put it in place of M's own
  // code.
  expect(tallas.todos.map(({ codigoBarras }) => codigoBarras)).toEqual(['75010001', '75010002'])
  // Now all sizes have the shirt's code, so it no longer points to one of them, and the row read
  // next has to stay a plain product without sizes.
  for (const talla of tallas.todos) await tallas.guardar({ ...talla, codigoBarras: '75010000' }, talla)
  const { filas } = await leerFilasProductos([
    ['Nombre', 'Código'],
    ['Polo', '75010000'],
  ])
  expect(filas).toEqual([{ datos: { nombre: 'Polo', codigoBarras: '75010000' } }])
})

it('says beforehand that a new price isn’t that of sizes with their own', async () => {
  registrar('ServicioModulos', { activo: (clave: string) => clave === 'variantes' } as never)
  const precioVenta = precioSinIva(100)
  const polo = { nombre: 'Polo', codigoBarras: '7501', precioVenta }
  const { idUuid } = await obtenerServicioArticulos().crearArticuloLocal(polo)
  const tallas = obtenerListaVariantes()
  // XG has its own price, so a new price for the shirt as a whole doesn't reach it.
  await tallas.guardar(tallas.nuevo({ idProducto: idUuid, talla: 'XG', precio: precioSinIva(120) }))
  const avisos = async (precio: string) =>
    (await new ImportacionProductos().leer([CABEZA, ['Polo', '7501', precio]])).avisos
  // 100 is what the shirt costs already, so nothing falls out of step. At 110 the price changes,
  // and the 120 of XG may need a look.
  expect(await avisos('100')).toEqual([])
  expect(await avisos('110')).toEqual([expect.stringContaining('como Polo: hay tallas con precio propio')])
})

it('gives no two sizes of a shirt one code, be it in the file or here', async () => {
  registrar('ServicioModulos', { activo: (clave: string) => clave === 'variantes' } as never)
  const importacion = new ImportacionProductos()
  const importar = async (...filas: string[][]) => {
    const leida = await importacion.leer([['Nombre', 'Talla', 'Código', 'Precio', 'Existencia'], ...filas])
    await importacion.importar(leida.filas, progreso())
    return leida
  }
  // Size and code are joined without a space, as in M75010001.
  const codigos = () => obtenerListaVariantes().todos.map(({ talla, codigoBarras }) => talla + codigoBarras)
  const { errores } = await importar(
    ['Polo', 'M', '75010001', '100', '3'],
    ['Polo', 'G', '75010002', '100', '3'],
    ['Polo', 'XG', '75010002', '100', '3'],
  )
  // Two sizes of one shirt with one code in the file: the later row is refused, and XG isn't
  // created.
  expect(errores).toEqual([
    { fila: 4, mensaje: 'Código de barras repetido en el archivo: ya está en la fila 3' },
  ])
  expect(codigos()).toEqual(['M75010001', 'G75010002'])

  const { avisos } = await importar(['Polo', 'M', '75010002', '100', '3'])
  // M asks for the code that G has in the shop. G isn't in this file and gives nothing up, so M
  // keeps its own and the user is told beforehand.
  expect(avisos).toContain('1 artículo no toma el código del archivo, como Polo M: 75010002 ya es de Polo G.')
  expect(codigos()).toEqual(['M75010001', 'G75010002'])
  // Each gets the other's.
  await importar(['Polo', 'M', '75010002', '100', '3'], ['Polo', 'G', '75010001', '100', '3'])
  // With both rows in the file each code becomes free as the other is taken, just as for the SKUs
  // of whole products.
  expect(codigos()).toEqual(['M75010002', 'G75010001'])
})

// Each case has its title, the rows of the second import and the sizes of Polo that must result,
// written as name, size, barcode, SKU and pieces. A code moves only when its holder gives it up in
// the same file: XG gets 75010002 because G goes on to 75010009, while a code of the soda or of
// Playera stays there. The pieces follow the name and size of the row even when its code is
// refused, so the 1 piece goes to Polo M and not to Playera G.
it.each([
  [
    'its SKU belongs to another size',
    [['Polo', 'M', '', 'PG', '3']],
    ['Polo M 75010001 PM 3', 'Polo G 75010002 PG 3'],
  ],
  [
    'all have the code of one',
    [
      ['Polo', 'M', '75010002', '', '3'],
      ['Polo', 'G', '75010002', '', '3'],
    ],
    ['Polo M 75010001 PM 3', 'Polo G 75010002 PG 3'],
  ],
  [
    'a new one gets what has become free',
    [
      ['Polo', 'XG', '75010002', '', '7'],
      ['Polo', 'G', '75010009', '', '4'],
    ],
    ['Polo M 75010001 PM 3', 'Polo G 75010009 PG 4', 'Polo XG 75010002  7'],
  ],
  [
    'it is the code of a soda',
    [['Polo', 'M', '7501055', '', '3']],
    ['Polo M 75010001 PM 3', 'Polo G 75010002 PG 3'],
  ],
  [
    'it is that of another shirt',
    [['Polo', 'M', '75020002', '', '1']],
    ['Polo M 75010001 PM 1', 'Polo G 75010002 PG 3'],
  ],
  [
    'two rows mean it',
    [
      ['Polo', 'G', '75010002', '', '4'],
      ['Polo grande', '', '', 'PG', '4'],
    ],
    ['Polo M 75010001 PM 3', 'Polo G 75010002 PG 4'],
  ],
  [
    'it is that of another shirt, which would get that of a soda',
    [
      ['Polo', 'G', '75020001', '', '3'],
      ['Playera', 'M', '7501055', '', '5'],
    ],
    ['Polo M 75010001 PM 3', 'Polo G 75010002 PG 3'],
  ],
  [
    'some of them have one SKU',
    [
      ['Polo', 'M', '75010001', 'PX', '3'],
      ['Polo', 'G', '75010002', 'PX', '3'],
      ['Polo', 'XG', '75010003', 'PY', '1'],
    ],
    ['Polo M 75010001 PX 3', 'Polo G 75010002 PG 3', 'Polo XG 75010003 PY 1'],
  ],
])('gives each size its own code and pieces where %s', async (_, filas, quedan) => {
  registrar('ServicioModulos', { activo: (clave: string) => clave === 'variantes' } as never)
  const importacion = new ImportacionProductos()
  const importar = async (...suyas: string[][]) => {
    const leida = await importacion.leer([['Nombre', 'Talla', 'Código', 'SKU', 'Existencia'], ...suyas])
    await importacion.importar(leida.filas, progreso())
  }
  const deOtros = [
    ['Playera', 'M', '75020001', 'YM', '5'],
    ['Playera', 'G', '75020002', 'YG', '5'],
    ['Refresco', '', '7501055', 'R', '9'],
  ]
  // The same start for every case: two sizes of Polo, two of Playera and a soda without sizes, so
  // that a wrong match has somewhere to go.
  await importar(['Polo', 'M', '75010001', 'PM', '3'], ['Polo', 'G', '75010002', 'PG', '3'], ...deOtros)
  await importar(...filas)
  // No case may add a product or rename one, not even the row called «Polo grande», which means
  // size G by its SKU.
  expect(lista.todos.map(({ nombre }) => nombre)).toEqual(['Polo', 'Playera', 'Refresco'])
  const tallas = obtenerListaVariantes().todos.map(({ idProducto, talla, codigoBarras, sku, stock }) =>
    [lista.porUuid(idProducto)!.nombre, talla, codigoBarras, sku, stock].join(' '),
  )
  // The sizes of Playera are expected unchanged in every case. Both sides are sorted because the
  // order of creation isn't the point, and a double space stands for a missing SKU.
  expect(tallas.sort()).toEqual([...quedan, 'Playera M 75020001 YM 5', 'Playera G 75020002 YG 5'].sort())
})

it('knows the sizes of a shirt by their codes, also where somebody has renamed it since', async () => {
  registrar('ServicioModulos', { activo: (clave: string) => clave === 'variantes' } as never)
  const importacion = new ImportacionProductos()
  const importar = async (...filas: string[][]) => {
    const leida = await importacion.leer([['Nombre', 'Talla', 'Código', 'Precio', 'Existencia'], ...filas])
    await importacion.importar(leida.filas, progreso())
  }
  const filas = [
    ['Polo', 'M', '75010001', '100', '3'],
    ['Polo', 'G', '75010002', '100', '3'],
  ]
  await importar(...filas)
  await obtenerServicioArticulos().actualizarArticuloSinConexion(lista.todos[0]!, { nombre: 'Playera polo' })
  // The shop's product is now called Playera polo, but two rows have codes of its sizes. That is
  // enough to know the shirt, so XG joins it, and no second Polo appears: 3 + 3 + 1 = 7.
  await importar(...filas, ['Polo', 'XG', '75010003', '100', '1'])
  expect(lista.todos).toMatchObject([{ nombre: 'Playera polo', stock: 7 }])
  expect(obtenerListaVariantes().todos.map(({ talla, stock }) => [talla, stock])).toEqual([
    ['M', 3],
    ['G', 3],
    ['XG', 1],
  ])
  const renombrado = { nombre: 'Playera de vestir', codigoBarras: '75010000' }
  await obtenerServicioArticulos().actualizarArticuloSinConexion(lista.todos[0]!, renombrado)
  // The code is now that of the whole product and not of a size. The row therefore renames the
  // product to Polo and sets M to 2, which makes 2 + 3 + 1 = 6.
  await importar(['Polo', 'M', '75010000', '100', '2'])
  expect(lista.todos).toMatchObject([{ nombre: 'Polo', stock: 6 }])
  // A service keeps them for when it is goods again.
  await obtenerServicioArticulos().actualizarArticuloSinConexion(lista.todos[0]!, { esServicio: true })
  await importar(...filas)
  // While it is a service its sizes aren't in use, yet the rows must still find it by them:
  // neither a second product nor further sizes are made.
  expect([lista.todos.length, obtenerListaVariantes().todos.length]).toEqual([1, 3])
})

it('takes the rows of one shirt for its sizes and colours, and can take them back', async () => {
  registrar('ServicioModulos', { activo: (clave: string) => clave === 'variantes' } as never)
  const tallas = obtenerListaVariantes()
  await tallas.carga
  const leerRopa = (...filas: string[][]) =>
    leerFilasProductos([['Nombre', 'Talla', 'Color', 'Código', 'Precio', 'Existencia'], ...filas])
  // The rows of a shirt needn't stand together: those of Playera polo are gathered across the
  // Gorra between them. The second G Azul is a size that the file has already, so row 5 is refused
  // despite its different code.
  const { filas, errores } = await leerRopa(
    ['Playera polo', 'm', 'Azul', '7501', '100', '3'],
    ['Gorra', 'Unitalla', '', '7509', '80', '4'],
    ['Playera polo', 'G', 'Azul', '7502', '120', '2'],
    ['Playera polo', 'G', 'Azul', '7503', '120', '2'],
    ['Pantalón', '30', '', '7600', '300', '1'],
    ['Pantalón', '32', '', '7600', '300', '1'],
  )
  expect(errores).toEqual([{ fila: 5, mensaje: expect.stringContaining('repetido') }])
  const importacion = new ImportacionProductos()
  // Both sizes of Pantalón have the code 7600, so it is shown as the code of the product. A single
  // size such as Unitalla is simply part of the title.
  expect(filas.map(importacion.describir)).toMatchObject([
    { titulo: 'Playera polo', detalle: expect.stringContaining('En 2: M Azul, G Azul') },
    { titulo: 'Gorra Unitalla' },
    { titulo: 'Pantalón', detalle: expect.stringContaining('7600') },
  ])
  // Three products, as sizes aren't counted as created goods.
  expect(await importacion.importar(filas, progreso())).toMatchObject({ creados: 3 })
  const polo = () => lista.todos.find(({ nombre }) => nombre === 'Playera polo')!
  const hay = () => [
    polo().stock,
    ...tallas.deArticulo(polo().idUuid).map(({ talla, stock, codigoBarras }) => [talla, stock, codigoBarras]),
  ]
  expect(hay()).toEqual([5, ['M', 3, '7501'], ['G', 2, '7502']])
  expect(precioConIva(tallas.conBarras('7502')!.precio!)).toBe(120)
  // The ledger has to agree with the stock of the product and its sizes after an import, and again
  // after taking one back.
  expect(await revisarLibro()).toEqual([])

  expect(await importacion.importar(filas, progreso())).toMatchObject({ creados: 0, iguales: 3 })
  const otra = await leerRopa(
    ['Playera polo', 'M', 'Azul', '7501', '100', '1'],
    ['Playera polo', 'CH', 'Azul', '', '100', '6'],
  )
  // The rows tell of M and CH only, and G keeps its 2 pieces: 1 + 2 + 6 = 9.
  expect(importacion.describir(otra.filas[0]!).detalle).toContain('stock 5 → 9')
  expect(await importacion.importar(otra.filas, progreso())).toMatchObject({ actualizados: 1 })
  expect(hay()).toEqual([9, ['M', 1, '7501'], ['G', 2, '7502'], ['CH', 6, '']])
  await importacion.deshacerUltima(progreso())
  // Only the last import is taken back: CH goes and M has 3 again, while the sizes from the first
  // import stay.
  expect(hay()).toEqual([5, ['M', 3, '7501'], ['G', 2, '7502']])
  expect(await revisarLibro()).toEqual([])
})

it('takes one size of a shirt that is there for that size, and leaves the others their price', async () => {
  registrar('ServicioModulos', { activo: (clave: string) => clave === 'variantes' } as never)
  const tallas = obtenerListaVariantes()
  const importacion = new ImportacionProductos()
  const importar = async (...filas: string[][]) => {
    const leidas = await leerFilasProductos([['Nombre', 'Talla', 'Código', 'Precio', 'Existencia'], ...filas])
    await importacion.importar(leidas.filas, progreso())
  }
  // A size without a price of its own shows that of the shirt, so the result is what a customer
  // would pay, wherever the amount is stored.
  const precios = () =>
    lista.todos.flatMap(polo =>
      tallas
        .deArticulo(polo.idUuid)
        .map(({ talla, stock, precio = polo.precioVenta }) => `${talla} ${stock} $${precioConIva(precio)}`),
    )
  await importar(['Polo', 'M', '7501', '100', '3'], ['Polo', 'G', '7502', '120', '2'])
  await importar(['Polo', 'M', '7501', '110', '8'])
  // The new 110 is meant for M. G isn't in the file and must stay at 120, and no second Polo may
  // appear for a file with one size.
  expect([lista.todos.length, ...precios()]).toEqual([1, 'M 8 $110', 'G 2 $120'])
  await importacion.deshacerUltima(progreso())
  expect(precios()).toEqual(['M 3 $100', 'G 2 $120'])
  // All cost the same from now on.
  await importar(['Polo', 'M', '7501', '130', '3'], ['Polo', 'G', '7502', '130', '2'])
  // With one price for every size, the earlier 120 of G must not remain as a price of its own and
  // outlive the change.
  expect(precios()).toEqual(['M 3 $130', 'G 2 $130'])
})

it('the cost of a size stays as it was where nobody agrees to another', async () => {
  registrar('ServicioModulos', { activo: (clave: string) => clave === 'variantes' } as never)
  const importar = async (...filas: string[][]) => {
    const leidas = await leerFilasProductos([['Nombre', 'Talla', 'Código', 'Costo', 'Precio'], ...filas])
    await new ImportacionProductos().importar(leidas.filas, progreso())
  }
  const tallas = () =>
    lista.todos.flatMap(polo =>
      obtenerListaVariantes()
        .deArticulo(polo.idUuid)
        .map(({ talla, costo = polo.precioCompra, precio = polo.precioVenta }) => [
          talla,
          costo,
          precioConIva(precio),
        ]),
    )
  await importar(['Polo', 'M', '7501', '50', '100'], ['Polo', 'G', '7502', '60', '120'])
  // This profile may change products, but another cost needs somebody's approval, which is refused
  // below.
  const permisos = ['acc.articulos.mutar', 'acc.inventario.cambio_costo']
  buscar('RolActual').fijarPerfil(perfilDeJson({ rol: 'ENCARGADO', permisos }))
  // The import waits for the answer to the question about the cost, so the answer has to be given
  // while it runs. Awaiting the import first would never end.
  await Promise.all([
    importar(['Polo', 'G', '7502', '5', '130'], ['Polo', 'XG', '7503', '70', '140']),
    responder(['autorizacion', false]),
  ])
  // Only the changed cost is held back: G stays at 60 although the file says 5, and still takes
  // the new price of 130.
  expect(tallas()).toEqual([
    ['M', 50, 100],
    ['G', 60, 130],
    // It is new: that changes no cost.
    ['XG', 70, 140],
  ])
})

// Without the module each size becomes a product, so its name has to tell them apart. «Playera G»
// already ends in its size and doesn't get a second G. The warning names the module that would
// keep them together.
it('names each size where the business keeps none', async () => {
  const { filas, avisos } = await leerFilasProductos([
    ['Nombre', 'Talla', 'Precio'],
    ['Playera', 'M', '100'],
    ['Playera G', 'G', '100'],
  ])
  expect(filas.map(({ datos }) => datos.nombre)).toEqual(['Playera M', 'Playera G'])
  expect(avisos).toEqual([expect.stringContaining('Tallas y colores')])
})

it('puts goods that do not keep into a batch with their last day, and leaves those with a number to their documents', async () => {
  // One product that is kept in batches and one that is tracked by serial number. For the second a
  // bare quantity in a list isn't enough to bring pieces in.
  const [crema, taladro] = await obtenerServicioArticulos().crearArticulosLocales([
    { nombre: 'Crema', sku: 'C', perecedero: true },
    { nombre: 'Taladro', sku: 'T', controlaSerie: true },
  ])
  const importacion = new ImportacionProductos()
  const leido = await leerFilasProductos([
    ['Nombre', 'SKU', 'Existencia', 'Vence'],
    ['Crema', 'C', '6', '15/03/2027'],
    ['Taladro', 'T', '4', ''],
    ['Yogurt', 'Y', '8', 'abr 2027'],
    ['Pan', 'P', '8', 'pronto'],
  ])
  expect(leido.errores).toMatchObject([
    { fila: 5, mensaje: expect.stringContaining('«pronto» no es un día') },
  ])
  // The file says 4, but the description tells beforehand that the stock stays at 0.
  expect(importacion.describir(leido.filas[1]!).detalle).toContain('stock 0: no cambia')
  await importacion.importar(leido.filas, progreso())
  // Lists each product with its stock and what is left of each batch, so a stock without a batch
  // would be seen at once.
  const hay = () =>
    lista.todos.map(articulo => [
      articulo.nombre,
      articulo.stock,
      ...obtenerLotes()
        .quedan(articulo)
        .map(({ caducaEn, existencia }) => `${existencia} hasta ${fechaIso(caducaEn)}`),
    ])
  // A month without a day counts up to its last day. Yogurt gets a batch although it is new and
  // nothing but its expiry marks it as perishable.
  expect(hay()).toEqual([
    ['Crema', 6, '6 hasta 2027-03-15'],
    ['Taladro', 0],
    ['Yogurt', 8, '8 hasta 2027-04-30'],
  ])
  await importacion.deshacerUltima(progreso())
  // Yogurt came with the file and is gone. Crema has no stock and no batch left over, so the batch
  // was taken back along with the pieces.
  expect(hay()).toEqual([
    [crema!.nombre, 0],
    [taladro!.nombre, 0],
  ])
  expect(await revisarLibro()).toEqual([])
})
