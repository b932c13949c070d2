/*
 * Tests invoicing over HTTP against a real server started for each test, with a clock the tests
 * move by hand. Before each test an account is created, signed in and given one credit sale, its
 * customer and its lines through the sync route; the tests then change single fields of those rows
 * and stamp. The server, the clock and the access token are shared by the helpers, so signing in
 * has to come before any row is uploaded.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { leerCfdiXml } from '#business/invoice/leerCfdiXml'
import { crearCuenta } from './rutasSesion'
import { ServidorNube } from './ServidorNube'

// biome-ignore lint/suspicious/noExplicitAny: answers of every shape
type Json = Record<string, any>

/**
 * uuid(1) ends in 000000000001: ids are fixed and readable, and the same number names the same row
 * in every helper.
 */
const uuid = (n: number) => `00000000-0000-7000-8000-${String(n).padStart(12, '0')}`
const [VENTA, CLIENTE, HUEVO, ABONO] = [1, 2, 3, 4].map(uuid) as [string, string, string, string]
const datosFiscales = { regimen_fiscal: '601', codigo_postal: '72000' }
let servidor: ServidorNube
let ahora: number
let acceso: string

/**
 * The route is written as in the route tables, method and path split by the space. The HTTP status
 * is added to the answer as http, so one toMatchObject can check both.
 */
async function pedir(ruta: string, cuerpo?: Json, clave = ''): Promise<Json> {
  const [metodo, camino] = ruta.split(' ')
  const respuesta = await fetch(servidor.url + camino, {
    method: metodo,
    headers: { authorization: `Bearer ${acceso}`, 'idempotency-key': clave },
    body: cuerpo && JSON.stringify(cuerpo),
  })
  return { http: respuesta.status, ...((await respuesta.json()) as Json) }
}

/**
 * Uploads only the given fields. The tests count on the others keeping their values when they
 * change a row that already exists.
 */
const poner = (tabla: string, id: string, campos: Json) =>
  pedir('POST /v1/sync/subir', { cambios: [{ tabla, id, campos }] })

/** Two soft drinks and eggs, $20.00 less: $58.00 in all, on credit. */
async function vender(campos: Json = {}) {
  // The exemption is told by the product alone: the line of the sale below says rate 0, and the
  // invoice is still expected to say exento.
  await poner('productos', HUEVO, { nombre: 'Huevo', tasa_iva: 'exento' })
  await poner('clientes', CLIENTE, {
    nombre_facturacion: 'CARLOS CORTES',
    rfc: 'COSC8001137NA',
    regimen_fiscal: '612',
    codigo_postal_fiscal: '52000',
    uso_cfdi: 'G03',
  })
  const venta = {
    estado: 'cerrada',
    total: 58,
    descuento: 20,
    pago_credito: 58,
    tasa_iva: 16,
    id_cliente: CLIENTE,
  }
  // The fields of the caller come last, so they win over the usual ones. The sale is dated the day
  // before the clock of the tests, in another month and year.
  await poner('ventas', VENTA, { folio: 'V-1', fecha_venta: '2025-12-31T20:00:00Z', ...venta, ...campos })
  const linea = { id_venta: VENTA, clave_unidad: 'H87', clave_prod_serv: '50202306' }
  // The price is without tax: 15.517241 × 2 × 1.16 is 36.00, and with 42.00 for the eggs less the
  // discount of 20.00 it makes 58.00.
  await poner('venta_detalle', uuid(11), {
    ...linea,
    nombre: 'Refresco',
    precio_unitario: 15.517241,
    cantidad: 2,
    tasa_iva: 16,
  })
  await poner('venta_detalle', uuid(12), {
    ...linea,
    nombre: 'Huevo',
    id_producto: HUEVO,
    precio_unitario: 42,
    cantidad: 1,
    tasa_iva: 0,
  })
}

/**
 * Calls without a key of their own share venta-1, so a second identical call in a test is a
 * repetition and not a new invoice.
 */
const timbrar = (mas: Json = {}, clave = 'venta-1') =>
  pedir('POST /v1/facturas', { id: uuid(9), id_venta: VENTA, forma_pago: '99', ...mas }, clave)

const activar = async (contrasena = 'buena') => {
  const respuesta = await pedir('POST /v1/facturacion/csd', {
    empresa: { ...datosFiscales, rfc: 'EKU9003173C9', razon_social: 'ESCUELA KEMPER URGATE' },
    csd: { cer: 'AA==', key: 'AA==', contrasena },
  })
  // The upload leaves the certificate pending, and the state depends on the clock, so time has to
  // pass before anything can be stamped.
  ahora += 3000
  return respuesta
}

beforeEach(async () => {
  ahora = Date.UTC(2026, 0, 1, 18)
  servidor = new ServidorNube({ reloj: () => ahora, temple: 'guarda', rarezas: [] })
  await servidor.escuchar()
  // Made directly on the server's nube, since there is no session yet to ask with.
  crearCuenta(servidor.nube, { correo: 'ana@x.mx', contrasena: 'secreta123', negocio: 'Tienda' })
  const { token_eleccion, negocios } = await pedir('POST /v1/sesion', {
    correo: 'ana@x.mx',
    contrasena: 'secreta123',
  })
  // The sign-in names the business by id or by id_tenant; either is taken.
  const elegida = await pedir('POST /v1/sesion/negocio', {
    token_eleccion,
    id_tenant: negocios?.[0]?.id ?? negocios?.[0]?.id_tenant,
  })
  acceso = elegida.acceso
  await vender()
})
afterEach(() => servidor.cerrar())

it('stamps what was charged, once for each key, and tells it with the row of the sale', async () => {
  // This refusal uses the same key as the success below, so a refused call must not be remembered
  // as the answer for its key.
  expect((await timbrar()).error).toEqual({ codigo: 'csd_missing' })
  await activar()
  const hecha = await timbrar()
  expect(hecha).toMatchObject({ estado: 'timbrada', data: { serie: 'A', folio: 1 } })
  // The same key and body get the first answer again; the same key with another body is a
  // conflict, and an empty key is refused.
  expect(await timbrar()).toEqual(hecha)
  expect((await timbrar({ uso_cfdi: 'G01' })).error).toEqual({ codigo: 'idempotency_conflict' })
  expect((await timbrar({}, '')).error).toEqual({ codigo: 'idempotency_key_required' })

  const { xml } = await pedir(`GET /v1/ventas/${VENTA}/factura/xml`)
  expect(leerCfdiXml(xml)).toMatchObject({
    total: 58,
    metodoPago: 'PPD',
    rfcReceptor: 'COSC8001137NA',
    traslados: [{ tasa: 16 }, { tasa: 'exento' }],
    timbre: { uuid: hecha.uuid_fiscal },
  })
  // The stamping has to reach the row of the sale, because devices learn of it through sync.
  const { filas } = await pedir('GET /v1/sync/cambios?tabla=ventas')
  expect(filas[0]).toMatchObject({
    estado_factura: 'timbrada',
    folio_cfdi: 1,
    uuid_fiscal: hecha.uuid_fiscal,
  })
  expect((await pedir('GET /v1/timbres/movimientos')).resumen.disponibles).toBe(24)
})

it('names nobody on an invoice to the general public, and the month of the sale', async () => {
  await activar()
  // Without credit the sale can be stamped with forma_pago 01, which makes it PUE instead of PPD.
  await poner('ventas', VENTA, { pago_credito: 0 })
  await timbrar({ forma_pago: '01', global: true })
  const { xml } = await pedir(`GET /v1/ventas/${VENTA}/factura/xml`)
  // The clock is at 1 January 2026 but the sale is from 31 December 2025, so month 12 of 2025
  // proves that the date of the sale is used.
  expect(xml).toContain('Periodicidad="01" Meses="12" Año="2025"')
  expect(leerCfdiXml(xml)).toMatchObject({ rfcReceptor: 'XAXX010101000', total: 58, metodoPago: 'PUE' })
})

describe('refuses', () => {
  // Each case holds its name, the changes to the sale, the changes to its first line and a word
  // the message must contain. An empty object changes nothing.
  it.each<[string, Json, Json, string]>([
    ['an unknown key', {}, { clave_prod_serv: '99999999' }, 'clave SAT'],
    ['"to be defined" without credit', { pago_credito: 0 }, {}, 'crédito'],
    ['a cancelled sale', { estado: 'cancelada' }, {}, 'cancelada'],
    ['a sale without a customer', { id_cliente: null }, {}, 'cliente'],
  ])('%s', async (_caso, venta, linea, dicho) => {
    await activar()
    await poner('ventas', VENTA, venta)
    await poner('venta_detalle', uuid(11), linea)
    expect(await timbrar()).toMatchObject({
      http: 422,
      error: { codigo: 'sat_validation' },
      mensaje: expect.stringContaining(dicho),
    })
  })

  // Each case spoils a customer that is otherwise good, so the code comes from those fields alone.
  it.each<[Json, string]>([
    [{ rfc: 'EFO690101AB1' }, 'efos_blocked'],
    [{ nombre_facturacion: 'CARLOS S.A. DE C.V.' }, 'sat_validation'],
    [{ uso_cfdi: 'D01', regimen_fiscal: '601' }, 'sat_validation'],
    [{ codigo_postal_fiscal: '' }, 'sat_validation'],
  ])('a receiver with %j', async (campos, codigo) => {
    await activar()
    await poner('clientes', CLIENTE, campos)
    expect((await timbrar()).error).toEqual({ codigo })
  })

  it('a wrong password of the key', async () => {
    expect((await activar('mala')).error).toEqual({ codigo: 'csd_password_invalid' })
  })
})

it('stamps the complement of a payment once, and cancels both', async () => {
  await activar()
  await poner('abonos', ABONO, { id_venta: VENTA, monto: 20, tipo: 'abono' })
  // The clock moves on with each call, which gives each one a new key; with a fixed key the first
  // answer could come back and the rules would not be tried.
  const complemento = () =>
    pedir(`POST /v1/abonos/${ABONO}/complemento`, { id: uuid(20), forma_pago: '01' }, `c${ahora++}`)
  // Nothing has been stamped for the sale yet, so there is no PPD invoice to pay.
  expect((await complemento()).mensaje).toContain('PPD')
  await timbrar()
  expect((await complemento()).uuidCfdiPago).toMatch(/-/)
  expect((await complemento()).mensaje).toContain('ya tiene')
  const cancelar = (cuerpo: Json) => pedir(`POST /v1/ventas/${VENTA}/factura/cancelar`, cuerpo, `x${ahora++}`)
  // Motive 01 needs the invoice that replaces this one. The refusal leaves the invoice valid, so
  // the next call can still cancel it.
  expect((await cancelar({ motivo: '01' })).mensaje).toContain('sustituye')
  expect(await cancelar({ motivo: '02' })).toMatchObject({ estado: 'cancelada' })
  // The cancelled invoice is still the newest of the sale, but no longer a valid one.
  expect((await cancelar({ motivo: '02' })).mensaje).toContain('vigente')
  expect(await pedir(`GET /v1/ventas/${VENTA}/factura`)).toMatchObject({ estado: 'cancelada' })
})

it('finds keys by words', async () => {
  expect((await pedir('GET /v1/sat/clave-prod-serv?q=refresco')).items).toEqual([
    { clave: '50202306', descripcion: 'Refrescos' },
  ])
  expect(await pedir('GET /v1/sat/clave-unidad/h87')).toMatchObject({ descripcion: 'Pieza' })
  // Here error is plain text, while the refusals of invoicing carry an object with codigo.
  expect(await pedir('GET /v1/sat/clave-unidad/zzz')).toMatchObject({ http: 404, error: 'no_encontrado' })
})
