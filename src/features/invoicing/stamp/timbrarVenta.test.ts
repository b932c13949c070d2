/*
 * Runs invoicing from end to end against a cloud server started within the test: sales are made
 * and uploaded, stamped, cancelled and given their VAT back, while answers are made to fail on
 * purpose. Every test gets a new server, account and set of registered services, so the order is
 * fixed: the server listens, the session opens, the services are registered, and the issuer's
 * certificate is sent last. Most tests sell through `vender`, stamp with `pedido`, and then
 * compare three views of the same sale: the device's database, its lists in memory and the
 * server's own store. Dialogs are answered by `responder`, which has to run beside the action that
 * opens them, hence the many `Promise.all`.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { leerCliente } from '#business/customer/Cliente'
import { leerLineaDocumento } from '#business/document/LineaDocumento'
import { calcularTotales } from '#business/document/totales'
import { leerCfdiXml } from '#business/invoice/leerCfdiXml'
import { precioSinIva } from '#business/price/precioConIva'
import { politicaListaSat } from '#business/sat/listaSat'
import { enteras } from '#cloud/filas'
import { crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { ErrorApi } from '#data/cloud/errores'
import { BaseLocal, exigirBase } from '#data/database/BaseLocal'
import { nuevoUuid } from '#data/database/ids'
import { isoLocal } from '#data/database/tiempo'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { MonitorConexion } from '#data/sync/MonitorConexion'
import { documentoLocal, guardarEnEquipo } from '#data/sync/operaciones'
import { entrarDePrueba } from '#data/sync/pruebas'
import { ServicioSincronizacion } from '#data/sync/ServicioSincronizacion'
import { ListaArticulos } from '#features/catalogue/ListaArticulos'
import { ListaClientes } from '#features/customers/ListaClientes'
import { ServicioClientes } from '#features/customers/ServicioClientes'
import { responder } from '#features/pos/pruebas'
import { atenderDevolucion } from '#features/sales/changes/cajaQueDevuelve'
import { cancelarVenta, fallaAlCancelar } from '#features/sales/changes/cancelarVenta'
import { ivaCobrado } from '#features/sales/changes/ivaDeFactura'
import { obtenerHistorialVentas } from '#features/sales/history/ControladorHistorialVentas'
import { obtenerLineasVendidas } from '#features/sales/LineasVendidas'
import { ListaVentas } from '#features/sales/ListaVentas'
import { registrarAbono } from '#features/sales/registrarAbono'
import { ServicioVentas } from '#features/sales/ServicioVentas'
import { ServicioModulos } from '#nav/access/ServicioModulos'
import { navegador } from '#nav/routes/navegador'
import { MODAL_COMPLETO } from '#nav/routes/rutas'
import { buscar, registrar } from '#registry'
import { avisos } from '#ui/dialogs/avisos'
import { ApiFacturacion } from '../ApiFacturacion'
import { cancelarCfdiVenta } from '../cancel/cancelarCfdi'
import { cuidarCanceladas } from '../cancel/cuidarCanceladas'
import { EmisorFacturas } from '../EmisorFacturas'
import { verEstadoCfdi } from '../estadoCfdi'
import { obtenerXmlFactura, refrescarXmlFactura } from '../xmlFactura'
import { completarClaves, guardarClavesRenglon } from './clavesRenglon'
import { cobrarIvaAgregado, devolverIvaAgregado, pedirPermisoDeIva } from './cobrarIvaAgregado'
import { dondeSeCorrige } from './corregirFactura'
import { facturarDocumento } from './facturarDocumento'
import { IntentosFactura } from './IntentosFactura'
import { loFacturado, ofrecerComplementos } from './liquidarTrasFactura'
import { previaFactura } from './previaFactura'
import { pedidoDe } from './solicitudDe'
import { terminarIntento, timbrarHastaSaber, timbrarVenta } from './timbrarVenta'

let nube: ServidorNube
/**
 * Months count from 0, so this is 31 December 2026, 18:00 UTC. It is the server's clock alone; the
 * device goes on using the real one.
 */
let ahora = Date.UTC(2026, 11, 31, 18)

beforeEach(async () => {
  nube = new ServidorNube({ reloj: () => ahora })
  await nube.escuchar()
  crearCuenta(nube.nube, { correo: 'ana@x.mx', contrasena: 'secreta123', negocio: 'Abarrotes Ana' })
  await entrarDePrueba(nube.url)
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('ServicioModulos', new ServicioModulos())
  registrar('ServicioVentas', new ServicioVentas())
  registrar('ListaArticulos', new ListaArticulos())
  registrar('ListaClientes', new ListaClientes())
  // Waits until the list has been read, as the tests look sales up in it right after they are
  // made.
  await registrar('ListaVentas', new ListaVentas()).carga
  registrar('IntentosFactura', new IntentosFactura())
  registrar('MonitorConexion', new MonitorConexion()).enLinea = true
  registrar('ServicioSincronizacion', new ServicioSincronizacion({}))
  const csd = { cer: new Uint8Array([1]), key: new Uint8Array([2]), contrasena: 'x' }
  await ApiFacturacion.enviarCsd(
    {
      rfc: 'EKU9003173C9',
      razonSocial: 'ESCUELA KEMPER URGATE',
      regimenFiscal: '601',
      codigoPostal: '72000',
    },
    csd,
  )
  // Moves the server's clock on after the certificate was sent. It is never set back, so each test
  // starts three seconds after the one before it.
  ahora += 3000
})
afterEach(() => nube.cerrar())

/** A soft drink at $18.00 and eggs at $42.00, up in the cloud. */
async function vender({
  aplicaIva = true,
  claveProdServ = '50202306',
  aCredito = false,
  idCliente = undefined as number | undefined,
} = {}) {
  // Both lines share the keys, so an empty `claveProdServ` leaves both of them without one.
  const linea = { claveProdServ, claveUnidad: 'H87', cantidad: 1 }
  // The figures that come back in the tests start here: $18.00 with VAT is 15.52 + 2.48, and the
  // eggs have a rate of 0. With `aplicaIva` the sale comes to 60.00, without it to 15.52 + 42.00 =
  // 57.52.
  const lineas = [
    leerLineaDocumento({ ...linea, nombreArticulo: 'Refresco', precioUnitario: precioSinIva(18) }),
    leerLineaDocumento({ ...linea, nombreArticulo: 'Huevo', precioUnitario: 42, tasaIva: 0 }),
  ]
  const venta = await buscar('ServicioVentas').crearVenta({
    uuid: nuevoUuid(),
    lineas,
    totales: calcularTotales(lineas, { aplicaIva, tasaIva: 16 }),
    idCliente,
    nombreCliente: '',
    descripcion: '',
    notas: '',
    aCredito,
  })
  // Uploads only, and at once: the server can invoice a sale only after it has heard of it.
  await buscar('ServicioSincronizacion').sincronizar({ bajar: false, forzar: true })
  // This is the sale as it was created. Tests that depend on later changes load it again, mostly
  // through a helper called `alDia`.
  return venta
}

const pedido = { forma_pago: '01', global: true as const }
/**
 * Counts in the server's own store, so the number holds whatever the device believes to have
 * happened.
 */
const facturas = (idVenta: string) =>
  nube.nube.almacen.todas('SELECT uuid FROM facturas WHERE id_venta = ?', idVenta).length

it('says how an XML is brought back that the cloud lacks, and not to connect', async () => {
  const venta = await vender()
  await expect(obtenerXmlFactura(venta)).rejects.toThrow('Recuperar CFDI')
})

it('shows the preview first, and then what is missing for it', async () => {
  // Node has no `document`; a bare EventTarget is enough for code that only adds and removes
  // listeners.
  vi.stubGlobal('document', new EventTarget())
  registrar('EmisorFacturas', new EmisorFacturas())
  const venta = await vender({ claveProdServ: '' })
  // Not awaited yet: the promise settles only after the preview, and the notice that follows it,
  // have been closed.
  const vista = previaFactura(venta, { cliente: leerCliente({ nombreCliente: 'Ana' }) })
  await vi.waitUntil(() => navegador.tope?.nombre === MODAL_COMPLETO, 20_000)
  // While the preview is open the notice mustn't be in the stack, not even underneath, where
  // nobody would read it.
  expect(navegador.pila.map(({ nombre }) => nombre)).not.toContain('aviso')
  await responder([MODAL_COMPLETO], ['aviso'])
  await vista
  vi.unstubAllGlobals()
})

it('stands on the sale at once, and can be read without internet', async () => {
  const venta = await vender()
  const { uuid } = await timbrarVenta(venta, pedido)
  // Checked before any further synchronising, so the list must have learned of the stamp from
  // `timbrarVenta` itself.
  expect(buscar('ListaVentas').porUuid(venta.idUuid)).toMatchObject({
    estadoFactura: 'TIMBRADA',
    uuidCfdi: uuid,
    serieFactura: 'A',
    folioCfdi: 1,
  })
  // Fetches the file while the server still answers; this is the copy that is read further down.
  await refrescarXmlFactura(venta)
  const xml = await obtenerXmlFactura(venta)
  expect(leerCfdiXml(xml)).toMatchObject({ total: 60, traslados: [{ tasa: 16 }, { tasa: 0 }] })
  // From here on the server answers with an error, so the same text can only come from the
  // device's copy.
  nube.fallar({ estado: 500 })
  expect(await obtenerXmlFactura(venta)).toBe(xml)
  expect(await fallaAlCancelar((await buscar('ServicioVentas').cargarVentaLocal(venta.idUuid))!)).toContain(
    'CFDI',
  )
})

it('can be read as long as there is internet where the disk has no room for a copy', async () => {
  const venta = await vender()
  await timbrarVenta(venta, pedido)
  await refrescarXmlFactura(venta)
  // The copy goes first and the write is made to fail afterwards: in the other order the single
  // rejection could be spent on this step.
  await guardarEnEquipo(tx => tx.borrar('factura_xml_local', { clave: `venta:${venta.idUuid}` }))
  vi.spyOn(exigirBase(), 'transaccion').mockRejectedValueOnce(new Error('disco lleno'))
  expect(leerCfdiXml(await obtenerXmlFactura(venta))).toMatchObject({ total: 60 })
})

// The parts are joined by " · " in the order code, detail, message. An empty part is left out, and
// a detail equal to the message is told once: "Sin folios" and "Sin folios" give "Sin folios".
it.each([
  [
    { codigo: 'CFDI40147', detalle: 'Código postal distinto', mensaje: 'Corrige al cliente' },
    'CFDI40147 · Código postal distinto · Corrige al cliente',
  ],
  [{ detalle: '', mensaje: 'En fila para timbrarse' }, 'En fila para timbrarse'],
  [{ detalle: 'Sin folios', mensaje: 'Sin folios' }, 'Sin folios'],
])('tells all that is known of why it is not stamped: %j', async (cuerpo, detalle) => {
  const { idUuid } = await vender()
  const ruta = `GET /v1/ventas/${idUuid}/factura`
  // The request itself succeeds with 200; it is the body that says that stamping failed.
  nube.fallar({ ruta, veces: 1, estado: 200, cuerpo: { estado: 'error', ...cuerpo } })
  expect(await ApiFacturacion.consultar(idUuid)).toMatchObject({ detalle })
})

it('stays stamped where the cloud names it without a word on how it stands', async () => {
  const { idUuid } = await vender()
  const alDia = async () => (await buscar('ServicioVentas').cargarVentaLocal(idUuid))!
  const { uuid } = await timbrarVenta(await alDia(), pedido)
  // Both ways of asking end up writing what the cloud said to the device. They are kept as
  // functions so that each runs only after its own fault has been set up, which lasts for one
  // request.
  const preguntas = [
    async () => Promise.all([verEstadoCfdi(await alDia()), responder(['aviso'])]),
    async () => terminarIntento(await alDia()),
  ]
  for (const preguntar of preguntas) {
    const ruta = `GET /v1/ventas/${idUuid}/factura`
    // The answer has the fiscal folio but no `estado`, which mustn't be read as "not stamped".
    nube.fallar({ ruta, veces: 1, estado: 200, cuerpo: { uuid_fiscal: uuid } })
    await preguntar()
    // Reads the row as it was kept from the cloud, not the list, since a wrong state written here
    // would survive a restart.
    const [fila] = await buscar('BaseLocal').base!.consultar<{ estado: string }>(
      "SELECT json ->> '$.estado_factura' estado FROM sync_hecho WHERE tabla = 'ventas' AND id = ?",
      [idUuid],
    )
    expect(fila).toEqual({ estado: 'timbrada' })
  }
})

/** The program starts again: only what was written down is known. */
async function reiniciar() {
  // The database stays the same one while the intents and the connection monitor are made anew;
  // `carga` is awaited so that the new intents have been read from disk before anyone asks for
  // them.
  const local = buscar('BaseLocal')
  expect(local).toBeInstanceOf(BaseLocal)
  registrar('IntentosFactura', new IntentosFactura())
  registrar('MonitorConexion', new MonitorConexion()).enLinea = true
  await buscar('IntentosFactura').carga
}

const RUTA = 'POST /v1/facturas'
// With `trasHacer` the server does the work and only its answer fails, so the invoice exists; in
// the other cases none has been made yet. The device can't tell these apart, and the end must be
// the same for all four.
it.each<[string, Parameters<ServidorNube['fallar']>[0]]>([
  ['the answer is lost', { ruta: RUTA, veces: 1, trasHacer: true, respuesta: 'cortada' }],
  ['the request is lost', { ruta: RUTA, veces: 1, respuesta: 'cortada' }],
  ['a proxy gives up first', { ruta: RUTA, veces: 1, trasHacer: true, estado: 504 }],
  [
    'it is still being stamped',
    { ruta: RUTA, veces: 1, estado: 409, cuerpo: { error: { codigo: 'idempotency_in_progress' } } },
  ],
])('makes one invoice where %s', async (_caso, falla) => {
  // The first attempt asks for form 01 and fails without a clear result, and the restart leaves
  // only what was written down.
  const venta = await vender()
  nube.fallar(falla)
  await expect(timbrarVenta(venta, pedido)).rejects.toThrow()
  await reiniciar()
  // Nobody knows whether there is one: until then nothing may change what it says.
  expect(buscar('IntentosFactura').de(venta)).toBeDefined()
  // As long as an intent is open, the sale can't be cancelled either.
  expect(await fallaAlCancelar(venta)).toContain('CFDI')
  // Whatever is chosen now, the first request is finished as it was.
  const { uuid } = await timbrarVenta(venta, { forma_pago: '03', global: true })
  // The new call asked for 03, but the file below says 01: the noted request was repeated, not
  // replaced. One invoice is there in all four cases, and the intent is gone afterwards.
  expect([uuid.length, facturas(venta.idUuid)]).toEqual([36, 1])
  await refrescarXmlFactura(venta)
  expect(leerCfdiXml(await obtenerXmlFactura(venta)).formaPago).toBe('01')
  expect(buscar('IntentosFactura').de(venta)).toBeUndefined()
})

it('finds the invoice whose answer was lost by itself, with its number', async () => {
  const venta = await vender()
  nube.fallar({ ruta: RUTA, veces: 1, trasHacer: true, respuesta: 'cortada' })
  // Where `timbrarVenta` rejects after a lost answer, this one goes on until it knows, and so
  // returns the series and number of the invoice that was already made.
  expect(await timbrarHastaSaber(venta, pedido)).toMatchObject({ serie: 'A', folio: 1 })
  expect([buscar('IntentosFactura').de(venta), facturas(venta.idUuid)]).toEqual([undefined, 1])
})

it('finds it, as it was asked for, also for whoever only asks how it stands', async () => {
  const { idUuid } = await vender({ aplicaIva: false })
  const alDia = async () => (await buscar('ServicioVentas').cargarVentaLocal(idUuid))!
  nube.fallar({ ruta: RUTA, veces: 1, trasHacer: true, respuesta: 'cortada' })
  // The device is left with an open intent that remembers `DESGLOSAR`, which `verEstadoCfdi` isn't
  // told of.
  await expect(timbrarVenta(await alDia(), { ...pedido, modo_iva: 'DESGLOSAR' })).rejects.toThrow()
  await Promise.all([verEstadoCfdi(await alDia()), responder(['aviso'])])
  expect(await alDia()).toMatchObject({ estadoFactura: 'TIMBRADA', serieFactura: 'A', folioCfdi: 1 })
  const hoy = { desde: new Date(), hasta: new Date() }
  // $15.52 taken as a price with VAT is 13.38 + 2.14. The 2.14 shows that the choice was taken
  // from the intent, as the sale itself was charged without VAT.
  expect((await obtenerLineasVendidas().total(hoy)).iva).toBe(2.14)
})

it('tells of no new invoice where the one whose answer was lost has been cancelled elsewhere', async () => {
  const venta = await vender()
  nube.fallar({ ruta: RUTA, veces: 1, trasHacer: true, respuesta: 'cortada' })
  await expect(timbrarVenta(venta, pedido)).rejects.toThrow()
  // Goes straight to the API, past all that the device would note by itself, as another device
  // would do it.
  await ApiFacturacion.cancelar(venta.idUuid, { motivo: '02', folioSustitucion: '' }, nuevoUuid())
  // The cut answer counts as a lost connection, so the monitor is set online again before the sale
  // is invoiced anew.
  buscar('MonitorConexion').enLinea = true
  const [hecha] = await Promise.all([
    facturarDocumento(venta.idUuid),
    responder(['app-modal-pantalla-completa', true], ['aviso']),
  ])
  // Finishing the old intent leads to a cancelled invoice, and that mustn't be reported as a
  // success.
  expect(hecha).toBe(false)
})

it('makes one invoice of two presses, and none that was refused', async () => {
  const venta = await vender()
  // Either press may be the one that is turned away, so it is enough that one succeeds; what
  // matters is that the server has made one invoice.
  const dos = await Promise.allSettled([timbrarVenta(venta, pedido), timbrarVenta(venta, pedido)])
  expect(dos.some(({ status }) => status === 'fulfilled')).toBe(true)
  expect(facturas(venta.idUuid)).toBe(1)

  const otra = await vender()
  // A clear refusal differs from a lost answer: it is certain that nothing was stamped, so the
  // intent is dropped and the same sale can be invoiced right afterwards with other data.
  await expect(timbrarVenta(otra, { forma_pago: '99', global: true })).rejects.toThrow()
  expect([buscar('IntentosFactura').de(otra), facturas(otra.idUuid)]).toEqual([undefined, 0])
  await expect(terminarIntento(otra)).rejects.toThrow('ninguna')
  await timbrarVenta(otra, pedido)
  expect(facturas(otra.idUuid)).toBe(1)
})

it('books the VAT that an invoice puts on top once, also when its answer came too late', async () => {
  const sinIva = await vender({ aplicaIva: false })
  const alDia = async () => (await buscar('ServicioVentas').cargarVentaLocal(sinIva.idUuid))!
  nube.fallar({ ruta: RUTA, veces: 1, trasHacer: true, respuesta: 'cortada' })
  // Now the invoice exists with 2.48 of VAT on top, but the device knows neither that nor its
  // number.
  await expect(timbrarVenta(sinIva, { ...pedido, modo_iva: 'AGREGAR' })).rejects.toThrow()
  // The list hears of the invoice before the user comes back to it.
  const hecha = await terminarIntento(sinIva)
  await reiniciar()
  // The intent outlives the answer, because the VAT hasn't been booked yet. Were it dropped as
  // soon as the invoice is known, a restart in between would lose the 2.48.
  expect(buscar('IntentosFactura').de(await alDia())).toMatchObject({ modo_iva: 'AGREGAR' })
  const entradas = () =>
    buscar('BaseLocal').base!.consultar("SELECT payloadJson FROM caja_mov_local WHERE tipo = 'entrada'")
  // Called twice on purpose: the second call must find the VAT booked and add nothing to the
  // drawer.
  for (let vez = 0; vez < 2; vez++) await cobrarIvaAgregado(sinIva, { modoIva: 'AGREGAR' }, hecha, undefined)
  await vi.waitFor(() => expect(avisos.banner?.mensaje).toContain('Cobra al cliente $2.48'))
  const montos = async () =>
    (await entradas()).map(({ payloadJson }) => JSON.parse(String(payloadJson)).monto)
  expect(await montos()).toEqual([2.48])
  // Booking the VAT is what ends the intent.
  expect(buscar('IntentosFactura').de(await alDia())).toBeUndefined()
  // Without the invoice it goes back, once too.
  for (const deCaja of [2.48, 0])
    expect(await devolverIvaAgregado(await alDia())).toEqual({ deCaja, aFavor: 0 })
  // Money given back is a movement of the same type with a negative amount, which is why the query
  // for `entrada` finds both. The second return found nothing left and gave 0.
  expect(await montos()).toEqual([2.48, -2.48])
})

it('gives back the VAT that an invoice had put on top, also from another device, out of the drawer that has it', async () => {
  // Changes which device the program takes itself for. One database plays both devices here, so
  // what only one of them would have must be removed or put back by hand.
  const equipo = (id: string) =>
    registrar('ServicioRedLocal', {
      config: { modo: 'nubeDirecto' },
      origenActual: {
        origenEquipoId: id,
        origenNombre: id.toUpperCase(),
        origenCanal: 'pc_nube',
        ramaVersion: 'nube',
      },
    } as never)
  const base = buscar('BaseLocal').base!
  equipo('caja-1')
  const venta = await vender({ aplicaIva: false })
  const hecha = await timbrarVenta(venta, { ...pedido, modo_iva: 'AGREGAR' })
  await cobrarIvaAgregado(venta, { modoIva: 'AGREGAR' }, hecha, undefined)
  // Keeps the till's movements, as they are deleted below to play a phone that has never seen
  // them.
  const cajon = await base.consultar('SELECT * FROM caja_mov_local')

  equipo('movil')
  await base.ejecutar('DELETE FROM caja_mov_local')
  const alDia = (await buscar('ServicioVentas').cargarVentaLocal(venta.idUuid))!
  // The phone has no such money in its drawer: it must not book an outflow of its own, and so
  // reports 0 from the drawer. The return is left to the till that took the 2.48.
  const [devuelto] = await Promise.all([devolverIvaAgregado(alDia), responder(['dialogo', true])])
  expect(devuelto).toEqual({ deCaja: 0, aFavor: 0 })
  expect(await base.consultar('SELECT * FROM caja_mov_local')).toEqual([])

  // The till hears of it.
  equipo('caja-1')
  // Back at the till, its drawer gets its movement again, with the same uuid as before.
  for (const { uuid, payloadJson } of cajon)
    await guardarEnEquipo(tx =>
      tx.guardar(
        'caja_mov_local',
        documentoLocal('entrada', String(uuid), '', JSON.parse(String(payloadJson))),
      ),
    )
  const [fila] = await base.consultar("SELECT json FROM sync_hecho WHERE tabla = 'ventas' AND id = ?", [
    venta.idUuid,
  ])
  // The same row may arrive more than once; the till must pay out 2.48 for the first and nothing
  // for the second.
  for (let vez = 0; vez < 2; vez++)
    await guardarEnEquipo(tx =>
      atenderDevolucion(tx, { tabla: 'ventas', id: venta.idUuid, campos: JSON.parse(String(fila!.json)) }),
    )
  const salidas = await base.consultar(
    "SELECT payloadJson ->> '$.monto' monto FROM caja_mov_local WHERE payloadJson ->> '$.monto' < 0",
  )
  expect(salidas).toEqual([{ monto: -2.48 }])
})

it('reports the VAT that an invoice finds in a price charged without any, until it is cancelled', async () => {
  const hoy = { desde: new Date(), hasta: new Date() }
  // Takes the paid amount and its VAT together: the invoice must change only the second.
  const deHoy = async () => {
    const { pagado, iva } = await obtenerLineasVendidas().total(hoy)
    return [pagado, iva]
  }
  // $15.52 and $42.00: eggs have none.
  const venta = await vender({ aplicaIva: false })
  // The sale was charged without VAT, so before the invoice none is reported.
  expect(await deHoy()).toEqual([57.52, 0])
  await timbrarVenta(venta, { ...pedido, modo_iva: 'DESGLOSAR' })
  await refrescarXmlFactura(venta)
  const { total, traslados } = leerCfdiXml(await obtenerXmlFactura(venta))
  // The total stays at 57.52 while the VAT is found inside it: 15.52 − 15.52 / 1.16 = 2.14, and
  // nothing from the eggs.
  expect([total, traslados.reduce((suma, { importe }) => suma + importe, 0)]).toEqual([57.52, 2.14])
  expect(await deHoy()).toEqual([57.52, 2.14])
  // As another till hears of it.
  await buscar('ServicioSincronizacion').sincronizar({ forzar: true })
  const { almacen } = nube.nube
  const [{ id: negocio }] = almacen.todas<{ id: string }>('SELECT id FROM negocios') as [{ id: string }]
  // Looks at the sale as the server keeps it, since this row is all that another till would have
  // to work out the same VAT.
  const fila = enteras(almacen, negocio, 'ventas').find(({ id }) => id === venta.idUuid)
  expect(fila).toMatchObject({ iva_en_factura: { parte: 1 } })
  await Promise.all([
    cancelarCfdiVenta((await buscar('ServicioVentas').cargarVentaLocal(venta.idUuid))!),
    responder(['cancelar-cfdi', { motivo: '02', folioSustitucion: '' }]),
  ])
  expect(await deHoy()).toEqual([57.52, 0])
})

it('books nothing by its own choice where another till was first', async () => {
  const venta = await vender({ aplicaIva: false, aCredito: true })
  // Plays the other till. `venta` was made before this and isn't loaded again, so it still looks
  // as if it had no invoice.
  await timbrarVenta(venta, { ...pedido, forma_pago: '99', modo_iva: 'DESGLOSAR' })
  const alDia = async () => (await buscar('ServicioVentas').cargarVentaLocal(venta.idUuid))!
  // Read after the first invoice, so any difference at the end could only come from the second
  // choice.
  const [antes, eleccion] = [(await alDia()).saldoPendiente, { modoIva: 'AGREGAR' } as const]
  // This one hasn't heard of it.
  const permiso = await pedirPermisoDeIva(venta, eleccion)
  // Asks for `AGREGAR` but gets the invoice that is there, which was made with `DESGLOSAR`.
  // Booking by this till's own choice would add 2.48 to the debt for VAT that the invoice doesn't
  // have on top.
  const hecha = await timbrarHastaSaber(venta, { ...pedido, modo_iva: 'AGREGAR' })
  await cobrarIvaAgregado(venta, eleccion, hecha, permiso)
  expect((await alDia()).saldoPendiente).toBe(antes)
  expect(buscar('IntentosFactura').de(venta)).toBeUndefined()
})

it.each([
  ['99', true],
  ['03', false],
])(
  'whoever takes money on a sale that another till has invoiced (%s) is asked for a complement: %s',
  async (forma_pago, pide) => {
    const { idUuid } = await vender({ aCredito: true })
    // Stamped through the API alone, so this device learns of the invoice only by synchronising,
    // as it would from another till.
    await ApiFacturacion.timbrar({ ...pedido, forma_pago, id: nuevoUuid(), id_venta: idUuid }, idUuid)
    await buscar('ServicioSincronizacion').sincronizar({ forzar: true })
    const cobro = await registrarAbono(buscar('ListaVentas').porUuid(idUuid)!, {
      monto: 10,
      metodoPago: 'EFECTIVO',
    })
    // Its file can't be had just now.
    nube.fallar({ ruta: `GET /v1/ventas/${idUuid}/factura/xml`, veces: 1, estado: 500 })
    // The first round can't read the file and falls back on the payment method in the row from the
    // cloud; the second reads the invoice itself. Both must come to the same answer.
    for (let vez = 0; vez < 2; vez++)
      await Promise.all([
        ofrecerComplementos([cobro]),
        pide && responder(['app-modal-pantalla-completa', false]),
      ])
    // An open question would still be in the stack. Where none is expected nobody answers one, so
    // an empty stack shows that none was asked.
    expect(navegador.pila).toEqual([])
  },
)

describe('an invoice that puts VAT on top of a debt, cancelled', () => {
  const alDia = async (idUuid: string) => (await buscar('ServicioVentas').cargarVentaLocal(idUuid))!
  // Leaves a credit sale whose debt has grown by the VAT on top, from 57.52 to 60.00, and returns
  // the debt as it was before, which a cancellation has to bring back.
  async function facturar() {
    const { idUuid } = await vender({ aplicaIva: false, aCredito: true })
    const antes = (await alDia(idUuid)).saldoPendiente
    const eleccion = { modoIva: 'AGREGAR' } as const
    // For a credit sale the permission is asked for before stamping and handed on to the booking
    // afterwards.
    const permiso = await pedirPermisoDeIva(await alDia(idUuid), eleccion)
    const hecha = await timbrarVenta(await alDia(idUuid), { ...pedido, modo_iva: 'AGREGAR' })
    await cobrarIvaAgregado(await alDia(idUuid), eleccion, hecha, permiso)
    expect((await alDia(idUuid)).saldoPendiente).toBeCloseTo(antes + 2.48)
    // Whoever pays his invoice now is asked for all of it.
    expect(loFacturado(await alDia(idUuid), eleccion, hecha)).toBeCloseTo(antes + 2.48)
    return { idUuid, antes, hecha }
  }
  // The dialog's answer stands for what the user would choose there, with no replacing folio.
  const cancelar = async (idUuid: string) => {
    const [, motivo] = await Promise.all([
      cancelarCfdiVenta(await alDia(idUuid)),
      responder(['cancelar-cfdi', { motivo: '02', folioSustitucion: '' }]),
    ])
    return motivo
  }

  it('owes it no longer, but only once the tax authority has accepted that', async () => {
    const { idUuid, antes } = await facturar()
    const pedida = vi.spyOn(ApiFacturacion, 'cancelar')
    // The answer is made up for this one request, so the server itself hasn't cancelled anything
    // and still holds the invoice as stamped.
    nube.fallar({
      ruta: `POST /v1/ventas/${idUuid}/factura/cancelar`,
      veces: 1,
      estado: 200,
      cuerpo: { estado: 'pendiente' },
    })
    await cancelar(idUuid)
    expect((await alDia(idUuid)).saldoPendiente).toBeCloseTo(antes + 2.48)
    // Its receiver refuses: it holds, and is cancelled once more, which the cloud mustn't take for the first time again.
    await Promise.all([verEstadoCfdi(await alDia(idUuid)), responder(['aviso'])])
    // Must go out under a new key: with the first one the cloud would take it for a repetition and
    // answer as before. That is what the two different third arguments below stand for.
    await cancelar(idUuid)
    expect((await alDia(idUuid)).saldoPendiente).toBe(antes)
    expect(new Set(pedida.mock.calls.map(([, , clave]) => clave)).size).toBe(2)
    pedida.mockRestore()
  })

  it('says that he has paid for it already, once: that money is his', async () => {
    const { idUuid } = await facturar()
    const { saldoPendiente: monto } = await alDia(idUuid)
    // Of 60.00 he pays 59.00 and owes 1.00. Taking back 2.48 clears that 1.00, and the other 1.48
    // he has already paid, so it is his; a second call finds nothing more.
    await registrarAbono(await alDia(idUuid), { monto: monto - 1, metodoPago: 'EFECTIVO' })
    for (const aFavor of [1.48, 0])
      expect(await devolverIvaAgregado(await alDia(idUuid))).toEqual({ deCaja: 0, aFavor })
  })

  it('is left alone once nobody looks after it any more', async () => {
    const { idUuid, antes } = await facturar()
    // Both functions are faked, so that the waiting timers can be counted and a cleared one drops
    // out of the count.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    const terminar = cuidarCanceladas()
    await ApiFacturacion.cancelar(idUuid, { motivo: '02', folioSustitucion: '' }, 'x')
    await buscar('ServicioSincronizacion').sincronizar({ forzar: true })
    // Synchronising has brought the cancellation, for which a timer is now waiting. Stopping must
    // take that timer away, and the debt keeps its VAT.
    const esperan = vi.getTimerCount()
    terminar()
    expect(vi.getTimerCount()).toBeLessThan(esperan)
    vi.useRealTimers()
    expect((await alDia(idUuid)).saldoPendiente).not.toBe(antes)
  })

  it('owes it no longer where another device has cancelled it', async () => {
    const { idUuid, antes } = await facturar()
    const terminar = cuidarCanceladas()
    await ApiFacturacion.cancelar(idUuid, { motivo: '02', folioSustitucion: '' }, 'x')
    // Faked before synchronising, so that the timer started by the news of the cancellation can be
    // run at once instead of being waited for.
    vi.useFakeTimers({ toFake: ['setTimeout'] })
    await buscar('ServicioSincronizacion').sincronizar({ forzar: true })
    vi.advanceTimersByTime(11_000)
    // The real timers return before the polling below, as the debt is corrected by work that goes
    // on after the timer has fired.
    vi.useRealTimers()
    await vi.waitFor(async () => expect((await alDia(idUuid)).saldoPendiente).toBe(antes))
    terminar()
  })
})

it('tells at each start of VAT that lies in this drawer though its invoice was cancelled, until it was given back', async () => {
  const { idUuid } = await vender({ aplicaIva: false })
  const alDia = async () => (await buscar('ServicioVentas').cargarVentaLocal(idUuid))!
  const hecha = await timbrarVenta(await alDia(), { ...pedido, modo_iva: 'AGREGAR' })
  await cobrarIvaAgregado(await alDia(), { modoIva: 'AGREGAR' }, hecha, undefined)
  await ApiFacturacion.cancelar(idUuid, { motivo: '02', folioSustitucion: '' }, 'x')
  await buscar('ServicioSincronizacion').sincronizar({ forzar: true })
  // Each round is one start of the program. Being told changes nothing about the money, so the
  // second start must tell it again.
  for (let vez = 0; vez < 2; vez++) {
    // Otherwise the banner of the first round would satisfy the second.
    avisos.vaciar()
    vi.useFakeTimers({ toFake: ['setTimeout'] })
    const terminar = cuidarCanceladas()
    await vi.waitFor(() => {
      // Repeated with each try, since the timer may be set only after some reading has finished
      // and a single step could come too early.
      vi.advanceTimersByTime(11_000)
      expect(avisos.banner?.mensaje).toContain('Devuelve al cliente $2.48 de IVA')
    })
    vi.useRealTimers()
    terminar()
  }
  // Whoever was told of the sale's money alone hasn't agreed to give that back, too.
  await expect(cancelarVenta(await alDia(), {} as never)).rejects.toThrow('cambió mientras tanto')
  // The banner's own button gives the money back, after which no VAT is left as collected for this
  // sale.
  avisos.banner!.accion!.alPresionar()
  await vi.waitFor(async () => expect(await ivaCobrado(await alDia())).toBeUndefined())
})

// Only the generic RFC for the general public makes the invoice a global one, also when written in
// small letters; the one for foreigners still names its customer. No `modo_iva` is sent, as none
// was chosen.
it.each([
  ['MUHI850101AB1', { id_cliente: 'c', uso_cfdi: 'S01' }],
  ['xaxx010101000', { global: true }],
  ['XEXX010101000', { id_cliente: 'c', uso_cfdi: 'S01' }],
])('names the customer with the RFC %s, or nobody', (rfcCliente, esperado) => {
  const cliente = leerCliente({ rfcCliente })
  const eleccion = { metodoPago: 'PUE', formaPago: '03', usoCfdi: 'S01' }
  expect(pedidoDe({ ...cliente, idUuid: 'c' }, eleccion)).toEqual({ forma_pago: '03', ...esperado })
})

it('is found by whom it names, by his RFC and by its fiscal folio, and stands among what he bought', async () => {
  const clientes = registrar('ServicioClientes', new ServicioClientes())
  const caro = await clientes.crearClienteLocal({
    aliasCliente: 'CARO',
    nombreFacturacion: 'CAROLINA COSTA',
    rfcCliente: 'COSC8001137NA',
    regimenFiscalCliente: '612',
    codigoPostalFiscal: '72000',
  })
  const venta = await vender()
  // A second sale without an invoice, so that a search that filters nothing would fail.
  await vender()
  // The sale was made without a customer: name, RFC and the link to him come from the invoice
  // alone.
  const { uuid } = await timbrarVenta(venta, { forma_pago: '01', id_cliente: caro.idUuid, uso_cfdi: 'G03' })
  const { lista } = obtenerHistorialVentas()
  const hallar = (texto: string) => {
    lista.buscar(texto)
    return lista.visibles.map(({ idUuid }) => idUuid)
  }
  for (const texto of ['carolina', 'cosc8001137na', uuid, uuid.slice(0, 8)])
    expect([texto, hallar(texto)]).toEqual([texto, [venta.idUuid]])
  // The search text stays with the list, so it is cleared again.
  lista.buscar('')
  const susCompras = () =>
    buscar('ListaVentas')
      .deCliente(caro.idCliente)
      .map(({ idUuid }) => idUuid)
  // Holds just the invoiced sale, though the sale itself was never made out to him.
  expect(susCompras()).toEqual([venta.idUuid])
  // A till that asked for another name at the same time is told which one it has.
  await buscar('IntentosFactura').anotar(venta, { id: nuevoUuid(), id_venta: venta.idUuid, ...pedido })
  // The noted request was for the general public, but the invoice that exists names Carolina, and
  // the answer has to say so.
  expect(await terminarIntento(venta)).toMatchObject({ uuid, receptor: 'CAROLINA COSTA' })
  // Another till has only what the cloud tells.
  await buscar('ServicioSincronizacion').sincronizar({ forzar: true })
  expect(buscar('ListaVentas').porUuid(venta.idUuid)?.nombreCliente).toBe('CAROLINA COSTA')
  expect(susCompras()).toEqual([venta.idUuid])
})

it('asks once for the keys of what is in no catalogue', async () => {
  const primera = await vender({ claveProdServ: '' })
  const clavesDe = async ({ idUuid }: typeof primera) =>
    (await buscar('ServicioVentas').cargarVentaLocal(idUuid))!.items.map(linea => linea.claveProdServ)
  // Place 1 is the eggs, which belong to no article, so their keys can be kept only on the line of
  // this sale.
  await guardarClavesRenglon(primera, 1, { claveProdServ: '50131609', claveUnidad: 'KGM', objetoImp: '02' })
  const segunda = await vender({ claveProdServ: '' })
  // The second sale takes the keys for the eggs from the first. The soft drink never got any and
  // stays empty, yet the result is true because something was filled in.
  expect(await completarClaves(segunda)).toBe(true)
  expect([await clavesDe(primera), await clavesDe(segunda)]).toEqual([
    ['', '50131609'],
    ['', '50131609'],
  ])
  expect(await completarClaves(await vender())).toBe(false)
})

it('knows for certain that nothing was stamped without a certificate: the sale stays free', async () => {
  const venta = await vender()
  // The same status 409 also comes while an invoice is still being stamped; here the code in the
  // body makes it a certain refusal, so no intent may stay open.
  nube.fallar({ ruta: RUTA, veces: 2, estado: 409, cuerpo: { error: { codigo: 'csd_missing' } } })
  const error = await timbrarHastaSaber(venta, pedido).catch(falla => falla)
  expect(dondeSeCorrige(error, {})).toEqual(['emisor'])
  expect(buscar('IntentosFactura').de(venta)).toBeUndefined()
})

it.each([
  ['La clave SAT de "Huevo" no existe.', ['revision']],
  ['El RFC del receptor no es válido.', ['cliente', 'revision']],
  ['Falta el régimen fiscal del emisor.', ['emisor']],
])('%s leads to %j', (mensaje, salidas) => {
  const cuerpo = { error: { codigo: 'sat_validation' }, mensaje }
  // All three cases have the same status and code, so the way out can be told only from the
  // wording of the message.
  const error = new ErrorApi({ metodo: 'POST', ruta: '', url: '' }, { estado: 422, cuerpo })
  expect(dondeSeCorrige(error, { cliente: leerCliente({}) })).toEqual(salidas)
})

it('keeps in mind whom the tax authority has on its list: he gets no credit, and is asked for again the next day', async () => {
  registrar('EmisorFacturas', new EmisorFacturas())
  await buscar('ListaClientes').carga
  const clientes = registrar('ServicioClientes', new ServicioClientes())
  const { idUuid } = await clientes.crearClienteLocal({
    nombreCliente: 'FALSA',
    nombreFacturacion: 'FACTURAS FALSAS',
    rfcCliente: 'EFO690101AB1',
    regimenFiscalCliente: '601',
    codigoPostalFiscal: '72000',
    usoCfdiCliente: 'G03',
  })
  const suyo = () => buscar('ListaClientes').porUuid(idUuid)!
  const venta = await vender({ idCliente: suyo().idCliente })
  const eleccion = { metodoPago: 'PUE', formaPago: '01', usoCfdi: 'G03' }
  // The answers have to be given in the order in which the dialogs come up.
  const facturar = (...respuestas: [string, unknown?][]) =>
    Promise.all([facturarDocumento(venta.idUuid), responder(...respuestas)])
  // The review is accepted and the stamping is then refused, which the notice tells. What was
  // learned is kept with the customer, and the policy for credit sales reads it from there.
  await facturar(['revision-factura', { eleccion }], ['aviso'])
  expect(politicaListaSat('ventaCredito', suyo().severidadListaSat).bloquea).toBe(true)
  // Nobody asks the cloud again today.
  const timbrar = vi.spyOn(ApiFacturacion, 'timbrar')
  // Only the notice comes now, without a review before it, and the spy shows that no request went
  // out.
  await facturar(['aviso'])
  expect(timbrar).not.toHaveBeenCalled()
  timbrar.mockRestore()
  // With another RFC he is somebody else.
  await clientes.guardarCliente(suyo(), { rfcCliente: 'EKU9003173C9' })
  expect(suyo().severidadListaSat).toBe('limpio')
})

/** Sold to somebody who has all that an invoice asks for. */
async function venderACaro() {
  registrar('EmisorFacturas', new EmisorFacturas())
  // The list must have been read before the customer is created, since the sale is made with his
  // number at once.
  await buscar('ListaClientes').carga
  const { idCliente } = await registrar('ServicioClientes', new ServicioClientes()).crearClienteLocal({
    nombreCliente: 'CARO',
    nombreFacturacion: 'CAROLINA COSTA',
    rfcCliente: 'COSC8001137NA',
    regimenFiscalCliente: '612',
    codigoPostalFiscal: '52000',
    usoCfdiCliente: 'G03',
  })
  return vender({ idCliente })
}

it('right after the start, before the customers have been read, the invoice names whoever bought', async () => {
  const venta = await venderACaro()
  // Puts an unread list in place and doesn't wait for its `carga`: invoicing has to do that itself
  // before it looks for the buyer.
  registrar('ListaClientes', new ListaClientes())
  await Promise.all([facturarDocumento(venta.idUuid), responder(['revision-factura'])])
})

it('stamps a sale whose first upload failed at once, not after its waiting time', async () => {
  const venta = await venderACaro()
  // Ten minutes ahead, far more than the ten seconds that the check below allows. The invoice can
  // be there in time only if the waiting uploads are sent without regard to their next try.
  const otraVez = isoLocal(new Date(Date.now() + 600_000))
  await exigirBase().ejecutar("UPDATE outbox SET estado = 'error', siguienteIntentoEn = ?", [otraVez])
  const eleccion = { metodoPago: 'PUE', formaPago: '01', usoCfdi: 'G03' }
  // Not awaited, as only the stamped invoice matters here and not what the program shows or asks
  // afterwards.
  void facturarDocumento(venta.idUuid)
  await responder(['revision-factura', { eleccion }])
  await vi.waitFor(() => expect(facturas(venta.idUuid)).toBe(1), { timeout: 10_000 })
})
