/*
 * Checks that a sale survives the trip to other tills: it is made at a test till, turned into rows
 * by filasDeVenta or read from the outbox, and built again with documentoDesdeFilaVentas. What
 * comes out must agree with what was sold in rates, costs, VAT and the fields of its header. Other
 * cases look at the local side: the ledger and kardex of kits, and a credit sale cut short by a
 * change of data. Most cases open a till with abrirCaja first, because crearVenta is taken from
 * the registry and saves into the base that is open then.
 */
import { expect, it, vi } from 'vitest'
import type { Permiso } from '#business/consent/pedirPermiso'
import { DETALLE, DOCUMENTO, RESUMEN } from '#business/document/camposVenta'
import { type DetalleVenta, leerDocumentoVenta } from '#business/document/DocumentoVenta'
import { leerLineaDocumento } from '#business/document/LineaDocumento'
import { calcularTotales } from '#business/document/totales'
import { asignarNumero, nuevoUuid } from '#data/database/ids'
import { leerKardex } from '#data/ledger/leerLibro'
import { abrirCaja } from '#features/pos/pruebas'
import { buscar } from '#registry'
import { cancelarVenta } from './changes/cancelarVenta'
import { filasDeVenta } from './filasVenta'
import type { NuevoDocumento } from './ServicioVentas'
import { documentoDesdeFilaVentas } from './ventaGuardada'

/**
 * Empty, as it only has to satisfy the type that cancelarVenta asks for.
 */
const permiso = {} as Permiso<'acc.ventas.cancelar'>

/**
 * A cash sale whose prices have no VAT in them yet: 16 % goes on top, except where a line has its
 * own rate. Cases that need other totals or a customer spread this and put theirs after it, so
 * that theirs win.
 */
function nuevo(lineas: NuevoDocumento['lineas']): NuevoDocumento {
  const totales = calcularTotales(lineas, { aplicaIva: true, tasaIva: 16 })
  const cliente = { nombreCliente: 'Ana', descripcion: '', notas: '', aCredito: false }
  return { uuid: nuevoUuid(), lineas, totales, ...cliente }
}

/**
 * Reads what waits to be sent, not what the till keeps for itself: one entry for each row of that
 * table in the outbox messages, oldest message first. Only `campos` is taken, so the id of a row
 * is missing and has to be added by whoever builds a sale from it.
 */
const filas = async (base: Awaited<ReturnType<typeof abrirCaja>>['base'], tabla: string) => {
  const entradas = await base.consultar<{ json: string }>(
    `SELECT f.value ->> 'campos' json FROM outbox o, json_each(o.payloadJson, '$.filas') f
     WHERE f.value ->> 'tabla' = ? ORDER BY o.id`,
    [tabla],
  )
  return entradas.map(({ json }) => JSON.parse(json) as Record<string, unknown>)
}

it('each line keeps what the goods cost when they were sold, who sold them, and its rate, here and for other tills', async () => {
  const { base, articulo } = await abrirCaja({
    articulos: [
      { nombre: 'Huevo', precioCompra: 38, tasaIva: '0' },
      { nombre: 'Foco', precioCompra: 9 },
    ],
  })
  const [huevo, foco] = [articulo('Huevo').idArticulo, articulo('Foco').idArticulo]
  const linea = (campos: object) => leerLineaDocumento({ nombreArticulo: 'X', cantidad: 2, ...campos })
  // Quantities are for the whole line, here two kits, not for one. The first part has no cost of
  // its own, so that of its article, 38, must be found.
  const partes = [
    { idArticulo: huevo, cantidad: 2 },
    { idArticulo: foco, cantidad: 4, costo: 10, idLote: 'l2' },
  ]
  const venta = await buscar('ServicioVentas').crearVenta(
    nuevo([
      linea({ idArticulo: huevo, precioUnitario: 42, tasaIva: 0, precio_lista: 42 }),
      linea({ idArticulo: foco, precioUnitario: 20, id_lote: 'l1', costo_lote: 8, id_promocion: 'p' }),
      linea({ precioUnitario: 100, componentesKit: partes }),
      linea({ precioUnitario: 5 }),
    ]),
  )
  // A batch's cost goes before the article's: 8, not 9. The kit line costs 38 + 2 × 10 = 58 for
  // each kit. Without an article or parts the cost stays undefined rather than 0.
  expect(venta.items.map(({ costoUnitario, vendedor }) => [costoUnitario, vendedor])).toEqual([
    [38, 'Dueño'],
    [8, 'Dueño'],
    // One kit: 1 of the first and 2 of the other.
    [58, 'Dueño'],
    [undefined, 'Dueño'],
  ])

  const detalle = await filas(base, 'venta_detalle')
  // `importe` has the VAT in it: 2 × 42 at 0 % is 84, and 2 × 20 = 40 at 16 % is 46.4. The second
  // line has no rate of its own and takes the sale's.
  expect(detalle).toMatchObject([
    { costo_unitario: 38, tasa_iva: 0, precio_lista: 42, importe: 84 },
    { costo_unitario: 8, tasa_iva: 16, id_lote: 'l1', id_promocion: 'p', importe: 46.4 },
    { costo_unitario: 58, nombre_usuario: 'Dueño' },
    {},
  ])
  const [cabecera] = await filas(base, 'ventas')
  const alla = documentoDesdeFilaVentas({ ...cabecera, id: venta.idUuid, detalle })
  expect(alla).toMatchObject({ subtotal: venta.subtotal, ivaMonto: venta.ivaMonto, ivaPorcentaje: 16 })
  expect(alla.items).toMatchObject([{ tasaIva: 0, costoUnitario: 38 }, { idLote: 'l1' }, {}, {}])

  const enLibro = await base.consultar(
    'SELECT tipo, cantidad, costo FROM libro WHERE costo > 0 ORDER BY costo',
  )
  // Parts of a kit go out as AJUSTE_MENOS, goods sold by themselves as SALIDA_VENTA. The parts
  // keep 2 and 4: multiplying them again by the two kits of the line would take out too much. The
  // last line has no cost and is left out by the query.
  expect(enLibro).toEqual([
    { tipo: 'SALIDA_VENTA', cantidad: -2, costo: 8 },
    { tipo: 'AJUSTE_MENOS', cantidad: -4, costo: 10 },
    { tipo: 'SALIDA_VENTA', cantidad: -2, costo: 38 },
    { tipo: 'AJUSTE_MENOS', cantidad: -2, costo: 38 },
  ])
})

it('sold without VAT, other tills know as well which of its lines an invoice may still put some on', async () => {
  const { articulo } = await abrirCaja({ articulos: [{ nombre: 'Huevo', tasaIva: '0' }, { nombre: 'Foco' }] })
  const linea = (campos: object) =>
    leerLineaDocumento({ nombreArticulo: 'X', cantidad: 1, precioUnitario: 5, ...campos })
  const { idArticulo } = articulo('Huevo')
  const lineas = [
    linea({ idArticulo, tasaIva: 0 }),
    linea({}),
    linea({ nombreArticulo: 'Despensa', tasaIva: 0 }),
  ]
  const venta = await buscar('ServicioVentas').crearVenta({
    ...nuevo(lineas),
    totales: calcularTotales(lineas, { aplicaIva: false, tasaIva: 16 }),
  })
  // The header comes first, then the lines. Kits would add their movements after these, but there
  // are none here.
  const [cabecera, ...detalle] = filasDeVenta(venta).map(({ campos }) => campos)
  const alla = (otros: object) =>
    documentoDesdeFilaVentas({
      ...cabecera,
      id: venta.idUuid,
      detalle: detalle.map(fila => ({ ...fila, ...otros })),
    }).items.map(({ tasaIva }) => tasaIva)
  // With no VAT charged each row says `tasa_iva` 0, so only `tasa_sin_cobrar` can tell the lines
  // apart. The second went out with the general rate and comes back without one of its own. When
  // the column is missing, Huevo's 0 is still known from its article, while Despensa has no
  // article to ask.
  expect(alla({})).toEqual([0, undefined, 0])
  // Of an early version only the goods tell.
  expect(alla({ tasa_sin_cobrar: undefined })).toEqual([0, undefined, undefined])
})

it('joined sales keep the cents of their VAT at other tills', async () => {
  await abrirCaja()
  const lineas = [leerLineaDocumento({ nombreArticulo: 'X', cantidad: 1, precioUnitario: 10 })]
  // By its rate it would be 1.60.
  const totales = calcularTotales(lineas, { aplicaIva: true, tasaIva: 16, ivaFijo: 1.57 })
  // The fixed 1.57 must replace the totals that `nuevo` worked out by the rate, so it comes after
  // the spread.
  const venta = await buscar('ServicioVentas').crearVenta({ ...nuevo(lineas), totales })
  const [cabecera, ...detalle] = filasDeVenta(venta).map(({ campos }) => campos)
  const alla = documentoDesdeFilaVentas({ ...cabecera, id: venta.idUuid, detalle })
  expect([alla.subtotal, alla.ivaMonto, alla.total]).toEqual([10, 1.57, 11.57])
})

it('another version of a sale clears what only a former one had: its row keeps all columns that nobody writes', async () => {
  await abrirCaja()
  const venta = await buscar('ServicioVentas').crearVenta(
    nuevo([leerLineaDocumento({ precioUnitario: 5, cantidad: 1 })]),
  )
  // Only the header row matters here. The same sale is written with and without an edition, so
  // nothing else can explain a difference.
  const columnas = (edicion?: string) => filasDeVenta({ ...venta, edicion })[0]!.campos
  // A first version leaves an empty column out altogether; a later one must send null, or the
  // value of the version before would stay in the row.
  expect(columnas()).not.toHaveProperty('ya_vendido')
  expect(columnas(nuevoUuid())).toMatchObject({ ya_vendido: null, cambios: null })
})

it('what was in a kit comes back as a movement of its own: the kardex of before stays as it was', async () => {
  const { articulo } = await abrirCaja({ articulos: [{ nombre: 'Foco', stock: 50, precioCompra: 9 }] })
  const { idArticulo } = articulo('Foco')
  const kit = { nombreArticulo: 'Juego', precioUnitario: 10, cantidad: 1 }
  const linea = leerLineaDocumento({ ...kit, componentesKit: [{ idArticulo, cantidad: 4, nombre: 'Foco' }] })
  const kardex = async () => (await leerKardex(idArticulo)).map(({ cantidad, saldo }) => [cantidad, saldo])
  const venta = await buscar('ServicioVentas').crearVenta(nuevo([linea]))
  const antes = await kardex()
  // The opening stock is a movement too: 50, then 50 - 4 = 46.
  expect(antes).toEqual([
    [50, 50],
    [-4, 46],
  ])
  await cancelarVenta((await buscar('ServicioVentas').cargarVentaLocal(venta.idUuid))!, permiso)
  // The old entries must be equal, balances included, and the return stands after them: 46 + 4 =
  // 50.
  expect(await kardex()).toEqual([...antes, [4, 50]])
})

it('a credit sale that still waits when other data are opened is saved nowhere, and says so', async () => {
  const { base, local, articulo, cliente } = await abrirCaja({
    articulos: [{ nombre: 'Foco' }],
    clientes: [{ nombreCliente: 'Ana' }],
  })
  const { idArticulo } = articulo('Foco')
  const linea = leerLineaDocumento({ idArticulo, nombreArticulo: 'Foco', precioUnitario: 20, cantidad: 1 })
  const fiada = { ...nuevo([linea]), idCliente: cliente('Ana').idCliente, aCredito: true }
  // Asks for `local.base` at each call, so the same question goes to whichever data are open by
  // then.
  const enVentas = () => local.base!.consultar('SELECT localId FROM venta_local')
  // Reading `carga` opens other data, so the change happens just while crearVenta waits for the
  // customers.
  const leida = vi.spyOn(buscar('ListaClientes'), 'carga', 'get').mockReturnValue(local.abrir('otra'))
  await expect(buscar('ServicioVentas').crearVenta(fiada)).rejects.toThrow('no se guardó nada')
  leida.mockRestore()
  // Makes sure that the data really changed; otherwise the empty result below would prove little.
  expect(local.base).not.toBe(base)
  expect(await enVentas()).toEqual([])
  await local.abrir()
  expect(await enVentas()).toEqual([])
})

it('each field that a sale’s row tells comes out at other tills as it went in', () => {
  const campos = Object.entries({ ...RESUMEN, ...DOCUMENTO, ...DETALLE })
  // Numbering the fields gives each a value of its own, so two columns that were swapped would
  // show. Those that need a certain form, such as dates, ids and lists, are set after the spread
  // and replace their number.
  const venta = leerDocumentoVenta({
    ...Object.fromEntries(campos.map(([campo], i) => [campo, `${i + 1}`])),
    idUuid: nuevoUuid(),
    tipoDocumento: 'CINTA',
    estadoDocumento: 'CANCELADA',
    formaPago: 'CREDITO',
    idCliente: asignarNumero('cliente', nuevoUuid()),
    edicion: nuevoUuid(),
    fechaDocumento: '2026-03-01T10:00:00.000Z',
    vence: '2026-03-31T10:00:00.000Z',
    partes: [{ formaPagoSat: '', tipoCobro: 'EFECTIVO', monto: 5 }],
    encargo: { tipo: 'apartado', id: 'a', titulo: 'Apartado A-1', anticipo: 5 },
    unionDe: ['a'],
    yaVendido: [{ nombre: 'Foco' }],
    cambios: [{ que: 'Total' }],
    idSucursal: nuevoUuid(),
  })
  const alla = documentoDesdeFilaVentas({ ...filasDeVenta(venta)[0]!.campos, id: venta.idUuid })
  // Fields that stay at this till, or that have no `escribir`, can't come back from a row and are
  // not compared.
  const dichos = campos.flatMap(([campo, { nube }]) =>
    nube !== 'soloAqui' && 'escribir' in nube ? [campo as keyof DetalleVenta] : [],
  )
  // If the filter found nothing, two empty objects would be equal and the test would pass without
  // comparing a field.
  expect(dichos.length).toBeGreaterThan(20)
  const de = (una: DetalleVenta) => Object.fromEntries(dichos.map(campo => [campo, una[campo]]))
  expect(de(alla)).toEqual(de(venta))
})
