/*
 * Runs debts through a real local database and compares what the balance, the drawer, the due
 * dates, the history and the printed paper make of them. Tapes, histories and due dates are read
 * asynchronously, so the tests wait or poll until a value is there instead of comparing at once.
 * Holders are mostly looked up anew by uuid, so that a step starts from the balance the last one
 * left. Tapes, histories and due dates stay subscribed and are therefore closed at the end of a
 * test.
 */
import '#app/lugares'
import { expect, it, vi } from 'vitest'
import type { Permiso } from '#business/consent/pedirPermiso'
import { exigirBase } from '#data/database/BaseLocal'
import { cargaSql } from '#data/database/empacado'
import { nuevoUuid } from '#data/database/ids'
import { leerEstadoCuenta } from '#data/ledger/leerLibro'
import { ListaSucursales } from '#data/settings/ListaSucursales'
import type { Cambios } from '#data/sync/Cambios'
import { abrirEnEspejo } from '#data/sync/espejo'
import { registrarOperacion } from '#data/sync/operaciones'
import { responderPreguntaLocal } from '#features/assistant/money/responderPreguntaLocal'
import { abrirCaja } from '#features/pos/pruebas'
import { leerEstadoResultados } from '#features/reports/income/estadoResultados'
import { ServicioCaja } from '#features/sales/cash/ServicioCaja'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { registrar } from '#registry'
import { HistorialMovimientos } from '../HistorialMovimientos'
import { obtenerSubgrupos } from '../ListaSubgrupos'
import {
  anularMovimientoDeuda,
  cargarDeuda,
  corregirDeuda,
  dejarDeuda,
  fijarFechaPago,
  pagarDeuda,
  renombrarGrupoDeuda,
} from '../moverDeuda'
import { accionesPapel, reporteCuenta } from '../papelCuenta'
import { leerCargo } from '../tape/leerCargo'
import {
  anotarAcreedor,
  leerAcreedores,
  leerTitulares,
  obtenerAcreedores,
  sumarPorPagar,
  titularPorUuid,
} from './ListaAcreedores'
import {
  admiteFechaPago,
  conceptoDeuda,
  estadoPago,
  nuevaCuentaDeuda,
  papelDeuda,
  venceDe,
} from './movimientosDeuda'
import { deudasQueVencenEn, VencimientosDeuda } from './VencimientosDeuda'

/**
 * The functions under test are handed their permit, so no dialog has to be answered here.
 */
const permiso = {} as Permiso<'acc.deudas.mutar'>

/**
 * Opens a till with an empty list of suppliers and one creditor. The creditors have to be read
 * before one is saved, and the saved record is returned for its uuid.
 */
async function conAcreedor() {
  await abrirCaja()
  registrar('ListaProveedores', new ListaProveedores())
  const acreedores = obtenerAcreedores()
  await acreedores.carga
  return acreedores.guardar(acreedores.nuevo({ nombre: 'Don Beto' }))
}

it('a debt is noted, paid out of the drawer once, and is there again when that payment is taken back', async () => {
  await abrirCaja()
  const caja = registrar('ServicioCaja', new ServicioCaja())
  const proveedores = registrar('ListaProveedores', new ListaProveedores())
  // Till and both lists are read before the first write, so that the sums below start from a known
  // state.
  await Promise.all([caja.lectura, proveedores.carga, obtenerAcreedores().carga])
  const idUuid = nuevoUuid()
  await obtenerAcreedores().guardar({
    idUuid,
    nombre: 'Don Beto',
    telefono: '',
    notas: '',
    oculto: false,
    deuda: 0,
  })
  const titular = () => titularPorUuid(idUuid)!
  // What the till holds at the start doesn't matter: only differences to an earlier reading are
  // compared.
  const cajon = () => caja.resumen(new Date()).pendiente
  await cargarDeuda(titular(), { monto: 500, nota: 'préstamo' }, permiso)
  await cargarDeuda(titular(), { monto: -50, nota: 'eran menos' }, permiso)
  // A negative charge corrects the debt without any money: 500 - 50 = 450.
  expect(leerTitulares().map(({ nombre, deuda }) => [nombre, deuda])).toEqual([['Don Beto', 450]])

  registrar('ListaSucursales', new ListaSucursales())
  expect(await responderPreguntaLocal('¿Cuánto debo?')).toBe(
    'No debes nada a proveedores.\nA otros les debes $450.00: están en «Deudas».',
  )

  // Part of the name is enough to find him.
  expect(await responderPreguntaLocal('¿Cuánto le debo a Beto?')).toBe('• A Don Beto le debes $450.00')

  const antes = cajon()
  const pago = { monto: 200, metodo: 'EFECTIVO', fuente: 'CAJA', uuid: nuevoUuid() } as const
  // The same uuid twice is one payment sent again. It must count once: 450 - 200 = 250, not 50.
  for (let vez = 0; vez < 2; vez++) await pagarDeuda(titular(), pago, permiso)
  await pagarDeuda(titular(), { monto: 100, metodo: 'TRANSFERENCIA', fuente: 'BANCO' }, permiso)
  // The transfer lowers the debt to 250 - 100 = 150 but comes from the bank, so the drawer is down
  // by the 200 in cash alone.
  expect([titular().deuda, cajon() - antes]).toEqual([150, -200])
  // The loan was no income, so paying it back is no expense.
  const hoy = new Date(new Date().setHours(0, 0, 0, 0))
  expect((await leerEstadoResultados({ desde: hoy, hasta: hoy })).gastos).toBe(0)

  // In the drawer alone it can't be taken back: the debt would stay paid.
  const enCaja = caja.movimientos.find(({ idUuid }) => idUuid === pago.uuid)!
  await expect(caja.anular(enCaja)).rejects.toThrow('en Deudas')
  // The amount is what goes back onto the debt: 150 + 200 = 350, and the drawer is where it began.
  await anularMovimientoDeuda(titular(), { id: pago.uuid, monto: 200 }, permiso)
  expect([titular().deuda, cajon() - antes]).toEqual([350, 0])
  const cuenta = await leerEstadoCuenta('proveedor', idUuid)
  // The running balance of the ledger has to end on the figure that the list shows.
  expect(cuenta.at(-1)!.saldo).toBe(350)

  // He owes the shop for what it had paid of goods that went back: his money comes in, and goes again the same way.
  await cargarDeuda(titular(), { monto: -400 }, permiso)
  // A correction of -400 has turned 350 into -50. His payment is therefore negative: it brings the
  // balance up to 0 and 50 into the drawer.
  const suyo = { ...pago, monto: -50, uuid: nuevoUuid() }
  await pagarDeuda(titular(), suyo, permiso)
  expect([titular().deuda, cajon() - antes]).toEqual([0, 50])
  // Here the amount is negative as well: 0 - 50 = -50, and the 50 leave the drawer.
  await anularMovimientoDeuda(titular(), { id: suyo.uuid, monto: -50 }, permiso)
  // The reversal is a movement of its own in the drawer, beside the payment it undoes.
  expect(caja.movimientos.some(({ concepto }) => concepto === `Pago anulado de ${titular().nombre}`)).toBe(
    true,
  )
  expect([titular().deuda, cajon() - antes]).toEqual([-50, 0])

  // Whoever restores this till from its cloud finds the same.
  const [enNube] = await exigirBase().consultar(
    `SELECT count(*) filas, sum(iif(f.value ->> '$.campos.tipo' = 'entrada', 1, -1) * (f.value ->> '$.campos.monto')) suma
     FROM outbox, json_each(${cargaSql('payloadJson')}, '$.filas') f WHERE f.value ->> 'tabla' = 'movimientos_caja'`,
  )
  // Two cash payments and their two reversals: -200 + 200 + 50 - 50 = 0. The payment sent twice
  // has added no fifth row, and the transfer none at all.
  expect(enNube).toEqual({ filas: 4, suma: 0 })
})

it('whoever was taken off the list has his old account once he is named again, or owed', async () => {
  await abrirCaja()
  registrar('ListaProveedores', new ListaProveedores())
  const datos = { telefono: '', notas: '' }
  const beto = await anotarAcreedor({ ...datos, nombre: 'Don Beto', telefono: '5512345678' }, nuevoUuid())
  const lista = obtenerAcreedores()
  // Hides him the way the list's own delete action does, by saving the record with oculto set.
  const borrar = () => {
    const suyo = lista.porUuid(beto)!
    return lista.guardar({ ...suyo, oculto: true }, suyo)
  }
  await borrar()
  expect(leerAcreedores()).toEqual([])
  // Capitals and the blank at the end don't make another person of him: the old uuid comes back
  // and the new one goes unused.
  expect(await anotarAcreedor({ ...datos, nombre: 'don beto ' }, nuevoUuid())).toBe(beto)
  // The empty phone and the other spelling given just now haven't replaced what was on record.
  expect(leerAcreedores()).toMatchObject([{ idUuid: beto, nombre: 'Don Beto', telefono: '5512345678' }])
  await borrar()
  // A new charge brings him back into the list as well, without his being named again.
  await cargarDeuda(titularPorUuid(beto)!, { monto: 80 }, permiso)
  expect(leerAcreedores()).toMatchObject([{ idUuid: beto, deuda: 80 }])
})

it('what is to be paid is told apart, and who owes the shop pays nobody else', () => {
  const titular = (deuda: number, esProveedor: boolean) => ({
    idUuid: nuevoUuid(),
    nombre: '',
    telefono: '',
    deuda,
    esProveedor,
  })
  const todos = [titular(300, true), titular(-80, true), titular(50, false), titular(25, false)]
  // The -80 is left out, not subtracted: suppliers come to 300 and not 220, the others to 50 + 25
  // = 75.
  expect(sumarPorPagar(todos)).toEqual({ proveedores: 300, otros: 75, total: 375 })
})

it('a subgroup keeps its lines and its payment date under another name, and is due until it is paid', async () => {
  const { idUuid } = await conAcreedor()
  const titular = () => titularPorUuid(idUuid)!
  const cuenta = nuevaCuentaDeuda(idUuid)
  // Matches on the beginning of the name, so the same lookup finds the subgroup before and after
  // it is renamed.
  const renta = () => cuenta.subgrupos.find(({ nombre }) => nombre.startsWith('Renta'))
  await cargarDeuda(titular(), { monto: 500, nota: 'enero', captura: '500 enero', grupo: 'Renta' }, permiso)
  // The date is set on the subgroup as the tape holds it, so the tape must have read the charge
  // first.
  await vi.waitUntil(renta)
  await fijarFechaPago(titular(), renta()!, '2027-01-05')
  await renombrarGrupoDeuda(titular(), renta()!, 'Renta local')
  await vi.waitUntil(() => renta()?.nombre === 'Renta local')
  // Total and date have both moved to the new name.
  expect(renta()).toMatchObject({ total: 500, vence: '2027-01-05', fijo: false })

  const vencimientos = new VencimientosDeuda()
  await vi.waitUntil(() => vencimientos.fechas.get(idUuid) === '2027-01-05')
  // Putting the line right replaces its amount: 500 becomes 450 and isn't added to.
  await corregirDeuda(titular(), renta()!.renglones[0]!.id, { monto: 450, captura: '450 enero' }, permiso)
  expect(titular().deuda).toBe(450)
  // Paid under the new name and in full, which leaves nothing due in the subgroup.
  const pago = { monto: 450, metodo: 'EFECTIVO', fuente: 'BANCO', grupo: 'Renta local' } as const
  await pagarDeuda(titular(), pago, permiso)
  // A settled holder drops out of the map altogether instead of staying there with an old date.
  await vi.waitUntil(() => !vencimientos.fechas.has(idUuid))
  expect(titular().deuda).toBe(0)
  cuenta.alCerrar()
  vencimientos.alCerrar()
})

it('what was bought on credit gets a payment date, and the next purchase needs one of its own', async () => {
  await abrirCaja()
  const proveedores = registrar('ListaProveedores', new ListaProveedores())
  await proveedores.carga
  const { idUuid } = await proveedores.guardar(proveedores.nuevo({ nombre: 'DEL NORTE' }))
  const titular = () => titularPorUuid(idUuid)!
  // A purchase on credit isn't charged through cargarDeuda. It is a row of compras, which the same
  // operation also applies to the local copy through enEquipo.
  const comprar = async (total: number, fecha: string) => {
    const compra = { id_proveedor: idUuid, estado: 'recibida', a_credito: true, total, fecha_compra: fecha }
    const filas = [{ tabla: 'compras', id: nuevoUuid(), campos: compra }]
    const enEquipo = (tx: Cambios) => abrirEnEspejo(tx, filas)
    await registrarOperacion({ tipo: 'ingreso.crear', descripcion: 'Ingreso', enEquipo, filas })
  }
  const cuenta = nuevaCuentaDeuda(idUuid)
  const vencimientos = new VencimientosDeuda()
  const compras = () => cuenta.subgrupos.find(({ nombre }) => nombre === 'Compras')!
  // The tape's date beside the one in the list. The first is reckoned in code, the second in SQL,
  // and they must agree.
  const como = () => [venceDe(compras(), titular().deuda), vencimientos.fechas.get(idUuid) ?? '']
  const admite = () => admiteFechaPago(compras(), titular().deuda)
  await comprar(300, '2027-01-02T10:00:00Z')
  await vi.waitUntil(() => compras()?.total === 300)
  expect(admite()).toBe(true)
  await fijarFechaPago(titular(), compras(), '2027-01-20')
  // Polled, because tape and list take notice of the new date separately.
  await expect.poll(como).toEqual(['2027-01-20', '2027-01-20'])
  expect(await deudasQueVencenEn('2027-01-20')).toEqual([{ de: idUuid, debe: 300 }])
  // Setting a date adds nothing to the debt.
  expect(titular().deuda).toBe(300)

  // Paid without naming a subgroup, so "Compras" keeps its total of 300. The date still lapses,
  // because nothing is owed in all.
  await pagarDeuda(titular(), { monto: 300, metodo: 'EFECTIVO', fuente: 'BANCO', nota: 'ref 4417' }, permiso)
  await expect.poll(como).toEqual(['', ''])
  const papel = reporteCuenta('Estado de cuenta', papelDeuda(titular(), cuenta))
  expect(papel.resumen).toEqual([
    ['Tipo', 'Proveedor'],
    ['Saldo', '$0.00'],
  ])
  const filas = papel.secciones.flatMap(seccion => seccion.filas)
  // The note comes first and the kind of movement follows in brackets.
  expect(filas).toContainEqual(expect.objectContaining({ concepto: 'ref 4417 (Pago)', cantidad: -300 }))
  expect(papelDeuda(titular(), cuenta).subgrupos.map(({ vence }) => vence)).not.toContain('2027-01-20')
  // A date would remind nobody of anything.
  expect(admite()).toBe(false)
  await comprar(100, '2027-02-02T10:00:00Z')
  // 300 + 100 = 400, as the payment stands outside this subgroup, while only 100 is owed in all.
  await vi.waitUntil(() => compras().total === 400)
  // The older purchase counts as paid first, so the 100 still owed belong to the new one, which
  // has no date. The day set for the old one must not come back.
  expect(como()).toEqual(['', ''])
  cuenta.alCerrar()
  vencimientos.alCerrar()
})

// Today is 31 December 2026 at six in the evening, months being counted from 0. The day itself
// isn't overdue yet, whatever the hour; up to five days ahead is soon, and the sixth is not. The
// range runs across the turn of the year.
it.each([
  ['', undefined],
  ['2026-12-30', 'vencida'],
  ['2026-12-31', 'pronto'],
  ['2027-01-05', 'pronto'],
  ['2027-01-06', 'ok'],
])('to be paid on %s: %s', (vence, estado) =>
  expect(estadoPago(vence, new Date(2026, 11, 31, 18))).toBe(estado),
)

it('the one payment is found behind hundreds of newer debts', async () => {
  const { base } = await abrirCaja()
  // Makes 401 rows: row 0 is the one payment of -10, the 400 after it are charges of 10. They
  // share one time, so the date can't tell them apart.
  await base.ejecutar(
    `WITH RECURSIVE n(i) AS (SELECT 0 UNION ALL SELECT i + 1 FROM n WHERE i < 400)
     INSERT INTO libro (id, cuenta, de, cantidad, tipo, fecha, vale)
     SELECT 'm' || i, 'proveedor', 'beto', iif(i, 10, -10), iif(i, 'CARGO', 'PAGO'), '2026-01-01T10:00:00Z', 1 FROM n`,
  )
  const pagos = { clave: 'pagos', etiqueta: 'Pagos', pasa: ({ tipo }: { tipo: string }) => tipo === 'PAGO' }
  const historial = new HistorialMovimientos('deudas', {
    nombre: () => 'Don Beto',
    etiqueta: () => '',
    filtros: [pagos],
  })
  // The unfiltered history stops at 300 rows.
  await expect.poll(() => historial.lista.visibles.length).toBe(300)
  // Filtering just the rows already shown wouldn't find the payment; the filter has to reach the
  // ones behind them.
  historial.lista.alternar(pagos)
  await expect.poll(() => historial.lista.visibles.map(({ tipo }) => tipo)).toEqual(['PAGO'])
  historial.alCerrar()
})

it('a line says how many there were and at what price, also once it was put right', async () => {
  const { idUuid } = await conAcreedor()
  const beto = () => titularPorUuid(idUuid)!
  // Splits the text as the capture line would and keeps it as typed, since the count and the price
  // are told from it.
  const escrito = (captura: string) => {
    const { monto, concepto: nota } = leerCargo(captura)
    return { monto, nota, captura }
  }
  const cuenta = nuevaCuentaDeuda(idUuid)
  const historial = new HistorialMovimientos('deudas', {
    nombre: () => 'Don Beto',
    etiqueta: () => '',
    filtros: [],
  })
  // Tape and history word a line separately, so both are compared.
  const dicho = () => [cuenta.movimientos?.map(conceptoDeuda), historial.todos.map(uno => uno.concepto)]
  await cargarDeuda(beto(), escrito('3*120 cajas'), permiso)
  const primero = 'X 3 $120.00 C/U cajas'
  await expect.poll(dicho).toEqual([[primero], [primero]])
  // The new text has no multiplication, so the count and the price of before must be gone.
  await corregirDeuda(beto(), cuenta.movimientos![0]!.id, escrito('350 cajas rotas'), permiso)
  await expect.poll(dicho).toEqual([['cajas rotas'], ['cajas rotas']])
  cuenta.alCerrar()
  historial.alCerrar()
})

it('the history follows a line that gets other words or becomes a correction, and names what was bought', async () => {
  await abrirCaja()
  const proveedores = registrar('ListaProveedores', new ListaProveedores())
  await proveedores.carga
  const { idUuid } = await proveedores.guardar(proveedores.nuevo({ nombre: 'DEL NORTE' }))
  const norte = titularPorUuid(idUuid)!
  const id = nuevoUuid()
  await cargarDeuda(norte, { monto: 500, captura: '500', uuid: id }, permiso)
  const historial = new HistorialMovimientos('deudas', { nombre: () => '', etiqueta: () => '', filtros: [] })
  const dicho = () => historial.todos.map(({ tipo, concepto }) => [tipo, concepto])
  // A charge without a note has an empty concept.
  await expect.poll(dicho).toEqual([['CARGO', '']])
  await corregirDeuda(norte, id, { monto: 500, nota: 'flete', captura: '500 flete' }, permiso)
  await expect.poll(dicho).toEqual([['CARGO', 'flete']])
  await corregirDeuda(norte, id, { monto: -50, nota: 'flete', captura: '-50 flete' }, permiso)
  // The sign has changed the kind: a charge put right to -50 becomes an adjustment, and the
  // history takes that over.
  await expect.poll(dicho).toEqual([['AJUSTE', 'flete']])
  // The permit names who agreed, and that name has to turn up in the line's annulment.
  await anularMovimientoDeuda(norte, { id, monto: -50 }, { constancia: 'Juan' } as typeof permiso)
  // A line taken back stays in the history and is marked there, not removed.
  await expect
    .poll(() => historial.todos[0])
    .toMatchObject({ anulado: true, anulacion: expect.stringContaining('Juan') })
  const compra = {
    id_proveedor: idUuid,
    estado: 'recibida',
    a_credito: true,
    total: 300,
    folio_proveedor: 'F-88',
  }
  const filas = [{ tabla: 'compras', id: nuevoUuid(), campos: compra }]
  const enEquipo = (tx: Cambios) => abrirEnEspejo(tx, filas)
  await registrarOperacion({ tipo: 'ingreso.crear', descripcion: 'Ingreso', enEquipo, filas })
  // The supplier's folio serves as the concept of a purchase. The annulled line is still listed,
  // so the purchase is looked for among the rows.
  await expect.poll(dicho).toContainEqual(['COMPRA', 'F-88'])
  historial.alCerrar()
})

it('a history shows what it has read, though a download goes on changing it', async () => {
  await abrirCaja()
  const proveedores = registrar('ListaProveedores', new ListaProveedores())
  await proveedores.carga
  const { idUuid } = await proveedores.guardar(proveedores.nuevo({ nombre: 'DEL NORTE' }))
  await cargarDeuda(titularPorUuid(idUuid)!, { monto: 500, captura: '500' }, permiso)
  // Bound before the spy is set, so this still leads to the real query.
  const primera = exigirBase().consultar.bind(exigirBase())
  // Stands for a reading that never ends: queries get a promise that nobody settles. The line
  // after it lets the first one through to the database.
  const lectura = vi.spyOn(exigirBase(), 'consultar').mockReturnValue(new Promise(() => {}))
  lectura.mockImplementationOnce(primera)
  const historial = new HistorialMovimientos('deudas', { nombre: () => '', etiqueta: () => '', filtros: [] })
  // Starts a second reading that hangs. It isn't awaited, or the test would hang with it.
  void historial.reintentar()
  // The row from the first reading must be shown although the second is still under way.
  await expect.poll(() => historial.todos.length).toBe(1)
  lectura.mockRestore()
  historial.alCerrar()
})

it('a history that could not be read is there when somebody tries again', async () => {
  await abrirCaja()
  const proveedores = registrar('ListaProveedores', new ListaProveedores())
  await proveedores.carga
  const { idUuid } = await proveedores.guardar(proveedores.nuevo({ nombre: 'DEL NORTE' }))
  await cargarDeuda(titularPorUuid(idUuid)!, { monto: 500, captura: '500' }, permiso)
  // Only the next query fails; later ones reach the database again.
  const lectura = vi.spyOn(exigirBase(), 'consultar').mockRejectedValueOnce(new Error('ocupada'))
  // Taken off the object and called on its own at the end, so alCerrar must not depend on how it
  // is called.
  const { lista, alCerrar } = new HistorialMovimientos('deudas', {
    nombre: () => 'DEL NORTE',
    etiqueta: () => '',
    filtros: [],
  })
  await expect.poll(() => lista.falla).toContain('No se pudo leer')
  lectura.mockRestore()
  await lista.reintentar?.()
  // A successful retry has to clear the failure, not just bring the rows.
  expect([lista.falla, lista.visibles.length]).toEqual([undefined, 1])
  alCerrar()
})

it('no paper is made of a debt before its lines are read: it would say that there are none', async () => {
  const { idUuid } = await conAcreedor()
  await cargarDeuda(titularPorUuid(idUuid)!, { monto: 500, captura: '500' }, permiso)
  const cuenta = nuevaCuentaDeuda(idUuid)
  // Looks at the paper actions as they are at the moment of the call.
  const sePuede = () =>
    accionesPapel('Estado de cuenta', cuenta, () => papelDeuda(titularPorUuid(idUuid)!, cuenta)).map(
      ({ habilitado }) => habilitado,
    )
  // Checked in the same turn in which the tape was made, before a query can have answered. Waiting
  // here would defeat the test.
  expect(sePuede()).toEqual([false, false, false])
  await expect.poll(sePuede).toEqual([true, true, true])
  cuenta.alCerrar()
})

it('a subgroup that is given the name of another one becomes that one', async () => {
  const { idUuid } = await conAcreedor()
  const subgrupos = obtenerSubgrupos()
  // Two subgroups set aside by name alone, without a line in them.
  for (const nombre of ['Renta', 'Local']) await subgrupos.apartar(idUuid, nombre)
  const cuenta = nuevaCuentaDeuda(idUuid)
  await renombrarGrupoDeuda(titularPorUuid(idUuid)!, cuenta.subgrupos[0]!, 'Local')
  await subgrupos.soltarNombre(idUuid, 'Local')
  // Giving up the one name leaves nothing, so the renaming has left neither a "Renta" nor a second
  // "Local" behind.
  expect(cuenta.subgrupos).toEqual([])
  cuenta.alCerrar()
})

it('of two subgroups that became one the day that comes first counts, on the tape as in the list', async () => {
  const { idUuid } = await conAcreedor()
  const beto = () => titularPorUuid(idUuid)!
  // The dates are attached to the charges, so after the merger one subgroup holds lines with two
  // different days.
  for (const [grupo, vence] of [
    ['Renta', '2027-01-05'],
    ['Luz', '2027-02-20'],
  ] as const)
    await cargarDeuda(beto(), { monto: 500, grupo, vence }, permiso)
  const cuenta = nuevaCuentaDeuda(idUuid)
  const vencimientos = new VencimientosDeuda()
  await vi.waitUntil(() => cuenta.subgrupos.length === 2)
  // The first subgroup is "Renta", noted before "Luz", and it goes over into the other.
  await renombrarGrupoDeuda(beto(), cuenta.subgrupos[0]!, 'Luz')
  await vi.waitUntil(() => cuenta.subgrupos.length === 1)
  const enCinta = venceDe(cuenta.subgrupos[0]!, beto().deuda)
  // 5 January comes before 20 February, though the subgroup that keeps its name had the later day.
  expect([enCinta, vencimientos.fechas.get(idUuid)]).toEqual(['2027-01-05', '2027-01-05'])
  cuenta.alCerrar()
  vencimientos.alCerrar()
})

it('a debt is put right from what it was, also where the suppliers are just being read', async () => {
  await abrirCaja()
  const proveedores = registrar('ListaProveedores', new ListaProveedores())
  await proveedores.carga
  const { idUuid } = await proveedores.guardar(proveedores.nuevo({ nombre: 'DEL NORTE' }))
  const norte = titularPorUuid(idUuid)!
  // Sets the balance to 500, whatever it was, instead of adding 500.
  await dejarDeuda(norte, 500, permiso)
  // A fresh list takes the place of the one already read and isn't awaited, so the next correction
  // starts while it is still loading.
  const otra = registrar('ListaProveedores', new ListaProveedores())
  await dejarDeuda(norte, 300, permiso)
  await otra.carga
  // Reckoned from 0 instead of the real 500, the second correction would have added 300 and ended
  // at 800.
  expect(titularPorUuid(idUuid)?.deuda).toBe(300)
})

it('what was paid in its subgroup is due no more, whatever is owed since', async () => {
  await abrirCaja()
  const proveedores = registrar('ListaProveedores', new ListaProveedores())
  await proveedores.carga
  const { idUuid } = await proveedores.guardar(proveedores.nuevo({ nombre: 'DEL NORTE' }))
  const norte = () => titularPorUuid(idUuid)!
  // As the supplier's own page notes it: without a subgroup.
  await dejarDeuda(norte(), 500, permiso)
  const cuenta = nuevaCuentaDeuda(idUuid)
  // What is noted without a subgroup is found under this name.
  const general = () => cuenta.subgrupos.find(({ nombre }) => nombre === 'General')!
  await vi.waitUntil(() => general()?.total === 500)
  await fijarFechaPago(norte(), general(), '2027-01-20')
  expect(await deudasQueVencenEn('2027-01-20')).toEqual([{ de: idUuid, debe: 500 }])
  // This payment names its subgroup, unlike the one in the test of the purchases, so "General"
  // itself comes down to 0.
  const pago = { monto: 500, metodo: 'EFECTIVO', fuente: 'BANCO', grupo: 'General' } as const
  await pagarDeuda(norte(), pago, permiso)
  await cargarDeuda(norte(), { monto: 200, nota: 'flete', grupo: 'Fletes' }, permiso)
  await vi.waitUntil(() => cuenta.subgrupos.length === 2)
  // 200 are owed in all, but 500 - 500 = 0 in this subgroup. The smaller of the two counts, so the
  // old date must not come back for somebody else's freight.
  expect(venceDe(general(), norte().deuda)).toBe('')
  expect(await deudasQueVencenEn('2027-01-20')).toEqual([])
  cuenta.alCerrar()
})

it('a payment date that was taken away is gone also once its subgroup is empty again', async () => {
  const { idUuid } = await conAcreedor()
  const beto = () => titularPorUuid(idUuid)!
  // The date is put on the subgroup here and on its charge below. Taking it away has to reach
  // both.
  await obtenerSubgrupos().apartar(idUuid, 'Renta', { vence: '2027-01-05' })
  const id = nuevoUuid()
  await cargarDeuda(beto(), { monto: 500, grupo: 'Renta', vence: '2027-01-05', uuid: id }, permiso)
  const cuenta = nuevaCuentaDeuda(idUuid)
  const renta = () => cuenta.subgrupos[0]!
  await vi.waitUntil(() => renta().total === 500)
  await fijarFechaPago(beto(), renta(), '')
  // With its one charge taken back the subgroup is empty, and only a date kept on the subgroup
  // itself could still show.
  await anularMovimientoDeuda(beto(), { id, monto: -500 }, permiso)
  await vi.waitUntil(() => renta().total === 0)
  expect(venceDe(renta(), beto().deuda)).toBe('')
  cuenta.alCerrar()
})

it('subgroups stay where they are, wherever something is noted last', async () => {
  const { idUuid } = await conAcreedor()
  const titular = () => titularPorUuid(idUuid)!
  const cuenta = nuevaCuentaDeuda(idUuid)
  const nombres = () => cuenta.subgrupos.map(({ nombre }) => nombre)
  // Set aside before anything is noted, yet expected last: subgroups with lines go before the
  // empty ones.
  await obtenerSubgrupos().apartar(idUuid, 'Flete')
  // "Renta" is noted first and again last, which must not move it behind "Luz".
  for (const grupo of ['Renta', 'Luz', 'Renta'])
    await cargarDeuda(titular(), { monto: 100, nota: grupo, grupo }, permiso)
  // A payment that names no subgroup gets one of its own, "Pagos".
  await pagarDeuda(titular(), { monto: 50, metodo: 'EFECTIVO', fuente: 'BANCO' }, permiso)
  // Three charges and the payment have to be read before the order can be judged.
  await vi.waitUntil(() => cuenta.movimientos?.length === 4)
  expect(nombres()).toEqual(['Renta', 'Luz', 'Pagos', 'Flete'])
  cuenta.alCerrar()
})
