/*
 * Checks that sales, their lines and their payments survive being written as JSON and read back,
 * and that odd or old input is read into usable values. The same readers serve data of this till
 * and rows from the cloud, so both shapes are tried. On top of what was read, the tests work out
 * what is still owed: `conPagos` takes a sale and the sum paid, `efectoEnSaldo` tells what a
 * single movement adds or takes away.
 */
import { expect, test } from 'vitest'
import { nuevoUuid } from '#data/database/ids'
import { abonoCobradoDesdeFila, abonoDesdeFilaLocal, cargaAbono } from '#features/sales/filasAbono'
import { documentoDesdeFilaVentas } from '#features/sales/ventaGuardada'
import { type AbonoVenta, efectoEnSaldo, leerAbonoVenta } from './AbonoVenta'
import {
  conPagos,
  type DetalleVenta,
  documentoAJson,
  estaTimbrada,
  folioCfdiTexto,
  leerDocumentoVenta,
} from './DocumentoVenta'
import { normalizarFormaPago } from './FormaPagoElegida'
import { type LineaDocumento, leerLineaDocumento, lineaAJson } from './LineaDocumento'

/**
 * A real trip through text: fields that are undefined vanish and dates become strings, so the
 * readers get what storage would give them.
 */
const comoJson = (valor: unknown) => JSON.parse(JSON.stringify(valor))

/**
 * The values differ from what the reader fills in by itself, such as "KGM" where a blank unit
 * gives "H87", and "01" where a missing `objetoImp` gives "02". A field that got lost would
 * otherwise come back unnoticed.
 */
const linea: LineaDocumento = {
  idArticulo: 5,
  idKit: 6,
  componentesKit: [{ cantidad: 2, nombre: 'a', sku: '' }],
  idVentaDetalle: 7,
  idMovimientoCinta: 8,
  nombreArticulo: '<b>Tubo</b>',
  nombreArticuloEsHtml: true,
  nombreArticuloCatalogo: 'Tubo',
  notasInternas: 'n',
  imagenUrl: 'u',
  sku: 's',
  skuProveedor: 'p',
  claveProdServ: '1',
  claveUnidad: 'KGM',
  objetoImp: '01',
  precioUnitario: 2.5,
  cantidad: 0.125,
  esDineroPersonal: true,
  idPromocion: 'x',
  modoPromo: 'porcentaje',
  valorPromo: 10,
  etiquetaPromo: '-10%',
  precioLista: 3,
  idLote: 'l',
  costoLote: 1,
  idVariante: 'v',
  tallaVariante: 'M',
  colorVariante: 'rojo',
  costoVariante: 2,
}

test('a line loses nothing on its way', () => {
  expect(leerLineaDocumento(comoJson(lineaAJson(linea)))).toEqual(linea)
  const libre = leerLineaDocumento({ nombreArticulo: 'Flete', precioUnitario: 50, cantidad: 1 })
  // The "02" that reading fills in for `objetoImp` is not written out again: a plain line stays at
  // these four keys.
  expect(comoJson(lineaAJson(libre))).toEqual({
    nombreArticulo: 'Flete',
    nombreArticuloEsHtml: false,
    precioUnitario: 50,
    cantidad: 1,
  })
})

// Each row holds a title, the JSON as it comes in, and only those fields of the line that matter
// for the case.
test.each<[string, Record<string, unknown>, Partial<LineaDocumento>]>([
  ['blank SAT keys', { claveUnidad: '  ' }, { claveUnidad: 'H87', objetoImp: '02' }],
  [
    'an escaped name is unescaped once',
    { nombreArticulo: '&lt;b&gt;x&lt;/b&gt; &amp;amp;' },
    { nombreArticulo: '<b>x</b> &amp;', nombreArticuloEsHtml: true },
  ],
  [
    'a name with &amp; alone stays',
    { nombreArticulo: 'A &amp; B' },
    { nombreArticulo: 'A &amp; B', nombreArticuloEsHtml: false },
  ],
  ['a mark as text', { nombreArticulo: 'x', nombreArticuloEsHtml: '1' }, { nombreArticuloEsHtml: true }],
  [
    'kit parts as text',
    { componentesKitJson: '[{"cantidad":2,"nombre":"a"},5]' },
    { componentesKit: [{ cantidad: 2, nombre: 'a', sku: '' }] },
  ],
  ['kit parts that are none', { componentesKit: '{}' }, { componentesKit: undefined }],
  ['the first size that is there', { talla_variante: ' ', talla: 'M' }, { tallaVariante: 'M' }],
  ['an odd price', { precioUnitario: {}, cantidad: '1,250.5' }, { precioUnitario: 0, cantidad: 1250.5 }],
])('reads a line: %s', (_, json, esperado) => {
  expect(leerLineaDocumento(json)).toMatchObject(esperado)
})

test('an empty document', () => {
  const vacio = leerDocumentoVenta({ items: 'x', abonos: [5] })
  expect(vacio).toMatchObject({
    idVenta: 0,
    formaPago: 'CONTADO',
    estadoCobro: 'PENDIENTE',
    folio: '',
    total: 0,
  })
  // A list that is none becomes an empty one, and an entry that is no object is left out.
  expect([vacio.items, vacio.abonos, vacio.fechaDocumento]).toEqual([[], [], undefined])
  // Where both spellings are there, the one in camel case wins.
  expect(leerDocumentoVenta({ origen_canal: 'a', origenCanal: 'b' }).origenCanal).toBe('b')
})

test('a document loses nothing but its payments, which are kept apart', () => {
  const vacio = leerDocumentoVenta({})
  // Each key of the empty document gets a value of its own, text or a number from 1 up, so that
  // two fields swapped on the way would show. The fields that need another shape are set below.
  const lleno = Object.fromEntries(
    Object.entries(vacio).map(([clave, valor], i) => [
      clave,
      typeof valor === 'string' ? `texto ${i}` : i + 1,
    ]),
  ) as unknown as DetalleVenta
  const documento = {
    ...lleno,
    idUuid: nuevoUuid(),
    edicion: 'otra',
    fechaDocumento: new Date(1.7e12),
    items: [linea],
    abonos: [],
    pendienteSubir: false,
    guardadaAqui: false,
  }
  expect(leerDocumentoVenta(comoJson(documentoAJson(documento)))).toEqual(documento)
})

test('what is owed follows from credit, payments and state', () => {
  const venta = leerDocumentoVenta({
    tipoDocumento: 'VENTA',
    estadoDocumento: 'CERRADA',
    formaPago: 'credito',
    total: 100,
  })
  // Lays the given fields over a closed credit sale of 100 and returns what is left to pay after
  // `pagado`.
  const cobro = (campos: Partial<DetalleVenta>, pagado = 0) => {
    const { saldoPendiente, estadoCobro } = conPagos({ ...venta, ...campos }, pagado)
    return [saldoPendiente, estadoCobro]
  }
  expect(cobro({})).toEqual([100, 'PENDIENTE'])
  // In floating point 100 − 99.99 is slightly more than 0.01, so this holds only if the balance is
  // rounded. One cent still leaves the sale unpaid.
  expect(cobro({}, 99.99)).toEqual([0.01, 'PENDIENTE'])
  expect(cobro({}, 150)).toEqual([0, 'PAGADO'])
  // Of a mixed payment only the part on credit is owed: 40 − 10 = 30, whatever the total.
  expect(cobro({ formaPago: 'MIXTO', montoCredito: 40 }, 10)).toEqual([30, 'PENDIENTE'])
  expect(cobro({ formaPago: 'CONTADO' })).toEqual([0, 'PAGADO'])
  expect(cobro({ estadoDocumento: 'CANCELADA' })).toEqual([0, 'CANCELADO'])
  // A quotation owes nothing, yet it doesn't count as paid.
  expect(cobro({ tipoDocumento: 'COTIZACION' })).toEqual([0, 'PENDIENTE'])
})

// A negative effect lowers the debt: 50 paid and 10 discounted make −60. Only an adjustment
// without a discount raises it, and an annulled payment does nothing, even when marked with a
// small "s".
test.each<[number, Partial<AbonoVenta>]>([
  [-60, { montoAbono: 50, montoDescuento: 10 }],
  [0, { montoAbono: 50, eliminado: 's' }],
  [30, { tipoMovimiento: 'AJUSTE', montoAbono: 30 }],
  [-30, { tipoMovimiento: 'AJUSTE', montoDescuento: 30 }],
])('changes the balance by %s: %o', (efecto, campos) => {
  expect(efectoEnSaldo({ ...leerAbonoVenta({}), ...campos })).toBe(efecto)
})

test('payment forms, invoice state and folio', () => {
  expect([' Crédito ', 'a tarjeta', 'Efectivo', ''].map(normalizarFormaPago)).toEqual([
    'CREDITO',
    'CONTADO',
    'CONTADO',
    'CONTADO',
  ])
  const con = (campos: Partial<DetalleVenta>) => ({ ...leerDocumentoVenta({}), ...campos })
  // The state alone isn't enough: with a blank UUID the invoice doesn't count as stamped.
  const timbradas = [{ uuidCfdi: ' ' }, { uuidCfdi: 'u' }].map(c =>
    estaTimbrada(con({ estadoFactura: 'timbrada', ...c })),
  )
  expect(timbradas).toEqual([false, true])
  // A series without a number gives no folio at all.
  const folios = [{ serieFactura: ' A ', folioCfdi: 120 }, { folioCfdi: 120 }, { serieFactura: 'A' }]
  expect(folios.map(c => folioCfdiTexto(con(c)))).toEqual(['A-120', '120', ''])
})

test('a sale of another station: VAT out of its lines, credit out of its row', () => {
  const fila = {
    id: nuevoUuid(),
    estado: 'Cerrada',
    forma_pago: 'credito',
    total: 1260,
    pago_credito: 0,
    folio: ' A1 ',
  }
  // The first line contains 160 of VAT (1160 − 1160 / 1.16), the second none, so the subtotal is
  // 1260 − 160 = 1100. The text "x" is no line and is skipped.
  const detalle = [
    { importe: 1160, tasa_iva: 16, nombre: 'a', precio_unitario: '500', cantidad: 2, costo_unitario: '3' },
    { importe: 100, tasa_iva: 0, nombre_linea: 'b' },
    'x',
  ]
  const venta = documentoDesdeFilaVentas({ ...fila, detalle })
  expect(venta).toMatchObject({
    folio: 'A1',
    ivaPorcentaje: 16,
    ivaMonto: 160,
    subtotal: 1100,
    saldoPendiente: 1260,
  })
  // A line keeps its own rate only where it differs from the 16 of the document: 0 is kept, 16 is
  // not.
  expect(venta.items.map(l => [l.nombreArticulo, l.precioUnitario, l.costoUnitario, l.tasaIva])).toEqual([
    ['a', 500, 3, undefined],
    ['b', 0, undefined, 0],
  ])
})

test('payments: kept here in full, and older ones of each kind', () => {
  const uuid = nuevoUuid()
  // Text is passed on as it stands, so that a broken payload can be tried as well.
  const fila = (tipo: string, payload: unknown) => ({
    uuid,
    tipo,
    payloadJson: typeof payload === 'string' ? payload : JSON.stringify(payload),
    createdAt: '2025-03-05T10:00:00.000',
  })
  const cobrado = abonoDesdeFilaLocal(
    fila('venta.abono', {
      idVenta: 4,
      folio: 'A1',
      idCliente: 9,
      nombreCliente: 'Ana',
      body: { montoAbono: '1,050', nota: 'x', last4Terminal: '1234' },
    }),
  )
  expect(cobrado).toMatchObject({
    folioVenta: 'A1',
    idCliente: 9,
    abono: { idVenta: 4, montoAbono: 1050, metodoPago: 'EFECTIVO' },
  })
  // What `cargaAbono` writes is the full form. Read back under the same UUID and time, it must
  // give the same payment as the older one with its `body`.
  expect(abonoDesdeFilaLocal(fila('venta.abono', comoJson(cargaAbono(cobrado))))).toEqual(cobrado)

  const efecto = (tipo: string, body: unknown) =>
    efectoEnSaldo(abonoDesdeFilaLocal(fila(tipo, { body })).abono)
  // Money and discount both settle the debt: 80 + 20.
  expect(efecto('venta.liquidar', { montoEfectivo: 80, montoDescuento: 20 })).toBe(-100)
  // The amount has no sign of its own, `sentido` decides whether the debt grows or shrinks.
  expect(efecto('venta.ajustar_saldo', { montoAjuste: 15, sentido: 'INCREMENTO' })).toBe(15)
  expect(efecto('venta.ajustar_saldo', { montoAjuste: 15, sentido: 'DECREMENTO' })).toBe(-15)
  // A payload that can't be parsed gives a payment of zero instead of an error.
  expect(abonoDesdeFilaLocal(fila('venta.abono', '{')).abono).toMatchObject({ idVenta: 0, montoAbono: 0 })

  const deNube = { id: uuid, id_venta: nuevoUuid(), monto: 5, forma_pago: 'tarjeta', folio_venta: ' A1' }
  expect(abonoCobradoDesdeFila(deNube)).toMatchObject({
    uuidVenta: deNube.id_venta,
    folioVenta: 'A1',
    abono: { metodoPago: 'TARJETA', tipoMovimiento: 'ABONO' },
  })
})
