/*
 * Moves goods of five kinds through the documents of the shop and checks that stock, sizes,
 * batches and serial numbers still agree in two branches. Before each test a new shop is opened
 * with ten pieces of each kind in the main branch; `tienda`, `norte` and `tallas` are filled there
 * and read by the helpers. DOCUMENTOS holds functions that carry out one document and answer how
 * to undo it, and `estado` takes the figures before, after and once undone. The same documents are
 * then undone after their product was joined to another. The tests further down follow single
 * cases with their own numbers, such as short transfers, spoilt batches and joined sizes.
 */
import { beforeEach, describe, expect, it } from 'vitest'
import type { Articulo } from '#business/article/Articulo'
import type { DetalleVenta } from '#business/document/DocumentoVenta'
import { type LineaDocumento, leerLineaDocumento } from '#business/document/LineaDocumento'
import { calcularTotales } from '#business/document/totales'
import { obtenerLotes } from '#business/goods/ListaLotes'
import { obtenerSeries } from '#business/goods/ListaSeries'
import { type Mercancia, moverMercancia, regresarMercancia } from '#business/goods/moverMercancia'
import { exigirBase } from '#data/database/BaseLocal'
import { nuevoUuid } from '#data/database/ids'
import { MATRIZ } from '#data/database/matriz'
import { existenciasPorSucursal } from '#data/ledger/existencias'
import { leerSaldosDocumento } from '#data/ledger/leerLibro'
import { revisarLibro } from '#data/ledger/revisarLibro'
import { ListaSucursales } from '#data/settings/ListaSucursales'
import { registrarOperacion } from '#data/sync/operaciones'
import { devolverArticulo, sacarArticulo } from '#features/accounts/tape/articuloDeRenglon'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { obtenerServicioArticulos } from '#features/catalogue/ServicioArticulos'
import { nuevaConsignacion } from '#features/modules/consignment/nuevaConsignacion'
import { anularCambio } from '#features/modules/exchanges/anularCambio'
import { registrarCambio } from '#features/modules/exchanges/registrarCambio'
import { abrirCaja } from '#features/pos/pruebas'
import { ServicioCaja } from '#features/sales/cash/ServicioCaja'
import { cancelarVenta } from '#features/sales/changes/cancelarVenta'
import { guardarCredito } from '#features/sales/changes/guardarCredito'
import { unirNotas } from '#features/sales/changes/unirNotas'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { buscar, registrar } from '#registry'
import { ListaConteos } from './counts/ListaConteos'
import { registrarMermaLote } from './lots/cambiosLotes'
import { SIN_PAPELES } from './receipts/Ingreso'
import { obtenerIngresos } from './receipts/ServicioIngresos'
import { registrarAjusteStock } from './registrarAjusteStock'
import { obtenerDevoluciones } from './returns/ServicioDevoluciones'
import { ControladorTraspaso } from './transfers/ControladorTraspaso'
import { corregirLlegada, leerTraspasos } from './transfers/traspasosHechos'
import { hojaTraspaso } from './transfers/verTraspasos'

/** All that consents: it is asked for elsewhere. */
const permiso = {} as never

/**
 * The names must differ, as `ahora` finds a product by its name alone. The flags decide what else
 * is kept besides the stock: batches for CREMA, serial numbers for TALADRO.
 */
const CLASES = {
  plain: { nombre: 'CLAVO', codigoBarras: '7501' },
  sizes: { nombre: 'PLAYERA' },
  batches: { nombre: 'CREMA', perecedero: true },
  serials: { nombre: 'TALADRO', controlaSerie: true },
  // Sold in kits, and moved like any other elsewhere; these have sizes, too.
  kits: { nombre: 'BROCA' },
} satisfies Record<string, Partial<Articulo>>
/**
 * `satisfies` keeps the five keys as literal types, so this is a union and not just string. A kind
 * added to the table runs through every document by itself.
 */
type Clase = keyof typeof CLASES
/**
 * The size that most documents move; six pieces of it are in stock at the start. A kind without an
 * entry here is moved without a size.
 */
const CHICA: Partial<Record<Clase, string>> = { sizes: 'M', kits: '8 MM' }
/**
 * Used by the transfer alone, which needs a second size to reach seven pieces.
 */
const GRANDE: Partial<Record<Clase, string>> = { sizes: 'G', kits: '10 MM' }
/**
 * T-0 to T-9, one for each piece received. Documents cut their numbers out of this list by
 * position.
 */
const NUMEROS = Array.from({ length: 10 }, (_, i) => `T-${i}`)

/**
 * Assigned anew before each test, so it can be read inside functions but not while the module
 * loads.
 */
let tienda: Awaited<ReturnType<typeof abrirCaja>>
/**
 * The uuid of the second branch, which starts without any goods.
 */
let norte: string
/**
 * From the name of a size to the uuid of its variant. Both products with sizes share this map, so
 * no name may occur in both.
 */
const tallas: Record<string, string> = {}

/**
 * Changes the branch in which the shop is working. Tests call it between a document and its
 * undoing, to see that the goods go back to where they came from and not to the branch at work.
 */
const operarEn = (sucursalOperativa: string) => buscar('PreferenciasApp').cambiar({ sucursalOperativa })
/**
 * Looks the product up at each call instead of keeping an object, whose figures could be out of
 * date after a movement.
 */
const ahora = (clase: Clase) => tienda.articulo(CLASES[clase].nombre)

/**
 * What the receipts here have in common; `recibir` adds the supplier and the lines.
 */
const INGRESO = {
  ...SIN_PAPELES,
  conIva: true,
  aCredito: false,
}
/**
 * The products are created with a stock of 0, so their first pieces come in through here, by the
 * same service that the receipts under test use.
 */
const recibir = (lineas: Omit<Parameters<typeof linea>[0], never>[], idProveedor = '') =>
  obtenerIngresos().crearIngreso({ ...INGRESO, idProveedor, lineas: lineas.map(linea) }, permiso)
/**
 * Sizes are given by name and found through `tallas`, so a size must be entered there before a
 * receipt can name it. The cost of 10 equals the purchase price the products are created with.
 */
const linea = (datos: {
  articulo: Articulo
  cantidad: number
  talla?: string
  series?: readonly string[]
}) => ({
  articulo: datos.articulo,
  cantidad: datos.cantidad,
  costo: 10,
  nota: '',
  series: datos.series,
  variante: datos.talla ? obtenerListaVariantes().porUuid(tallas[datos.talla]!) : undefined,
})

beforeEach(async () => {
  // `stock: 0` comes last in the spread, so no kind can start with pieces that no receipt accounts
  // for.
  tienda = await abrirCaja({
    modulos: { variantes: true, lotes: true },
    articulos: Object.values(CLASES).map(clase => ({ precioCompra: 10, ...clase, stock: 0 })),
    clientes: [{ nombreCliente: 'ANA' }],
  })
  // These are found through `buscar` later on, so they have to be registered before a test asks
  // for them.
  registrar('ListaProveedores', new ListaProveedores())
  registrar('ServicioCaja', new ServicioCaja())
  registrar('ListaConteos', new ListaConteos())
  const sucursales = registrar('ListaSucursales', new ListaSucursales())
  // The list has to be loaded before the second branch is added to it.
  await sucursales.carga
  norte = (await sucursales.guardar(sucursales.nuevo({ nombre: 'Norte', activa: true }))).idUuid
  const variantes = obtenerListaVariantes()
  await variantes.carga
  for (const [clase, nombre] of [
    ['sizes', 'M'],
    ['sizes', 'G'],
    ['kits', '8 MM'],
    ['kits', '10 MM'],
  ] as const) {
    // Needs the uuid of its product, so the sizes come after the shop was opened and before the
    // receipt that names them.
    const talla = variantes.nuevo({ idProducto: ahora(clase).idUuid, talla: nombre })
    tallas[nombre] = (await variantes.guardar(talla)).idUuid
  }
  // Batches and series are read later without waiting, so both lists must be loaded by now. The
  // two lines of CREMA below become two batches, of 6 and 4, which lets a test ask for more than
  // one batch holds.
  await Promise.all([obtenerLotes().carga, obtenerSeries().carga])
  // Ten of each.
  await recibir([
    { articulo: ahora('plain'), cantidad: 10 },
    { articulo: ahora('sizes'), cantidad: 6, talla: 'M' },
    { articulo: ahora('sizes'), cantidad: 4, talla: 'G' },
    { articulo: ahora('batches'), cantidad: 6 },
    { articulo: ahora('batches'), cantidad: 4 },
    { articulo: ahora('serials'), cantidad: 10, series: NUMEROS },
    { articulo: ahora('kits'), cantidad: 6, talla: '8 MM' },
    { articulo: ahora('kits'), cantidad: 4, talla: '10 MM' },
  ])
})

/** What each branch has of it, by all that is known of it; and what doesn't come to its stock. */
async function estado(clase: Clase, { idUuid } = ahora(clase)) {
  // The product can be handed in, and is looked up by name only if it isn't. After a join the
  // figures are wanted of the one that stays, which has another name.
  const variantes = obtenerListaVariantes().deArticulo(idUuid)
  const hay = await existenciasPorSucursal([idUuid])
  // The same reading as for the product, but from the account of the sizes, so that the two can be
  // compared.
  const deTalla = await existenciasPorSucursal(
    variantes.map(uno => uno.idUuid),
    'variante',
  )
  // One reader for each branch, in the same order as the list below, which picks its own by index.
  const deLotes = await Promise.all(
    [MATRIZ, norte].map(uno => obtenerLotes().partesEn([{ articulo: idUuid }], uno)),
  )
  // The main branch comes first and the second one after it; the tests rely on this order.
  return [MATRIZ, norte].map((sucursal, i) => {
    const stock = hay(idUuid, sucursal)
    // Only what applies to the kind is entered, as a list of quantities. Serial numbers count as 1
    // each, so that they can be added up like sizes and batches.
    const partes = {
      ...(variantes.length > 0 && { tallas: variantes.map(uno => deTalla(uno.idUuid, sucursal)) }),
      ...(clase === 'batches' && { lotes: deLotes[i]!(idUuid).map(({ cantidad }) => cantidad) }),
      ...(clase === 'serials' && {
        series: obtenerSeries()
          .enSucursal({ idUuid }, sucursal)
          .map(() => 1),
      }),
    }
    // Keeps the lists that don't add up to the stock. With 10 in stock, sizes of 6 and 4 leave
    // this empty, while 6 and 3 would show up as [6, 3]. Plain goods have no parts, so for them it
    // is always empty.
    const faltan = Object.values(partes).filter(suyas => suyas.reduce((suma, una) => suma + una, 0) !== stock)
    const series = obtenerSeries()
      .enSucursal({ idUuid }, sucursal)
      .map(({ serie }) => serie)
    // The numbers themselves replace the row of ones from `partes`, so a wrong piece is noticed
    // even if the count is right. Sorting keeps their order from mattering.
    return { stock, ...partes, series: series.sort(), faltan }
  })
}

/** Goods of a kind as a document takes them: of one size, of the oldest batch, known by their numbers. */
function mercancia(clase: Clase, cantidad: number, desde = 0): Mercancia & { articulo: string } {
  // `desde` skips numbers that are already gone: two pieces from 0 are T-0 and T-1, one piece from
  // 2 is T-2. The other kinds ignore it.
  return {
    articulo: ahora(clase).idUuid,
    cantidad,
    variante: CHICA[clase] && tallas[CHICA[clase]],
    lote: clase === 'batches' ? obtenerLotes().quedan(ahora(clase))[0]?.idUuid : undefined,
    series: clase === 'serials' ? NUMEROS.slice(desde, desde + cantidad) : undefined,
  }
}

/**
 * A line of a sale. Serial numbers aren't on it; `vender` assigns them once the sale exists.
 */
function renglon(clase: Clase, cantidad: number): LineaDocumento {
  const { idArticulo, nombre } = ahora(clase)
  const { variante: idVariante, lote: idLote } = mercancia(clase, cantidad)
  const linea = { ...leerLineaDocumento({ nombreArticulo: clase, precioUnitario: 100 }), cantidad }
  // A kit names no product on the line itself: its piece, with the size, stands among the
  // components, so the stock has to be moved from there.
  return clase === 'kits'
    ? { ...linea, componentesKit: [{ idArticulo, idVariante, nombre, sku: '', cantidad }] }
    : { ...linea, idArticulo, idVariante, idLote }
}

/**
 * A new uuid at each call makes two notes two documents, even with equal lines. ANA is the
 * customer created before each test.
 */
const nota = (lineas: readonly LineaDocumento[]) => ({
  uuid: nuevoUuid(),
  lineas,
  totales: calcularTotales(lineas, { aplicaIva: true, tasaIva: 16 }),
  idCliente: tienda.cliente('ANA').idCliente,
  nombreCliente: 'ANA',
  descripcion: '',
  notas: '',
  aCredito: true,
})

/**
 * The sale comes first, because the numbers are booked against it. For kinds without numbers that
 * second step is run with an empty list.
 */
async function vender(clase: Clase, cantidad: number, desde = 0): Promise<DetalleVenta> {
  const venta = await buscar('ServicioVentas').crearVenta(nota([renglon(clase, cantidad)]))
  const { series = [] } = mercancia(clase, cantidad, desde)
  await obtenerSeries().vender({ articulo: ahora(clase), series, mesesGarantia: 0 }, venta)
  return venta
}
/**
 * Reads the sale again by its uuid, so the cancellation works on what is stored and not on the
 * copy that the test has held since.
 */
const cancelar = async (venta: DetalleVenta) =>
  cancelarVenta((await buscar('ServicioVentas').cargarVentaLocal(venta.idUuid))!, permiso)

/** What a customer brings back, and what he gets for it, for nothing. */
function cambiar(vuelve?: Mercancia & { articulo: string }, sale?: Mercancia & { articulo: string }) {
  // The base of both sides of the exchange; each overrides what it needs. The price is 0, so
  // nothing is owed either way.
  const linea = {
    de: '',
    articulo: '',
    variante: '',
    nombre: 'PIEZA',
    cantidad: 1,
    precio: 0,
    sinIva: 0,
    costo: 10,
    vendedor: '',
    promocion: '',
    rebajado: 0,
    lotes: [],
  }
  // What goes out is described by product, size and quantity, while its numbers go apart into
  // `series`. The defaults serve an exchange in which nothing goes out.
  const { series: salen = [], articulo = '', variante = '', cantidad = 1 } = sale ?? {}
  return registrarCambio({
    idUuid: nuevoUuid(),
    cliente: '',
    nombreCliente: 'ANA',
    danada: false,
    forma: 'efectivo',
    motivo: 'No le quedó',
    vehiculo: '',
    autorizo: '',
    entra: { ...linea, articulo: vuelve?.articulo ?? '', mercancia: vuelve ? [vuelve] : [] },
    sale: sale && { ...linea, articulo, variante, cantidad },
    series: { entran: vuelve?.series ?? [], salen },
  })
}

/**
 * Undoes documents by their uuid alone: the movements that take the goods back are worked out from
 * it and recorded as an operation of their own. Transfers, counts, adjustments and consignments
 * are undone this way.
 */
const regresar = async (documento: string) =>
  registrarOperacion({ tipo: 'inventario.ajuste', descripcion: '', ...(await regresarMercancia(documento)) })

/**
 * It is awaited, but its answer isn't looked at, so functions with different results fit.
 */
type Deshacer = () => unknown
/** Each moves some pieces, and answers how to take that back. */
const DOCUMENTOS: Record<string, (clase: Clase) => Promise<Deshacer>> = {
  // Three pieces fit into the small size and into the oldest batch, which have six each.
  async 'a sale'(clase) {
    const venta = await vender(clase, 3)
    return () => cancelar(venta)
  },
  // The branch changes after the sale, yet the three pieces are expected back in the main one.
  async 'a sale that another branch cancels'(clase) {
    const venta = await vender(clase, 3)
    await operarEn(norte)
    return () => cancelar(venta)
  },
  async 'a credit note of which a piece came back in another branch'(clase) {
    const venta = await vender(clase, 3)
    await operarEn(norte)
    const { componentesKit } = renglon(clase, 2)
    // Two of three pieces stay sold. The quantity is changed on the line and in the components
    // too, as a kit takes its pieces from the latter.
    const quedan = nota([{ ...venta.items[0]!, cantidad: 2, componentesKit }])
    const menos = await guardarCredito(venta, quedan, permiso)
    // It is the reduced note that is cancelled. Afterwards the main branch must have its ten again
    // and the second none, although one piece came back there.
    return () => cancelar(menos)
  },
  async 'notes joined in another branch'(clase) {
    // The second sale starts at position 2, since T-0 and T-1 went with the first. The awaits in
    // the list run one after the other.
    const notas = [await vender(clase, 2), await vender(clase, 1, 2)]
    await operarEn(norte)
    const unida = await unirNotas(notas)
    return () => cancelar(unida)
  },
  async 'a receipt'(clase) {
    const { articulo: _, ...suya } = mercancia(clase, 3)
    // The numbers from `mercancia` only tell whether the kind has any. A receipt needs new ones,
    // as T-0 to T-9 are already in stock.
    const series = suya.series && ['N-1', 'N-2', 'N-3']
    const ingreso = await recibir([{ articulo: ahora(clase), cantidad: 3, talla: CHICA[clase], series }])
    return () => obtenerIngresos().cancelarIngreso(ingreso, permiso)
  },
  async 'a return to the supplier'(clase) {
    const proveedores = buscar('ListaProveedores')
    const proveedor = await proveedores.guardar(proveedores.nuevo({ nombre: 'NORTE' }))
    // The size is a uuid here, and is turned into its variant for the line; the batch stays a
    // uuid.
    const { variante, series = [], lote } = mercancia(clase, 3)
    const devolucion = await obtenerDevoluciones().registrar({
      proveedor,
      motivo: '',
      referencia: '',
      descontarDeuda: true,
      lineas: [
        {
          articulo: ahora(clase),
          variante: variante ? obtenerListaVariantes().porUuid(variante) : undefined,
          lote,
          cantidad: 3,
          series,
        },
      ],
    })
    return () => obtenerDevoluciones().cancelar(devolucion, permiso)
  },
  async 'a transfer'(clase) {
    const traspaso = new ControladorTraspaso()
    await traspaso.empezar({ destino: norte })
    // Seven pieces for kinds without sizes. With sizes the small one has just six, so five of it
    // go along with two of the large one.
    const { articulo, series } = mercancia(clase, 7)
    // More than one batch has.
    const lineas = CHICA[clase]
      ? [
          { talla: CHICA[clase], n: 5 },
          { talla: GRANDE[clase], n: 2 },
        ]
      : [{ talla: '', n: 7 }]
    traspaso.f.cambiar(
      'lineas',
      lineas.map(({ talla, n }) => ({
        clave: nuevoUuid(),
        articulo,
        variante: talla && tallas[talla],
        series,
        cantidad: n,
      })),
    )
    // Saving answers the uuid of the document, which is what it is undone by.
    const id = (await traspaso.f.guardar())!
    traspaso.alCerrar()
    return () => regresar(id)
  },
  async 'a count'(clase) {
    const conteos = buscar('ListaConteos')
    const conteo = await conteos.crear('', '')
    // A count has a line for each size, or one for the product if it has none; the default picks
    // the uuid to look for in either case.
    const { articulo, variante = articulo } = mercancia(clase, 1)
    const contada = (await conteos.leerLineas(conteo)).find(({ idUuid }) => idUuid === variante)!
    // One piece fewer than the books say: 9 of 10 nails, or 5 of 6 in the small size.
    await conteos.contar(conteo, contada, contada.stockSistema - 1, { contados: 1, conDiferencia: 1 })
    // A number has to be missing as well: the list of those present leaves out T-0, so nine
    // numbers go with nine pieces.
    await conteos.cerrar(conteo, new Map(clase === 'serials' ? [[articulo, NUMEROS.slice(1)]] : []))
    return () => regresar(conteo.idUuid)
  },
  async 'an adjustment'(clase) {
    const uuid = nuevoUuid()
    // The sign is in `delta`, and the product itself replaces the uuid that `mercancia` gives. The
    // uuid of the document is chosen beforehand, so that it can be undone by it.
    await registrarAjusteStock([{ ...mercancia(clase, 3), articulo: ahora(clase), delta: -3 }], 'MERMA', {
      uuid,
    })
    return () => regresar(uuid)
  },
  async 'goods that were found'(clase) {
    const uuid = nuevoUuid()
    // A found piece needs a number that isn't in stock yet. Size and batch stay those of
    // `mercancia`, so it is added to what is there.
    const halladas = { ...mercancia(clase, 1), series: clase === 'serials' ? ['H-1'] : undefined }
    await registrarAjusteStock([{ ...halladas, articulo: ahora(clase), delta: 1 }], 'HALLAZGO', { uuid })
    return () => regresar(uuid)
  },
  async 'a consignment'(clase) {
    const { f, renglones } = nuevaConsignacion()
    const proveedores = buscar('ListaProveedores')
    f.cambiar('proveedor', (await proveedores.guardar(proveedores.nuevo({ nombre: 'DON LALO' }))).idUuid)
    f.cambiar('folio', 'C-1')
    const { variante } = mercancia(clase, 1)
    renglones.agregar(ahora(clase), 1)
    // Size and number can be set only once the line exists, hence the change right after adding
    // it.
    renglones.cambiar(renglones.todos[0]!, { variante, series: clase === 'serials' ? ['H-1'] : undefined })
    const { idUuid } = (await f.guardar())!
    return () => regresar(idUuid)
  },
  async 'an exchange: what comes back'(clase) {
    // The numbers T-0 to T-9 are still in the shop, so what a customer brings back has to bear
    // another one.
    const cambio = await cambiar({
      ...mercancia(clase, 1),
      series: clase === 'serials' ? ['H-1'] : undefined,
    })
    return () => anularCambio(cambio, permiso)
  },
  async 'an exchange: what goes out'(clase) {
    // Nothing comes back here, so the side of what enters has no goods and just two pieces leave.
    const cambio = await cambiar(undefined, mercancia(clase, 2))
    return () => anularCambio(cambio, permiso)
  },
  async 'a line on a customer’s tape'(clase) {
    const { series, variante } = mercancia(clase, 3)
    const elegida = variante ? obtenerListaVariantes().porUuid(variante) : undefined
    // The pieces are taken out by recording the first of `partes`, while `articulo` is kept for
    // undoing: it is all that `devolverArticulo` is told.
    const { articulo, partes } = await sacarArticulo({
      articulo: ahora(clase),
      piezas: 3,
      variante: elegida,
      series,
    })
    await registrarOperacion({ tipo: 'cliente.cargo', descripcion: '', ...partes[0]! })
    // From here on the shop works in the other branch, and the pieces must still return to the
    // main one.
    await operarEn(norte)
    return async () =>
      registrarOperacion({
        tipo: 'cliente.cargo',
        descripcion: '',
        ...(await devolverArticulo({ articulo }))[0]!,
      })
  },
}

// Fourteen documents with five kinds of goods make seventy tests.
describe.each(Object.keys(DOCUMENTOS))('%s', documento => {
  it.each(Object.keys(CLASES) as Clase[])(
    'of goods with %s leaves all figures in step, and can be taken back',
    async clase => {
      const antes = await estado(clase)
      // Makes sure of the starting point, so that a fault in the setup isn't taken for one of the
      // document.
      expect(antes.map(({ stock, faltan }) => [stock, faltan])).toEqual([
        [10, []],
        [0, []],
      ])
      const deshacer = await DOCUMENTOS[documento]!(clase)
      const hecho = await estado(clase)
      // Without this a document that moved nothing at all would pass the rest.
      expect(hecho).not.toEqual(antes)
      expect(hecho.map(({ faltan }) => faltan)).toEqual([[], []])
      await deshacer()
      const despues = await estado(clase)
      // What a receipt brought was a batch of its own: nothing is left of it.
      const enPie = ({ lotes = [], ...suyo }: (typeof antes)[number]) => ({
        ...suyo,
        lotes: lotes.filter(Boolean),
      })
      // Batches at 0 are dropped on both sides before comparing: [6, 4, 0] counts as [6, 4].
      expect(despues.map(enPie)).toEqual(antes.map(enPie))
      // Matching figures aren't enough: the ledger's own check must have nothing to report either.
      expect(await revisarLibro()).toEqual([])
    },
  )
})

describe.each(Object.keys(DOCUMENTOS))('%s, of a product that was joined to its double since,', documento => {
  it.each(Object.keys(CLASES) as Clase[])('can be taken back: %s', async clase => {
    // The name comes after the spread, so the double is of the same kind but can be told from the
    // first product.
    const [doble] = await obtenerServicioArticulos().crearArticulosLocales([
      { precioCompra: 10, ...CLASES[clase], nombre: 'DOBLE' },
    ])
    // Kept from before the join, as its uuid is needed at the end to see that nothing is left on
    // it.
    const sobra = ahora(clase)
    const deshacer = await DOCUMENTOS[documento]!(clase)
    // The document names the product that goes, and is undone only after this; its pieces have to
    // find their way to the one that stays.
    await obtenerServicioArticulos().unirArticulos([{ queda: doble!, sobra: ahora(clase), datos: doble! }])
    await deshacer()
    const hay = await existenciasPorSucursal([sobra.idUuid])
    expect([MATRIZ, norte].map(sucursal => hay(sobra.idUuid, sucursal))).toEqual([0, 0])
    // The double is handed in, since by name the figures of the other product would be read.
    const quedan = await estado(clase, doble)
    expect(quedan.map(({ stock, faltan }) => [stock, faltan])).toEqual([
      [10, []],
      [0, []],
    ])
    expect(await revisarLibro()).toEqual([])
  })
})

it('what was counted before its product was joined to another one is put right there', async () => {
  const [doble] = await obtenerServicioArticulos().crearArticulosLocales([{ nombre: 'DOBLE' }])
  const conteos = buscar('ListaConteos')
  const conteo = await conteos.crear('', '')
  // Counts 8 of 10 nails and 5 of 6 shirts in M, while both products still stand on their own.
  for (const [clase, hay] of [
    ['plain', 8],
    ['sizes', 5],
  ] as const) {
    const { articulo, variante = articulo } = mercancia(clase, 1)
    const linea = (await conteos.leerLineas(conteo)).find(({ idUuid }) => idUuid === variante)!
    await conteos.contar(conteo, linea, hay, { contados: 1, conDiferencia: 1 })
  }
  const uniones = [ahora('plain'), ahora('sizes')].map(sobra => ({ queda: doble!, sobra, datos: doble! }))
  await obtenerServicioArticulos().unirArticulos(uniones)
  // The count is closed after the join, so its lines name products that have been merged. Of 20
  // pieces 3 are missing, which leaves 17 on the double.
  await conteos.cerrar(conteo)
  // Two nails and one of six shirts are gone.
  expect((await existenciasPorSucursal([doble!.idUuid]))(doble!.idUuid, MATRIZ)).toBe(17)
  expect(obtenerListaVariantes().porUuid(tallas.M!)?.stock).toBe(5)
  expect(await revisarLibro()).toEqual([])
})

// Seven pieces leave and six arrive. A lost one leaves 3 in the main branch and 6 in the other;
// one that never left makes it 4 and 6.
it.each([
  ['lost', true, [3, 6]],
  ['still where it came from', false, [4, 6]],
])('a numbered piece that didn’t arrive with its transfer is %s', async (_, seSabe, stock) => {
  const traspaso = new ControladorTraspaso()
  await traspaso.empezar({ destino: norte })
  const { articulo, series } = mercancia('serials', 7)
  traspaso.f.cambiar('lineas', [{ clave: '', articulo, series, cantidad: 7 }])
  await traspaso.f.guardar()
  traspaso.alCerrar()
  const [hecho] = await leerTraspasos()
  // Handing over a permission for losses is what makes the missing piece a loss; without it the
  // piece goes back to the branch that sent it.
  const perdidas = seSabe ? permiso : undefined
  await corregirLlegada(hecho!, hecho!.lineas[0]!, 6, { perdidas, series: ['T-2'] })
  const hay = await estado('serials')
  expect(hay.map(uno => [uno.stock, uno.faltan])).toEqual(stock.map(piezas => [piezas, []]))
  // The total alone wouldn't show which piece was taken off, so the number is looked at too.
  expect(hay[1]!.series).not.toContain('T-2')
})

it('whoever counts what has arrived reads how many of each size were sent, and by which code to find the rest', async () => {
  const traspaso = new ControladorTraspaso()
  await traspaso.empezar({ destino: norte })
  const { idUuid: articulo } = ahora('sizes')
  traspaso.f.cambiar('lineas', [
    { clave: 'a', articulo, variante: tallas.M, cantidad: 3 },
    { clave: 'b', articulo, variante: tallas.G, cantidad: 2 },
    { clave: 'c', articulo: ahora('plain').idUuid, cantidad: 1 },
  ])
  await traspaso.f.guardar()
  traspaso.alCerrar()
  const [hecho] = await leerTraspasos()
  // The rows come by name and not in the order in which they were entered: the nail was last and
  // is first here. They may hold more fields than are listed.
  expect(hojaTraspaso(hecho!).secciones[0]!.filas).toMatchObject([
    { nombre: 'CLAVO', sku: '7501', cantidad: 1 },
    { nombre: 'PLAYERA · G', cantidad: 2 },
    { nombre: 'PLAYERA · M', cantidad: 3 },
  ])
})

it('a receipt tells how many there were of the size that came', async () => {
  const ingreso = await recibir([
    { articulo: ahora('sizes'), cantidad: 2, talla: 'G' },
    { articulo: ahora('plain'), cantidad: 1 },
  ])
  const saldos = await leerSaldosDocumento(ingreso.idUuid, MATRIZ)
  const lineas = obtenerIngresos().lineasDe(ingreso)
  // Four of size G and two more make 6, where the whole product would have 12; the nails go from
  // 10 to 11.
  expect(lineas.map(({ nombre, idUuid }) => [nombre, saldos.get(idUuid)])).toEqual([
    ['PLAYERA · G', 6],
    ['CLAVO', 11],
  ])
})

it('an adjustment tells how many of each size there were and are', async () => {
  const articulo = ahora('sizes')
  // One piece less of each size. The answers follow the order of the lines and count the size, not
  // the ten pieces of the product.
  const lineas = [tallas.M, tallas.G].map(variante => ({ articulo, variante, delta: -1 }))
  expect(await registrarAjusteStock(lineas, 'ROBO_HORMIGA')).toEqual([
    { stockAntes: 6, stockDespues: 5 },
    { stockAntes: 4, stockDespues: 3 },
  ])
})

it('spoilt goods leave their own batch', async () => {
  // The second batch is the one to be spoilt, as the first would also be hit by a rule that takes
  // the oldest. Its 4 pieces go down to 1.
  const [primero, segundo] = obtenerLotes().quedan(ahora('batches'))
  await registrarMermaLote(segundo!, ahora('batches'), 3, permiso)
  expect(
    obtenerLotes()
      .quedan(ahora('batches'))
      .map(({ idUuid, existencia }) => [idUuid, existencia]),
  ).toEqual([
    [primero!.idUuid, 6],
    [segundo!.idUuid, 1],
  ])
})

it('spoilt goods of one size are missing in that size', async () => {
  const { idUuid: articulo } = ahora('sizes')
  const variante = tallas.M!
  const lotes = obtenerLotes()
  // Saving the batch only describes it; its four pieces come in by the movement that follows,
  // which names its uuid.
  const lote = await lotes.guardar(lotes.nuevo({ articulo, variante, cantidadEntrada: 4 }))
  const llega = { articulo, variante, cantidad: 4, lote: lote.idUuid }
  await registrarOperacion({
    tipo: 'lote.sync',
    descripcion: 'Llegan',
    ...(await moverMercancia([llega], { documento: nuevoUuid(), motivo: 'HALLAZGO', nota: '' })),
  })
  // Read anew at each call, so that the two readings can differ.
  const hay = () => obtenerListaVariantes().porUuid(variante)!.stock
  const antes = hay()
  await registrarMermaLote(lote, ahora('sizes'), 3, permiso)
  expect(hay()).toBe(antes - 3)
})

it('what is lost on its way to another branch had cost what its own batch did', async () => {
  const [lote] = obtenerLotes().quedan(ahora('batches'))
  // Everything came in at 10. Raising the cost of this batch to 70 shows whether the loss is
  // valued by the batch or by the product.
  await obtenerLotes().guardar({ ...lote!, costoUnitario: 70 }, lote)
  const traspaso = new ControladorTraspaso()
  await traspaso.empezar({ destino: norte })
  traspaso.f.cambiar('lineas', [{ clave: '', articulo: ahora('batches').idUuid, cantidad: 2 }])
  await traspaso.f.guardar()
  traspaso.alCerrar()
  const [hecho] = await leerTraspasos()
  await corregirLlegada(hecho!, hecho!.lineas[0]!, 1, { perdidas: permiso })
  const perdido = "SELECT costo FROM libro WHERE cuenta = 'articulo' AND motivo = 'MERMA'"
  // Two pieces were sent and one arrived, so just one loss may be on the books.
  expect(await exigirBase().consultar(perdido)).toEqual([{ costo: 70 }])
})

it('whoever finds more missing of a transfer doesn’t take them out of the same batch once more', async () => {
  // Held from before the transfer, when they have 6 and 4. Eight pieces need both of them.
  const lotes = obtenerLotes().quedan(ahora('batches'))
  const traspaso = new ControladorTraspaso()
  await traspaso.empezar({ destino: norte })
  traspaso.f.cambiar('lineas', [{ clave: '', articulo: ahora('batches').idUuid, cantidad: 8 }])
  await traspaso.f.guardar()
  traspaso.alCerrar()
  const [hecho] = await leerTraspasos()
  await corregirLlegada(hecho!, hecho!.lineas[0]!, 3)
  // The transfer is handed over as it was read before the first correction. Three had arrived by
  // then, now it is one, so two more are missing and have to come out of what is left.
  await corregirLlegada(hecho!, hecho!.lineas[0]!, 1, { perdidas: permiso })
  const uuids = lotes.map(({ idUuid }) => idUuid)
  const quedan = await existenciasPorSucursal(uuids, 'lote')
  // One piece remains in one batch and none in the other. Taking from the same batch twice could
  // leave one below zero while the total still looked right.
  expect(uuids.map(uuid => quedan(uuid, norte)).sort()).toEqual([0, 1])
})

it('joined products have all that both had, in every branch, and what was sold of the one that went comes back to the other', async () => {
  const [queda, sobra] = [ahora('batches'), ahora('serials')]
  const traspaso = new ControladorTraspaso()
  await traspaso.empezar({ destino: norte })
  traspaso.f.cambiar('lineas', [
    { clave: 'a', articulo: sobra.idUuid, cantidad: 4, series: NUMEROS.slice(6) },
  ])
  await traspaso.f.guardar()
  traspaso.alCerrar()
  const venta = await vender('serials', 2)
  await obtenerServicioArticulos().unirArticulos([{ queda, sobra, datos: queda }])
  // A row for each product and in it a figure for each branch, the main one first.
  const hay = async () => {
    const en = await existenciasPorSucursal([queda.idUuid, sobra.idUuid])
    return [queda, sobra].map(({ idUuid }) => [MATRIZ, norte].map(sucursal => en(idUuid, sucursal)))
  }
  // Ten with batches, plus ten with numbers less four sent and two sold, make 14; the four sent
  // are in the other branch.
  expect(await hay()).toEqual([
    [14, 4],
    [0, 0],
  ])
  expect(obtenerSeries().enSucursal(queda, norte)).toHaveLength(4)
  await operarEn(norte)
  await cancelar(venta)
  // The two sold pieces come back to the main branch, 14 to 16, though the other one cancels, and
  // to the product that stayed.
  expect(await hay()).toEqual([
    [16, 4],
    [0, 0],
  ])
  expect(await revisarLibro()).toEqual([])
})

it('a product with sizes is joined to another: a size that both have is one, with the pieces of both', async () => {
  const queda = ahora('kits')
  const variantes = obtenerListaVariantes()
  // Written in lower case on purpose of the test: it has to be taken for the same size as the M of
  // the other product.
  const suya = await variantes.guardar(variantes.nuevo({ idProducto: queda.idUuid, talla: 'm' }))
  // Entered under a name of its own, as `recibir` finds sizes through this map and M already
  // belongs to the shirts.
  tallas.suya = suya.idUuid
  await recibir([{ articulo: queda, cantidad: 5, talla: 'suya' }])
  const otra = variantes.porUuid(tallas.M!)!
  // Gives the size that will go a bar code, to see whether the one that stays can be found by it
  // afterwards.
  await variantes.guardar({ ...otra, codigoBarras: '750M' }, otra)
  const venta = await vender('sizes', 2)
  await obtenerServicioArticulos().unirArticulos([{ queda, sobra: ahora('sizes'), datos: queda }])
  const hay = async () => {
    // Both lists are loaded again, so the figures are those stored and not those still in memory.
    await Promise.all([variantes.recargar(), buscar('ListaArticulos').recargar()])
    const suyas = variantes.deArticulo(queda.idUuid).map(({ talla, stock }) => `${talla} ${stock}`)
    return [buscar('ListaArticulos').porUuid(queda.idUuid)?.stock, ...suyas.sort()]
  }
  // The five received and the four shirts left after the sale make 9 in `m`. In all, 15 pieces and
  // the 8 shirts left make 23.
  expect(await hay()).toEqual([23, '10 MM 4', '8 MM 6', 'G 4', 'm 9'])
  expect(variantes.conBarras('750M')?.idUuid).toBe(suya.idUuid)
  await cancelar(venta)
  // The two shirts come back to the merged size, so 9 becomes 11 and 23 becomes 25.
  expect(await hay()).toEqual([25, '10 MM 4', '8 MM 6', 'G 4', 'm 11'])
  expect(await revisarLibro()).toEqual([])
})
