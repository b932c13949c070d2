/*
 * Follows the money kept for a customer through deposits, refunds, overpaid debts and its use as
 * payment, on a fresh test database for each case. The movements go through the same functions as
 * in the shop, and the results are read from the customer list, the receipts, the drawer rows and
 * the outbox. Some cases replay the outbox rows into another database, which plays the part of a
 * second till. The rest pins down how much may be given back while the customer owes something.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import type { Cliente } from '#business/customer/Cliente'
import { nuevoUuid } from '#data/database/ids'
import { guardarDeNube, registrarOperacion } from '#data/sync/operaciones'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { ListaClientes } from '#features/customers/ListaClientes'
import { ServicioClientes } from '#features/customers/ServicioClientes'
import { perfilDeRol } from '#nav/access/PerfilAcceso'
import { RolActual } from '#nav/access/RolActual'
import { buscar, registrar } from '#registry'
import { fallaMontoSaldo } from './credit-balance/dialogosSaldo'
import {
  aplicarSaldoFavor,
  ErrorSaldoFavor,
  movimientosSaldoFavor,
  registrarSaldoFavor,
  textoComprobanteSaldoFavor,
} from './saldoFavor'
import { leerRenglones } from './tape/RenglonCinta'
import { quitarRenglon } from './tape/renglones'

let base: Awaited<ReturnType<typeof abrirBaseDePrueba>>['base']
let ana: Cliente

beforeEach(async () => {
  ;({ base } = await abrirBaseDePrueba())
  // Moving a balance needs the right to collect, which the last movement case takes away again by
  // switching the role.
  registrar('RolActual', new RolActual()).fijarPerfil(perfilDeRol('ADMINISTRADOR'))
  await registrar('ListaClientes', new ListaClientes()).carga
  ana = await new ServicioClientes().crearClienteLocal({ aliasCliente: 'ANA' })
})

/**
 * The spaces around the note are on purpose: the receipt is expected to show it trimmed.
 */
const mover = (tipo: 'DEPOSITO' | 'REEMBOLSO', monto: number, metodoPago = 'EFECTIVO') =>
  registrarSaldoFavor(ana, { tipo, monto, metodoPago, nota: ' anticipo ' })
/**
 * Looks the list up on each call, because some cases register a new one halfway.
 */
const saldo = () => buscar('ListaClientes').porUuid(ana.idUuid)?.saldoFavor

it('takes a deposit once that is saved again, and says so where its amount was changed since', async () => {
  // The caller picks the id, so saving again with the same one stands for a repeated attempt. The
  // same amount returns the first receipt, another amount is refused, and the balance stays at 500
  // instead of 1000.
  const depositar = (monto: number, uuid: string) =>
    registrarSaldoFavor(ana, { tipo: 'DEPOSITO', monto, metodoPago: 'EFECTIVO', nota: '', uuid })
  const uuid = nuevoUuid()
  const recibo = await depositar(500, uuid)
  expect(await depositar(500, uuid)).toEqual(recibo)
  await expect(depositar(700, uuid)).rejects.toThrow('ya se había guardado')
  expect(saldo()).toBe(500)
})

it('counts what is kept for him also where the customers are just being read', async () => {
  await mover('DEPOSITO', 500)
  // The new list is registered without waiting for it to load, so the next movement falls into the
  // middle of the reading. 500 + 100 - 250 must still give 350.
  registrar('ListaClientes', new ListaClientes())
  await mover('DEPOSITO', 100)
  registrar('ListaClientes', new ListaClientes())
  await mover('REEMBOLSO', 250)
  await buscar('ListaClientes').carga
  expect(saldo()).toBe(350)
  // What is kept for him is no debt, so his account stays at zero.
  expect(buscar('ListaClientes').cuentaDe(ana)).toBe(0)
})

it('keeps a customer’s money to the cent, with a receipt for each movement, and all of it in the cut', async () => {
  await mover('DEPOSITO', 500)
  await mover('DEPOSITO', 100.5, 'TRANSFERENCIA')
  const recibo = await mover('REEMBOLSO', 200)
  expect(saldo()).toBe(400.5)
  // The first three lines of the receipt are skipped; the amounts follow from 500 + 100.50 =
  // 600.50, less 200.
  expect(textoComprobanteSaldoFavor(recibo, ana).split('\n').slice(3)).toEqual([
    `Cliente: ANA (#${ana.idCliente})`,
    'Monto: $200.00 (Efectivo)',
    'Saldo anterior: $600.50',
    'Saldo nuevo: $400.50',
    'Nota: anticipo',
  ])
  expect((await movimientosSaldoFavor(ana)).map(({ folio, tipo }) => `${folio} ${tipo}`)).toEqual([
    '3 REEMBOLSO',
    '2 DEPOSITO',
    '1 DEPOSITO',
  ])
  const caja = await base.consultar<{ payloadJson: string }>(
    'SELECT payloadJson FROM caja_mov_local ORDER BY createdAt',
  )
  // A transfer goes into the cut with a cash amount of 0 and its own field, so the cash in the
  // drawer isn't overstated. A refund is an outgoing row with a positive amount.
  expect(caja.map(({ payloadJson }) => JSON.parse(payloadJson))).toMatchObject([
    { tipo: 'entrada', monto: 500 },
    { tipo: 'entrada', monto: 0, transferencia: 100.5 },
    { tipo: 'salida', monto: 200 },
  ])
  // After a restart it is still there.
  await buscar('ListaClientes').recargar()
  expect(saldo()).toBe(400.5)
})

it('is known to the other stations', async () => {
  await mover('DEPOSITO', 500, 'TRANSFERENCIA')
  await mover('REEMBOLSO', 120)
  const cola = await base.consultar<{ payloadJson: string }>('SELECT payloadJson FROM outbox ORDER BY rowid')
  // Each queued operation holds its rows as JSON; flattened, they are what the other station
  // receives.
  const filas = cola.flatMap(({ payloadJson }) => JSON.parse(payloadJson).filas)
  await abrirBaseDePrueba()
  await guardarDeNube(filas, () => {})
  expect((await movimientosSaldoFavor(ana)).map(m => [m.tipo, m.metodoPago, m.saldoNuevo])).toEqual([
    ['REEMBOLSO', 'EFECTIVO', 380],
    ['DEPOSITO', 'TRANSFERENCIA', 500],
  ])
})

it('what two tills took beyond a debt is the customer’s, and can be given back', async () => {
  const abono = (monto: number) => ({
    tabla: 'abonos',
    id: nuevoUuid(),
    campos: { id_cliente: ana.idUuid, monto },
  })
  // He owes nothing, so both payments of 60 are too much, and the deposit after them finds 120
  // already there.
  await registrarOperacion({ tipo: 'venta.abono', descripcion: 'Abono', filas: [abono(60), abono(60)] })
  const deposito = await mover('DEPOSITO', 30)
  expect([deposito.saldoAnterior, deposito.saldoNuevo]).toEqual([120, 150])
  const deuda = () => buscar('ListaClientes').porUuid(ana.idUuid)?.deudaCliente
  expect([saldo(), deuda()]).toEqual([150, 0])
  const recibo = await mover('REEMBOLSO', 140)
  expect([recibo.saldoAnterior, recibo.saldoNuevo, saldo(), deuda()]).toEqual([150, 10, 10, 0])
  // The other tills hear that it isn't owed to him any more.
  const [otros] = await base.consultar("SELECT suma FROM libro_sumas WHERE cuenta = 'cliente'")
  // The surplus has moved from his tape to his balance, so the tape's sum must be 0 and not -120.
  expect(otros).toEqual({ suma: 0 })
  // On his tape that line stays: without it he would have the money twice.
  const paso = (await leerRenglones(ana)).find(({ monto }) => monto > 0)!
  await expect(quitarRenglon(paso, undefined!)).rejects.toThrow('ya está en su saldo a favor')
})

it('numbers what he had paid beyond a debt before its refund, in whatever order another till hears of them', async () => {
  const campos = { id_cliente: ana.idUuid, monto: 60 }
  const filas = [{ tabla: 'abonos', id: nuevoUuid(), campos }]
  await registrarOperacion({ tipo: 'venta.abono', descripcion: 'Abono', filas })
  // Both are written in one moment.
  vi.useFakeTimers({ toFake: ['Date'] })
  // Only the date is frozen: the refund and the entry for the overpayment get the same time, while
  // real timers keep running for the database.
  await mover('REEMBOLSO', 60)
  vi.useRealTimers()
  const cola = await base.consultar<{ payloadJson: string }>('SELECT payloadJson FROM outbox ORDER BY rowid')
  const subidas = cola.flatMap(({ payloadJson }) => JSON.parse(payloadJson).filas)
  // The rows arrive one by one, forwards and then backwards, each time in a new database. Folio 1
  // must go to the overpayment both times, else the refund would come before the money it gives
  // back.
  for (const llegan of [subidas, subidas.toReversed()]) {
    await abrirBaseDePrueba()
    for (const fila of llegan) await guardarDeNube([fila], () => {})
    expect((await movimientosSaldoFavor(ana)).map(m => [m.folio, m.tipo, m.saldoNuevo])).toEqual([
      [2, 'REEMBOLSO', 0],
      [1, 'PAGO_DE_MAS', 60],
    ])
  }
})

/**
 * Writes a charge, or a payment when tipo is "abono". The pauses on both sides give it a time
 * apart from its neighbours, since what may be refunded depends on what came first.
 */
const deuda = async (monto: number, tipo = 'cargo') => {
  // Each at a time of its own.
  await new Promise(cumplir => setTimeout(cumplir, 5))
  await registrarOperacion({
    tipo: 'venta.abono',
    descripcion: tipo,
    filas: [{ tabla: 'abonos', id: nuevoUuid(), campos: { id_cliente: ana.idUuid, monto, tipo } }],
  })
  await new Promise(cumplir => setTimeout(cumplir, 5))
}

// The charge of 116 came after the deposit of 150, so 34 are free. Once those are out and 100 are
// paid, 16 are still owed and 16 of the balance stay behind. The later deposit of 80 is free in
// full, so 81 is refused.
it('keeps what he was given credit for until that is paid', async () => {
  await mover('DEPOSITO', 150)
  await deuda(116)
  await expect(mover('REEMBOLSO', 116)).rejects.toThrow('Sólo se pueden devolver $34.00')
  await mover('REEMBOLSO', 34)
  await deuda(100, 'abono')
  await mover('REEMBOLSO', 100)
  expect(saldo()).toBe(16)
  // What he leaves after that was not what he got it for.
  await mover('DEPOSITO', 80)
  await expect(mover('REEMBOLSO', 81)).rejects.toThrow('Sólo se pueden devolver $80.00')
  await mover('REEMBOLSO', 80)
  expect(saldo()).toBe(16)
})

// The debt of 500 is older than the deposit and doesn't hold it back. Only the later 50 does: 300
// - 50 = 250, and after they are paid all 300 can go.
it('gives back what he left here while he owed more than his limit, but for what he has taken on it since', async () => {
  await deuda(500)
  await mover('DEPOSITO', 300)
  await deuda(50)
  await expect(mover('REEMBOLSO', 251)).rejects.toThrow('Sólo se pueden devolver $250.00')
  await deuda(50, 'abono')
  await mover('REEMBOLSO', 300)
  expect(saldo()).toBe(0)
})

it('keeps what he still owes on it, also after he has paid something else with the rest', async () => {
  await mover('DEPOSITO', 150)
  await deuda(100)
  await deuda(50)
  const abono = nuevoUuid()
  // Using the balance yields rows and local steps that are saved in one operation with the payment
  // they belong to, under the same id. Of 150 then 100 are left, and 100 are still owed, so
  // nothing is free.
  const { enEquipo, filas } = await aplicarSaldoFavor([{ id: abono, monto: 50 }], ana.idCliente, '')
  const pago = { tabla: 'abonos', id: abono, campos: { id_cliente: ana.idUuid, monto: 50 } }
  await registrarOperacion({ tipo: 'venta.abono', descripcion: 'Abono', enEquipo, filas: [pago, ...filas] })
  expect(saldo()).toBe(100)
  await expect(mover('REEMBOLSO', 50)).rejects.toThrow(ErrorSaldoFavor)
})

it('gives back no more than there is, and only to whom may collect', async () => {
  await mover('DEPOSITO', 100)
  await expect(mover('REEMBOLSO', 100.02)).rejects.toThrow(ErrorSaldoFavor)
  // A fraction below the cent is tolerated: 100.004 passes as 100 and leaves exactly 0, whereas
  // 100.02 is two cents too much.
  await mover('REEMBOLSO', 100.004)
  expect(saldo()).toBe(0)
  buscar('RolActual').fijarPerfil(perfilDeRol('VENDEDOR'))
  await expect(mover('DEPOSITO', 5)).rejects.toThrow('permiso de cobranza')
  expect(saldo()).toBe(0)
})

// Columns are the typed text, what is available, the expected complaint and how much of it is
// free. Undefined as complaint means that the amount is accepted, as for both texts with a comma;
// without an available amount there is no upper limit to exceed.
it.each<[string, number?, string?, number?]>([
  ['12.345', undefined, 'El monto admite máximo dos decimales'],
  ['12,5', undefined, undefined],
  ['1,000', undefined, undefined],
  ['0', undefined, 'Ingresa un monto mayor a 0'],
  ['50.01', 50, 'Excede el saldo disponible ($50.00)'],
  // He owes, and the rest stands for that.
  ['50', 50, 'Se pueden devolver $20.00: el resto respalda lo que debe', 20],
  ['50', 50, 'No se puede devolver: respalda lo que debe. Aplícalo a su deuda en Abonos', 0],
])('an amount of %s of %s: %s', (texto, disponible, falla, libre) =>
  expect(fallaMontoSaldo(texto, disponible, libre)).toBe(falla),
)
