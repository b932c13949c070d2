/*
 * Checks that deposits for old parts are returned once, in the right form, and never beyond what
 * was paid. Each test sells three alternators through the real till code, then receives cores,
 * undoes it or changes the sale, and compares the core records with the drawer, the customer's
 * balance and debt, or the sales report. The services come from a shared registry that the sale
 * fills, so vender has to run before a test looks anything up there. Tests about deadlines replace
 * only the clock and put it back at the end.
 */
import { expect, test, vi } from 'vitest'
import { devueltoDeVenta, regresosDeVenta } from '#business/document/conVentas'
import { registrarSaldoFavor } from '#features/accounts/saldoFavor'
import { fichaDePrueba } from '#features/autoparts/pruebas'
import { ponerDocumento } from '#features/pos/abrirDocumento'
import { abrirCaja, alContado, responder } from '#features/pos/pruebas'
import { ServicioCaja } from '#features/sales/cash/ServicioCaja'
import { anularAbono } from '#features/sales/changes/anularAbono'
import { cancelarVenta, fallaAlCancelar } from '#features/sales/changes/cancelarVenta'
import { unirNotas } from '#features/sales/changes/unirNotas'
import { obtenerLineasVendidas } from '#features/sales/LineasVendidas'
import { ListaVentas } from '#features/sales/ListaVentas'
import { renglonesVendidos } from '#features/sales/lineasDeVenta'
import { registrarAbono } from '#features/sales/registrarAbono'
import { buscar, registrar } from '#registry'
import { cascosConVenta } from './cascosConVenta'
import { obtenerCascos, seVencio } from './ListaCascos'
import {
  type CascoTraido,
  deshacerRecepcion,
  enviarAReconstruir,
  recibirCasco,
  registrarCascoPendiente,
} from './recibirCasco'

/**
 * Carries no clave, which is enough wherever the core belongs to a sale; refunds on a core noted
 * by hand check for one.
 */
const permiso = { via: 'derecho', fecha: '' } as never
const traido: CascoTraido = {
  cantidad: 1,
  porPieza: 300,
  forma: 'efectivo',
  condicion: 'reconstruible',
  notas: '',
}

/** Ana has bought three alternators and brought no old one. */
async function vender({ aCredito = false, descuento = 0, quien = 'Ana' } = {}) {
  // Both prices are net of 16% tax: a part costs 2000 and its deposit 300 with tax, so three of
  // each come to 6000 + 900 = 6900.
  const { caja, articulo, cliente } = await abrirCaja({
    modulos: { cascos_cambio: true },
    clientes: [{ nombreCliente: quien, creditoCliente: 10_000 }],
    articulos: [{ nombre: 'Alternador', stock: 9, precioVenta: 2000 / 1.16 }],
  })
  const enCaja = registrar('ServicioCaja', new ServicioCaja())
  const alternador = articulo('Alternador')
  await fichaDePrueba(alternador, { requiere_casco: true, importe_casco: 300 / 1.16 })
  const cascos = obtenerCascos()
  await cascos.carga
  caja.actual.comprador.fijarCliente(cliente(quien))
  await caja.piezas.agregar(alternador, 3, { casco: true })
  if (aCredito) await caja.cambiarFormaPago('CREDITO')
  caja.actual.fijarDescuento(String(descuento))
  // Not awaited yet: the sale waits for dialogs that responder answers on the next line, so
  // awaiting it here would never end.
  const vendida = caja.cobrarVenta()
  await responder(...(aCredito ? [['tipo-de-venta', true] as [string, boolean]] : alContado))
  const venta = (await vendida)!
  /** What whoever has the drawer owes the shop. */
  const efectivo = () => enCaja.resumen(new Date()).pendiente
  return { venta, cascos, efectivo, saldo: () => buscar('ListaClientes').todos[0]!.saldoFavor }
}

test('who brings one of three old parts gets the deposit of one, once, out of the drawer', async () => {
  const { venta, cascos, efectivo } = await vender()
  // 3 × (2000 + 300).
  expect(efectivo()).toBe(6900)
  const hoy = { desde: new Date(), hasta: new Date() }
  const vendido = async () => {
    const { pagado, iva, costo } = await obtenerLineasVendidas().total(hoy)
    return [pagado, iva, costo]
  }
  // Of 6900, 951.72 is tax. The cost is the three deposits without tax, 900 / 1.16 = 775.86, so a
  // deposit still held counts as no profit.
  expect(await vendido()).toEqual([6900, 951.72, 775.86])
  const [casco] = cascos.pendientes
  // A refund may reach the deposit of the parts brought, here $300, and no more. The next line
  // tries four parts where three are owed.
  await expect(recibirCasco(casco!, { ...traido, porPieza: 301 }, permiso)).rejects.toThrow('exceder')
  await expect(recibirCasco(casco!, { ...traido, cantidad: 4 }, permiso)).rejects.toThrow('Debe 3')
  await recibirCasco(casco!, traido, permiso)
  // The record was split: one received with $300, and the rest still pending with 900 - 300.
  expect(cascos.pendientes).toMatchObject([{ cantidad: 2, importeDeposito: 600 }])
  // Should he bring new ones back, he still has that much here for each, and no more for all.
  const { idProducto } = casco!
  const deposito = (cuantas: number, pieza = idProducto, deVenta = venta.idUuid) =>
    cascos.depositoPendiente(deVenta, pieza, cuantas)
  // A pending core of the same product but of no sale. It must not leak into what is asked for a
  // sale, nor answer when no sale is named.
  await cascos.guardar(cascos.nuevo({ idProducto, cantidad: 1, importeDeposito: 250 }))
  const deOtro = cascos.pendientes.find(({ idVenta }) => !idVenta)!
  // One part gets its 300; three get only the 600 still held; another product or no sale gets 0.
  expect([deposito(1), deposito(3), deposito(1, 'otra'), deposito(1, idProducto, '')]).toEqual([
    300, 600, 0, 0,
  ])
  // Gone again, so that the next look at the pending ones finds only the rest of this sale.
  await cascos.borrar([deOtro])
  expect(efectivo()).toBe(6600)
  expect(await devueltoDeVenta(venta)).toEqual(['Ya se devolvieron $300.00 de depósito por casco.'])
  expect(await regresosDeVenta(venta)).toMatchObject([
    { entro: [{ cantidad: 1, nombre: 'casco de ALTERNADOR' }], diferencia: -300 },
  ])
  // It is no sale any more, and owes the tax authority nothing.
  expect(await vendido()).toEqual([6600, 910.34, 517.24])

  // The other two, and somebody presses twice.
  const [resto] = cascos.pendientes
  // Left running on purpose, so that the second call comes in before the first is done. It then
  // finds the core already received and is refused.
  const una = recibirCasco(resto!, { ...traido, cantidad: 2 }, permiso)
  await expect(recibirCasco(resto!, { ...traido, cantidad: 2 }, permiso)).rejects.toThrow('ya se atendió')
  await una
  expect([efectivo(), cascos.pendientes]).toEqual([6000, []])

  // A sale gives back all that was paid for it, the deposits too: not twice.
  expect(await fallaAlCancelar(venta)).toContain('Deshaz esa recepción')
  await expect(cancelarVenta(venta, permiso)).rejects.toThrow('Deshaz esa recepción')
  const [uno, otro] = cascos.todos
  // One core goes on to rebuilding, so the loop undoes a reception from each of the two states.
  // Passing the old object is fine, as the record is read again by its id.
  await enviarAReconstruir(uno!, permiso)
  for (const recibido of [uno!, otro!]) await deshacerRecepcion(recibido, permiso)
  // 6000 + 300 + 600: both refunds are back in the drawer, and only now can the sale be cancelled.
  expect(efectivo()).toBe(6900)
  expect(await vendido()).toEqual([6900, 951.72, 775.86])
  await cancelarVenta(venta, permiso)
  expect([efectivo(), cascos.todos]).toEqual([0, []])
})

test.each([
  ['less than the deposit', 250, [6650, 917.24, 517.24]],
  ['nothing', 0, [6900, 951.72, 517.24]],
])('a broken old part for which he gets %s back earns what the shop keeps', async (_, porPieza, esperado) => {
  // The whole deposit leaves the cost, whatever is paid back. At 250 the takings fall to 6650, and
  // the 50 kept, less its tax, is profit; at 0 all 300 is kept.
  const { cascos } = await vender()
  await recibirCasco(cascos.pendientes[0]!, { ...traido, porPieza, condicion: 'chatarra' }, permiso)
  const { pagado, iva, costo } = await obtenerLineasVendidas().total({ desde: new Date(), hasta: new Date() })
  expect([pagado, iva, costo]).toEqual(esperado)
})

test.each([
  ['Ana', true],
  ['PUBLICO EN GENERAL', false],
])('among the sales with a core to come are other ones to %s: %s', async (quien, otras) => {
  // The copy differs only in its id, so it can match just through its customer. For sales to the
  // general public that would catch unrelated buyers, hence false.
  const { venta } = await vender({ quien })
  const [filtro] = cascosConVenta.filtros!
  expect([venta, { ...venta, idUuid: 'otra' }].map(una => filtro!.pasa!(una))).toEqual([true, otras])
})

test.each([
  ['half the goods: the deposit was paid in full', 3000, 900],
  ['more than the goods cost', 6200, 700],
])('a discount of %s', async (_, descuento, depositado) => {
  // The goods cost 6000. A discount of 3000 fits within them and leaves the deposit at 900; 6200
  // goes 200 beyond, so 700 was paid.
  const { venta, cascos } = await vender({ descuento })
  expect(cascos.pendientes).toMatchObject([{ importeDeposito: depositado }])
  // Reports take it as the same: a deposit in full is neither profit nor loss.
  const deposito = renglonesVendidos(venta).find(({ nombre }) => nombre.startsWith('DEPÓSITO'))!
  expect(deposito.pagado).toBe(depositado)
})

test('a customer may leave his deposit here, as long as he hasn’t spent it', async () => {
  const { cascos, efectivo, saldo } = await vender()
  await recibirCasco(cascos.pendientes[0]!, { ...traido, cantidad: 3, forma: 'saldo_favor' }, permiso)
  // The drawer keeps its 6900, and the 3 × 300 stand as the customer's balance until the undo
  // takes them away.
  expect([efectivo(), saldo()]).toEqual([6900, 900])
  await deshacerRecepcion(cascos.todos[0]!, permiso)
  expect([saldo(), cascos.pendientes.length]).toEqual([0, 1])
})

test('a deposit that nobody has paid comes off the debt where that stands by now, however old it is', async () => {
  const ahora = new Date(2026, 0, 5, 10)
  // Only Date is replaced; real timers keep running, so the awaited work can still finish.
  vi.useFakeTimers({ now: ahora, toFake: ['Date'] })
  const { venta, cascos, efectivo } = await vender({ aCredito: true })
  const caja = buscar('ControladorVenta')
  const [ana] = buscar('ListaClientes').todos
  await caja.agregarArticulo(buscar('ListaArticulos').todos[0]!)
  await caja.seleccionarCliente(ana!)
  await caja.cambiarFormaPago('CREDITO')
  const otra = caja.cobrarVenta()
  await responder(['tipo-de-venta', true])
  const unida = await unirNotas([venta, (await otra)!])
  // Months later the till has only its latest sales at hand.
  vi.setSystemTime(new Date(2026, 5, 5))
  for (let vez = 0; vez < 3; vez++) {
    await caja.agregarArticulo(buscar('ListaArticulos').todos[0]!)
    await Promise.all([caja.cobrarVenta(), responder(...alContado)])
  }
  // Taken after the three cash sales, which put money in the drawer themselves.
  const antes = efectivo()
  const ventas = registrar('ListaVentas', new ListaVentas(1))
  await ventas.carga
  // Makes sure the merged note really isn't loaded; otherwise the rest would prove nothing about
  // old sales.
  expect(ventas.porUuid(unida.idUuid)).toBeUndefined()
  await expect(recibirCasco(cascos.pendientes[0]!, traido, permiso)).rejects.toThrow('aún no se paga')
  await recibirCasco(cascos.pendientes[0]!, { ...traido, forma: 'saldo_favor' }, permiso)
  // The refund has brought the note back into the list and taken $300 off it, with no cash moved.
  expect([ventas.porUuid(unida.idUuid)?.saldoPendiente, efectivo()]).toEqual([unida.total - 300, antes])
  vi.useRealTimers()
})

test('who hasn’t paid gets no money for his old part, and on two lines it counts once', async () => {
  const { venta, cascos, efectivo, saldo } = await vender({ aCredito: true })
  const [casco] = cascos.pendientes
  await expect(recibirCasco(casco!, traido, permiso)).rejects.toThrow('aún no se paga')
  const debe = () => buscar('ListaClientes').todos[0]!.deudaCliente
  // What he never paid is no money of his: it is no longer owed.
  await recibirCasco(casco!, { ...traido, forma: 'saldo_favor' }, permiso)
  // The debt falls from 6900 to 6600, while drawer and balance stay at 0: credit to the customer
  // would have let unpaid money be drawn out.
  expect([efectivo(), saldo(), debe()]).toEqual([0, 0, 6600])
  await deshacerRecepcion(cascos.todos.find(({ tipo }) => tipo === 'recibido_cliente')!, permiso)
  expect(debe()).toBe(6900)

  // Nor has he once that was taken back.
  await registrarSaldoFavor(buscar('ListaClientes').todos[0]!, {
    tipo: 'DEPOSITO',
    monto: 300,
    metodoPago: 'TRANSFERENCIA',
    nota: '',
  })
  const { abono } = await registrarAbono(venta, { monto: 300, metodoPago: 'SALDO_FAVOR' })
  // A voided payment doesn't count as paid, so cash is refused again below.
  await anularAbono(abono, permiso)
  await expect(recibirCasco(cascos.pendientes[0]!, traido, permiso)).rejects.toThrow('aún no se paga')

  // $300 came in: only one of them is given back in cash, however one by one they come.
  await registrarAbono(venta, { monto: 300, metodoPago: 'EFECTIVO' })
  // Uses up the $300 that came in. The next core finds 300 paid less 300 returned, which is 0.
  await recibirCasco(cascos.pendientes[0]!, traido, permiso)
  await expect(recibirCasco(cascos.pendientes[0]!, traido, permiso)).rejects.toThrow('aún no se paga')
  expect(efectivo()).toBe(0)

  // Puts the three deposits on two lines, of 1 and 2. The core already brought must be taken off
  // just once, leaving 2; taken off each line, it would leave 1.
  const items = venta.items.flatMap(linea =>
    linea.cascoDe ? [1, 2].map(cantidad => ({ ...linea, cantidad })) : linea,
  )
  const { filas } = cascos.deVenta({ ...venta, items })
  expect(filas.flatMap(({ campos }) => campos.cantidad ?? [])).toEqual([2])
})

test.each([
  [new Date(2027, 0, 15, 9), 'the morning of its last day', false],
  [new Date(2027, 0, 15, 23, 59), 'its last evening', false],
  [new Date(2027, 0, 16, 0, 1), 'the day after', true],
])('%s is %s: overdue %s', async (ahora, _, vencido) => {
  const { cascos } = await vender()
  // The deadline falls at 13:00, yet the core is on time until midnight: the day counts, not the
  // hour.
  const casco = { ...cascos.pendientes[0]!, fechaLimite: new Date(2027, 0, 15, 13) }
  vi.useFakeTimers({ toFake: ['Date'], now: ahora })
  expect(seVencio(casco)).toBe(vencido)
  vi.useRealTimers()
})

test('a core noted by hand moves no money, and gives some back only to who may take back sales', async () => {
  const { venta, cascos, efectivo } = await vender()
  const antes = efectivo()
  const casco = { nombrePieza: 'Marcha', nombreCliente: '', idCliente: '', folioVenta: 'A-1', notas: '' }
  // No sale stands behind these $800, so nothing enters the drawer, and paying any of it back
  // needs the right to cancel sales.
  const marcha = await registrarCascoPendiente({ ...casco, cantidad: 2, importeDeposito: 800 }, permiso)
  expect(efectivo()).toBe(antes)
  expect(marcha.fechaLimite! > new Date()).toBe(true)
  // The history finds its sale by the folio that was typed.
  const seHalla = (folio: string) =>
    cascosConVenta.filtros![0]!.pasa!({ ...venta, idUuid: 'otra', idCliente: 0, folio })
  expect(['A-1', 'A-2'].map(seHalla)).toEqual([true, false])
  const uno = { ...traido, porPieza: 400 }
  await expect(recibirCasco(marcha, uno, permiso)).rejects.toThrow('cancelar ventas')
  await recibirCasco(marcha, uno, { clave: 'acc.ventas.cancelar' } as never)
  expect(efectivo()).toBe(antes - 400)
  // The pending rest keeps the id of the record; the part received gets a new one.
  expect(cascos.porUuid(marcha.idUuid)).toMatchObject({ cantidad: 1, importeDeposito: 400 })
})

test('other lines on a credit note give no more time for its old parts', async () => {
  vi.useFakeTimers({ now: new Date(2026, 0, 5, 10), toFake: ['Date'] })
  const { venta, cascos } = await vender({ aCredito: true })
  const plazos = () =>
    cascos.pendientes.map(({ cantidad, fecha, fechaLimite }) => [cantidad, fecha, fechaLimite])
  const antes = plazos()
  // One of them was noted as brought, by a slip.
  await recibirCasco(cascos.pendientes[0]!, { ...traido, forma: 'saldo_favor' }, permiso)
  await deshacerRecepcion(cascos.todos.find(({ tipo }) => tipo === 'recibido_cliente')!, permiso)
  // Undoing a partial reception doesn't join the records: one part and two parts are now pending
  // side by side.
  expect(cascos.pendientes).toHaveLength(2)
  vi.setSystemTime(new Date(2026, 2, 5))
  const caja = buscar('ControladorVenta')
  await ponerDocumento(caja, venta, 'credito')
  caja.lineas.agregarLineaLibre('Instalación', 1, 100)
  expect(await caja.cobro.guardarNotaCredito()).toBeDefined()
  // Saving the note with another line leaves one record of three again, with its first date and
  // deadline, although two months have passed.
  expect(plazos()).toEqual(antes)
  expect(cascos.pendientes.every(seVencio)).toBe(true)
  vi.useRealTimers()
})

test('a deposit that went back by transfer is in the cut, and so is its way back', async () => {
  const { venta, cascos } = await vender()
  const enBanco = () => {
    const { devueltoBanco, transferencia, pendiente } = buscar('ServicioCaja').resumen(new Date())
    return [devueltoBanco, transferencia, pendiente]
  }
  const [casco] = cascos.por('venta', venta.idUuid)
  await recibirCasco(casco!, { ...traido, cantidad: 3, forma: 'transferencia' }, permiso)
  expect(enBanco()).toEqual([900, 0, 6900])
  await deshacerRecepcion(cascos.porUuid(casco!.idUuid)!, permiso)
  // The undo adds an incoming transfer of 900 and leaves the outgoing one in place, so the cut
  // shows both. The drawer stays at 6900 throughout.
  expect(enBanco()).toEqual([900, 900, 6900])
})
