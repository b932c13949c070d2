/*
 * Plays the life of shared quotes on two simulated devices that learn of each other only when they
 * synchronize. Each test builds its own shop, lets the devices act with or without a round of
 * `alDia` between them, and then compares totals, stock, drawers and notices on both. Where a
 * round is left out, that is the conflict under test. Prices bear 16 % tax: a Chapa of 100 comes
 * to 116 and a Llave of 20 to 23.2, from which the expected totals follow.
 */
import { expect, test, vi } from 'vitest'
import type { DetalleVenta } from '#business/document/DocumentoVenta'
import { EN_EFECTIVO } from '#business/document/FormaPagoElegida'
import { type Equipo, nuevaTienda } from '#features/sync-status/simulation/equipos'

// Each device brings the whole program along.
vi.setConfig({ testTimeout: 300_000 })

/** A technician's phone and the till of the office. */
async function abrirTienda() {
  const tienda = nuevaTienda()
  const [telefono, oficina] = [await tienda.equipo({ usuario: 'beto' }), await tienda.equipo()]
  await oficina.crearArticulo('Chapa', 100)
  await oficina.crearArticulo('Llave', 20)
  const alDia = async () => {
    // One turn each wouldn't do: what the office sends in its turn reaches the phone only in the
    // phone's next one. The phone goes first and last.
    for (const equipo of [telefono, oficina, telefono, oficina, telefono]) await equipo.sincronizar()
  }
  // The articles were made at the office; the phone can't put them into a quote before it has
  // them.
  await alDia()
  return { telefono, oficina, alDia }
}

const existencias = ({ articulo }: Equipo) => ['Chapa', 'Llave'].map(nombre => articulo(nombre).stock)
const poner = ({ caja, articulo }: Equipo, nombre: string, cantidad = 1) =>
  caja.agregarArticulo(articulo(nombre), cantidad)
/**
 * `undefined` where the device doesn't list the document, which the tests use to see that a quote
 * has gone.
 */
const total = ({ ventas }: Equipo, id: string) => ventas.porUuid(id)?.total

/**
 * Adds to what the till already has on screen: after `retomar` this saves a further version of the
 * same quote, otherwise a new one.
 */
async function cotizar(equipo: Equipo, nombre: string, cantidad = 1) {
  await poner(equipo, nombre, cantidad)
  return (await equipo.caja.cobro.accionCotizar())!
}

const enCaja = ({ buscar }: Equipo) => buscar('ServicioCaja').enCaja(new Date())

async function cobrar({ caja, responder }: Equipo) {
  // Not awaited yet: the sale waits for the payment dialog, which is answered on the next line.
  const venta = caja.cobrarVenta()
  await responder(['forma-de-pago', EN_EFECTIVO])
  return (await venta)!
}

test('a quote made on one device is seen, changed and sold on another, and by nobody after that', async () => {
  const { telefono, oficina, alDia } = await abrirTienda()
  const { idUuid: id, folio } = await cotizar(telefono, 'Chapa', 2)
  // Leaves the quote open on the phone's screen, for the attempt to charge it at the end.
  await telefono.retomar(id)
  await alDia()
  const alla = await oficina.buscar('ServicioVentas').cargarVentaLocal(id)
  const { idArticulo } = oficina.articulo('Chapa')
  expect(alla).toMatchObject({ folio, total: 232, usuarioCreador: 'beto', items: [{ idArticulo }] })

  await oficina.retomar(id)
  await poner(oficina, 'Llave')
  // Two Chapas and a Llave are 220, with tax 255.2. The id and folio stay those of the quote.
  expect(await cobrar(oficina)).toMatchObject({ idUuid: id, folio, total: 255.2 })
  await alDia()
  expect(telefono.ventas.porUuid(id)).toMatchObject({ tipoDocumento: 'VENTA', total: 255.2 })
  expect([telefono, oficina].map(existencias)).toEqual([
    [48, 49],
    [48, 49],
  ])
  // It is still on screen there.
  expect(await telefono.caja.cobrarVenta()).toBeUndefined()
  expect(telefono.ultimoAviso()).toContain(`${folio} ya se cobró en otro equipo. Limpia esta venta`)
  expect(await telefono.caja.cobro.generarCotizacion()).toBeUndefined()
})

test('sold at two devices without a line between them, with other lines, it is one sale, and the money of two is told', async () => {
  const { telefono, oficina, alDia } = await abrirTienda()
  // By their first sale the tills learn what their cloud keeps.
  await poner(telefono, 'Llave')
  await cobrar(telefono)
  await alDia()
  const { idUuid: id } = await cotizar(telefono, 'Chapa', 2)
  await alDia()
  for (const [equipo, nombre] of [
    [telefono, 'Chapa'],
    [oficina, 'Llave'],
  ] as const) {
    // No round between the two sales, so each device sells the quote as it knew it.
    await equipo.retomar(id)
    await poner(equipo, nombre)
    await cobrar(equipo)
    // By its moment a till knows its own sale.
    await new Promise(seguir => setTimeout(seguir, 1100))
  }
  await alDia()
  const vale = total(telefono, id)
  // Either sale may hold: three Chapas make 348, two and a Llave 255.2. What matters is that both
  // devices settle on the same one.
  expect([348, 255.2]).toContain(vale)
  expect(total(oficina, id)).toBe(vale)
  // One Llave went with the first sale. Only the lines of the sale that holds may count besides:
  // 50 − 3 and 50 − 1, or 50 − 2 and 50 − 2.
  const quedan = vale === 348 ? [47, 49] : [48, 48]
  expect([telefono, oficina].map(existencias)).toEqual([quedan, quedan])
  // The notice belongs at the device whose sale gave way; it may come a while after the round, so
  // it is polled for.
  const perdio = vale === 348 ? oficina : telefono
  await expect.poll(perdio.ultimoAviso, { timeout: 9000 }).toContain('también se cobró en otra caja')
})

test('changed and sold at one device when another one has just sold it, all of the sale is as one of them made it', async () => {
  const { telefono, oficina, alDia } = await abrirTienda()
  // By their first sale the tills learn what their cloud keeps.
  await poner(telefono, 'Llave')
  await cobrar(telefono)
  await alDia()
  const { idUuid: id } = await cotizar(telefono, 'Chapa', 2)
  await alDia()
  await telefono.retomar(id)
  const hechas = [await cobrar(telefono)]
  await telefono.sincronizar()
  // The phone has sent its sale, but the office hasn't synchronized: it goes on changing an open
  // quote, from 232 to 255.2 and 371.2.
  for (const nombre of ['Llave', 'Chapa']) {
    await oficina.retomar(id)
    await cotizar(oficina, nombre)
  }
  await oficina.retomar(id)
  hechas.push(await cobrar(oficina))
  await alDia()
  const deQuien = ({ total, fechaDocumento }: Pick<DetalleVenta, 'total' | 'fechaDocumento'>) => ({
    total,
    fechaDocumento,
  })
  const [aqui, alla] = [telefono, oficina].map(({ ventas }) => deQuien(ventas.porUuid(id)!))
  expect(aqui).toEqual(alla)
  // Total and date are compared as a pair, so a total of one sale with the date of the other
  // wouldn't pass.
  expect(hechas.map(deQuien)).toContainEqual(aqui)
})

test('changed at two devices the later version holds on both, and whoever made the other one reads it', async () => {
  const { telefono, oficina, alDia } = await abrirTienda()
  const { idUuid: id, folio } = await cotizar(telefono, 'Chapa')
  await alDia()
  for (const [equipo, nombre] of [
    [telefono, 'Llave'],
    [oficina, 'Chapa'],
  ] as const) {
    await equipo.retomar(id)
    await cotizar(equipo, nombre)
  }
  await alDia()
  // Versions aren't merged: the office's two Chapas make 232, without the Llave that the phone had
  // added.
  expect([total(telefono, id), total(oficina, id)]).toEqual([232, 232])
  expect(telefono.ultimoAviso()).toContain(`De ${folio} vale la última versión`)

  // Open at one while the other one changes it.
  await telefono.retomar(id)
  await oficina.retomar(id)
  await cotizar(oficina, 'Llave')
  await alDia()
  const venta = telefono.caja.cobrarVenta()
  // The phone still shows 232. The answer `otra` takes up the other version instead of selling, so
  // only the second attempt charges 255.2.
  await telefono.responder(['dialogo', 'otra'])
  expect(await venta).toBeUndefined()
  expect((await cobrar(telefono)).total).toBe(255.2)
})

test('what was put aside at one device goes on at another; cancelled, a quote leaves them, and comes back', async () => {
  const { telefono, oficina, alDia } = await abrirTienda()
  const { idUuid: id } = await cotizar(telefono, 'Chapa')
  await poner(telefono, 'Llave')
  // What is put aside gets an id of its own, apart from the quote saved before it.
  const espera = (await telefono.caja.cobro.guardarEnEspera())!
  telefono.caja.limpiarDocumento()
  await alDia()
  expect([total(oficina, id), total(oficina, espera.idUuid)]).toEqual([116, 23.2])
  await oficina.retomar(espera.idUuid)
  expect(oficina.caja.actual).toMatchObject({ tipo: 'VENTA', nota: '' })
  expect(await cobrar(oficina)).toMatchObject({ idUuid: espera.idUuid, total: 23.2 })
  await alDia()
  expect(telefono.ventas.porUuid(espera.idUuid)).toMatchObject({ tipoDocumento: 'VENTA' })
  await oficina.retomar(id)
  await telefono.cambiarEstadoCotizacion(id, 'CANCELADA')
  await alDia()
  expect([total(oficina, id), telefono.ventas.porUuid(id)?.estadoDocumento]).toEqual([undefined, 'CANCELADA'])
  // The cancelled quote is still on the office's screen: the first attempt is refused, the next
  // one sells the articles under a new id.
  expect(await oficina.caja.cobrarVenta()).toBeUndefined()
  expect((await cobrar(oficina)).idUuid).not.toBe(id)
  await telefono.cambiarEstadoCotizacion(id, 'ABIERTA')
  await alDia()
  expect(total(oficina, id)).toBe(116)
})

test('joined at one device, another one that has it open is led to where its articles are', async () => {
  const { telefono, oficina, alDia } = await abrirTienda()
  const [una, otra] = [await cotizar(telefono, 'Chapa'), await cotizar(telefono, 'Llave')]
  await alDia()
  await oficina.retomar(una.idUuid)
  const unida = await telefono.unir(una.idUuid, otra.idUuid)
  await alDia()
  expect(await oficina.caja.cobrarVenta()).toBeUndefined()
  expect(oficina.ultimoAviso()).toBe(
    `Ventas: ${una.folio} se unió con otras: sus artículos están en ${unida.folio}.`,
  )
  // 116 and 23.2 together.
  expect(total(oficina, unida.idUuid)).toBe(139.2)
})

test('sold at one device while another one cancels it, it is sold', async () => {
  const { telefono, oficina, alDia } = await abrirTienda()
  const { idUuid: id } = await cotizar(telefono, 'Chapa', 2)
  await alDia()
  await oficina.retomar(id)
  await cobrar(oficina)
  // The phone cancels without having heard of the sale.
  await telefono.cambiarEstadoCotizacion(id, 'CANCELADA')
  await alDia()
  for (const equipo of [telefono, oficina]) {
    expect(equipo.ventas.porUuid(id)).toMatchObject({ tipoDocumento: 'VENTA', estadoDocumento: 'CERRADA' })
    // Two Chapas stay sold: the cancellation brings nothing back to stock.
    expect(existencias(equipo)).toEqual([48, 50])
  }
})

test('paid in another way at a second till it leaves the drawer of the first as it is', async () => {
  const { telefono, oficina, alDia } = await abrirTienda()
  const { idUuid: id } = await cotizar(telefono, 'Chapa')
  await alDia()
  await telefono.retomar(id)
  await cobrar(telefono)
  // By its moment a till knows its own sale.
  await new Promise(seguir => setTimeout(seguir, 1100))
  // Without a round the office still has it as an open quote and can charge it again.
  await oficina.retomar(id)
  const venta = oficina.caja.cobrarVenta()
  await oficina.responder([
    'forma-de-pago',
    { ...EN_EFECTIVO, formaPagoSat: '03', tipoCobro: 'TRANSFERENCIA' },
  ])
  await venta
  await alDia()
  // The cash of the first sale stays counted, and a transfer adds none at the office.
  expect([telefono, oficina].map(enCaja)).toEqual([116, 0])
})

test('what the owner has agreed to on her phone needs no consent at the till', async () => {
  const { telefono, oficina, alDia } = await abrirTienda()
  await poner(telefono, 'Chapa')
  const { lineas, actual } = telefono.caja
  await lineas.cambiarPrecio(actual.lineas[0]!, 70)
  actual.fijarDescuento('10')
  const { idUuid: id } = (await telefono.caja.cobro.accionCotizar())!
  await alDia()
  oficina.comoVendedor()
  await oficina.retomar(id)
  // 70 with tax is 81.2, less 10 is 71.2. `cobrar` answers the payment dialog and no other.
  expect(await cobrar(oficina)).toMatchObject({ idUuid: id, total: 71.2 })
})

test('a quote of an early version, which only its device has, goes to all of them', async () => {
  const { telefono, oficina, alDia } = await abrirTienda()
  const { idUuid: id } = await cotizar(telefono, 'Chapa')
  const { base } = telefono
  // Together these steps leave the quote in the phone's own table alone: without an edition, with
  // nothing waiting to be sent and no shared row.
  await base.ejecutar("UPDATE venta_local SET payloadJson = json_remove(payloadJson, '$.edicion')")
  await base.ejecutar('DELETE FROM outbox')
  await base.ejecutar('DELETE FROM sync_hecho WHERE id = ?', [id])
  await telefono.ventas.recargar()
  await alDia()
  expect(total(oficina, id)).toBeUndefined()
  await telefono.compartirDeAntes()
  await alDia()
  const { edicion } = telefono.ventas.porUuid(id)!
  // A second run must find nothing to do; a new edition would show that it had shared the quote
  // again.
  await telefono.compartirDeAntes()
  expect([total(oficina, id), telefono.ventas.porUuid(id)?.edicion]).toEqual([116, edicion])
  await oficina.retomar(id)
  await cobrar(oficina)
  await alDia()
  expect(telefono.ventas.porUuid(id)?.tipoDocumento).toBe('VENTA')
})

test('changed and cancelled at one device while another one changes it, it is cancelled for both', async () => {
  const { telefono, oficina, alDia } = await abrirTienda()
  const { idUuid: id } = await cotizar(telefono, 'Chapa')
  await alDia()
  for (const equipo of [telefono, oficina]) {
    await equipo.retomar(id)
    await cotizar(equipo, 'Llave')
  }
  await telefono.cambiarEstadoCotizacion(id, 'CANCELADA')
  // The office goes first, so that its change is already out when the phone's cancellation
  // follows.
  await oficina.sincronizar()
  await alDia()
  expect([telefono, oficina].map(({ ventas }) => ventas.porUuid(id)?.estadoDocumento)).toEqual([
    'CANCELADA',
    undefined,
  ])
  expect(oficina.ultimoAviso()).toContain('Cotización cancelada en otro equipo')
  expect(telefono.ultimoAviso() ?? '').not.toContain('otro equipo')
  await telefono.cambiarEstadoCotizacion(id, 'ABIERTA')
  await alDia()
  // Comes back with the Llave: 116 + 23.2.
  expect([total(telefono, id), total(oficina, id)]).toEqual([139.2, 139.2])
})

test('of which only the articles were sold, it is open again when another device cancels that sale', async () => {
  const { telefono, oficina, alDia } = await abrirTienda()
  const { idUuid: id, folio } = await cotizar(telefono, 'Chapa')
  const { caja, buscar, ponerDocumento } = telefono
  // With `articulos` only the lines are taken over, so the sale gets its own id while the quote
  // leaves the office's list.
  await ponerDocumento(caja, (await buscar('ServicioVentas').cargarVentaLocal(id))!, 'articulos')
  const venta = await cobrar(telefono)
  await alDia()
  expect([venta.idUuid === id, total(oficina, id)]).toEqual([false, undefined])
  await oficina.cancelar(venta.idUuid)
  await alDia()
  // The second round carries what a device does only once the cancellation has reached it.
  await alDia()
  expect(oficina.ventas.porUuid(id)).toMatchObject({ folio, total: 116 })
  const { edicion } = telefono.ventas.porUuid(id)!
  await alDia()
  // Reopening happens once: a further round must not write another edition.
  expect(telefono.ventas.porUuid(id)?.edicion).toBe(edicion)
})
