/*
 * Exercises how payments, discounts, adjustments and customer balances change what a sale and its
 * customer owe, from the sales feature down to the stored rows. Most cases open a till, sell one
 * item on credit, run an operation and then compare the lists, receipts or messages with
 * hand-computed amounts. Rows from another till or from the cloud are fed in through the sync
 * layer, so both sources meet in the same lists. A few cases cover neighbours of that flow: stock
 * adjustments, how a payment method is read from a row, and the texts shown before a payment is
 * deleted.
 */
import { expect, test, vi } from 'vitest'
import type { Permiso } from '#business/consent/pedirPermiso'
import { dineroDe, textoMetodoPago } from '#business/document/AbonoVenta'
import { leerLineaDocumento } from '#business/document/LineaDocumento'
import { importeMovimiento, nombreMovimiento } from '#business/document/textosDocumento'
import { nuevoUuid, vaciarNumeros } from '#data/database/ids'
import { leerEstadoCuenta } from '#data/ledger/leerLibro'
import { guardarDeNube } from '#data/sync/operaciones'
import { movimientosSaldoFavor, registrarSaldoFavor } from '#features/accounts/saldoFavor'
import { abrirCaja } from '#features/pos/pruebas'
import { registrarAjusteStock } from '#features/warehouse/registrarAjusteStock'
import { navegador } from '#nav/routes/navegador'
import { buscar } from '#registry'
import { ajustarSaldo } from './changes/ajustarSaldo'
import { anularAbono, conSuDescuento } from './changes/anularAbono'
import { consecuencias } from './changes/cancelarVenta'
import { abonoDesdeFila } from './filasAbono'
import { dichoAlEliminar, eliminarAbono } from './payments/eliminarAbono'
import { cubrirNota, liquidarVentas, registrarAbono } from './registrarAbono'

/**
 * Feeds rows through the sync layer as if they had come down from the cloud, which is how the
 * tests bring in payments of another till or hand the till its own rows again.
 */
const deNube = (filas: Parameters<typeof guardarDeNube>[0]) =>
  guardarDeNube(filas, (tx, actuales) => {
    // The id is put into the stored JSON beside the row's fields, since `campos` is passed without
    // it in the rows built below.
    for (const { tabla, id, campos } of actuales)
      tx.guardar('sync_hecho', { tabla, id, json: JSON.stringify({ id, ...campos }), updatedAt: '' })
  })

/** Ana takes a screw for $100 and pays later. */
async function fiarUnTornillo() {
  const caja = await abrirCaja({
    articulos: [{ nombre: 'Tornillo', precioVenta: 100 }],
    clientes: [{ nombreCliente: 'Ana' }],
  })
  const { idArticulo } = caja.articulo('Tornillo')
  const { idCliente } = caja.cliente('Ana')
  // One unit priced at `total`, with no tax or discount, makes the note owe exactly that amount.
  // The customer and the article stay the same, so further calls add to one debt.
  const fiar = (total: number, uuid = nuevoUuid()) =>
    buscar('ServicioVentas').crearVenta({
      uuid,
      lineas: [
        leerLineaDocumento({ idArticulo, nombreArticulo: 'Tornillo', precioUnitario: total, cantidad: 1 }),
      ],
      totales: { subtotal: total, tasaIva: 0, iva: 0, descuento: 0, total } as never,
      idCliente,
      nombreCliente: 'Ana',
      descripcion: '',
      notas: '',
      aCredito: true,
    })
  return { ...caja, fiar, venta: await fiar(100, '0197a000-0000-7000-8000-000000000001') }
}

// Two notes of 100 and 50 make 150. Each round starts from what the round before left on disk: 150
// - 30 = 120, 120 - 20 = 100, and then everything that is left.
test('what is paid right after the start, before the customers have been read, lowers their debts, too', async () => {
  const { plataforma, fiar, venta } = await fiarUnTornillo()
  const otra = await fiar(50)
  const permiso = { constancia: 'Autorizó Juan' } as Permiso<'acc.ventas.ajustar_saldo'>
  for (const [pagar, debe] of [
    [() => registrarAbono(venta, { monto: 30, metodoPago: 'EFECTIVO' }), 120],
    [() => ajustarSaldo(venta, { monto: 20, sube: false, motivo: 'Rayado' }, permiso), 100],
    [() => liquidarVentas([venta, otra], { metodoPago: 'EFECTIVO', uuid: nuevoUuid() }), 0],
  ] as const) {
    vaciarNumeros()
    // Opens the same folder without waiting for the lists. Just the sales are awaited before
    // paying; the customers follow afterwards, so their debt has to come out right whichever list
    // was ready first.
    const { ventas, cliente } = await abrirCaja({ carpeta: plataforma.carpeta, sinEsperar: true })
    await ventas.carga
    await pagar()
    await buscar('ListaClientes').carga
    expect(cliente('Ana').deudaCliente).toBe(debe)
  }
})

test('payments lower what a sale and its customer owe, once, also after they came back from the cloud', async () => {
  const { base, ventas, cliente, venta } = await fiarUnTornillo()
  const debe = () => [ventas.porUuid(venta.idUuid)?.saldoPendiente, cliente('Ana').deudaCliente]
  expect(debe()).toEqual([100, 100])
  const uuid = '0197a000-0000-7000-8000-000000000002'
  // The second call finds a payment with this uuid among those of the sale, sees the same sum of
  // 30 and returns the stored one without writing. That is why 70 is owed and not 40.
  for (let vez = 0; vez < 2; vez++) await registrarAbono(venta, { monto: 30, metodoPago: 'EFECTIVO', uuid })
  expect(debe()).toEqual([70, 70])
  // A known uuid with another amount is refused: 40 is compared with the 30 already stored, before
  // the sale's balance is looked at.
  await expect(registrarAbono(venta, { monto: 40, metodoPago: 'EFECTIVO', uuid })).rejects.toThrow(
    'ya se había guardado',
  )
  // With a new uuid the limit is the current balance, not the 100 that `venta` was sold for:
  // `registrarAbono` looks the sale up again, and 80 exceeds 70.
  await expect(registrarAbono(venta, { monto: 80, metodoPago: 'EFECTIVO' })).rejects.toThrow(
    'sólo debe $70.00',
  )
  const conDescuento = { monto: 50, descuento: 10, metodoPago: 'TARJETA' }
  // A discount without a permit is rejected before anything is prepared, so the 70 owed stay as
  // they are for the next call.
  await expect(registrarAbono(venta, conDescuento)).rejects.toThrow('necesita permiso')
  const permiso = { constancia: 'Autorizó Juan' } as Permiso<'acc.ventas.ajustar_saldo'>
  // Money and discount become two movements, 50 and 10. Together they take 60 off 70, which leaves
  // 10, so the money counts as an "ABONO"; the next payment of 10 reaches the balance and becomes
  // the "LIQUIDACION".
  await registrarAbono(venta, { ...conDescuento, permiso })
  await registrarAbono(venta, { monto: 10, metodoPago: 'EFECTIVO' })
  expect(debe()).toEqual([0, 0])
  // Only what ends the debt is called its end.
  const historial = () =>
    ventas
      .abonosDe(venta)
      .map(({ abono }) => [
        nombreMovimiento(abono),
        textoMetodoPago(abono),
        importeMovimiento(abono),
        abono.constancia,
      ])
  // The discount has no payment method and carries the permit's `constancia`, which the money
  // beside it does not get.
  const esperado = [
    ['Abono', 'EFECTIVO', '-$30.00', undefined],
    ['Abono', 'TARJETA', '-$50.00', undefined],
    ['Descuento', '', '-$10.00', 'Autorizó Juan'],
    ['Liquidación', 'EFECTIVO', '-$10.00', undefined],
  ]
  expect(historial()).toEqual(esperado)

  // The till's own outgoing rows are returned to it as cloud rows. They bear the ids of the local
  // movements, so they must not be counted a second time and the debt stays at 0.
  const entradas = await base.consultar<{ payloadJson: string }>('SELECT payloadJson FROM outbox')
  await base.ejecutar("UPDATE outbox SET estado = 'hecho'")
  await deNube(entradas.flatMap(({ payloadJson }) => JSON.parse(payloadJson).filas))
  expect(debe()).toEqual([0, 0])
  // Without the local documents the history has to be rebuilt from the rows that came back, and
  // must read the same, down to the method and the `constancia`.
  await base.ejecutar('DELETE FROM abono_local')
  await ventas.recargar()
  expect(historial()).toEqual(esperado)
  const movimientos = (await leerEstadoCuenta('cliente', cliente('Ana').idCliente)).filter(m => m.tipo !== '')
  // The statement lists the discount as an "ABONO" as well, with the running balance 100, 70, 20,
  // 10, 0.
  expect(movimientos.map(m => [m.tipo, m.cantidad, m.saldo])).toEqual([
    ['VENTA', 100, 100],
    ['ABONO', -30, 70],
    ['ABONO', -50, 20],
    ['ABONO', -10, 10],
    ['ABONO', -10, 0],
  ])
})

test('an advance pays a sale without money in the drawer, and is there again once that payment is taken back', async () => {
  const { ventas, cliente, venta } = await fiarUnTornillo()
  await registrarSaldoFavor(cliente('Ana'), {
    tipo: 'DEPOSITO',
    monto: 60,
    metodoPago: 'EFECTIVO',
    nota: '',
  })
  const cuenta = () => [cliente('Ana').deudaCliente, cliente('Ana').saldoFavor]
  const pagar = (monto: number) => registrarAbono(venta, { monto, metodoPago: 'SALDO_FAVOR' })
  // The sale owes 100, so 70 would fit the note; it is the balance of 60 that stops it.
  await expect(pagar(70)).rejects.toThrow('sólo tiene $60.00 a su favor')
  const { abono } = await pagar(45)
  // 45 leave both sides: the debt goes from 100 to 55 and the balance from 60 to 15.
  expect(cuenta()).toEqual([55, 15])
  // The money was counted when the deposit came in, so a payment made from the balance must add
  // nothing.
  expect(ventas.abonos.reduce((suma, { abono }) => suma + dineroDe(abono), 0)).toBe(0)
  await anularAbono(abono, {} as never)
  expect(cuenta()).toEqual([100, 60])
})

test('a discount beside what his balance pays is no money of his: cancelling the sale gives him none for it', async () => {
  const { cliente, venta } = await fiarUnTornillo()
  const deposito = { tipo: 'DEPOSITO', monto: 60, metodoPago: 'EFECTIVO', nota: '' } as const
  await registrarSaldoFavor(cliente('Ana'), deposito)
  const permiso = { constancia: 'Autorizó Juan' } as Permiso<'acc.ventas.ajustar_saldo'>
  await registrarAbono(venta, { monto: 45, descuento: 20, permiso, metodoPago: 'SALDO_FAVOR' })
  const completa = (await buscar('ServicioVentas').cargarVentaLocal(venta.idUuid))!
  // 65 came off the note, but just the 45 had been his money. The discount is stored with an empty
  // method, which keeps it apart from what his balance paid.
  expect(consecuencias(completa)).toContain('- $45.00 regresan a su saldo a favor')
})

test('what was paid too much pays the next note, and no receipt speaks of less than nothing', async () => {
  const { ventas, cliente, venta, fiar } = await fiarUnTornillo()
  const { idUuid } = cliente('Ana')
  // 160 for a note of 100 is 60 too much. `registrarAbono` would refuse that here, so it has to
  // arrive as a row from elsewhere.
  const pago = { id_venta: venta.idUuid, id_cliente: idUuid, monto: 160, tipo: 'liquidacion' }
  await deNube([
    { tabla: 'abonos', id: nuevoUuid(), campos: { ...pago, fecha_abono: '2026-03-05T18:00:00Z' } },
  ])
  const otra = await fiar(20)
  // The 60 paid in excess already cover the new note of 20 in the customer's totals: he owes
  // nothing and 40 remain.
  expect([cliente('Ana').deudaCliente, cliente('Ana').saldoFavor]).toEqual([0, 40])
  await registrarAbono(otra, { monto: 20, metodoPago: 'SALDO_FAVOR' })
  // Booking the payment settles the note itself but leaves the 40 untouched, since those 20 had
  // been set off before.
  expect([cliente('Ana').saldoFavor, ventas.porUuid(otra.idUuid)?.saldoPendiente]).toEqual([40, 0])
  const saldos = (await movimientosSaldoFavor(cliente('Ana'))).map(({ saldoNuevo }) => saldoNuevo)
  expect(saldos).toEqual([20, 40])
  expect((await leerEstadoCuenta('cliente', idUuid)).at(-1)?.saldo).toBe(-20)
})

test('all notes are paid at once; what two tills took twice for one of them pays for the others', async () => {
  const { ventas, cliente, venta, fiar } = await fiarUnTornillo()
  const otra = await fiar(151)
  const pago = { monto: 100, tipo: 'liquidacion', forma_pago: 'efectivo', folio_venta: venta.folio }
  const { idUuid } = cliente('Ana')
  // Two rows with different ids each pay the full 100 of the same note. The notes add up to 251
  // and 200 came in, so 51 are still to be collected.
  const deOtraCaja = [1, 2].map(() => ({
    tabla: 'abonos',
    id: nuevoUuid(),
    campos: { ...pago, id_venta: venta.idUuid, id_cliente: idUuid, fecha_abono: '2026-03-05T18:00:00Z' },
  }))
  await deNube(deOtraCaja)
  expect(cliente('Ana').deudaCliente).toBe(51)

  const uuid = nuevoUuid()
  const pagos = await liquidarVentas([otra, venta], { metodoPago: 'EFECTIVO', uuid })
  // `otra` shows 151 pending, yet money is taken just for the 51 he really owes. The other 100 are
  // covered in the same operation from the excess on `venta`, which is why `otra` ends with two
  // payments.
  expect(pagos.map(({ folioVenta, abono }) => [folioVenta, abono.montoAbono])).toEqual([[otra.folio, 51]])
  const { deudaCliente, saldoFavor } = cliente('Ana')
  expect([deudaCliente, saldoFavor, ventas.porUuid(otra.idUuid)?.saldoPendiente]).toEqual([0, 0, 0])
  // Pressing again finds nothing pending and throws, so the two payments stay two.
  await expect(liquidarVentas([otra, venta], { metodoPago: 'EFECTIVO', uuid })).rejects.toThrow(
    'No hay saldos',
  )
  expect(ventas.abonosDe(otra)).toHaveLength(2)

  // The next note may wait until somebody looks at it.
  await deNube([{ ...deOtraCaja[0]!, id: nuevoUuid() }])
  const tercera = await fiar(130)
  await cubrirNota(tercera)
  // Each call makes its own uuid, so the repeat is not recognised by identity. It does nothing
  // because the first call moved the 100 in excess: 130 - 100 = 30 pending equals what is to be
  // collected, and no part is left to write.
  await cubrirNota(tercera)
  expect([cliente('Ana').deudaCliente, ventas.porUuid(tercera.idUuid)?.saldoPendiente]).toEqual([30, 30])
})

test('what another till took before stands before what was paid here, with the same number on each paper', async () => {
  const { venta } = await fiarUnTornillo()
  await registrarAbono(venta, { monto: 30, metodoPago: 'EFECTIVO' })
  // Dated earlier but received later than the local payment: the order must follow the date of the
  // payment, not its arrival.
  const antes = { id_venta: venta.idUuid, monto: 20, tipo: 'abono', fecha_abono: '2025-03-05T18:00:00Z' }
  await deNube([{ tabla: 'abonos', id: nuevoUuid(), campos: antes }])
  const completa = await buscar('ServicioVentas').cargarVentaLocal(venta.idUuid)
  expect(completa?.abonos.map(({ montoAbono }) => montoAbono)).toEqual([20, 30])
})

test('who pays is called as in the shop, also once the sale is invoiced to another name', async () => {
  const { venta } = await fiarUnTornillo()
  // `registrarAbono` takes the name through `nombreComprador`, which has to prefer the name from
  // the sale to the one on the invoice.
  const facturada = { ...venta, nombreCliente: 'ANA PEREZ RUIZ', nombreClienteVenta: 'Ana' }
  const { nombreCliente } = await registrarAbono(facturada, { monto: 30, metodoPago: 'EFECTIVO' })
  expect(nombreCliente).toBe('Ana')
})

test('an adjustment tells what there was and what there is', async () => {
  const { articulo } = await abrirCaja({ articulos: [{ nombre: 'Café' }, { nombre: 'Té', stock: 5 }] })
  const [cafe, te] = [articulo('Café'), articulo('Té')]
  const lineas = [
    { articulo: cafe, delta: -1.5 },
    { articulo: te, delta: 2 },
  ]
  // Answers come in the order of the lines. "Café" was opened without a stock and starts at 100,
  // so 100 - 1.5 = 98.5; "Té" goes from 5 to 7.
  expect(await registrarAjusteStock(lineas, 'MERMA')).toEqual([
    { stockAntes: 100, stockDespues: 98.5 },
    { stockAntes: 5, stockDespues: 7 },
  ])
})

test.each([
  ['efectivo', 'EFECTIVO'],
  ['contado', 'EFECTIVO'],
  [undefined, 'EFECTIVO'],
  ['tarjeta', 'TARJETA'],
  ['saldo_favor', 'SALDO_FAVOR'],
])('a payment taken elsewhere in "%s" reads as one taken here: %s', (forma_pago, metodo) =>
  expect(abonoDesdeFila({ id: nuevoUuid(), tipo: 'abono', monto: 5, forma_pago }).metodoPago).toBe(metodo),
)

test('a payment and the discount that came with it are taken back together; each movement says what is owed without it', async () => {
  const { ventas, venta, cliente } = await fiarUnTornillo()
  const debe = () => ventas.porUuid(venta.idUuid)?.saldoPendiente
  const permiso = { constancia: 'Autorizó Juan', fecha: '' } as Permiso<'acc.ventas.ajustar_saldo'>
  const { abono } = await registrarAbono(venta, { monto: 30, descuento: 20, permiso, metodoPago: 'EFECTIVO' })
  expect(debe()).toBe(50)
  // 50 are owed again, 30 paid plus 20 discounted, but just the 30 that came in as cash are handed
  // back.
  expect(dichoAlEliminar(venta, abono).mensaje).toMatch(
    /^De la venta \S+ se volverán a deber \$50\.00\. Devuélvele \$30\.00 en efectivo\./,
  )
  expect(dichoAlEliminar(venta, { ...abono, metodoPago: 'SALDO_FAVOR' }).mensaje).toContain(
    '$30.00 regresan a su saldo a favor.',
  )
  // Just the payment is passed; its discount has to be found and taken back with it, or 80 would
  // be owed instead of 100.
  await anularAbono(abono, permiso as never)
  expect(debe()).toBe(100)
  // Printed again, its receipt still tells of both.
  const anulado = ventas.abono(abono.idUuid)!.abono
  expect(conSuDescuento(anulado).map(uno => uno.montoAbono + uno.montoDescuento)).toEqual([30, 20])

  await ajustarSaldo(venta, { monto: 25, sube: true, motivo: 'Flete' }, permiso)
  const ajuste = ventas.abonosDe(venta).find(uno => uno.abono.motivoAjuste === 'Flete')!.abono
  expect(dichoAlEliminar(venta, ajuste)).toMatchObject({
    titulo: 'Eliminar ajuste',
    mensaje: `De la venta ${venta.folio} se deberán $25.00 menos.`,
    hecho: 'Ajuste eliminado: se deben $25.00 menos',
  })

  // The adjustment raised the debt to 125, so this leaves 10. Removing the 25 then takes off 15
  // more than is owed, and those go to his balance.
  await registrarAbono(venta, { monto: 115, metodoPago: 'EFECTIVO' })
  const aFavor = 'Ya había pagado $15.00 de eso: quedan a su favor'
  expect(dichoAlEliminar(ventas.porUuid(venta.idUuid)!, ajuste).mensaje).toContain(aFavor)
  await anularAbono(ajuste, permiso as never)
  expect([debe(), cliente('Ana').saldoFavor]).toEqual([0, 15])
})

test('of a payment that the tax authority knows of one reads why it stays, before anything is asked', async () => {
  const { ventas, venta } = await fiarUnTornillo()
  const { abono } = await registrarAbono(venta, { monto: 30, metodoPago: 'EFECTIVO' })
  const campos = { id_abono: abono.idUuid, estado: 'timbrada', uuid_fiscal: 'f' }
  await deNube([{ tabla: 'complementos_pago', id: nuevoUuid(), campos }])
  // Not awaited yet: the call stays open on the dialog that it shows. The test reads the dialog,
  // closes it and then waits for the call to end; the payment of 30 must still stand, so 70 are
  // owed.
  const eliminado = eliminarAbono(venta, ventas.abono(abono.idUuid)!.abono)
  const dicho = await vi.waitUntil(() => navegador.tope)
  expect(dicho.argumentos).toContain('ya está timbrado')
  navegador.cerrarEntrada(dicho)
  await eliminado
  expect(ventas.porUuid(venta.idUuid)?.saldoPendiente).toBe(70)
})

test('whoever takes back what two tills had collected reads that no more is owed than the note itself', async () => {
  const { ventas, venta } = await fiarUnTornillo()
  const alla = { id_venta: venta.idUuid, folio_venta: venta.folio, tipo: 'abono', forma_pago: 'efectivo' }
  const { abono } = await registrarAbono(venta, { monto: 100, metodoPago: 'EFECTIVO' })
  // The rows add up over the rounds. With 60 from the other till, taking back the local 100 leaves
  // 40 owed; with 40 more the other till alone has covered the 100, so nothing is owed again. The
  // 100 are handed back in both cases.
  for (const [monto, mensaje, hecho] of [
    [60, 'se volverán a deber $40.00. Devuélvele $100.00 en efectivo', '$40.00 se vuelven a deber'],
    [40, 'sigue pagada: se había cobrado de más. Devuélvele $100.00', 'no se debe nada de nuevo'],
  ] as const) {
    await deNube([{ tabla: 'abonos', id: nuevoUuid(), campos: { ...alla, monto } }])
    const pagada = await vi.waitUntil(() => ventas.porUuid(venta.idUuid))
    // The text is asked for repeatedly until it fits, which gives the lists time to take in the
    // new row.
    await vi.waitFor(() => expect(dichoAlEliminar(pagada, abono).mensaje).toContain(mensaje))
    expect(dichoAlEliminar(pagada, abono).hecho).toContain(hecho)
  }
})
