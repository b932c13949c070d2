/*
 * Checks that stock and debts in the ledger come out the same whether rows arrive from the cloud
 * in different orders, are registered as operations here, or come out of a file with an older
 * schema. Tests build rows with `fila` and `venta`, feed them through `deNube` or
 * `registrarOperacion`, then compare totals from `sumas` or the movements that `leerKardex` and
 * `leerEstadoCuenta` give. They share `base`, which is opened anew before each test and replaced
 * inside some, so whatever reads totals must use the current one.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { esquema, esquemaDe } from '#data/database/esquema'
import { asignarNumero, nuevoUuid } from '#data/database/ids'
import type { CambioFila } from '#data/sync/filasPendientes'
import { guardarDeNube, registrarOperacion } from '#data/sync/operaciones'
import { abrirBaseDePrueba, filaStock } from '#data/sync/pruebas'
import type { BaseAbierta } from '#platform/BaseSqlite'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { existenciasDeTodas } from './existenciasDeTodas'
import { leerEstadoCuenta, leerKardex, leerSaldosDocumento } from './leerLibro'
import { revisarLibro } from './revisarLibro'

let base: BaseAbierta
const [cafe, azucar, ana] = [nuevoUuid(), nuevoUuid(), nuevoUuid()]
beforeEach(async () => {
  ;({ base } = await abrirBaseDePrueba())
  // `leerKardex` and `leerEstadoCuenta` also take a local number and look up its UUID, so the ids
  // need one before a test asks that way.
  for (const id of [cafe, azucar]) asignarNumero('articulo', id)
  asignarNumero('cliente', ana)
})

/**
 * Each call first has the ledger check itself, then compares the map that `existenciasDeTodas`
 * keeps in memory with the table. From the second call on the same base, that map comes from the
 * change notices and not from a new read.
 */
async function sumas() {
  expect(await revisarLibro()).toEqual([])
  const filas = await base.consultar<{ cuenta: string; de: string; suma: number }>(
    'SELECT * FROM libro_sumas',
  )
  // What reports keep of it is in step with every change.
  expect(await existenciasDeTodas()).toEqual(
    new Map(filas.filter(({ cuenta }) => cuenta === 'articulo').map(({ de, suma }) => [de, suma])),
  )
  // An id without a row counts as 0. The account needn't be compared, as each of the three UUIDs
  // is used in one account only.
  const de = (id: string) => filas.find(f => f.de === id)?.suma ?? 0
  return { cafe: de(cafe), azucar: de(azucar), ana: de(ana) }
}

const fila = (tabla: string, id: string, campos: CambioFila['campos']): CambioFila => ({ tabla, id, campos })

/**
 * Two of each product on one note with 90 on credit: -2, -2 and a debt of 90. Row ids are new on
 * each call, so a test that sends a note again must keep the rows it got.
 */
const venta = (id = nuevoUuid(), estado = 'cerrada') => ({
  cabecera: fila('ventas', id, {
    estado,
    id_cliente: ana,
    pago_credito: 90,
    fecha_venta: '2026-03-01T10:00:00.000Z',
  }),
  lineas: [cafe, azucar].map(producto =>
    fila('venta_detalle', nuevoUuid(), { id_venta: id, id_producto: producto, cantidad: 2 }),
  ),
})

const deNube = (...filas: CambioFila[]) =>
  guardarDeNube(filas, (tx, actuales) => {
    // Does the part of the caller of `guardarDeNube`, which has to store the rows in the same
    // transaction: a deleted row leaves `sync_hecho`, the others replace what was there.
    for (const { tabla, id, campos } of actuales)
      if (campos.borrado_en) tx.borrar('sync_hecho', { tabla, id })
      else tx.guardar('sync_hecho', { tabla, id, json: JSON.stringify({ id, ...campos }), updatedAt: '' })
  })

describe('rows of the cloud', () => {
  test('count once, in whatever order they come, and for the difference when they change', async () => {
    const { cabecera, lineas } = venta()
    const filas = [...lineas, cabecera]
    // Lines before their note, the note before its lines, and the first order once more. The base
    // isn't emptied in between, so the later rounds bring rows that are already counted and must
    // add nothing.
    for (const orden of [filas, filas.toReversed(), filas]) {
      for (const una of orden) await deNube(una)
      expect(await sumas()).toEqual({ cafe: -2, azucar: -2, ana: 90 })
    }
    // The quantity comes as text here and must still count as a number: from -2 to -5, a
    // difference of -3.
    await deNube({ ...lineas[0]!, campos: { ...lineas[0]!.campos, cantidad: '5' } })
    expect(await sumas()).toEqual({ cafe: -5, azucar: -2, ana: 90 })
    await deNube({ ...cabecera, campos: { ...cabecera.campos, estado: 'cancelada' } })
    expect(await sumas()).toEqual({ cafe: 0, azucar: 0, ana: 0 })
    // The note counts again, but with one line less. Its debt stays 90 because that hangs on the
    // note, not on the lines.
    await deNube(cabecera, { ...lineas[1]!, campos: { borrado_en: '2026-03-02' } })
    expect(await sumas()).toEqual({ cafe: -5, azucar: 0, ana: 90 })
    // Only the note is deleted; the coffee line is still there, and must stop counting without a
    // change of its own.
    await deNube({ ...cabecera, campos: { borrado_en: '2026-03-02' } })
    expect(await sumas()).toEqual({ cafe: 0, azucar: 0, ana: 0 })
  })

  test('that moved stock count on when they are deleted there, as in the cloud', async () => {
    const campos = { id_producto: cafe, cantidad: 3 }
    const movimiento = fila('movimientos_inventario', nuevoUuid(), campos)
    await deNube(movimiento)
    await deNube({ ...movimiento, campos: { ...campos, borrado_en: '2026-03-02' } })
    expect(await sumas()).toEqual({ cafe: 3, azucar: 0, ana: 0 })
    // A till that comes later only sees it deleted.
    await deNube(fila('movimientos_inventario', nuevoUuid(), { ...campos, borrado_en: '2026-03-02' }))
    // 3 from the first movement and 3 from the one that was never seen undeleted.
    expect(await sumas()).toEqual({ cafe: 6, azucar: 0, ana: 0 })
  })

  test('that this device made itself change nothing when they come back, a line at a time', async () => {
    const { cabecera, lineas } = venta()
    await registrarOperacion({ tipo: 'venta.crear', descripcion: '', filas: [cabecera, ...lineas] })
    // Totals are compared after each row, since a note that has come back only in part must not
    // shift them either.
    for (const una of [...lineas, cabecera]) {
      await deNube(una)
      expect(await sumas()).toEqual({ cafe: -2, azucar: -2, ana: 90 })
    }
  })
})

test('a cancelled receipt is read back and forth, and each balance follows from the one before, here as elsewhere', async () => {
  const [id, linea] = [nuevoUuid(), nuevoUuid()]
  const detalle = { id_compra: id, id_producto: cafe, cantidad: 10 }
  const compra = fila('compras', id, { estado: 'recibida', fecha_compra: '2026-03-01T09:00:00.000Z' })
  const cancelada = fila('compras', id, { estado: 'cancelada', cancelada_en: '2026-03-02T09:00:00.000Z' })
  const vendida = venta()
  const breve = async () =>
    (await leerKardex(asignarNumero('articulo', cafe))).map(m => [m.tipo, m.cantidad, m.saldo, m.anulado])
  // In order of moment: 10 received, 10 - 2 = 8, 8 - 10 = -2. The last column is false even for
  // the receipt, because its cancellation is a movement of its own.
  const esperado = [
    ['INGRESO_COMPRA', 10, 10, false],
    ['SALIDA_VENTA', -2, 8, false],
    ['CANCELACION_COMPRA', -10, -2, false],
  ]
  // Not by the moment that is in it: this one was received long ago.
  const deAntes = linea.replace(/^.{13}-7/, '019ca000-0000-4')
  // The 15th character of `deAntes` is 4 instead of 7, so the query takes the date of the
  // purchase. With a 7, the later of that date and the time in the id would place the receipt.
  const filas = [compra, fila('compra_detalle', deAntes, detalle), vendida.cabecera, ...vendida.lineas]
  await registrarOperacion({ tipo: 'ingreso.crear', descripcion: '', filas })
  await registrarOperacion({ tipo: 'ingreso.cancelar', descripcion: '', filas: [cancelada] })
  expect(await breve()).toEqual(esperado)
  // The balance right after the line, 10, is still told once the purchase is cancelled; neither
  // the sale nor the way back enters it.
  expect(await leerSaldosDocumento(id)).toEqual(new Map([[deAntes, 10]]))

  // Another till may hear of the purchase only when it is already cancelled, in a single row. Both
  // movements must come out of that, with the note before or after its line.
  const entera = { ...compra, campos: { ...compra.campos, ...cancelada.campos } }
  for (const orden of [
    [entera, ...filas.slice(1)],
    [...filas.slice(1), entera],
  ]) {
    ;({ base } = await abrirBaseDePrueba())
    for (const una of orden) await deNube(una)
    expect(await breve()).toEqual(esperado)
  }
})

describe('an operation', () => {
  test('changes a row for the difference, and can be read in kardex and statement', async () => {
    // Both adjustments use this id, so the second replaces the first: 8 in all, not 13.
    const id = nuevoUuid()
    for (const cantidad of [5, 8])
      await registrarOperacion({
        tipo: 'inventario.ajuste',
        descripcion: '',
        filas: [filaStock(cafe, cantidad, id)],
      })
    const { cabecera, lineas } = venta()
    const filas = [cabecera, ...lineas]
    await registrarOperacion({ tipo: 'venta.crear', descripcion: '', filas })
    const abono = fila('abonos', nuevoUuid(), { id_cliente: ana, monto: 40, tipo: 'abono' })
    await registrarOperacion({ tipo: 'venta.abono', descripcion: '', filas: [abono] })
    const breve = (m: Awaited<ReturnType<typeof leerKardex>>) =>
      m.map(f => [f.tipo, f.cantidad, f.saldo, f.pendiente])
    // The adjustment was registered first but the sale has the earlier moment, so the balance
    // starts at -2 and then reaches 6.
    expect(breve(await leerKardex(cafe))).toEqual([
      ['SALIDA_VENTA', -2, -2, true],
      ['AJUSTE_MAS', 8, 6, true],
    ])
    expect(breve(await leerEstadoCuenta('cliente', asignarNumero('cliente', ana)))).toEqual([
      ['VENTA', 90, 90, true],
      ['ABONO', -40, 50, true],
    ])
  })
})

test('an older file keeps its stock and debts, and the cloud learns of what it can’t know', async () => {
  const { bases } = await plataformaDePrueba()
  const vieja = await bases.abrir('a.db', esquemaDe(20))
  const { cabecera, lineas } = venta()
  const json = JSON.stringify({ filas: [cabecera, ...lineas] })
  await vieja.transaccion([
    {
      sql: `INSERT INTO articulo_cache (localId, serverId, json, updatedAt) VALUES (?, 7, '{"stock":10}', '')`,
      args: [cafe],
    },
    {
      sql: `INSERT INTO articulo_cache (localId, serverId, json, updatedAt) VALUES (?, 8, '{}', '')`,
      args: [azucar],
    },
    {
      sql: `INSERT INTO cliente_cache (localId, serverId, json, updatedAt) VALUES (?, 9, '{}', '')`,
      args: [ana],
    },
    { sql: "INSERT INTO stock_delta_local VALUES ('x', 7, -2, NULL, ''), ('x', 8, -2, NULL, '')" },
    { sql: "INSERT INTO saldo_delta_local VALUES ('x', 'cliente', 9, 90, NULL, '')" },
    {
      sql: "INSERT INTO outbox (entityType, localId, op, payloadJson, estado, createdAt, updatedAt) VALUES ('sync_op', 'x', 'venta.crear', ?, 'pendiente', '', '')",
      args: [json],
    },
  ])
  // The file is closed before it is opened again under the present schema, which is what carries
  // its contents over to the ledger.
  await vieja.cerrar()
  base = await bases.abrir('a.db', esquema)
  expect(await revisarLibro(base)).toEqual([])
  const filas = await base.consultar('SELECT de, suma FROM libro_sumas')
  // Cached stock plus what was pending: 10 - 2 = 8 for coffee, 0 - 2 = -2 for sugar, which had no
  // stock noted.
  expect(Object.fromEntries(filas.map(f => [f.de, f.suma]))).toEqual({ [cafe]: 8, [azucar]: -2, [ana]: 90 })
  const [, inicial] = await base.consultar<{ payloadJson: string }>(
    'SELECT payloadJson FROM outbox ORDER BY id',
  )
  // Sent as 10 and not 8, because the sale waiting ahead of it in the outbox brings the -2 itself.
  // Sugar had nothing to begin with and gets no row.
  expect(JSON.parse(inicial!.payloadJson).filas).toMatchObject([
    { tabla: 'movimientos_inventario', campos: { id_producto: cafe, cantidad: 10 } },
  ])
  expect(await base.consultar('SELECT COUNT(*) n FROM outbox')).toEqual([{ n: 2 }])
})

test('a note that gets other lines moves today only what there is more of or less, in whatever order that is heard', async () => {
  const { cabecera, lineas } = venta()
  const momento = Date.parse('2026-03-04T10:00:00.000Z').toString(16).padStart(12, '0')
  // A version 7 UUID starts with its time in milliseconds as 12 hex digits, so this id says that
  // the edit was made on 4 March, the same instant at which the old lines are deleted.
  const edicion = `${momento.slice(0, 8)}-${momento.slice(8)}-7000-8000-000000000001`
  const quitadas = lineas.map(({ campos, ...linea }) => ({
    ...linea,
    campos: { ...campos, borrado_en: '2026-03-04T10:00:00.000Z' },
  }))
  // 5 of coffee and 2 of sugar, so one product changes and the other stays as it was.
  const nuevas = [cafe, azucar].map((producto, i) =>
    fila('venta_detalle', nuevoUuid(), {
      id_venta: cabecera.id,
      id_producto: producto,
      cantidad: 5 - 3 * i,
      edicion,
    }),
  )
  const cambiada = { ...cabecera, campos: { ...cabecera.campos, edicion } }
  const kardex = async (id: string) =>
    (await leerKardex(id)).map(m => [m.tipo, m.cantidad, m.saldo, m.fecha?.getUTCDate()])
  await deNube(cabecera, ...lineas)
  for (const orden of [
    [cambiada, ...quitadas, ...nuevas],
    [...nuevas, ...quitadas, cambiada],
  ]) {
    for (const una of orden) await deNube(una)
    expect(await sumas()).toMatchObject({ cafe: -5, azucar: -2 })
    // Sugar goes back by 2 and out by 2 at the same moment; `juntarCambios` adds these to 0 and
    // drops the movement.
    expect(await kardex(azucar)).toEqual([['SALIDA_VENTA', -2, -2, 1]])
    // For coffee +2 and -5 become one movement of -3, with the balance of the later of both rows.
    expect(await kardex(cafe)).toEqual([
      ['SALIDA_VENTA', -2, -2, 1],
      ['CAMBIO_VENTA', -3, -5, 4],
    ])
  }
  await deNube({
    ...cambiada,
    campos: { ...cambiada.campos, estado: 'cancelada', cancelada_en: '2026-03-06' },
  })
  expect(await sumas()).toMatchObject({ cafe: 0, azucar: 0 })
  // The way back is for the 5 that the note has now, not for the 2 it was first sold with.
  expect((await kardex(cafe)).at(-1)).toEqual(['CANCELACION_VENTA', 5, 0, 6])
})

test('money kept for a customer is no debt to a supplier, though its holder is told after it', async () => {
  const [id, id_titular] = [nuevoUuid(), nuevoUuid()]
  const campos = { id_titular, tipo: 'deposito', monto: 300 }
  // The same row comes twice, first without saying whose holder it is. Accounts at 0 are left out
  // below, so only where the money ends up matters.
  for (const suyos of [campos, { ...campos, tipo_titular: 'CLIENTE' }])
    await guardarDeNube([{ tabla: 'movimientos_deuda', id, campos: suyos }], () => {})
  expect(await base.consultar('SELECT cuenta FROM libro_sumas WHERE suma <> 0')).toEqual([
    { cuenta: 'saldo_favor' },
  ])
})
