/*
 * Follows tape lines through being set aside, stamped, paid, cancelled and released, against a
 * cloud server that runs inside the test. Before each test a new account, the registered services
 * and one customer are made. The tests then write charges as somebody would type them, set them
 * aside under a document id, send that document up and stamp it. The checks look at both sides:
 * what the invoice says, and that the debt, the drawer and the stock did not move because of it.
 * Refusals are matched by part of their message, so changing those texts breaks tests here.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { Permiso } from '#business/consent/pedirPermiso'
import type { Cliente } from '#business/customer/Cliente'
import { sePagaDespues } from '#business/document/DocumentoVenta'
import { leerLineaDocumento } from '#business/document/LineaDocumento'
import { leerCfdiXml } from '#business/invoice/leerCfdiXml'
import { anotar as anotarEnNube } from '#cloud/filas'
import { crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { nuevoUuid } from '#data/database/ids'
import { unirPartes } from '#data/records/Registros'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { registrarOperacion } from '#data/sync/operaciones'
import { entrarDePrueba } from '#data/sync/pruebas'
import { ServicioSincronizacion } from '#data/sync/ServicioSincronizacion'
import { ListaArticulos } from '#features/catalogue/ListaArticulos'
import { ServicioArticulos } from '#features/catalogue/ServicioArticulos'
import { ListaClientes } from '#features/customers/ListaClientes'
import { ServicioClientes } from '#features/customers/ServicioClientes'
import { ApiFacturacion } from '#features/invoicing/ApiFacturacion'
import { obtenerListaConceptos } from '#features/invoicing/keys/ListaConceptos'
import { ControladorFactura } from '#features/invoicing/stamp/ControladorFactura'
import { completarClaves, guardarClavesRenglon } from '#features/invoicing/stamp/clavesRenglon'
import { IntentosFactura } from '#features/invoicing/stamp/IntentosFactura'
import { aplicarFactura, timbrarVenta } from '#features/invoicing/stamp/timbrarVenta'
import { obtenerXmlFactura, refrescarXmlFactura } from '#features/invoicing/xmlFactura'
import { ServicioCaja } from '#features/sales/cash/ServicioCaja'
import { obtenerIndiceVentas } from '#features/sales/IndiceVentas'
import { obtenerLineasVendidas } from '#features/sales/LineasVendidas'
import { ListaVentas } from '#features/sales/ListaVentas'
import { ServicioVentas } from '#features/sales/ServicioVentas'
import { ServicioModulos } from '#nav/access/ServicioModulos'
import { buscar, registrar } from '#registry'
import { debeEnCinta } from '../enCinta'
import { prepararPagoCinta } from '../pagarCinta'
import { sacarArticulo } from './articuloDeRenglon'
import { enQueFactura } from './candado'
import {
  apartarEnTodas,
  apartarParaFactura,
  conceptoFactura,
  documentoDeRenglones,
  esFacturable,
  formaPagada,
  liberarRenglones,
} from './facturarCinta'
import { leerCargo } from './leerCargo'
import { leerRenglones } from './RenglonCinta'
import { agregarRenglon, corregirRenglon, quitarRenglon } from './renglones'
import { cambiarIva, fusionar, guardarPagados } from './subgrupos'

/**
 * Correcting and removing lines take a consent; all tests here pass this one instead of asking for
 * it.
 */
const permiso = { constancia: 'Juan' } as Permiso<'acc.ventas.ajustar_saldo'>
let nube: ServidorNube
/**
 * The server's clock, which stands still unless a test moves it. It isn't set back between tests:
 * each one starts 3000 ms after the last. The device goes on using real time.
 */
let ahora = Date.UTC(2026, 11, 31, 18)
let ana: Cliente
let negocio: string

// The order matters: the server has to listen before the device can sign in to it, and the lists
// are awaited so that tests find them loaded. Ana is created last, once the services she needs are
// registered.
beforeEach(async () => {
  nube = new ServidorNube({ reloj: () => ahora })
  await nube.escuchar()
  ;({ negocio } = crearCuenta(nube.nube, {
    correo: 'ana@x.mx',
    contrasena: 'secreta123',
    negocio: 'Abarrotes Ana',
  }))
  await entrarDePrueba(nube.url)
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('ServicioModulos', new ServicioModulos())
  registrar('ServicioVentas', new ServicioVentas())
  await registrar('ListaArticulos', new ListaArticulos()).carga
  await registrar('ListaClientes', new ListaClientes()).carga
  await registrar('ListaVentas', new ListaVentas()).carga
  registrar('IntentosFactura', new IntentosFactura())
  registrar('ServicioSincronizacion', new ServicioSincronizacion({}))
  const csd = { cer: new Uint8Array([1]), key: new Uint8Array([2]), contrasena: 'x' }
  const emisor = { rfc: 'EKU9003173C9', razonSocial: 'ESCUELA', regimenFiscal: '601', codigoPostal: '72000' }
  await ApiFacturacion.enviarCsd(emisor, csd)
  ahora += 3000
  ana = await registrar('ServicioClientes', new ServicioClientes()).crearClienteLocal({ aliasCliente: 'ANA' })
})
afterEach(() => nube.cerrar())

/**
 * `campos` comes last, so a test can override whatever was read from the text, and the group too.
 * A negative amount is a payment: "-20 abono" takes 20 off the debt.
 */
const anotar = (texto: string, campos = {}) =>
  agregarRenglon(ana, { ...leerCargo(texto), grupo: 'Obra', ...campos })

/**
 * Only sends what the device has and brings nothing back. Stamping happens on the server, so the
 * document must have got there first; tests that need the result on the lines do a full sync
 * afterwards.
 */
const subir = () => buscar('ServicioSincronizacion').sincronizar({ bajar: false, forzar: true })

/**
 * Sets aside everything of Ana's that can be invoiced at this moment, and returns the id under
 * which the document can then be loaded, stamped or released.
 */
async function apartar() {
  const uuid = nuevoUuid()
  const renglones = (await leerRenglones(ana)).filter(esFacturable)
  await apartarParaFactura(
    ana,
    'Obra',
    renglones.map(({ id }) => id),
    uuid,
  )
  return uuid
}

it('invoices what he owes, to the cent, and sells nothing: debt, drawer, stock, history and reports stay', async () => {
  const caja = registrar('ServicioCaja', new ServicioCaja())
  // The drawer must have been read before its pending amount is compared.
  await caja.lectura
  const articulos = registrar('ServicioArticulos', new ServicioArticulos())
  const huevo = await articulos.crearArticuloLocal({ nombre: 'Huevo', precioVenta: 36.206897, tasaIva: '0' })
  // `partes` are the changes that go with taking the goods out. They are saved together with the
  // line, so the stock goes down when the line is written, not when it is invoiced.
  const { articulo, partes } = await sacarArticulo({ articulo: huevo, piezas: 2 })
  await agregarRenglon(ana, { ...leerCargo('2*42 Huevo'), grupo: 'Obra', articulo }, undefined, partes)
  // Three equal lines show the rounding. Each is 30.03 + 16% = 34.8348, so 34.83, and three make
  // 104.49. Taxing the sum of 90.09 would give 104.50, a cent more than the tape says.
  for (let n = 0; n < 3; n++) await anotar('3*10.01 clavo 5 mar', { conIva: true })
  await anotar('-20 abono', { metodoPago: 'EFECTIVO' })
  // A function, so that the same three figures can be read before and after.
  const cuentas = () => [
    buscar('ListaClientes').porUuid(ana.idUuid)!.deudaCliente,
    buscar('ListaArticulos').porUuid(huevo.idUuid)!.stock,
    caja.resumen(new Date()).pendiente,
  ]
  // Taken after the lines are written and before they are set aside, so any difference would come
  // from invoicing.
  const antes = cuentas()
  const uuid = await apartar()
  await subir()
  const documento = (await buscar('ServicioVentas').cargarVentaLocal(uuid))!
  const { uuid: folioFiscal } = await timbrarVenta(documento, { forma_pago: '01', global: true })

  await refrescarXmlFactura(documento, folioFiscal)
  // 84 of eggs at rate zero plus 104.49 of nails make 188.49. The payment of 20 doesn't lower the
  // invoice.
  expect(leerCfdiXml(await obtenerXmlFactura(documento))).toMatchObject({
    total: 188.49,
    traslados: [{ tasa: 16 }, { tasa: 0, base: 84 }],
  })
  expect(documento.items.map(({ nombreArticulo, cantidad }) => [nombreArticulo, cantidad])).toEqual([
    ['Huevo', 2],
    ...Array(3).fill(['clavo', 3]),
  ])
  expect(cuentas()).toEqual(antes)
  expect(buscar('ListaVentas').recientes).toEqual([])
  expect(buscar('ListaVentas').delDia(new Date())).toEqual([])
  // The index has to be up to date first; otherwise an empty answer would prove nothing.
  await obtenerIndiceVentas().alDia()
  expect(await obtenerIndiceVentas().buscar('clavo')).toEqual([])
  const hoy = { desde: new Date(), hasta: new Date() }
  // The charges were not sold through a sale, so the report of what was sold today stays at zero.
  expect((await obtenerLineasVendidas().total(hoy)).pagado).toBe(0)
})

it('is invoiced to be paid later: he still owes it once, and what he pays on the tape gets its complement', async () => {
  await anotar('150 renta')
  await anotar('50 luz')
  const renglones = await leerRenglones(ana)
  const uuid = nuevoUuid()
  // Only the rent is set aside; the 50 of electricity stays outside to show where a payment goes
  // once the invoice is covered.
  await apartarParaFactura(ana, 'Obra', [renglones[0]!.id], uuid)
  await subir()
  const documento = (await buscar('ServicioVentas').cargarVentaLocal(uuid))!
  // Nothing has been paid yet, so the document counts as paid later and can be stamped with form
  // 99.
  expect(sePagaDespues(documento)).toBe(true)
  await timbrarVenta(documento, { forma_pago: '99', global: true, modo_iva: 'DESGLOSAR' })
  await buscar('ServicioSincronizacion').sincronizar({ forzar: true })
  const debe = () => buscar('ListaClientes').porUuid(ana.idUuid)!.deudaCliente
  // Still 150 + 50: the invoice doesn't add its total to the debt.
  expect(debe()).toBe(200)

  // The invoice says $150: no complement may say more.
  const pagar = async (monto: number, uuid: string) => {
    // The payment is prepared first, which splits it among what is owed, and its parts are then
    // saved as one operation. The id names the payment, so repeating it must not charge twice.
    const { partes } = await prepararPagoCinta(ana, { monto, metodoPago: 'EFECTIVO', uuid })
    await registrarOperacion({ tipo: 'venta.abono', descripcion: 'Abono', ...unirPartes(partes) })
  }
  const ultimo = nuevoUuid()
  await pagar(100, nuevoUuid())
  await pagar(70, ultimo)
  // The same payment sent again under the same id. The debt ends at 200 − 100 − 70 = 30, not at
  // −40.
  await pagar(70, ultimo)
  expect(debe()).toBe(30)
  const pagos = (await leerRenglones(ana)).filter(({ monto }) => monto < 0)
  // After the first 100 the invoice lacks 50, so the payment of 70 is split: 50 goes to the
  // invoice and 20 to the rest of the tape, naming no invoice.
  expect(pagos.map(({ monto, paga }) => [monto, paga])).toEqual([
    [-100, uuid],
    [-50, uuid],
    [-20, ''],
  ])

  await subir()
  await ApiFacturacion.timbrarComplemento(pagos[0]!.id, '01', 'c1')
  // The 20 paid no invoice, so there is nothing for a complement to refer to.
  await expect(ApiFacturacion.timbrarComplemento(pagos[2]!.id, '01', 'c2')).rejects.toThrow()
  await buscar('ServicioSincronizacion').sincronizar({ forzar: true })
  expect(debe()).toBe(30)
  // A payment with a stamped complement has to stay. The next one has none and can go, which
  // brings its 50 back: 30 + 50 = 80.
  await expect(quitarRenglon(pagos[0]!, permiso)).rejects.toThrow('complemento')
  await quitarRenglon(pagos[1]!, permiso)
  expect(debe()).toBe(80)
})

it('what was paid and put away is invoiced as paid, whatever else he owes by now', async () => {
  await anotar('150 renta')
  await anotar('-150 abono', { metodoPago: 'EFECTIVO' })
  const pagados = await leerRenglones(ana)
  // Puts both the charge and its payment away, so the tape owes nothing until the 200 is written.
  await guardarPagados(ana, new Set(pagados.map(({ id }) => id)))
  await anotar('200 luz')
  // The gap skips the payment, which stands between the two charges.
  const [renta, , luz] = await leerRenglones(ana)
  const facturar = async (...ids: string[]) => {
    const uuid = nuevoUuid()
    await apartarParaFactura(ana, 'Obra', ids, uuid)
    const { montoCredito = 0 } = (await buscar('ServicioVentas').cargarVentaLocal(uuid))!
    // Released again at once, because the second call needs the same rent line and would be
    // refused while it is held.
    await liberarRenglones(uuid)
    return montoCredito
  }
  // The rent alone leaves nothing on credit although Ana owes 200 by now. With the electricity
  // added, just those 200 are on credit, not 350.
  expect([await facturar(renta!.id), await facturar(renta!.id, luz!.id)]).toEqual([0, 200])
})

it('a note whose debt was moved to the tape is invoiced to be paid later, and paid there', async () => {
  const { idUuid } = await buscar('ServicioVentas').crearVenta({
    uuid: nuevoUuid(),
    lineas: [
      leerLineaDocumento({
        nombreArticulo: 'Cable',
        cantidad: 1,
        precioUnitario: 100,
        claveProdServ: '26121600',
      }),
    ],
    totales: { subtotal: 100, tasaIva: 16, iva: 16, descuento: 0, total: 116 },
    idCliente: ana.idCliente,
    nombreCliente: 'ANA',
    descripcion: '',
    notas: '',
    aCredito: true,
  })
  const leer = async () => (await buscar('ServicioVentas').cargarVentaLocal(idUuid))!
  const nota = await leer()
  // A single note goes into Obra without any subgroup beside it.
  await fusionar(ana, { subgrupos: [], notas: [nota] }, 'Obra')
  const movida = await leer()
  // The note itself is settled, yet its 116 is still owed on the tape. Whoever looks only at the
  // note's balance would take it for paid.
  expect([movida.saldoPendiente, await debeEnCinta(movida)]).toEqual([0, 116])
  // Told what is owed on the tape, the form proposes PPD with form 99, as for any sale that isn't
  // paid yet.
  const factura = new ControladorFactura({ venta: movida, cliente: ana, enCinta: await debeEnCinta(movida) })
  expect([factura.eleccion.metodoPago, factura.eleccion.formaPago, factura.pistaMetodo]).toEqual([
    'PPD',
    '99',
    '',
  ])

  await subir()
  await timbrarVenta(movida, { forma_pago: '99', global: true })
  await buscar('ServicioSincronizacion').sincronizar({ forzar: true })
  const { partes } = await prepararPagoCinta(ana, { monto: 116, metodoPago: 'EFECTIVO', uuid: nuevoUuid() })
  await registrarOperacion({ tipo: 'venta.abono', descripcion: 'Abono', ...unirPartes(partes) })
  const [pago] = (await leerRenglones(ana)).filter(({ monto }) => monto < 0)
  // The payment names the note's own id, since here the note is what was invoiced and no new
  // document was made. Paying 116 leaves nothing owed for it.
  expect([pago?.monto, pago?.paga, await debeEnCinta(await leer())]).toEqual([-116, idUuid, 0])
  await subir()
  // A complement can be stamped for this payment just as for one on an invoice made of tape lines.
  expect(await ApiFacturacion.timbrarComplemento(pago!.id, '01', 'c1')).not.toBe('')
  expect(buscar('ListaClientes').porUuid(ana.idUuid)!.deudaCliente).toBe(0)
})

it('nobody changes what is invoiced, until its invoice is cancelled', async () => {
  await anotar('100 renta')
  await anotar('50 luz')
  // As whoever opened the tape before sees it.
  const [renta] = await leerRenglones(ana)
  // Both lines are now held. `renta` was read earlier and knows nothing of it, so the refusals
  // below must come from what is stored, not from the object passed in.
  const uuid = await apartar()
  // A function, because the promises start as soon as the list is made; the four changes are tried
  // anew in each state of the document.
  const cambios = () => [
    corregirRenglon(renta!, leerCargo('90 renta'), permiso),
    quitarRenglon(renta!, permiso),
    cambiarIva(ana, 'Obra', true, 'sube'),
    apartarParaFactura(ana, 'Obra', [renta!.id], nuevoUuid()),
  ]
  // Set aside but not stamped: the message tells to release it.
  for (const cambio of cambios()) await expect(cambio).rejects.toThrow('sin timbrar; libéralo')

  await subir()
  const documento = (await buscar('ServicioVentas').cargarVentaLocal(uuid))!
  const hecha = await timbrarVenta(documento, { forma_pago: '01', global: true, modo_iva: 'DESGLOSAR' })
  // Once stamped, the same changes are refused with another way out, which is to cancel the CFDI.
  for (const cambio of cambios()) await expect(cambio).rejects.toThrow('facturado en F-A-1; cancela el CFDI')
  expect((await leerRenglones(ana)).map(enQueFactura)).toContain(' (F-A-1)')
  // Releasing is only for documents that weren't stamped.
  await expect(liberarRenglones(uuid)).rejects.toThrow()

  // Applies the stamped result again with its state changed to cancelled, which is what frees the
  // lines.
  await aplicarFactura(documento, { ...hecha, estado: 'cancelada' })
  await corregirRenglon(renta!, leerCargo('90 renta'), permiso)
  // The correction went through, and both lines can go on a new invoice, the rent now with 90.
  expect((await leerRenglones(ana)).filter(esFacturable).map(({ monto }) => monto)).toEqual([90, 50])
})

it('of two tills that invoice the same lines, the second is told; without internet nobody begins', async () => {
  await anotar('100 renta')
  // The server has to know the line before another till can claim it there.
  await subir()
  const [renta] = await leerRenglones(ana)
  const [otra, mia] = [nuevoUuid(), nuevoUuid()]
  // Writes straight into the server's store, as if another till had synced. This device doesn't
  // hear of it until it asks.
  const enOtra = (tabla: string, id: string, campos: Record<string, unknown>) =>
    anotarEnNube(nube.nube.almacen, negocio, { tabla, id, campos })
  const deCinta = { folio: 'V-9', estado: 'cerrada', total: 100, de_cinta: true }
  enOtra('ventas', otra, deCinta)
  enOtra('abonos', renta!.id, { id_factura: otra })
  // The line still looks free on this device; the refusal with the other till's folio shows that
  // the server is asked first.
  await expect(apartarEnTodas(ana, 'Obra', [renta!.id], mia)).rejects.toThrow('documento V-9 sin timbrar')

  // A cancelled document no longer holds its lines, so the same request now succeeds.
  enOtra('ventas', otra, { estado: 'cancelada' })
  await apartarEnTodas(ana, 'Obra', [renta!.id], mia)
  // Released so that the last refusal can only come from the failing server, not from a line
  // already held.
  await liberarRenglones(mia)
  nube.fallar({ estado: 500 })
  await expect(apartarEnTodas(ana, 'Obra', [renta!.id], nuevoUuid())).rejects.toThrow('necesita internet')
})

it('a typed charge is invoiced with the SAT keys that what it is called was given', async () => {
  await anotar('100 2 rentas 5 mar')
  const [renta] = await leerRenglones(ana)
  // The concept is the text without the amount and the date: "100 2 rentas 5 mar" leaves "2
  // rentas", whose 2 is part of the name.
  expect(conceptoFactura(renta!)).toBe('2 rentas')
  const claves = { claveProdServ: '80131500', claveUnidad: 'E48', objetoImp: '02' }
  // Keys are learned by that concept, so they serve any later charge called the same.
  await obtenerListaConceptos().aprender(conceptoFactura(renta!), claves)
  const documento = (await buscar('ServicioVentas').cargarVentaLocal(await apartar()))!
  // Without them it is no piece of anything.
  expect(documento.items[0]!.claveUnidad).toBe('ACT')
  // Fills in what was learned and says that no line lacks its keys. The document is loaded again
  // below to show that they were saved and not only put on the object in hand.
  expect(await completarClaves(documento)).toBe(true)
  expect((await buscar('ServicioVentas').cargarVentaLocal(documento.idUuid))!.items[0]).toMatchObject(claves)
})

it('goods on a tape keep the SAT keys that its invoice asked for', async () => {
  const articulos = registrar('ServicioArticulos', new ServicioArticulos())
  const foco = await articulos.crearArticuloLocal({ nombre: 'Foco 60 W', precioVenta: 10, tasaIva: '16' })
  const { articulo, partes } = await sacarArticulo({ articulo: foco, piezas: 2 })
  // The price on the tape includes the tax: 10 + 16% = 11.60 for each of the two.
  await agregarRenglon(ana, { ...leerCargo('2*11.6 Foco 60 W'), grupo: 'Obra', articulo }, undefined, partes)
  const documento = (await buscar('ServicioVentas').cargarVentaLocal(await apartar()))!
  const claves = { claveProdServ: '39101600', claveUnidad: 'H87', objetoImp: '02' }
  await guardarClavesRenglon(documento, 0, claves)
  // The keys given on the invoice's first line reach the article itself, and its stock stays at
  // −2: the pieces left once, with the line, and saving keys takes out no more.
  expect(buscar('ListaArticulos').porUuid(foco.idUuid)).toMatchObject({ ...claves, stock: -2 })
})

it('lines whose invoice never came are free again, and an exempt article is refused', async () => {
  await anotar('100 renta')
  const uuid = await apartar()
  await liberarRenglones(uuid)
  // The list learns of the cancelled document a little after the release has returned, hence the
  // wait.
  await vi.waitUntil(() => buscar('ListaVentas').porUuid(uuid)?.estadoDocumento === 'CANCELADA')
  const [renta] = await leerRenglones(ana)
  // Removing it works again, and the debt goes back to zero.
  await quitarRenglon(renta!, permiso)
  expect(buscar('ListaClientes').porUuid(ana.idUuid)!.deudaCliente).toBe(0)

  const articulos = registrar('ServicioArticulos', new ServicioArticulos())
  const libro = await articulos.crearArticuloLocal({ nombre: 'Libro', precioVenta: 100, tasaIva: 'exento' })
  const { articulo } = await sacarArticulo({ articulo: libro, piezas: 1 })
  // Thrown while the document is being built, before anything is saved. The article is put on a
  // copy of the old line, since only its tax rate matters here.
  expect(() => documentoDeRenglones(ana, 'Obra', [{ ...renta!, articulo }], uuid)).toThrow('exento')
})

it('names the form in which most of it was paid, not what an older debt was paid with', async () => {
  await anotar('500 arena')
  // Pays the sand in full, before there is any gravel.
  await anotar('-500 abono', { metodoPago: 'TARJETA' })
  // Lines know their moment to the millisecond.
  await new Promise(seguir => setTimeout(seguir, 5))
  await anotar('200 grava')
  const { id } = (await leerRenglones(ana)).find(({ monto }) => monto === 200)!
  const uuid = nuevoUuid()
  // Only the gravel goes on the invoice.
  await apartarParaFactura(ana, 'Obra', [id], uuid)
  // The card paid for the older debt, so for the gravel there is no form to name yet.
  expect(await formaPagada(uuid)).toBeUndefined()
  await anotar('-50 abono', { metodoPago: 'EFECTIVO' })
  await anotar('-150 abono', { metodoPago: 'TRANSFERENCIA' })
  // Of the 200, 150 came by transfer and 50 in cash. The larger part decides, and 03 is the SAT's
  // code for a transfer.
  expect(await formaPagada(uuid)).toBe('03')
})
