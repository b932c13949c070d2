/*
 * Runs catalogues, wholesalers' lists and invoices through import and price update against a small
 * shop, and compares what it holds afterwards. Each test starts with the same five products, all
 * at cost 80 and 116 with VAT, chosen so that their numbers and keys collide. Two helpers carry
 * most tests: one reads and imports a catalogue at once, the other loads a list into the page's
 * state without applying it. Expected prices follow from the cost, the margin and rounding to
 * whole pesos, so a change in any of these moves many figures.
 */
import { beforeEach, expect, test } from 'vitest'
import type { Articulo } from '#business/article/Articulo'
import { precioConIva, precioSinIva } from '#business/price/precioConIva'
import { fichaDePrueba } from '#features/autoparts/pruebas'
import { clavesPorPoner } from '#features/catalogue/list/BotonClavesSat'
import { obtenerServicioArticulos } from '#features/catalogue/ServicioArticulos'
import { abrirCaja } from '#features/pos/pruebas'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { buscar, registrar } from '#registry'
import { Progreso } from '#ui/dialogs/Progreso'
import { leerTextoSeparado } from '#ui/files/textoSeparado'
import { obtenerRefacciones } from '../IndiceRefacciones'
import { variacionPorcentual } from './cruzarLista'
import { EstadoCatalogoMasivo, listaAbierta } from './EstadoCatalogoMasivo'
import { nuevaImportacionCatalogo } from './importarCatalogo'

let tienda: Awaited<ReturnType<typeof abrirCaja>>

/**
 * Both amounts are without VAT: the price of 100 shows as 116, and the shop earns 25 percent on
 * the cost.
 */
const pieza = (nombre: string, datos: Partial<Articulo> = {}) => ({
  nombre,
  precioCompra: 80,
  precioVenta: 100,
  ...datos,
})

// The two brake pads share one number once the dash is gone and differ only by maker. "1020" is a
// bare figure that a wholesaler may use for anything, "PH-2870" has letters, and the hose is sold
// in hundredths of what is bought.
beforeEach(async () => {
  tienda = await abrirCaja({
    modulos: { compatibilidad: true },
    articulos: [
      pieza('Balata Wagner'),
      pieza('Balata Brembo'),
      pieza('Filtro', { sku: 'PH-2870' }),
      pieza('Manguera'),
      pieza('Aceite 2 tiempos', { sku: '1020' }),
    ],
  })
  registrar('ListaProveedores', new ListaProveedores())
  const { articulo } = tienda
  await fichaDePrueba(articulo('Balata Wagner'), { numero_parte: 'GP-1593', marca_pieza: 'WAGNER' })
  await fichaDePrueba(articulo('Balata Brembo'), { numero_parte: 'GP1593', marca_pieza: 'BREMBO' })
  await fichaDePrueba(articulo('Manguera'), { numero_parte: 'M10', factor_conversion: 100 })
})

/**
 * Imports the good rows even when others failed, and hands back the import itself so that a test
 * can undo it.
 */
const importar = async (csv: string) => {
  const importacion = nuevaImportacionCatalogo()
  const lectura = await importacion.leer(leerTextoSeparado(csv))
  return { importacion, lectura, hecho: await importacion.importar(lectura.filas, new Progreso('')) }
}
/**
 * Sorted, so new products don't disturb the comparison; prices are shown with VAT.
 */
const catalogo = () =>
  buscar('ListaArticulos')
    .todos.map(
      ({ nombre, precioCompra, precioVenta }) => `${nombre} ${precioCompra} ${precioConIva(precioVenta)}`,
    )
    .sort()

/**
 * The headings count as row 1. Rows 2 to 6 are good, and the last three are a repeated part, a row
 * without number and a cost that is no figure.
 */
const CATALOGO = `Marca,Precio,No. parte,Descripcion,Costo,Equivalencias,Pasillo,Linea
wagner,,gp1593,PAST FRENO WG,90,"8806-D1593| FMSI-D1593, MKD1593",A,8806
BOSCH,232,BP-10,Bujia,150,,,
,,ph2870,,85,,,
FRITEC,,GP 1593,,100,,,
,,M10,,9000,,,
wagner,1,GP-1593,otra vez,1,,,
X,1,,sin número,1,,,
X,1,Z-1,precio mal,uno,,,`

test('a catalogue of parts finds those that the shop has by number and maker, and never another maker’s', async () => {
  const antes = catalogo()
  const { lectura, hecho, importacion } = await importar(CATALOGO)
  expect(lectura.errores.map(({ fila, mensaje }) => `${fila} ${mensaje}`)).toEqual([
    '7 GP-1593: ya está en la fila 2',
    '8 Falta el número de parte',
    '9 Costo: «uno» no es un número',
  ])
  // Created are the spark plug and FRITEC's GP 1593, updated the Wagner pad and the filter. The
  // hose matches, but its cost is withheld, so it stays the same.
  expect(hecho).toEqual({ creados: 2, actualizados: 2, iguales: 1 })
  expect(catalogo()).toEqual([
    'Aceite 2 tiempos 80 116',
    'Balata Brembo 80 116',
    'Balata Wagner 90 116',
    'Bujia 150 232',
    'Filtro 85 116',
    // It is bought by the roll.
    'Manguera 80 116',
    // Nobody told its price: cost and a third more.
    'Refacción GP 1593 100 156.6',
  ])
  const refacciones = obtenerRefacciones()
  const wagner = tienda.articulo('Balata Wagner')
  // The number itself, three interchange numbers, and the line prefix 8806 joined to the maker's
  // number.
  expect(refacciones.codigosDe(wagner).toSorted()).toEqual([
    '8806d1593',
    '8806gp1593',
    'fmsid1593',
    'gp1593',
    'mkd1593',
  ])
  expect(wagner.ubicacion).toBe('PA')
  // This is only read and never imported; it shows how the preview describes a move.
  const mudada = await importacion.leer([
    ['numero_parte', 'marca', 'pasillo', 'gaveta'],
    ['GP-1593', 'WAGNER', 'B', '12'],
  ])
  expect(importacion.describir(mudada.filas[0]!).detalle).toContain('ubicación PA → PB-G12')

  // The same list once more changes nothing.
  const otraVez = await importar(CATALOGO)
  expect(otraVez.hecho.creados).toBe(0)
  // Still four, so the second import has not added the same equivalents again.
  expect(refacciones.equivalentesDe(wagner)).toHaveLength(4)

  // A day of selling later: what somebody has changed by hand stays.
  await obtenerServicioArticulos().actualizarArticuloSinConexion(tienda.articulo('Filtro'), {
    precioCompra: 99,
  })
  // Undone from the first import, after another one and a change by hand.
  await importacion.deshacerUltima(new Progreso(''))
  // All is as before except the filter's cost, which keeps the 99 entered by hand.
  expect(catalogo()).toEqual(antes.map(uno => uno.replace('Filtro 80', 'Filtro 99')))
  expect(refacciones.codigosDe(tienda.articulo('Balata Wagner'))).toEqual(['gp1593'])
  expect(refacciones.fichaDe(tienda.articulo('Filtro'))?.numero_parte).toBe('')
})

// Every row holds 1020, the SKU of the shop's oil. A name that begins with another thing makes a
// new part, even if oil occurs later in it. Without a name the row is refused, and so is a new
// part that claims 1020 as its own SKU.
test.each<[string, string, hecho: object, error?: string]>([
  [
    'something else',
    'codigo,descripcion,marca,costo\n1020,BOMBA DE GASOLINA JETTA,BOSCH,1450',
    { creados: 1 },
  ],
  [
    'something for it',
    'codigo,descripcion,marca,costo\n1020,BOMBA DE ACEITE JETTA,BOSCH,1450',
    { creados: 1 },
  ],
  ['nothing at all', 'codigo,marca,costo\n1020,BOSCH,1450', { creados: 0 }, 'es también la clave de «Aceite'],
  [
    'something else, and its key SKU',
    'no_parte,sku,descripcion,costo\nF-2,1020,BOMBA DE GASOLINA,1450',
    { creados: 0 },
    '1020 ya es el código de «Aceite',
  ],
])(
  'a catalogue doesn’t take the shop’s oil for the part that has its number, and is called %s',
  async (_, csv, esperado, error = '') => {
    const { lectura, hecho } = await importar(csv)
    expect(hecho).toMatchObject({ ...esperado, actualizados: 0 })
    expect(lectura.errores[0]?.mensaje ?? '').toContain(error)
    expect(tienda.articulo('Aceite 2 tiempos').precioCompra).toBe(80)
  },
)

// 88 with VAT is 75.86 without, below both the present price of 100 and the cost of 80 plus a
// tenth.
test('a catalogue warns of a supplier’s price that is taken for the shop’s', async () => {
  const { lectura } = await importar('codigo,descripcion,marca,precio\nPH2870,FILTRO,,88')
  expect(lectura.avisos?.[0]).toContain('1 precio bajaría casi al costo, como «Filtro»')
})

test('an invoice is no catalogue, and is told where it belongs', async () => {
  // The helper is declared further down, which works because test bodies run after the whole
  // module has been evaluated.
  const { lectura } = await importar(factura('<cfdi:Concepto/>'))
  expect(lectura.errores).toEqual([{ fila: 0, mensaje: expect.stringContaining('Actualizar lista') }])
})

// Both headings are known names for the part, and the leftmost column wins whichever of the two it
// is.
test.each([
  ['producto,descripcion', 'Faro,Faro izquierdo de halógeno con ajuste'],
  ['descripcion,producto', 'Faro,Iluminación'],
])('a part is called by the first of what may be its name: %s', async (columnas, valores) => {
  const { lectura } = await importar(`codigo,${columnas},costo\nZ-9,${valores},10`)
  expect(lectura.filas[0]?.datos.nombre).toBe('Faro')
})

test('a catalogue whose columns nobody knows is read as the owner says', async () => {
  const tabla = leerTextoSeparado('Ref. interna,Neto\nGP-77,90')
  // Taken off its object, so leer has to work without being called as a method.
  const { leer } = nuevaImportacionCatalogo()
  expect((await leer(tabla)).filas).toEqual([])
  // Keys are column positions counted from 0.
  const elegidas = new Map([
    [0, 'numero_parte'],
    [1, 'costo'],
  ])
  expect((await leer(tabla, elegidas)).filas).toMatchObject([
    { datos: { precioCompra: 90 }, pieza: { numeroParte: 'GP-77' } },
  ])
})

test('a list without part numbers has them as its keys, and no row takes the code of another product', async () => {
  const { lectura } = await importar(
    'sku,descripcion,costo,ean\nZ-9,Faro,10,7 501055 300013\n12345678.0,Marcha,10,',
  )
  // The spaces within the barcode are gone, and so is the ".0" that spreadsheets put behind a
  // number.
  expect(lectura.filas).toMatchObject([
    { pieza: { numeroParte: 'Z-9' }, datos: { nombre: 'Faro', codigoBarras: '7501055300013' } },
    { pieza: { numeroParte: '12345678' }, datos: { nombre: 'Marcha' } },
  ])
  // The refused first row doesn't hold up the second, whose SKU is stored.
  const { lectura: otra } = await importar('no_parte,marca,sku\nGP1593,WAGNER,ph-2870\nGP1593,BREMBO,B-1')
  expect(otra.errores).toEqual([{ fila: 2, mensaje: 'PH-2870 ya es el código de «Filtro»' }])
  expect(tienda.articulo('Balata Brembo').sku).toBe('B-1')
})

const factura = (lineas: string) =>
  `<?xml version="1.0" encoding="UTF-8"?>
<cfdi:Comprobante xmlns:cfdi="http://www.sat.gob.mx/cfd/4" Version="4.0" TipoDeComprobante="I" Moneda="MXN" Total="1">
<cfdi:Emisor Rfc="MAY010101AAA" Nombre="MAYORISTA"/><cfdi:Conceptos>${lineas}</cfdi:Conceptos></cfdi:Comprobante>`

/**
 * Goes through the state behind the page. The adjustment comes after reading, so the tests also
 * show that a changed margin or VAT setting recalculates rows already there.
 */
const leer = async (texto: string, ajustar: (lista: EstadoCatalogoMasivo) => void = () => {}) => {
  const lista = new EstadoCatalogoMasivo()
  // Invoices are passed under this .csv name, too, so they have to be told from lists by their
  // content.
  await lista.leer({ nombre: 'lista.csv', tipo: '', bytes: new TextEncoder().encode(texto) })
  ajustar(lista)
  return lista
}
/** What the page shows, the ticked ones with a star. */
const mostrar = ({ cruces, lista }: EstadoCatalogoMasivo) =>
  cruces.map(
    uno =>
      `${lista.estaMarcado(uno) ? '*' : ''}${uno.articulo.nombre} ${uno.costoNuevo} ${variacionPorcentual(uno)}% ${uno.precioSugerido}`,
  )

// With the margin lowered to 10 percent, today's 25 is higher and stays: 90 × 1.25 × 1.16 =
// 130.50, written as 131. With the margin left alone, 35 percent applies: 90 × 1.35 × 1.16 =
// 140.94, written as 141. The star shows what is ticked at the start; a cheaper price, a package,
// a doubtful match and a cost that more than doubles all come without it.
test.each<[string, string, (lista: EstadoCatalogoMasivo) => void, string[]]>([
  [
    'what the shop earns on it today stays',
    'sku,marca,precio\ngp 1593,wagner,90',
    lista => lista.fijarMargen(10),
    ['*Balata Wagner 90 12.5% 131'],
  ],
  [
    'or the margin that it wants at least',
    'sku,marca,precio\ngp 1593,wagner,90',
    () => {},
    ['*Balata Wagner 90 12.5% 141'],
  ],
  [
    'with a title above, as he sends it',
    'LISTA DE PRECIOS ENERO,,,\n,,,\nREFERENCIA,DESCRIPCIÓN,PRECIO DE LISTA,PRECIO NETO\nPH-2870,FILTRO,"$1,090.00",$ 90.00',
    () => {},
    ['*Filtro 90 12.5% 141'],
  ],
  [
    'what costs the same to the cent keeps its price',
    'codigo,marca,costo\ngp1593,wagner,80.004',
    lista => lista.fijarMargen(10),
    ['Balata Wagner 80 0% 116'],
  ],
  [
    'prices with VAT',
    'codigo;marca;precio;costo_nuevo\ngp1593;wagner;999;"104,40"',
    lista => lista.fijarConIva(true),
    ['*Balata Wagner 90 12.5% 141'],
  ],
  [
    'a roll is no metre, and nobody takes it over without a look',
    'codigo,costo\nM10,9000',
    () => {},
    ['Manguera 90 12.5% 141'],
  ],
  [
    'a cheaper price is for the owner to decide',
    'codigo,costo\nPH2870,40\nPH2870,60',
    lista => lista.fijarMargen(0),
    ['Filtro 60 -25% 87'],
  ],
  [
    'the shop’s own key is another part’s number: nobody takes it over without a look',
    'codigo,descripcion,marca,costo\n1020,BOMBA DE GASOLINA JETTA,BOSCH,90',
    () => {},
    ['Aceite 2 tiempos 90 12.5% 141'],
  ],
  [
    'a cost that has leapt is a box, or a slip',
    'codigo,descripcion,costo\nPH2870,FILTRO,4000',
    () => {},
    ['Filtro 4000 4900% 6264'],
  ],
  ['several makers have that number', 'codigo,costo\nGP1593,1\nnadie,1', () => {}, []],
  [
    'an invoice, whose discount makes it cheaper',
    factura(
      '<cfdi:Concepto NoIdentificacion="PH-2870" Cantidad="2" ClaveUnidad="H87" Descripcion="FILTRO" ValorUnitario="100" Importe="200" Descuento="20"/>',
    ),
    lista => lista.fijarConIva(true),
    ['*Filtro 90 12.5% 141'],
  ],
])('a wholesaler’s list: %s', async (_, texto, ajustar, filas) => {
  // Some costs need working out: 104.40 with VAT is 90, a roll at 9000 is 90 for each of its 100
  // units, and of two rows for the filter the later 60 counts. The invoice gives (200 − 20) / 2 =
  // 90 and stays there although VAT is switched on, so that setting doesn't touch invoice costs.
  const lista = await leer(texto, ajustar)
  expect(mostrar(lista)).toEqual(filas)
})

test('a list whose columns have other names since last week is read by what the owner says, and so is the next one', async () => {
  const texto = 'Num. Art.,P. Lista,P. Neto\nph2870,500,90'
  const lista = await leer(texto)
  expect(lista.resumen).toContain('Ninguna columna se llama número de parte')
  // The missing columns are asked for one at a time, the part number first.
  await lista.usarColumna(0, 'numero_parte')
  expect(lista.resumen).toContain('Ninguna columna se llama costo')
  await lista.usarColumna(2, 'costo')
  // The second list is a new object reading the same text without any choice made, so the choices
  // are kept outside the list.
  for (const una of [lista, await leer(texto)]) {
    expect(mostrar(una)).toEqual(['*Filtro 90 12.5% 141'])
    expect(una.resumen).toBe('1 pieza de tu catálogo · costo de «P. Neto»')
  }
})

test('costs and prices are taken over from the rows that are marked, and back again', async () => {
  const antes = catalogo()
  const lista = await leer('codigo,marca,costo\ngp1593,wagner,90\nph2870,,100\nm10,,9000')
  // The hose is left out because it is bought in packages and so isn't marked.
  await lista.aplicar(lista.lista.marcadas)
  expect(catalogo()).toEqual([
    'Aceite 2 tiempos 80 116',
    'Balata Brembo 80 116',
    'Balata Wagner 90 141',
    'Filtro 100 157',
    'Manguera 80 116',
  ])
  // Nothing is left to be done, and nothing marked.
  expect(lista.lista.marcadas).toEqual([])
  // The filter gets by hand the very price it had before the list, 100 without VAT. Undoing then
  // has to bring back its cost and must not stumble over the price changed in between.
  const { precioVenta } = tienda.articulo('Balata Brembo')
  await obtenerServicioArticulos().actualizarArticuloSinConexion(tienda.articulo('Filtro'), { precioVenta })
  await lista.deshacer()
  expect(catalogo()).toEqual(antes)
})

test('new parts come with the key by which the tax authority knows them', async () => {
  await importar('no. parte,descripcion,costo\nZZ-1,BALATA DELANTERA,90\nZZ-2,COSA RARA,90')
  const claves = ['BALATA DELANTERA', 'COSA RARA'].map(nombre => tienda.articulo(nombre).claveProdServ)
  // Where no family fits the name, the key stays empty instead of being guessed.
  expect(claves).toEqual(['25172900', ''])
  await obtenerServicioArticulos().actualizarArticuloSinConexion(tienda.articulo('BALATA DELANTERA'), {
    claveProdServ: '1',
  })
  // Only its unit is wrong: what somebody chose for it stays.
  await obtenerServicioArticulos().actualizarArticuloSinConexion(tienda.articulo('Filtro'), {
    claveProdServ: '40161505',
    claveUnidad: 'H 87',
  })
  // The "1" entered by hand is offered for replacement, the filter's own key is not. COSA RARA is
  // missing because there is nothing to suggest for it.
  const porPoner = clavesPorPoner(buscar('ListaArticulos').todos)
  expect(porPoner.map(({ visto, cambios }) => `${visto.nombre} ${cambios.claveProdServ}`).sort()).toEqual([
    'Aceite 2 tiempos 15121501',
    'BALATA DELANTERA 25172900',
    'Balata Brembo 25172900',
    'Balata Wagner 25172900',
    'Manguera 40142000',
  ])
})

test('what workshops pay, and who takes many, follows the price, and goes back with it', async () => {
  const balata = () => tienda.articulo('Balata Wagner')
  await fichaDePrueba(balata(), { precio_taller: precioSinIva(90) })
  await obtenerServicioArticulos().actualizarArticuloSinConexion(balata(), {
    precioMayoreo: precioSinIva(100),
    cantidadMinMayoreo: 4,
  })
  // Price, workshop price and wholesale price with VAT, then the mechanic's price, which was never
  // set and must stay so.
  const suyos = () => {
    const { precio_taller = 0, precio_mecanico } = obtenerRefacciones().fichaDe(balata()) ?? {}
    const { precioVenta, precioMayoreo = 0 } = balata()
    return [...[precioVenta, precio_taller, precioMayoreo].map(precioConIva), precio_mecanico]
  }
  const lista = await leer('codigo,marca,costo\ngp1593,wagner,90', una => una.fijarMargen(10))
  await lista.aplicar(lista.lista.marcadas)
  // The others grow as the price does, from 116 to 131: 90 becomes 101.64 and 100 becomes 112.93,
  // each raised to the next whole peso.
  expect(suyos()).toEqual([131, 102, 113, undefined])
  await lista.deshacer()
  expect(suyos()).toEqual([116, 90, 100, undefined])
})

test('a catalogue says for whom a part would now cost less than the shop pays, unless it brings that price, too', async () => {
  await buscar('ServicioModulos').guardar({ compatibilidad: true, niveles_precio_cliente: true })
  await fichaDePrueba(tienda.articulo('Balata Wagner'), { precio_taller: precioSinIva(100) })
  const avisos = async (csv: string) => (await importar(csv)).lectura.avisos?.join() ?? ''
  // A cost of 90 is 104.40 with VAT, above the stored workshop price of 100, but the row brings
  // 130 for it. The helper also imports, so 130 is what the next list finds.
  expect(await avisos('marca,no parte,costo,precio,taller\nwagner,gp1593,90,150,130')).toBe('')
  // No workshop column this time: the stored 130 stays, while 120 plus VAT comes to 139.20.
  expect(await avisos('marca,no parte,costo,precio\nwagner,gp1593,120,180')).toContain(
    'el precio de taller está en $130.00, y cuesta $139.20',
  )
})

test('a list is there again for whoever left it to sell, and in no other business', async () => {
  const lista = listaAbierta()
  await lista.leerTexto('codigo,marca,costo\ngp1593,wagner,90')
  expect(mostrar(listaAbierta())).toHaveLength(1)
  // Opening another till stands for another business, where the list left open must not show up.
  await abrirCaja()
  expect(mostrar(listaAbierta())).toEqual([])
})
