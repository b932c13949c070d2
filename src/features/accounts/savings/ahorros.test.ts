/*
 * Follows money through savings pots, the cash drawer and debts, using the real movement functions
 * on the database that abrirCaja opens. Many checks compare one short row of figures: the balances
 * of both pots and what is pending in the drawer. Several movements are sent twice with the same
 * uuid, as a second press would do, and must count once. Two tests leave the ledger aside: the
 * table for fallaDeRenglon, which needs only a text and a balance, and the printed statement,
 * which gets its lines by hand.
 */
import { expect, it, vi } from 'vitest'
import type { Permiso } from '#business/consent/pedirPermiso'
import { nuevoUuid } from '#data/database/ids'
import { leerEstadoCuenta } from '#data/ledger/leerLibro'
import { revisarLibro } from '#data/ledger/revisarLibro'
import { abrirCaja } from '#features/pos/pruebas'
import { ServicioCaja } from '#features/sales/cash/ServicioCaja'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { registrar } from '#registry'
import { obtenerAcreedores, titularPorUuid } from '../debts/ListaAcreedores'
import { nuevaCuentaDeuda } from '../debts/movimientosDeuda'
import { anularMovimientoDeuda, cargarDeuda } from '../moverDeuda'
import { reporteCuenta, textoCuenta } from '../papelCuenta'
import { fallaDeRenglon } from './DialogoRenglonAhorro'
import { obtenerAhorros } from './ListaAhorros'
import {
  anularMovimientoAhorro,
  corregirMovimientoAhorro,
  moverAhorro,
  obtenerDetallesAhorro,
  pagarDeudaConAhorro,
  registrarRendimiento,
  transferirAhorro,
  yaMovido,
} from './moverAhorro'
import { papelAhorro } from './papelAhorro'

/**
 * Empty objects typed as permissions: the movement functions want one as an argument, and these
 * tests call them directly without asking a user.
 */
const permiso = {} as Permiso<'acc.ahorros.mutar'>
const deDeudas = {} as Permiso<'acc.deudas.mutar'>

/**
 * The cash service and the suppliers are registered first, and all three loads are awaited before
 * the two pots are saved. Camioneta has a goal of 1000, Aguinaldo has none.
 */
async function abrir() {
  const { base } = await abrirCaja()
  const caja = registrar('ServicioCaja', new ServicioCaja())
  const proveedores = registrar('ListaProveedores', new ListaProveedores())
  const lista = obtenerAhorros()
  await Promise.all([caja.lectura, proveedores.carga, lista.carga])
  const camioneta = await lista.guardar(lista.nuevo({ nombre: 'Camioneta', meta: 1000 }))
  const aguinaldo = await lista.guardar(lista.nuevo({ nombre: 'Aguinaldo' }))
  // Looks the pot up again by uuid, because the object kept from guardar is not where a test can
  // read today's balance.
  const saldo = ({ idUuid }: typeof camioneta) => lista.porUuid(idUuid)!.saldo
  /** Both pots, and what is left in the drawer. */
  const estado = () => [saldo(camioneta), saldo(aguinaldo), caja.resumen(new Date()).pendiente]
  return { base, caja, camioneta, aguinaldo, estado }
}

/**
 * Makes a new uuid on each call. To repeat one and the same movement, keep the result in a
 * constant; calling this twice gives two separate movements.
 */
const deCaja = (monto: number, nota = 'quincena') =>
  ({ metodo: 'EFECTIVO', fuente: 'CAJA', nota, monto, uuid: nuevoUuid() }) as const

it('what is put aside leaves the drawer, comes back to it, and is never more than there is', async () => {
  const { base, caja, camioneta, estado } = await abrir()
  const deposito = deCaja(300)
  for (let vez = 0; vez < 2; vez++) await moverAhorro(camioneta, 'deposito', deposito, permiso)
  // 300 went in once in spite of two calls, and the drawer is short by the same 300.
  expect(estado()).toEqual([300, 0, -300])
  await expect(moverAhorro(camioneta, 'retiro', deCaja(301), permiso)).rejects.toThrow('sólo hay $300.00')
  await moverAhorro(camioneta, 'retiro', deCaja(100), permiso)
  // Deposits and withdrawals are summed apart, 300 and 100, not netted to 200, and putting money
  // aside is no expense.
  expect(caja.resumen(new Date())).toMatchObject({
    ahorroDepositosCaja: 300,
    ahorroRetirosCaja: 100,
    gastos: 0,
  })

  // All of it, from two pages at once.
  const dos = [deCaja(200), deCaja(200)].map(todo => moverAhorro(camioneta, 'retiro', todo, permiso))
  // These two have different uuids, so they are rival withdrawals and not a repeat. After 300 in
  // and 100 out there are 200 left, which the first takes whole, so the second must fail.
  expect((await Promise.allSettled(dos)).map(({ status }) => status)).toEqual(['fulfilled', 'rejected'])
  expect(estado()).toEqual([0, 0, 0])
  await moverAhorro(camioneta, 'deposito', deCaja(200), permiso)

  // All of it, and the answer was lost: pressed again it is the same withdrawal, and no failure.
  const retiro = deCaja(200)
  for (let vez = 0; vez < 2; vez++) await moverAhorro(camioneta, 'retiro', retiro, permiso)
  expect([await yaMovido(retiro.uuid), await yaMovido(nuevoUuid())]).toEqual([true, false])
  expect(estado()).toEqual([0, 0, 0])
  // An empty answer means that the ledger check found nothing to report after all the repeats and
  // the refused withdrawals.
  expect(await revisarLibro()).toEqual([])
  // It is nobody else's business: nothing waits for the cloud.
  expect(await base.consultar('SELECT 1 FROM outbox')).toEqual([])
})

it('a transfer and what it brought are taken back on both sides, but not what is spent', async () => {
  const { camioneta, aguinaldo, estado } = await abrir()
  const deposito = deCaja(300)
  await moverAhorro(camioneta, 'deposito', deposito, permiso)
  const paso = { monto: 120, nota: '', uuid: nuevoUuid() }
  for (let vez = 0; vez < 2; vez++) await transferirAhorro(camioneta, aguinaldo, paso, permiso)
  await registrarRendimiento(aguinaldo, { monto: 5.5, nota: '', uuid: nuevoUuid() }, permiso)
  // 300 - 120 = 180 in the first pot and 120 + 5.5 = 125.5 in the second. The drawer stays at
  // -300, since neither a transfer nor a yield passes through it.
  expect(estado()).toEqual([180, 125.5, -300])
  // Taking the deposit back needs 300 in the pot, but 120 of it has moved on, so it is refused
  // until the transfer is undone.
  await expect(anularMovimientoAhorro(deposito.uuid, permiso)).rejects.toThrow(
    'En Camioneta sólo hay $180.00',
  )
  // The transfer has one uuid for both sides, so annulling it gives 120 back to one pot and takes
  // it from the other. The second call changes nothing more, and the yield of 5.5 stays.
  for (let vez = 0; vez < 2; vez++) await anularMovimientoAhorro(paso.uuid, permiso)
  expect(estado()).toEqual([300, 5.5, -300])
  await anularMovimientoAhorro(deposito.uuid, permiso)
  expect(estado()).toEqual([0, 5.5, 0])
  expect(await revisarLibro()).toEqual([])
})

it('a transfer names no private pot on the tape of one that all see', async () => {
  const { camioneta, aguinaldo } = await abrir()
  const lista = obtenerAhorros()
  const sorpresa = await lista.guardar(lista.nuevo({ nombre: 'Sorpresa', privado: true }))
  await moverAhorro(camioneta, 'deposito', deCaja(300), permiso)
  const pasar = (de: typeof camioneta, a: typeof camioneta) =>
    transferirAhorro(de, a, { monto: 50, nota: '', uuid: nuevoUuid() }, permiso)
  await pasar(camioneta, sorpresa)
  await pasar(sorpresa, aguinaldo)
  const notas = async ({ idUuid }: typeof camioneta) =>
    (await leerEstadoCuenta('ahorro', idUuid)).map(({ nota }) => nota)
  // The tapes of the two public pots carry an empty note where the private one was the other side.
  // Sorpresa's own tape may name both, because whoever reads it already sees the private pot.
  expect([await notas(camioneta), await notas(sorpresa), await notas(aguinaldo)]).toEqual([
    ['quincena', ''],
    ['De Camioneta', 'A Aguinaldo'],
    [''],
  ])
})

it('a deleted pot is there again once its money comes back', async () => {
  const { camioneta, aguinaldo, estado } = await abrir()
  const lista = obtenerAhorros()
  // From the bank, so the drawer stays at 0 through this whole test.
  await moverAhorro(camioneta, 'deposito', { ...deCaja(300), fuente: 'BANCO' }, permiso)
  const pase = { monto: 300, nota: '', uuid: nuevoUuid() }
  await transferirAhorro(camioneta, aguinaldo, pase, permiso)
  // Read again after the transfer, so that the copy marked as deleted is based on the emptied pot
  // and not on the one from before the deposit.
  const vacio = lista.porUuid(camioneta.idUuid)!
  await lista.guardar({ ...vacio, oculto: true }, vacio)
  expect(lista.activos.map(({ nombre }) => nombre)).toEqual(['Aguinaldo'])
  // Annulling brings the 300 back into a pot that is hidden by now; it has to reappear, or its
  // money would belong to no pot on the list.
  await anularMovimientoAhorro(pase.uuid, permiso)
  expect(lista.activos.map(({ nombre }) => nombre)).toEqual(['Aguinaldo', 'Camioneta'])
  expect(estado()).toEqual([300, 0, 0])
})

it('a typed line is put right with its money in the drawer', async () => {
  const { base, camioneta, estado } = await abrir()
  const linea = { ...deCaja(500), captura: '500 quincena', grupo: 'Quincenas' }
  await moverAhorro(camioneta, 'deposito', linea, permiso)
  const fecha = '2026-12-05T10:00:00.000Z'
  // The date is set straight in the ledger to a fixed one, so that a correction stamped with the
  // current time would be noticed below.
  await base.ejecutar('UPDATE libro SET fecha = ? WHERE id = ?', [fecha, linea.uuid])
  await corregirMovimientoAhorro(linea.uuid, { ...linea, monto: 450, captura: '450 quincena' }, permiso)
  // The drawer follows the correction: -450, neither the old -500 nor both together.
  expect(estado()).toEqual([450, 0, -450])
  // It stays in its month.
  const vivos = (await leerEstadoCuenta('ahorro', camioneta.idUuid)).filter(uno => !uno.anulado)
  expect(vivos.map(uno => [uno.cantidad, uno.fecha?.toISOString()])).toEqual([[450, fecha]])
  expect(obtenerDetallesAhorro().todos.at(-1)).toMatchObject({ captura: '450 quincena', grupo: 'Quincenas' })
})

// The number is the balance without the edited line. 150 - 200 falls below zero and names what the
// pot has; -300 + 100 does too, but there the fault lies with money already withdrawn. 150 - 150
// is exactly zero and is allowed.
it.each([
  ['-200 gasolina', 150, 'No alcanza: el ahorro tiene $150.00'],
  ['100 quincena', -300, 'No alcanza: ya se retiraron $300.00'],
  ['-150 gasolina', 150, undefined],
])('a typed line changed to "%s" beside %d', (texto, sinEste, falla) => {
  expect(fallaDeRenglon(texto, sinEste)).toBe(falla)
})

it('a debt paid from a pot is paid once, and annulled only where the money was', async () => {
  const { camioneta, estado } = await abrir()
  const acreedores = obtenerAcreedores()
  await acreedores.carga
  const { idUuid } = await acreedores.guardar(acreedores.nuevo({ nombre: 'Don Beto' }))
  // A function and not a constant, so each use reads the debt as it stands at that moment.
  const beto = () => titularPorUuid(idUuid)!
  await cargarDeuda(beto(), { monto: 250, nota: 'préstamo' }, deDeudas)
  await moverAhorro(camioneta, 'deposito', { ...deCaja(300), fuente: 'BANCO' }, permiso)
  const pago = { monto: 200, nota: '', uuid: nuevoUuid() }
  for (let vez = 0; vez < 2; vez++) await pagarDeudaConAhorro(camioneta, beto(), pago, [permiso, deDeudas])
  // One payment of 200 in spite of two calls: the debt goes from 250 to 50 and the pot from 300 to
  // 100.
  expect([beto().deuda, ...estado()]).toEqual([50, 100, 0, 0])

  const cuenta = nuevaCuentaDeuda(idUuid)
  // The account loads its movements on its own time; both the loan and the payment must be there
  // before the first is read.
  await vi.waitUntil(() => cuenta.movimientos?.length === 2)
  const { fuente } = cuenta.movimientos![0]!
  await expect(
    anularMovimientoDeuda(beto(), { id: pago.uuid, monto: 200, fuente }, deDeudas),
  ).rejects.toThrow('se anula en la cinta de ese ahorro')
  cuenta.alCerrar()
  await anularMovimientoAhorro(pago.uuid, permiso)
  // Annulled from the pot's side, the payment is undone in both places: 250 owed again and 300
  // saved again.
  expect([beto().deuda, ...estado()]).toEqual([250, 300, 0, 0])
})

it('a statement tells where the money of each line came from, and that its goal is reached', async () => {
  const { camioneta } = await abrir()
  const linea = {
    id: '',
    tipo: 'DEPOSITO',
    cantidad: 1000,
    nota: 'tanda',
    captura: '1000 tanda',
    fuente: 'BANCO',
  }
  // The cast skips the type check, so these lines carry by hand the fields this statement is built
  // from.
  const renglones = [{ ...linea, de: '', anulado: false, usuario: '', grupo: '', vence: '' }] as never
  const subgrupos = [{ nombre: 'General', renglones, total: 1000, vence: '', fijo: false }]
  // No deposit was booked in this test, so the balance of 1000 is set on a copy to meet the goal
  // of 1000 exactly.
  const papel = papelAhorro({ ...camioneta, saldo: 1000 }, { subgrupos })
  const { secciones, resumen } = reporteCuenta('Estado de ahorro', papel)
  expect(resumen).toContainEqual(['Meta', 'Cumplida ($1,000.00)'])
  expect(secciones[0]!.columnas.map(({ etiqueta }) => etiqueta)).toEqual([
    ...['Fecha', 'Concepto', 'Fuente', 'Monto'],
  ])
  expect(secciones[0]!.filas[0]).toMatchObject({ concepto: 'tanda', fuente: 'Banco', cantidad: 1000 })
  expect(textoCuenta(papel)).toContain('  +$1,000.00  tanda [Banco]')
})
