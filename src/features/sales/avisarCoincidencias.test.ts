/*
 * Plays two tills against each other on one local store. A test starts the watcher, does something
 * at this till, and then lets rows arrive as if the cloud had brought them from another one; the
 * last notice shown is the result. The watcher has to run before those rows come, because it
 * reacts to changes and doesn't look back. Silence is checked only after a pause longer than the
 * watcher's own, and its subscription is ended when the test is done.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { ResumenVenta } from '#business/document/DocumentoVenta'
import { moverCaja } from '#business/drawer/moverCaja'
import { exigirBase } from '#data/database/BaseLocal'
import { nuevoUuid } from '#data/database/ids'
import { isoUtc } from '#data/database/tiempo'
import type { CambioFila } from '#data/sync/filasPendientes'
import { guardarDeNube, registrarOperacion } from '#data/sync/operaciones'
import { escribirFilas } from '#data/sync/Receptor'
import { leerCargo } from '#features/accounts/tape/leerCargo'
import { leerRenglones } from '#features/accounts/tape/RenglonCinta'
import { agregarRenglon, corregirRenglon } from '#features/accounts/tape/renglones'
import { abrirCaja, ultimoAviso } from '#features/pos/pruebas'
import { buscar, registrar } from '#registry'
import { avisos } from '#ui/dialogs/avisos'
import { avisarCoincidencias } from './avisarCoincidencias'
import { ServicioCaja } from './cash/ServicioCaja'
import { anularAbono } from './changes/anularAbono'
import { cancelarVenta } from './changes/cancelarVenta'
import { unirNotas } from './changes/unirNotas'
import { porCobrar } from './porCobrar'
import { registrarAbono } from './registrarAbono'

const permiso = { fecha: isoUtc(), constancia: 'Juan' } as never

/**
 * Replaced before each test; the helpers below read it when they are called, so they work on the
 * current till.
 */
let caja: Awaited<ReturnType<typeof abrirCaja>>
beforeEach(async () => {
  caja = await abrirCaja({ clientes: [{ nombreCliente: 'Ana', creditoCliente: 300 }] })
  // A notice left by an earlier test would otherwise break the checks that nothing was said.
  avisos.vaciar()
})

/**
 * The whole total goes on credit, so Ana's debt grows by exactly this number.
 */
const fiar = (total: number) =>
  buscar('ServicioVentas').crearVenta({
    uuid: nuevoUuid(),
    lineas: [],
    totales: { subtotal: total, tasaIva: 0, iva: 0, descuento: 0, total } as never,
    idCliente: caja.cliente('Ana').idCliente,
    nombreCliente: 'Ana',
    descripcion: '',
    notas: '',
    aCredito: true,
  })
/**
 * A new id on each call makes each row another record, not a later version of one. The customer
 * goes by UUID, as her number belongs to this till.
 */
const deOtra = async (tabla: string, campos: CambioFila['campos']) => {
  const suyos = { id_cliente: caja.cliente('Ana').idUuid, nombre_cliente: 'Ana', ...campos }
  await guardarDeNube([{ tabla, id: nuevoUuid(), campos: suyos }], (tx, filas) =>
    escribirFilas(tx, filas, {}),
  )
}
/** What came before this has been looked at: timers end in their order, however slow the machine is. */
const revisadas = () => new Promise(seguir => setTimeout(seguir, 700))
const cobradoAlla = ({ idUuid, folio }: ResumenVenta, monto: number) =>
  deOtra('abonos', { id_venta: idUuid, folio_venta: folio, tipo: 'abono', forma_pago: 'efectivo', monto })

test('a note that two tills collect: both hear of it, and all pages ask her for the same', async () => {
  const soltar = avisarCoincidencias()
  const [una, otra] = [await fiar(200), await fiar(51)]
  // Paid at the other till only, so no notice is due: 50 of the 51 are still owed.
  await cobradoAlla(otra, 1)
  await registrarAbono(una, { monto: 200, metodoPago: 'EFECTIVO' })
  await cobradoAlla(una, 200)
  await expect.poll(ultimoAviso).toContain(`Sobran $200.00 en la venta ${una.folio}`)
  // She has paid 401 for 251. The 150 too much show as no debt, not as a negative one.
  expect(caja.cliente('Ana').deudaCliente).toBe(0)
  // The 150 count against the new note: 251 - 150 = 101, and the customer's debt and the list of
  // what to collect must agree on it.
  await fiar(251)
  expect([caja.cliente('Ana').deudaCliente, porCobrar(caja.ventas.todos)]).toEqual([101, 101])
  soltar()
})

test('a note that two tills join with others is owed twice', async () => {
  const soltar = avisarCoincidencias()
  const [una, otra, tercera] = [await fiar(20), await fiar(30), await fiar(40)]
  const completas = await Promise.all(
    [una, otra].map(async ({ idUuid }) => (await buscar('ServicioVentas').cargarVentaLocal(idUuid))!),
  )
  const unida = await unirNotas(completas)
  // 70 is 30 + 40: the second note is in this union and in the one made here, so its 30 are asked
  // for twice.
  const alla = { estado: 'cerrada', folio: 'B-7', total: 70, pago_credito: 70 }
  await deOtra('ventas', { ...alla, union_de: [otra.idUuid, tercera.idUuid] })
  await expect
    .poll(ultimoAviso)
    .toContain(`${otra.folio} ($30.00) se debe dos veces: en ${unida.folio} y en B-7`)
  soltar()
})

test('a note that is cancelled here and joined with others at another till is still owed', async () => {
  const soltar = avisarCoincidencias()
  const [una, otra, pagada] = [await fiar(20), await fiar(30), await fiar(10)]
  for (const { idUuid } of [una, pagada])
    await cancelarVenta((await buscar('ServicioVentas').cargarVentaLocal(idUuid))!, permiso)
  const alla = { estado: 'cerrada', total: 50 }
  // What he has paid by now isn't owed.
  await deOtra('ventas', { ...alla, folio: 'B-6', pago_credito: 0, union_de: [pagada.idUuid] })
  // Without the wait the next check would pass before the delayed lookup had run.
  await revisadas()
  expect(ultimoAviso()).toBeUndefined()
  // Now the joined note is owed. Only the 20 of the cancelled one are named, not the whole 50.
  await deOtra('ventas', { ...alla, folio: 'B-7', pago_credito: 50, union_de: [una.idUuid, otra.idUuid] })
  await expect
    .poll(ultimoAviso)
    .toContain(`${una.folio} se canceló, pero otra caja la unió en B-7: sus $20.00`)
  soltar()
})

// Both ways must leave the money in the drawer under the id derived from the payment, since that
// is how the lookup finds it.
test.each(['taken back', 'cancelled with its note'])('a payment that two tills give back: %s', async como => {
  await registrar('ServicioCaja', new ServicioCaja()).lectura
  const soltar = avisarCoincidencias()
  const venta = await fiar(100)
  const { abono, idUuid } = await registrarAbono(venta, { monto: 60, metodoPago: 'EFECTIVO' })
  if (como === 'taken back') await anularAbono(abono, permiso)
  else await cancelarVenta((await buscar('ServicioVentas').cargarVentaLocal(venta.idUuid))!, permiso)
  const quitadoEn = (cuando: number) =>
    guardarDeNube(
      [
        {
          tabla: 'abonos',
          id: idUuid,
          campos: { id_venta: venta.idUuid, monto: 60, tipo: 'abono', borrado_en: isoUtc(new Date(cuando)) },
        },
      ],
      (tx, filas) => escribirFilas(tx, filas, {}),
    )
  await exigirBase().ejecutar("UPDATE outbox SET estado = 'hecho'")
  // Its own word comes back.
  await quitadoEn(Date.now())
  await revisadas()
  expect(ultimoAviso()).toBeUndefined()
  // Ten minutes away from the drawer's own movement: beyond the 60 seconds within which it passes
  // for an echo.
  await quitadoEn(Date.now() + 600_000)
  await expect.poll(ultimoAviso).toContain('$60.00 salieron aquí y también en otra caja')
  soltar()
})

test('a tape that two tills collect', async () => {
  // The tape check tells a payment taken here by the drawer's movements, so the drawer must be
  // registered and read first.
  await registrar('ServicioCaja', new ServicioCaja()).lectura
  const soltar = avisarCoincidencias()
  const anotar = (texto: string, metodoPago = '') =>
    agregarRenglon(caja.cliente('Ana'), { ...leerCargo(texto), grupo: 'Otros', metodoPago })
  const alla = (monto: number) => deOtra('abonos', { tipo: 'abono', forma_pago: 'efectivo', monto })
  await anotar('500 renta')
  await alla(100)
  // 100 there and 400 here make up the 500: two tills collected, but nothing is left over.
  await anotar('-400 abono', 'EFECTIVO')
  await revisadas()
  // Typed too high, and paid before somebody saw it: no other till has anything to do with what is too much now.
  for (const texto of ['470 renta', '500 renta']) {
    // Looked up anew in each round, because the last one corrected it. The rent is the only charge
    // so far; "50 luz" comes later.
    const renta = (await leerRenglones(caja.cliente('Ana'))).find(({ monto }) => monto > 0)!
    await corregirRenglon(renta, leerCargo(texto), 'no baja')
    await revisadas()
    expect(ultimoAviso()).toBeUndefined()
  }
  await anotar('50 luz')
  await anotar('-50 abono', 'EFECTIVO')
  // Charges are 550 and payments 600. The 50 left over are no more than this payment, so it can be
  // blamed for them.
  await alla(50)
  await expect.poll(ultimoAviso).toContain('Sobran $50.00 en una cinta')
  soltar()
})

test('credit that two tills give up to one limit', async () => {
  const soltar = avisarCoincidencias()
  const alla = (pago_credito: number) =>
    deOtra('ventas', {
      folio: 'B-1',
      estado: 'cerrada',
      forma_pago: 'credito',
      total: pago_credito,
      pago_credito,
      fecha_venta: isoUtc(),
    })
  await alla(51)
  // The notice also needs credit given here within the last day; this sale is it.
  await fiar(200)
  await alla(49)
  // Debts follow after the rows. 51 + 200 + 49 is exactly the limit, which isn't beyond it.
  await vi.waitFor(() => expect(caja.cliente('Ana').deudaCliente).toBe(300))
  await revisadas()
  expect(ultimoAviso()).toBeUndefined()
  // 320 is over the limit and 320 - 20 is not, so this sale is the one that crossed it.
  await alla(20)
  await expect.poll(ultimoAviso).toContain('Ana debe $320.00 y su límite es $300.00')
  // Beyond it anyhow: nobody needs to hear it again.
  avisos.vaciar()
  // Without these 5 she would still owe 320, so this sale crossed nothing.
  await alla(5)
  await revisadas()
  expect(ultimoAviso()).toBeUndefined()
  soltar()
})

test('a producer whom two tills pay', async () => {
  const soltar = avisarCoincidencias()
  // Movements are tied together by id_registro, while each has a UUID of its own; so taking one
  // back adds a row and doesn't replace the first.
  const mover = (tipo: 'salida' | 'entrada', id_registro: string) => {
    const dinero = {
      tipo,
      monto: 90,
      concepto: 'Consignación C-1 · Juan',
      categoria: 'Consignación',
    } as const
    const uuid = nuevoUuid()
    const parte = moverCaja(uuid, { ...dinero, id_registro })
    return registrarOperacion({ tipo: 'caja.movimiento', uuid, descripcion: 'Pago', ...parte })
  }
  // The row must name a device other than this one, or it is passed over.
  const alla = (id_registro: string) =>
    deOtra('movimientos_caja', {
      tipo: 'salida',
      monto: 90,
      concepto: 'Consignación C-1 · Juan',
      categoria: 'Consignación',
      origen_equipo_id: 'otra',
      id_registro,
    })
  const [una, otra] = [nuevoUuid(), nuevoUuid()]
  await mover('salida', una)
  // Taken back before the other one paid him.
  await mover('salida', otra)
  await mover('entrada', otra)
  // One out and one back in leave a count of 0 here, so only the other till has paid.
  await alla(otra)
  await revisadas()
  expect(ultimoAviso()).toBeUndefined()
  // This one went out here and wasn't taken back: the count is 1, and the 90 have been paid twice.
  await alla(una)
  await expect.poll(ultimoAviso).toContain('$90.00 salieron aquí y también en otra caja')
  soltar()
})
