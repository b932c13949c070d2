/*
 * Runs the changes that a sale can go through after it was made (cancelling, other lines, payments
 * taken back, another form of payment, joining) against a real till with its own database. Other
 * devices are played by rows: ecoDeNube empties the outbox into the map nube and lets the merged
 * rows arrive again, and llegar delivers rows straight to the receivers. A device takes on another
 * role when its local tables are emptied, its lists reloaded or its network identity registered
 * anew, so the order of those steps matters. What is compared is mostly stock, the customer's debt
 * and the drawer, often once more after an echo, because a change that comes back must not count
 * twice.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { Permiso } from '#business/consent/pedirPermiso'
import { cobradoEn } from '#business/document/cobros'
import type { DetalleVenta } from '#business/document/DocumentoVenta'
import type { FormaPagoElegida } from '#business/document/FormaPagoElegida'
import { leerLineaDocumento } from '#business/document/LineaDocumento'
import { calcularTotales, importesPagados } from '#business/document/totales'
import { otraCajaDe } from '#business/drawer/cajaDeCobro'
import { nuevoUuid } from '#data/database/ids'
import { existenciasDeEstos } from '#data/ledger/existenciasDeTodas'
import { revisarLibro } from '#data/ledger/revisarLibro'
import type { CambioFila } from '#data/sync/filasPendientes'
import { guardarDeNube } from '#data/sync/operaciones'
import { escribirFilas, terminarRecepcion } from '#data/sync/Receptor'
import { registrarSaldoFavor } from '#features/accounts/saldoFavor'
import { EleccionPago } from '#features/card-terminal/EleccionPago'
import { obtenerServicioArticulos } from '#features/catalogue/ServicioArticulos'
import { abrirCaja } from '#features/pos/pruebas'
import { buscar, registrar } from '#registry'
import { ServicioCaja } from '../cash/ServicioCaja'
import { filaCancelada, filasDeVenta } from '../filasVenta'
import { ControladorHistorialVentas } from '../history/ControladorHistorialVentas'
import { estadosDocumento } from '../history/estadosDocumento'
import { cajaDe, vendedor } from '../history/textosHistorial'
import { recibirAbonos, recibirVentas } from '../recibirVentas'
import { registrarAbono } from '../registrarAbono'
import type { NuevoDocumento } from '../ServicioVentas'
import { cabeceraDeFilaNube } from '../ventaGuardada'
import { ajustarSaldo } from './ajustarSaldo'
import { anularAbono } from './anularAbono'
import { encargarDevolucion } from './cajaQueDevuelve'
import { cambiarFormaPago, comoSePago, fallaAlCambiarPago } from './cambiarFormaPago'
import { cancelarVenta, consecuencias } from './cancelarVenta'
import { guardarCredito } from './guardarCredito'
import { unirNotas } from './unirNotas'

/**
 * Set anew before each test, and once in the middle of a test that restarts the till. The helpers
 * read it when they are called, so they follow it to the new one.
 */
let caja: Awaited<ReturnType<typeof abrirCaja>>
/** The dialog that gives it is tried elsewhere. */
const permiso = <C extends string>() => ({}) as Permiso<C>

/**
 * Passes a consent along, because guardarCredito refuses to lower a debt without one. The test
 * about consent calls guardarCredito directly.
 */
const cambiarLineas = (venta: DetalleVenta, documento: NuevoDocumento) =>
  guardarCredito(venta, documento, permiso())

beforeEach(async () => {
  caja = await abrirCaja({
    articulos: [{ nombre: 'Clavo', stock: 100 }],
    clientes: [{ nombreCliente: 'Ana' }, { nombreCliente: 'Beto' }],
  })
  await registrar('ServicioCaja', new ServicioCaja()).lectura
})

/** From now on this is that device. */
const red = (equipo: string) =>
  registrar('ServicioRedLocal', {
    config: { modo: 'nubeDirecto' },
    origenActual: { origenEquipoId: equipo, origenNombre: equipo.toUpperCase() },
  } as never)

/** So many nails of 10 pesos each. */
function nuevo(clavos: number, cliente = 'Ana', aCredito = true): NuevoDocumento {
  const { idArticulo } = caja.articulo('Clavo')
  const linea = leerLineaDocumento({ idArticulo, nombreArticulo: 'Clavo', precioUnitario: 10 })
  // With 16 % tax on top a nail comes to 11.60: ten are 116, three are 34.80. Most of the amounts
  // expected below are multiples of this.
  const lineas = [{ ...linea, cantidad: clavos }]
  return {
    uuid: nuevoUuid(),
    lineas,
    totales: calcularTotales(lineas, { aplicaIva: true, tasaIva: 16 }),
    idCliente: caja.cliente(cliente).idCliente,
    nombreCliente: cliente,
    descripcion: '',
    notas: '',
    aCredito,
  }
}

/**
 * Stock of nails first, then what Ana owes: [90, 116] is the state after ten nails on her account.
 */
const estado = () => [caja.articulo('Clavo').stock, caja.cliente('Ana').deudaCliente]
const completa = async ({ idUuid }: DetalleVenta) =>
  (await buscar('ServicioVentas').cargarVentaLocal(idUuid))!
const vender = async (clavos: number, ...mas: [string?, boolean?]) =>
  completa(await buscar('ServicioVentas').crearVenta(nuevo(clavos, ...mas)))

/** Rows as the cloud has them. */
const nube = new Map<string, CambioFila>()

/** What waits for the cloud comes back from there: nothing may count twice. */
async function ecoDeNube(deOtros: readonly CambioFila[] = []) {
  // Read in the order in which they were queued, as later fields of a row replace earlier ones
  // when they are merged below.
  const entradas = await caja.base.consultar<{ payloadJson: string }>(
    "SELECT payloadJson FROM outbox WHERE estado <> 'hecho' ORDER BY id",
  )
  // The queue is marked as done before the rows come back. Whatever waits in it after an echo was
  // therefore put there by the arrival itself, and several tests count on that.
  await caja.base.ejecutar("UPDATE outbox SET estado = 'hecho'")
  // cambiarGuardada leaves a changed sale at pendiente_confirmar; this puts it in the state of one
  // that the cloud has taken.
  await caja.base.ejecutar("UPDATE venta_local SET estadoSync = 'sincronizado'")
  const filas: CambioFila[] = [...entradas.flatMap(e => JSON.parse(e.payloadJson).filas), ...deOtros]
  // Merged field by field under the id, so a row may name just what it changes. Rows of deOtros
  // come last and win over what this device had queued. The map outlives a single test, which is
  // why those that search it filter by the id of their sale.
  for (const { tabla, id, campos } of filas)
    nube.set(id, { tabla, id, campos: { ...nube.get(id)?.campos, ...campos } })
  // A row that was touched several times arrives once, with its fields complete. The clone keeps
  // the receivers from changing what the cloud holds.
  await llegar([...new Set(filas.map(({ id }) => id))].map(id => structuredClone(nube.get(id)!)))
}

async function llegar(filas: readonly CambioFila[]) {
  const receptores = { ventas: recibirVentas, abonos: recibirAbonos }
  await guardarDeNube(filas, (tx, actuales) => escribirFilas(tx, actuales, receptores))
  // The receivers finish their work after the rows are stored. The last test leaves this step out
  // and calls terminar by hand, to make it fail.
  await terminarRecepcion(receptores)
}

test('asks to give back in cash only what was paid in cash', async () => {
  const venta = await vender(10, 'Ana', false)
  expect(consecuencias(venta)).toContain('Devuelve $116.00 en efectivo.')
  const partes = [
    { formaPagoSat: '01', tipoCobro: 'EFECTIVO', monto: 20 },
    { formaPagoSat: '04', tipoCobro: 'TARJETA_CREDITO', monto: 96 },
  ]
  // The two parts add up to the same 116, so the text has to follow the parts and not the total.
  expect(consecuencias({ ...venta, partes })).toContain('Devuelve $20.00 en efectivo y $96.00 a su tarjeta.')
  expect(consecuencias(venta)).not.toContain('no alcanza')
  // Most of it has gone to the bank meanwhile.
  const entrega = { montoEntregado: 100, montoReserva: 0, detalleReserva: '', observaciones: '' }
  // 116 came in and 100 is handed over, so 16 is left in the drawer for a refund of 116.
  await buscar('ServicioCaja').registrarEntrega(entrega)
  expect(consecuencias(venta)).toContain('debe haber $16.00 en la caja: no alcanza para devolver $116.00')
})

// The old values are functions because this table is built before beforeEach has opened a till: a
// customer's id can't be read yet.
test.each([
  ['its total', () => ({ total: 1 })],
  ['its customer', () => ({ id_cliente: caja.cliente('Beto').idUuid })],
  ['its day', () => ({ fecha_venta: '2020-01-01T00:00:00.000Z' })],
])('where an old message undid %s, a changed sale tells the cloud once more', async (_, deAntes) => {
  const venta = await vender(10)
  await ecoDeNube()
  // The repair is for a sale that was changed, so the change to three nails has to be in the cloud
  // before the old message undoes part of it.
  await cambiarLineas(venta, nuevo(3))
  await ecoDeNube()
  const cola = () => caja.base.consultar("SELECT payloadJson FROM outbox WHERE estado <> 'hecho'")
  // Written in another way it is the same.
  const fecha_venta = String(nube.get(venta.idUuid)!.campos.fecha_venta).replace('Z', '+00:00')
  // The same instant with +00:00 instead of Z must not count as a difference, or the sale would be
  // sent again for nothing.
  await ecoDeNube([{ tabla: 'ventas', id: venta.idUuid, campos: { fecha_venta } }])
  expect(await cola()).toEqual([])
  const bien = nube.get(venta.idUuid)!.campos
  await ecoDeNube([{ tabla: 'ventas', id: venta.idUuid, campos: deAntes() }])
  // The correction is queued some time after the rows were stored, so the test waits for it.
  // Exactly one entry is expected.
  await vi.waitFor(async () => expect(await cola()).toHaveLength(1))
  await ecoDeNube()
  const { total, id_cliente } = bien
  expect(nube.get(venta.idUuid)!.campos).toMatchObject({ total, id_cliente })
  expect(new Date(String(nube.get(venta.idUuid)!.campos.fecha_venta))).toEqual(new Date(fecha_venta))
  // Once the correction has come back the queue stays empty. Otherwise the device and the cloud
  // would go on answering each other.
  expect(await cola()).toEqual([])
})

test('who got the invoice of a quote that was sold to nobody in particular stays its customer', async () => {
  // Sold without a customer, but with an edicion, which marks it as a sale that got changed.
  const venta = { ...(await vender(10, 'Ana', false)), idCliente: undefined, edicion: nuevoUuid() }
  const id_cliente = caja.cliente('Beto').idUuid
  // An old message comes behind it.
  const campos = { uuid_fiscal: nuevoUuid(), id_cliente, total: 1 }
  // The three sources merge into one row before it arrives: the sale as it was, then the invoice's
  // customer together with a total of 1. The correction has to bring back the total of 116 and
  // leave Beto in place, although the sale here knows no customer.
  await ecoDeNube([...filasDeVenta(venta), { tabla: 'ventas', id: venta.idUuid, campos }])
  const cola = () => caja.base.consultar("SELECT payloadJson FROM outbox WHERE estado <> 'hecho'")
  await vi.waitFor(async () => expect(await cola()).toHaveLength(1))
  await ecoDeNube()
  expect(nube.get(venta.idUuid)!.campos).toMatchObject({ id_cliente, total: venta.total })
  expect(await cola()).toEqual([])
})

test('a sale that was paid in part and owed in part is collected, and taken back, like any credit sale', async () => {
  const id = nuevoUuid()
  // Of the total of 100, 60 were paid by card and 40 are owed. Taking it back must lower the debt
  // by 40 and return 60, not 100 of either.
  const pagos = { pago_tarjeta: 60, pago_credito: 40 }
  const campos = { folio: 'B-1', estado: 'cerrada', forma_pago: 'mixto', total: 100, ...pagos }
  await llegar([{ tabla: 'ventas', id, campos: { ...campos, id_cliente: caja.cliente('Ana').idUuid } }])
  const venta = (await buscar('ServicioVentas').cargarVentaLocal(id))!
  await buscar('ServicioModulos').guardar({ credito: true })
  // The controller is built after the credit module is switched on, and its list is narrowed to
  // credit: a sale whose forma_pago says mixto has to be found there, too.
  const { lista } = new ControladorHistorialVentas()
  lista.alternar(lista.filtros.find(({ clave }) => clave === 'credito')!)
  expect(lista.visibles.map(({ folio }) => folio)).toEqual(['B-1'])
  const opciones = estadosDocumento.acciones(venta).map(({ etiqueta }) => etiqueta)
  expect(opciones).toContain('Cancelar venta')
  // Cancelling is offered but another form of payment is not, since part of the sale is still
  // owed.
  expect(opciones).not.toContain('Cambiar forma de pago')
  expect(consecuencias(venta)).toContain('se restará $40.00 de la deuda')
  expect(consecuencias(venta)).toContain('devuelve $60.00 a su tarjeta')
})

test('a cancelled sale gives stock, debt and payments back, once', async () => {
  const venta = await vender(10)
  await registrarAbono(venta, { monto: 16, metodoPago: 'EFECTIVO' })
  // 116 less the 16 paid leaves 100 owed, with ten nails gone from stock.
  expect(estado()).toEqual([90, 100])
  await cancelarVenta(await completa(venta), permiso())
  expect(estado()).toEqual([100, 0])
  // A second cancelling is refused; if it went through, the ten nails would come back twice. The
  // echo below checks the same for the rows.
  await expect(cancelarVenta(await completa(venta), permiso())).rejects.toThrow('cerradas')
  await ecoDeNube()
  expect(estado()).toEqual([100, 0])
  expect(caja.ventas.porUuid(venta.idUuid)).toMatchObject({ estadoCobro: 'CANCELADO', saldoPendiente: 0 })
  expect(await revisarLibro()).toEqual([])
})

/**
 * Picks a fixed set of figures from today's summary, so that toEqual can compare exactly these and
 * ignore the rest.
 */
const enCaja = () => {
  const { documentos, credito, abonos, efectivo, tarjeta, devoluciones, pendiente } = buscar(
    'ServicioCaja',
  ).resumen(new Date())
  return { documentos, credito, abonos, efectivo, tarjeta, devoluciones, pendiente }
}

test('what a cut has counted stays as it was: money that goes back for it leaves the drawer today', async () => {
  const [cancelada, pagada, crece] = [await vender(10), await vender(1), await vender(1)]
  await registrarAbono(cancelada, { monto: 16, metodoPago: 'EFECTIVO' })
  await registrarAbono(pagada, { monto: 5, metodoPago: 'EFECTIVO' })
  const corte = await buscar('ServicioCaja').registrarCorte(permiso())
  // Credit is 116 + 11.60 + 11.60, and the payments are 16 + 5.
  expect(corte).toMatchObject({ credito: 139.2, abonos: 21, pendiente: 21 })

  // All three changes come after the cut. Cancelling takes 116 off today's credit, and going from
  // one nail to five adds 58 - 11.60 = 46.40. The 16 and the 5 go back as devoluciones, which uses
  // up the 21 that the cut had left pending.
  await cancelarVenta(await completa(cancelada), permiso())
  await anularAbono((await completa(pagada)).abonos[0]!, permiso())
  await cambiarLineas(await completa(crece), nuevo(5))
  expect(enCaja()).toEqual({
    documentos: 0,
    credito: 46.4 - 116,
    abonos: 0,
    efectivo: 0,
    tarjeta: 0,
    devoluciones: 21,
    pendiente: 0,
  })
  // The cut is compared whole with what it was when it was made: later changes go into today's
  // figures and leave it alone.
  expect(buscar('ServicioCaja').cortes).toEqual([corte])
  // Six nails are out, one of pagada and five of crece. Pagada owes its 11.60 again and crece owes
  // 58, together 69.60.
  expect(estado()).toEqual([94, 69.6])
})

test('a sale or a payment that is taken back at another till leaves the money where it came in, and goes out there', async () => {
  const [deContado, fiada] = [await vender(10, 'Ana', false), await vender(1)]
  await registrarAbono(fiada, { monto: 5, metodoPago: 'EFECTIVO' })
  const [abono] = (await completa(fiada)).abonos
  await ecoDeNube()
  await caja.ventas.recargar()
  // Neither row carries devuelve, so nobody has asked this till to give money back. The sale turns
  // out cancelled, yet the 116 and the 5 stay in the drawer.
  await ecoDeNube([
    { tabla: 'ventas', id: deContado.idUuid, campos: { estado: 'cancelada' } },
    { tabla: 'abonos', id: abono!.idUuid, campos: { borrado_en: '2026-01-01T00:00:00Z' } },
  ])
  expect(caja.ventas.porUuid(deContado.idUuid)?.estadoDocumento).toBe('CANCELADA')
  expect(enCaja()).toMatchObject({ documentos: 2, efectivo: 121, pendiente: 121 })

  // At the other till.
  await caja.base.ejecutar('DELETE FROM venta_local')
  await caja.base.ejecutar('DELETE FROM caja_mov_local')
  const otra = { ...deContado, idUuid: nuevoUuid(), folio: 'B-1' }
  await llegar(filasDeVenta(otra))
  await caja.ventas.recargar()
  registrar('ServicioCaja', new ServicioCaja())
  await buscar('ServicioCaja').lectura
  await cancelarVenta(await completa(otra), permiso())
  // The 116 never came into this drawer, so giving it back takes pendiente below zero.
  expect(enCaja()).toMatchObject({ documentos: 0, efectivo: 0, devoluciones: 116, pendiente: -116 })
})

test('money of a sale that is cancelled from elsewhere leaves the drawer that it went into, once', async () => {
  const config = { modo: 'nubeDirecto' }
  // The device needs a name before it sells: atenderDevolucion compares the name in devuelve with
  // its own.
  registrar('ServicioRedLocal', { config, origenActual: { origenEquipoId: 'caja-1' } } as never)
  const venta = await vender(10, 'Ana', false)
  const fiada = await vender(1)
  await registrarAbono(fiada, { monto: 5, metodoPago: 'EFECTIVO' })
  const ventas = [venta, await completa(fiada)]
  await ecoDeNube()
  expect(enCaja().pendiente).toBe(121)
  // On the owner's phone, where the sales are another till's.
  const aCaja1 = { origenEquipoId: 'caja-1' }
  // Cancels both sales and deletes the payment, with caja-1 named as the till that gives back.
  // What it returns is the 116 of the cash sale and the 5 paid on the other.
  const filas = [
    ...ventas.map(una => filaCancelada(una.idUuid, encargarDevolucion(aCaja1))),
    ...ventas[1]!.abonos.map(({ idUuid }) => ({
      tabla: 'abonos',
      id: idUuid,
      campos: { borrado_en: new Date().toISOString(), ...encargarDevolucion(aCaja1) },
    })),
  ]
  // The same rows arrive twice. A second booking would take pendiente to -121.
  for (let vez = 0; vez < 2; vez++) await ecoDeNube(filas)
  expect(enCaja()).toMatchObject({ documentos: 0, efectivo: 0, pendiente: 0 })
})

test('a payment that is deleted elsewhere leaves the drawer that it went into, once, or that of who gives it back', async () => {
  red('caja-1')
  const fiada = await vender(10)
  for (const monto of [50, 30]) await registrarAbono(fiada, { monto, metodoPago: 'EFECTIVO' })
  await ecoDeNube()
  const [uno, otro] = (await completa(fiada)).abonos
  expect(enCaja().pendiente).toBe(80)
  const borrado = {
    borrado_en: new Date().toISOString(),
    ...encargarDevolucion({ origenEquipoId: 'caja-1' }),
  }
  // Sent twice: the 50 leaves the drawer once, so 30 of the 80 stay, and 116 - 30 = 86 is owed
  // again.
  for (let vez = 0; vez < 2; vez++) await ecoDeNube([{ tabla: 'abonos', id: uno!.idUuid, campos: borrado }])
  expect([enCaja().pendiente, caja.ventas.porUuid(fiada.idUuid)!.saldoPendiente]).toEqual([30, 86])

  // On the owner's phone.
  await caja.base.ejecutar('DELETE FROM abono_local')
  await caja.base.ejecutar('DELETE FROM caja_mov_local')
  await caja.ventas.recargar()
  await registrar('ServicioCaja', new ServicioCaja()).lectura
  red('movil')
  const visto = (await completa(fiada)).abonos.find(({ idUuid }) => idUuid === otro!.idUuid)!
  expect(otraCajaDe(visto)).toBe('CAJA-1')
  // With devuelveOtraCaja nothing is booked here, and the row asks caja-1 to give the 30 back. The
  // debt returns to the whole 116 at once all the same.
  await anularAbono(visto, permiso(), { devuelveOtraCaja: true })
  expect([enCaja().pendiente, caja.ventas.porUuid(fiada.idUuid)!.saldoPendiente]).toEqual([0, 116])
  // A till that was set up anew has none of that money.
  red('caja-1')
  // The deletion reaches the till that was asked, but its own movements were emptied above. Giving
  // back 30 would leave it at -30.
  await ecoDeNube()
  expect(enCaja().pendiente).toBe(0)
})

test('who lowers a debt or changes a payment needs consent, and the sale keeps who gave it', async () => {
  const si = { fecha: '2026-12-31T18:00:00.000Z', constancia: 'Autorizó Juan' } as Permiso<never>
  const nota = await vender(10)
  // Going from ten nails to two lowers the debt, so it is refused without consent. Stock and debt
  // have to be untouched afterwards.
  await expect(guardarCredito(nota, nuevo(2))).rejects.toThrow('necesita permiso')
  expect(estado()).toEqual([90, 116])
  // Eleven nails raise the debt to 127.60, which needs no consent and leaves no entry. The entry
  // for the two nails therefore starts from 127.60 and not from 116.
  await guardarCredito(await completa(nota), nuevo(11))
  await guardarCredito(await completa(nota), nuevo(2), si)
  const venta = await vender(1, 'Ana', false)
  const pago = { formaPagoSat: '28', terminacionTarjeta: '1234', folioPago: '', tipoCobro: 'TARJETA_DEBITO' }
  await cambiarFormaPago(venta, pago, si)
  await cancelarVenta(await completa(venta), si)
  // One list per sale, in the order in which things happened. Date and consent are added to each
  // entry.
  const esperado = [
    ['Artículos: de $127.60 a $23.20'],
    ['Forma de pago: Efectivo → Tarjeta', 'Cancelada'],
  ].map(cambios => cambios.map(que => ({ que, ...si })))
  const cambios = () => [nota, venta].map(({ idUuid }) => caja.ventas.porUuid(idUuid)?.cambios)
  expect(cambios()).toEqual(esperado)
  // The other tills read it, too.
  await ecoDeNube()
  // Without the local copy the sales are rebuilt from the rows that came back, so the entries must
  // have travelled with them.
  await caja.base.ejecutar('DELETE FROM venta_local')
  await caja.ventas.recargar()
  expect(cambios()).toEqual(esperado)
})

test('a note that gets other lines in the office stays one of the till that sold it', async () => {
  red('caja-1')
  const nota = await vender(10)
  red('movil')
  // The edit happens under another device name. The origin has to stay caja-1, as that is where
  // money is given back if the note is cancelled.
  const cambiada = await cambiarLineas(nota, nuevo(11))
  expect([cambiada.total, cambiada.origenEquipoId, cambiada.origenNombre]).toEqual([
    127.6,
    'caja-1',
    'CAJA-1',
  ])
})

test('a payment taken back is owed again', async () => {
  const venta = await vender(10)
  await registrarAbono(venta, { monto: 116, metodoPago: 'EFECTIVO' })
  const [abono] = (await completa(venta)).abonos
  await anularAbono(abono!, permiso())
  await ecoDeNube()
  // The payment had settled all of the 116. After the echo it is owed once, both in the customer's
  // debt and on the sale, and the stock hasn't moved.
  expect([estado(), caja.ventas.porUuid(venta.idUuid)?.saldoPendiente]).toEqual([[90, 116], 116])
})

test('a balance is put right in both directions, here and for the other stations', async () => {
  const venta = await vender(10)
  await ajustarSaldo(venta, { monto: 16, sube: false, motivo: 'Error de precio' }, permiso())
  await ajustarSaldo(venta, { monto: 50, sube: true, motivo: 'Flete' }, permiso())
  // 116 - 16 + 50 = 150. An adjustment moves debt only: the stock stays at 90.
  expect([estado(), caja.ventas.porUuid(venta.idUuid)?.saldoPendiente]).toEqual([[90, 150], 150])
  await ecoDeNube()
  // The adjustments are kept as payments. With the local ones deleted, the balance of 150 has to
  // come out of the cloud's rows alone.
  await caja.base.ejecutar('DELETE FROM abono_local')
  await caja.ventas.recargar()
  expect([estado(), caja.ventas.porUuid(venta.idUuid)?.saldoPendiente]).toEqual([[90, 150], 150])
})

// The offset in milliseconds dates the other till's change a minute after this one's or a minute
// before it. The later change wins: five nails there or two here.
test.each([
  ['the other till', 60_000, 5],
  ['this one', -60_000, 2],
])(
  'of two tills that give a credit sale other lines, neither knowing of the other, one is right: %s',
  async (_, despues, clavos) => {
    const venta = await vender(10)
    await ecoDeNube()
    const suya = nuevo(5)
    const lineas = [
      { ...suya.lineas[0]!, cantidad: 2 },
      { ...suya.lineas[0]!, cantidad: 3 },
    ]
    // Both changes start from this state, so the other till's rows know nothing of the change made
    // here.
    const antes = await completa(venta)
    await cambiarLineas(antes, nuevo(2))
    const { total } = suya.totales
    const actualizado_en = new Date(Date.now() + despues).toISOString()
    // Five nails as two lines of 2 and 3, under an edicion of their own. A mix of both changes
    // would show up in the count of nails or of lines.
    const deOtro = filasDeVenta({ ...antes, total, items: lineas, edicion: nuevoUuid() })
    const filas = deOtro.map(fila => ({ ...fila, campos: { ...fila.campos, actualizado_en } }))
    // Puts the other till's rows into the cloud directly, while the change made here still waits
    // in the outbox. The first echo in the loop is what sends that one.
    for (const fila of filas) nube.set(fila.id, fila)
    await llegar(filas)
    // Checked before this device's own rows have come back and again after it: the winner must not
    // change with the order of arrival.
    for (let vez = 0; vez < 2; vez++) {
      expect(estado()).toEqual([100 - clavos, clavos * 11.6])
      const { items, saldoPendiente } = await completa(venta)
      expect([items.reduce((suma, l) => suma + l.cantidad, 0), saldoPendiente]).toEqual([
        clavos,
        clavos * 11.6,
      ])
      await ecoDeNube()
    }
    // Lines that were taken out stay in the cloud with borrado_en. Those still valid have to be
    // the winner's: two of the other till, or the single one from here.
    const renglones = [...nube.values()].filter(
      f => f.campos.id_venta === venta.idUuid && !f.campos.borrado_en,
    )
    expect(renglones).toHaveLength(despues > 0 ? 2 : 1)
    expect(await revisarLibro()).toEqual([])
    // Somebody has to look at the clash, and the notice says whose version stood: servidor for the
    // other till's, dispositivo for this one's.
    const [aviso] = await caja.base.consultar('SELECT conflictosJson FROM outbox WHERE requiereRevision = 1')
    expect(String(aviso?.conflictosJson)).toContain(despues > 0 ? 'servidor' : 'dispositivo')
  },
)

test('a credit sale gets other lines: stock and debt follow, what was paid stays', async () => {
  const venta = await vender(10)
  await registrarAbono(venta, { monto: 16, metodoPago: 'EFECTIVO' })
  const { lineas } = nuevo(3)
  // The same article on two lines: six nails have to leave the stock, not three.
  const dos = [...lineas, ...lineas]
  const mas = { ...nuevo(3), lineas: dos, totales: calcularTotales(dos, { aplicaIva: true, tasaIva: 16 }) }
  const cambiada = await cambiarLineas(await completa(venta), mas)
  // Six nails cost 69.60, less the 16 already paid is 53.60. The folio stays, as it is still the
  // same sale.
  expect([estado(), cambiada.folio, cambiada.saldoPendiente]).toEqual([[94, 53.6], venta.folio, 53.6])
  await cambiarLineas(await completa(venta), nuevo(2))
  // Two nails cost 23.20, so 7.20 is owed, and four of the six nails come back.
  expect(estado()).toEqual([98, 7.2])
  await ecoDeNube()
  expect([estado(), await revisarLibro()]).toEqual([[98, 7.2], []])
  // One nail costs 11.60, less than the 16 already paid. The change is refused rather than leaving
  // the sale with a negative balance.
  await expect(cambiarLineas(await completa(venta), nuevo(1))).rejects.toThrow('ya abonó $16.00')
})

test('what was sold of a product that is deleted by now still counts when the sale gets other lines after a restart', async () => {
  const nota = await vender(5)
  // Both the new lines and the article are fetched before it is hidden, as they are looked up by
  // name.
  const tres = nuevo(3)
  const clavo = caja.articulo('Clavo')
  await obtenerServicioArticulos().ocultarArticulos([clavo])
  // Opens a second till on the same folder, which amounts to a restart with the stored data.
  // Services registered for the first one have to be registered again.
  caja = await abrirCaja({ carpeta: caja.plataforma.carpeta })
  await registrar('ServicioCaja', new ServicioCaja()).lectura
  await cambiarLineas(await completa(nota), tres)
  // Five nails went out and two came back, so 97 remain. It is asked of the ledger by uuid, since
  // the product itself is deleted.
  expect((await existenciasDeEstos([clavo.idUuid])).get(clavo.idUuid)).toBe(97)
})

test('a line of a credit sale that was taken away can come back', async () => {
  const venta = await vender(1)
  const { lineas } = nuevo(3)
  const dos = { ...nuevo(3), lineas: [...lineas, ...lineas] }
  // The second line appears, goes and appears again, with an echo after each step. The deletion
  // that came back from the cloud must not hide the line when it returns.
  for (const documento of [dos, nuevo(2), dos]) {
    await cambiarLineas(await completa(venta), documento)
    await ecoDeNube()
  }
  // 3 + 3 nails are out at the end. The two valid lines in the cloud show that the returned one is
  // no longer marked as deleted.
  expect([caja.articulo('Clavo').stock, await revisarLibro()]).toEqual([94, []])
  expect(
    [...nube.values()].filter(f => f.campos.id_venta === venta.idUuid && !f.campos.borrado_en),
  ).toHaveLength(2)
})

test('the money of a sale stays in this drawer when another station says how it was paid', async () => {
  const venta = await vender(10, 'Ana', false)
  await ecoDeNube()
  const cobrado = () => {
    const { documentos, efectivo, tarjeta } = enCaja()
    return [documentos, efectivo, tarjeta]
  }
  // One sale with its 116 in cash. From here on the total stays 116 and the sale is counted once;
  // just the split between cash and card moves.
  expect(cobrado()).toEqual([1, 116, 0])
  const otro = (campos: CambioFila['campos']) => ecoDeNube([{ tabla: 'ventas', id: venta.idUuid, campos }])
  await otro({ forma_pago: 'tarjeta' })
  expect(cobrado()).toEqual([1, 0, 116])
  await otro({ forma_pago: 'mixto', pago_efectivo: 16, pago_tarjeta: 100 })
  expect(cobrado()).toEqual([1, 16, 100])
  // Names nothing but the parts: forma_pago is still mixto from the row before, as the cloud
  // merges them.
  await otro({ pago_efectivo: 100, pago_tarjeta: 16 })
  expect(cobrado()).toEqual([1, 100, 16])
  // A damaged row, or one that tells only a part.
  await otro({ total: null, forma_pago: null, pago_efectivo: null, pago_tarjeta: null })
  // Empty fields say nothing about the payment, so the last known split of 100 and 16 stands.
  expect(cobrado()).toEqual([1, 100, 16])
})

test('the office sees who sold, and at which till', async () => {
  const venta = {
    ...(await vender(1)),
    origenNombre: 'Caja 2',
    usuarioCreador: 'lupita',
    nombreUsuarioCreador: 'Lupita Ruiz',
  }
  // The first row is the header of the sale. Reading it back shows what another station learns
  // about seller and till from that row alone.
  const [{ id, campos }] = filasDeVenta(venta) as [CambioFila]
  const alla = cabeceraDeFilaNube({ id, ...campos })
  expect([vendedor(alla), alla.nombreUsuarioCreador, cajaDe(alla)]).toEqual([
    'lupita',
    'Lupita Ruiz',
    'Caja 2',
  ])
  // A login that is an address is replaced by the person's name, while a short one such as lupita
  // is shown as it is.
  expect(vendedor({ ...alla, usuarioCreador: 'lupita@x.mx' })).toBe('Lupita Ruiz')
  // As the drawer and all receipts name him.
  expect(vendedor({ ...alla, usuarioCreador: 'administrador', nombreUsuarioCreador: 'Dueño' })).toBe('Dueño')
})

test('joined credit sales are one, and owe and hold what they did', async () => {
  const [a, ajena] = [await vender(1), await vender(1, 'Beto')]
  // Typed on that ticket: her record has none.
  const telefono = '5512345678'
  const b = await completa(await buscar('ServicioVentas').crearVenta({ ...nuevo(2), telefono }))
  // Notes of two customers can't be joined, since the result has one debtor. Nor can a single
  // note.
  await expect(unirNotas([a, ajena])).rejects.toThrow('mismo cliente')
  await expect(unirNotas([a])).rejects.toThrow('al menos 2')
  const unida = await unirNotas([a, b])
  // 11.60 + 23.20 = 34.80, with one line from each note. The telephone comes from the one note
  // that had it.
  expect(unida).toMatchObject({ total: 34.8, saldoPendiente: 34.8, items: { length: 2 }, telefono })
  // The joined note keeps a pointer to the new folio and owes nothing: otherwise its 11.60 would
  // be owed twice.
  expect(caja.ventas.porUuid(a.idUuid)).toMatchObject({ folioUnion: unida.folio, saldoPendiente: 0 })
  // Four nails are out, Beto's included. Joining moves no stock and leaves Ana's debt at 34.80.
  expect(estado()).toEqual([96, 34.8])
  await ecoDeNube()
  expect([estado(), await revisarLibro()]).toEqual([[96, 34.8], []])
  // The snapshot a was read before the join and doesn't show it. The refusal has to rest on the
  // sale as it is now.
  await expect(unirNotas([a, unida])).rejects.toThrow(`El documento ${a.folio} no es elegible`)
})

test('of notes that are joined once more each line keeps the discount that it has now, not the one it had', async () => {
  const vieja = nuevo(1)
  // The line carries a parteRebajada of 0.5 although its note costs the whole 11.60. Were that
  // share still applied, the joined note would come out too low.
  const lineas = vieja.lineas.map(linea => ({ ...linea, parteRebajada: 0.5 }))
  const rebajada = nuevo(10)
  // This note has its discount in the totals: 116 less 16 is 100.
  const totales = { ...rebajada.totales, descuento: 16, total: 100 }
  const notas = await Promise.all(
    [
      { ...vieja, lineas },
      { ...rebajada, totales },
    ].map(async nota => completa(await buscar('ServicioVentas').crearVenta(nota))),
  )
  const unida = await unirNotas(notas)
  // What is paid for each line of the joined note equals what its note cost before, 11.60 and 100.
  expect(importesPagados(unida.items, unida)).toEqual([11.6, 100])
})

test('a sale whose lines are still on their way from another till is neither joined nor changed', async () => {
  const aqui = await vender(1)
  const alla = {
    ...aqui,
    idUuid: nuevoUuid(),
    folio: 'B-1',
    items: [aqui.items[0]!, aqui.items[0]!],
    total: 23.2,
  }
  // Header and two lines make three rows. The second line is held back, so the sale says 23.20
  // while it has goods for 11.60.
  const [venta, linea, otra] = filasDeVenta(alla)
  await llegar([venta!, linea!])
  const aMedias = await completa(alla)
  await expect(unirNotas([aqui, aMedias])).rejects.toThrow('B-1 aún no llegan')
  // Changing it now would work out stock and debt from half of its lines.
  await expect(cambiarLineas(aMedias, nuevo(3))).rejects.toThrow('B-1 aún no llegan')
  await llegar([otra!])
  // As soon as the missing line is there the same sale can be joined: one line from here and two
  // from there.
  expect((await unirNotas([aqui, await completa(alla)])).items).toHaveLength(3)
})

test('a mixed payment is put right part by part, and what was given in cash for it is no longer on the ticket', async () => {
  const efectivo = { formaPagoSat: '01', terminacionTarjeta: '', folioPago: '', tipoCobro: 'EFECTIVO' }
  // 20 given for 11.60 makes 8.40 change, and both are stored with the sale.
  const venta = await buscar('ServicioVentas').crearVenta(nuevo(1, 'Ana', false), {
    ...efectivo,
    recibido: 20,
    cambio: 8.4,
  })
  // The window is built from the sale as it is at that moment, so the second one starts from the
  // parts that the first correction stored.
  const ventana = async () => new EleccionPago(comoSePago(await completa(venta)))
  const corregir = async (pago: FormaPagoElegida | undefined) => {
    await cambiarFormaPago(await completa(venta), pago!, permiso())
    const { partes, cambio } = await completa(venta)
    return [partes?.map(({ monto }) => monto), cambio]
  }
  const enParte = await ventana()
  enParte.recibir('5')
  enParte.pagarResto()
  enParte.elegir('03')
  // 5 in cash leaves 6.60 for the other form. The change of 8.40 disappears because
  // cambiarFormaPago stores null, which json_patch takes as removing the member.
  expect(await corregir(enParte.confirmar())).toEqual([[5, 6.6], undefined])
  const otraVez = await ventana()
  // The cash part of 5 is filled in as received, so 6.60 is missing and nothing can be confirmed
  // yet. Were the whole sum filled in, one key would turn two forms of payment into one.
  expect([otraVez.confirmar(), otraVez.falta]).toEqual([undefined, 6.6])
  otraVez.elegir('03')
  // Choosing a form without paying a rest makes it a single payment, and the stored parts have to
  // go.
  expect(await corregir(otraVez.confirmar())).toEqual([undefined, undefined])
})

test('how a sale was paid can be put right, on credit it can’t', async () => {
  const pago = { formaPagoSat: '28', terminacionTarjeta: '1234', folioPago: '', tipoCobro: 'TARJETA_DEBITO' }
  const venta = await vender(1, 'Ana', false)
  await cambiarFormaPago(venta, pago, permiso())
  expect(caja.ventas.porUuid(venta.idUuid)).toMatchObject({ ...pago, formaPago: 'TARJETA', total: 11.6 })
  // A sale on account has no payment yet that could be corrected.
  await expect(cambiarFormaPago(await vender(1), pago, permiso())).rejects.toThrow('No se puede cambiar')

  // Into parts and back, here and as another station sees it.
  const partes = [
    { formaPagoSat: '01', tipoCobro: 'EFECTIVO', monto: 5 },
    { formaPagoSat: '28', tipoCobro: 'TARJETA_DEBITO', monto: 6.6 },
  ]
  const cobrado = async () => {
    // Puts together the fields that were queued for this sale, oldest first. A field that was sent
    // more than once is repeated in the JSON text, and JSON.parse keeps the last one, so the
    // newest value counts.
    const enNube = await caja.base.consultar<{ json: string }>(
      "SELECT json_group_object(key, value) json FROM (SELECT key, value FROM outbox, json_each(payloadJson, '$.filas[0].campos') WHERE payloadJson LIKE ? ORDER BY outbox.rowid)",
      [`%"ventas","id":"${venta.idUuid}"%`],
    )
    const enOtra = cabeceraDeFilaNube({ id: venta.idUuid, ...JSON.parse(enNube[0]!.json) })
    // The sale as this till has it, then as another one reads it from the rows. Each is a pair of
    // cash and card.
    return [caja.ventas.porUuid(venta.idUuid)!, enOtra].map(una => [
      cobradoEn(una, 'EFECTIVO'),
      cobradoEn(una, 'TARJETA'),
    ])
  }
  await cambiarFormaPago(await completa(venta), { ...pago, tipoCobro: 'MIXTO', partes }, permiso())
  expect(await cobrado()).toEqual([
    [5, 6.6],
    [5, 6.6],
  ])
  const enPartes = await completa(venta)
  await cambiarFormaPago(enPartes, pago, permiso())
  // Back to one form the cash has to be 0 in the cloud, too. This is why cambiarFormaPago sends a
  // 0 for parts that are gone: left out, the old 5 would stay there.
  expect(await cobrado()).toEqual([
    [0, 11.6],
    [0, 11.6],
  ])
  // From a page that still shows its parts.
  await cambiarFormaPago(enPartes, { ...pago, tipoCobro: 'EFECTIVO', formaPagoSat: '01' }, permiso())
  // The page still shows two parts, but the entry says Tarjeta: the sale is read again before it
  // is changed, so the record tells what really was.
  expect((await completa(venta)).cambios!.at(-1)!.que).toBe('Forma de pago: Tarjeta → Efectivo')
})

test('another card, or the number of the transfer, corrected at another till is known where it was sold', async () => {
  const pago = {
    formaPagoSat: '28',
    terminacionTarjeta: '1234',
    folioPago: 'A1',
    tipoCobro: 'TARJETA_DEBITO',
  }
  const venta = await buscar('ServicioVentas').crearVenta(nuevo(1, 'Ana', false), pago)
  await ecoDeNube()
  const ahora = { formaPagoSat: '04', terminacionTarjeta: '9876', tipoCobro: '' }
  // The row carries another code and other digits and nothing else. The number A1 has to survive
  // it.
  const campos = { forma_pago_sat: '04', terminacion_tarjeta: '9876' }
  await ecoDeNube([{ tabla: 'ventas', id: venta.idUuid, campos }])
  // tipoCobro ends up empty: TARJETA_DEBITO belonged to code 28 and doesn't fit 04.
  expect(await completa(venta)).toMatchObject({ ...pago, ...ahora })
  // A cloud without a place for them doesn't take them away.
  nube.set(venta.idUuid, {
    ...nube.get(venta.idUuid)!,
    campos: { forma_pago: 'TARJETA', total: venta.total },
  })
  await ecoDeNube([{ tabla: 'ventas', id: venta.idUuid, campos: {} }])
  expect(await completa(venta)).toMatchObject({ ...pago, ...ahora })
})

test('what the terminal charged stays charged there, whichever till somebody stands at', async () => {
  const pago = { formaPagoSat: '28', terminacionTarjeta: '1234', folioPago: '', tipoCobro: 'TARJETA_DEBITO' }
  const venta = await completa(
    await buscar('ServicioVentas').crearVenta(nuevo(1, 'Ana', false), { ...pago, idPagoTerminal: 7 }),
  )
  const [fila] = filasDeVenta(venta)
  const enOtra = cabeceraDeFilaNube({ id: venta.idUuid, ...fila!.campos })
  // Asked of the sale as stored here and as read from its row: the number of the terminal's
  // payment has to travel, or another till would allow the change.
  expect([venta, enOtra].map(fallaAlCambiarPago)).toEqual(
    Array(2).fill(expect.stringContaining('Mercado Pago')),
  )
  const efectivo = { ...pago, formaPagoSat: '01', tipoCobro: 'EFECTIVO' }
  await expect(cambiarFormaPago(venta, efectivo, permiso())).rejects.toThrow('reembolsa el cobro')
})

test('the parts of a kit go out with it, and come back with other lines or when the sale is cancelled', async () => {
  const { idArticulo } = caja.articulo('Clavo')
  // The number is how many nails one kit holds; one kit is sold. The price is the kit's own and
  // doesn't depend on them.
  const kit = (cantidad: number) => ({
    ...leerLineaDocumento({ idKit: 1, nombreArticulo: 'Juego', precioUnitario: 10, cantidad: 1 }),
    componentesKit: [{ idArticulo, nombre: 'Clavo', sku: '', cantidad }],
  })
  const base = nuevo(1)
  // Totals and uuid stay those of the one-nail note whatever the lines are. The test looks at
  // stock, so the amounts play no part.
  const con = (...lineas: NuevoDocumento['lineas']) => ({ ...base, lineas })
  const venta = await completa(await buscar('ServicioVentas').crearVenta(con(kit(5), ...base.lineas)))
  // Five nails in the kit and one loose make six.
  expect(caja.articulo('Clavo').stock).toBe(94)
  await ecoDeNube()
  await cambiarLineas(await completa(venta), con(kit(2)))
  // The new kit holds two nails and the loose one is gone, so four come back. Next come a loose
  // nail (99) and a kit of seven (93), each replacing the one before.
  expect(caja.articulo('Clavo').stock).toBe(98)
  await cambiarLineas(await completa(venta), con(...base.lineas))
  expect(caja.articulo('Clavo').stock).toBe(99)
  await cambiarLineas(await completa(venta), con(kit(7)))
  expect(caja.articulo('Clavo').stock).toBe(93)
  await cancelarVenta(await completa(venta), permiso())
  await ecoDeNube()
  expect([caja.articulo('Clavo').stock, await revisarLibro()]).toEqual([100, []])
})

// The last number is the stock at the end: everything back after a cancelling, or one nail out
// where a nail took the kit's place.
test.each<[string, (venta: DetalleVenta) => Promise<unknown>, number]>([
  ['cancelled', venta => cancelarVenta(venta, permiso()), 100],
  ['changed', venta => cambiarLineas(venta, nuevo(1)), 99],
])(
  'the parts of a kit come back, too, where they arrive after their sale was %s',
  async (_, cambiar, quedan) => {
    const { idArticulo } = caja.articulo('Clavo')
    const kit = {
      ...leerLineaDocumento({ idKit: 1, nombreArticulo: 'Juego', precioUnitario: 10, cantidad: 1 }),
      componentesKit: [{ idArticulo, nombre: 'Clavo', sku: '', cantidad: 5 }],
    }
    // Built from a sale made here, but with an id and folio of its own, so it arrives as another
    // till's. The sale it was copied from is cancelled next, which puts its nail back and leaves
    // the stock at 100.
    const venta = { ...(await vender(1)), idUuid: nuevoUuid(), folio: 'B-1', items: [kit] }
    await cancelarVenta(
      (await buscar('ServicioVentas').cargarVentaLocal(caja.ventas.todos[0]!.idUuid))!,
      permiso(),
    )
    const filas = filasDeVenta(venta)
    // The kit's parts travel as inventory movements. They are held back until the sale has
    // changed, the order in which a slow connection may deliver them.
    const partes = filas.filter(fila => fila.tabla === 'movimientos_inventario')
    await llegar(filas.filter(fila => !partes.includes(fila)))
    await cambiar(await completa(venta))
    await llegar(partes)
    // The five nails that arrive late must be taken back as well. Otherwise 95 or 94 would be
    // left.
    expect(caja.articulo('Clavo').stock).toBe(quedan)
    expect(await revisarLibro()).toEqual([])
  },
)

test('the parts of a kit that another station sold stay out when its sale is changed, joined or sold again here', async () => {
  const { idArticulo } = caja.articulo('Clavo')
  const kit = {
    ...leerLineaDocumento({ idKit: 1, nombreArticulo: 'Juego', precioUnitario: 10, cantidad: 1 }),
    componentesKit: [{ idArticulo, nombre: 'Clavo', sku: '', cantidad: 5 }],
  }
  const con = (...lineas: NuevoDocumento['lineas']) => ({ ...nuevo(1), lineas })
  const { idUuid } = await buscar('ServicioVentas').crearVenta(con(kit))
  await ecoDeNube()
  // Without its local copy the sale is read from the cloud's rows, as at a station that didn't
  // sell it.
  await caja.base.ejecutar('DELETE FROM venta_local')
  await caja.ventas.recargar()
  const venta = (await buscar('ServicioVentas').cargarVentaLocal(idUuid))!
  // The parts have to come along with the line: what the kit holds is needed to put the right
  // nails back.
  expect(venta.items).toMatchObject([{ componentesKit: [{ idArticulo, nombre: 'Clavo', cantidad: 5 }] }])
  await cambiarLineas(venta, con(...nuevo(1).lineas, ...venta.items))
  // The kit keeps its five nails out and the added line takes one. Losing sight of the parts here
  // would give 99.
  expect(caja.articulo('Clavo').stock).toBe(94)
  await cancelarVenta(await completa(venta), permiso())
  // Six nails come back, the kit's five among them.
  expect(caja.articulo('Clavo').stock).toBe(100)
})

test('what a customer left here isn’t paid out once his note has grown by it', async () => {
  const mover = (tipo: 'DEPOSITO' | 'REEMBOLSO', monto: number) =>
    registrarSaldoFavor(caja.cliente('Ana'), { tipo, monto, metodoPago: 'EFECTIVO', nota: '' })
  const venta = await vender(10)
  // Gives the deposit a later time than the sale, so that the two don't fall on the same instant.
  await new Promise(cumplir => setTimeout(cumplir, 5))
  await mover('DEPOSITO', 116)
  // The note grows from 116 to 232, by exactly what was left as a deposit, so nothing remains that
  // could be paid out.
  await cambiarLineas(venta, nuevo(20))
  await expect(mover('REEMBOLSO', 116)).rejects.toThrow('Sólo se pueden devolver $0.00')
})

test('what was taken off a note that another till has cancelled is put right also where that fails the first time', async () => {
  const venta = await vender(10)
  await ecoDeNube()
  // The whole 116 is taken off, so the note owes nothing although no money was paid.
  await ajustarSaldo(venta, { monto: 116, sube: false, motivo: 'Amigo' }, permiso())
  await ecoDeNube()
  const { campos } = nube.get(venta.idUuid)!
  const cancelada = { ...campos, estado: 'cancelada', cancelada_en: new Date().toISOString() }
  // Stores the cancelled row without the step that finishes a reception. That step is called by
  // hand below, once with a failing database and once without.
  await guardarDeNube([{ tabla: 'ventas', id: venta.idUuid, campos: cancelada }], (tx, filas) =>
    escribirFilas(tx, filas, { ventas: recibirVentas }),
  )
  const aFavor = () => caja.cliente('Ana').saldoFavor
  // Fails the next query and no other. Restoring it before the second attempt lets that one run
  // undisturbed.
  const falla = vi.spyOn(caja.base, 'consultar').mockRejectedValueOnce(new Error('disco'))
  await recibirAbonos.terminar!(async () => {})
  falla.mockRestore()
  // With the sale cancelled, the 116 taken off shows up as money in her favour until the
  // adjustment is undone. Polling is needed because the work goes on after terminar has returned.
  await expect.poll(aFavor).toBe(116)
  await recibirAbonos.terminar!(async () => {})
  // The second attempt undoes the adjustment that the first had to leave, and the balance in her
  // favour is gone.
  await expect.poll(aFavor).toBe(0)
  // The entries under ajustes. have to be gone once the work is done, so nothing is left over to
  // be undone again later.
  expect(await caja.base.consultar("SELECT * FROM sync_estado WHERE clave GLOB 'ajustes.*'")).toEqual([])
})
