/*
 * Checks what happens when a customer settles or is forgiven all that he owes at once, on his
 * notes and on his tape, and when that is taken back. The tests open a till, sell on credit
 * through `fiar`, add lines to the tape and then work through NotasCliente, `pagadoJunto` and
 * `anularJuntos`. Most sums come from the same two figures: a note is 116, which is 100 and 16% of
 * tax, and a line of rent on the tape is 50. The services are looked up in the registry, so a test
 * that needs a fresh one registers it before going on.
 */
import { v7 } from 'uuid'
import { afterEach, expect, it, vi } from 'vitest'
import { leerLineaDocumento } from '#business/document/LineaDocumento'
import { calcularTotales } from '#business/document/totales'
import { uuidDeNombre } from '#data/database/ids'
import { guardarDeNube } from '#data/sync/operaciones'
import { escribirFilas } from '#data/sync/Receptor'
import { leerRenglones } from '#features/accounts/tape/RenglonCinta'
import { agregarRenglon } from '#features/accounts/tape/renglones'
import { uuidAbonoDeCobro } from '#features/card-terminal/charge/loPagado'
import { ListaClientes } from '#features/customers/ListaClientes'
import { ServicioClientes } from '#features/customers/ServicioClientes'
import { abrirCaja, responder, ultimoAviso } from '#features/pos/pruebas'
import { MODAL_COMPLETO } from '#nav/routes/rutas'
import { buscar, registrar } from '#registry'
import { ServicioCaja } from '../cash/ServicioCaja'
import { ListaVentas } from '../ListaVentas'
import { registrarAbono } from '../registrarAbono'
import { nombrarSolo } from './elegirJuntos'
import { eliminadoJunto } from './eliminarAbono'
import { NotasCliente } from './NotasCliente'
import { anularJuntos, pagadoJunto, sumarPagado } from './pagadoJunto'

// Also for a test that fails inside `fiar`, before the clock is set right again.
afterEach(() => void vi.useRealTimers())

/**
 * Sells one article of 100 on credit, `dias` days ago: with the tax of 16% the customer owes 116
 * more.
 */
async function fiar(nombreCliente: string, idCliente: number, dias: number) {
  const fecha = Date.now() - dias * 86_400_000
  // Only Date is faked: real timers go on running, so whatever waits for one while the sale is
  // saved still ends.
  vi.useFakeTimers({ now: fecha, toFake: ['Date'] })
  const lineas = [leerLineaDocumento({ idArticulo: 1, precioUnitario: 100, cantidad: 1 })]
  const totales = calcularTotales(lineas, { aplicaIva: true, tasaIva: 16 })
  const de = { idCliente, nombreCliente, descripcion: '', notas: '', aCredito: true }
  // The UUID is made with the same moment as the sale, so that both tell the same age.
  await buscar('ServicioVentas').crearVenta({ uuid: v7({ msecs: fecha }), lineas, totales, ...de })
  vi.useRealTimers()
}

it.each(['liquidarTodo', 'descontar'] as const)(
  'an old note that is still being read is what he pays, and not his tape: %s',
  async accion => {
    const { cliente } = await abrirCaja({
      articulos: [{ idArticulo: 1, nombre: 'Café', precioVenta: 100, stock: 9 }],
      clientes: ['Ana', 'Beto'].map(nombreCliente => ({ nombreCliente, creditoCliente: 1000 })),
    })
    await registrar('ServicioCaja', new ServicioCaja()).lectura
    await fiar('Ana', cliente('Ana').idCliente, 200)
    await fiar('Beto', cliente('Beto').idCliente, 0)
    // A new list, registered after both sales were made, has to read them by itself. Ana's is 200
    // days old and Beto's is of today.
    const ventas = registrar('ListaVentas', new ListaVentas(0))
    await ventas.carga
    const ana = cliente('Ana')
    const notas = new NotasCliente(ana)
    // Before `carga` has ended: his debt of 116 is known, but not yet the note behind it. At this
    // moment `deCinta` would be 116 too, and paying without waiting would put the money on his
    // tape.
    expect([notas.porLiquidar, notas.pendientes]).toEqual([116, []])
    if (accion === 'liquidarTodo') await notas.liquidarTodo('EFECTIVO')
    else await notas.descontar(116, 'buen cliente', {} as never)
    // Reads his notes once more, so that an empty `pendientes` means that they are paid and not
    // that they are missing.
    await ventas.traerDeCliente(ana.idCliente)
    expect(notas.pendientes).toEqual([])
    // No line on the tape: all of the 116 went to the note.
    expect(await leerRenglones(ana)).toEqual([])
  },
)

it.each(['liquidarTodo', 'descontar'] as const)(
  'tells how much less he pays than his notes say, where his tape is in his favour: %s',
  async accion => {
    const { cliente } = await abrirCaja({
      articulos: [{ idArticulo: 1, nombre: 'Café', precioVenta: 100, stock: 9 }],
      clientes: [{ nombreCliente: 'Ana', creditoCliente: 1000 }],
    })
    await registrar('ServicioCaja', new ServicioCaja()).lectura
    await fiar('Ana', cliente('Ana').idCliente, 0)
    const bonificacion = {
      monto: -20.1,
      concepto: 'bonificación',
      texto: '-20.10 bonificación',
      grupo: 'Luz',
    }
    // A negative line is in his favour: 20.10 less to pay.
    await agregarRenglon(cliente('Ana'), bonificacion, {} as never)
    const notas = new NotasCliente(cliente('Ana'))
    await notas.carga
    // The note says 116 and the tape takes off 20.10, so 95.90 are left to pay, and `yaPagado` is
    // the difference between both.
    expect([notas.porLiquidar, notas.deNotas, notas.yaPagado]).toEqual([95.9, 95.9, 20.1])
    if (accion === 'liquidarTodo') await notas.liquidarTodo('EFECTIVO')
    else await notas.descontar(95.9, 'buen cliente', {} as never)
    // Paying 95.90 closes the note of 116 as well: the 20.10 of the tape cover the rest of it.
    expect([notas.porLiquidar, notas.pendientes]).toEqual([0, []])
  },
)

it.each(['liquidarTodo', 'descontar'] as const)(
  'what was done to all his notes and his tape with one press is taken back with one: %s',
  async accion => {
    const { cliente } = await abrirCaja({
      articulos: [{ idArticulo: 1, nombre: 'Café', precioVenta: 100, stock: 9 }],
      clientes: [{ nombreCliente: 'Ana', creditoCliente: 1000 }],
    })
    const caja = registrar('ServicioCaja', new ServicioCaja())
    await caja.lectura
    // Two notes of 116, so 232, and with the rent below 282 in all.
    for (const dias of [9, 0]) await fiar('Ana', cliente('Ana').idCliente, dias)
    await agregarRenglon(cliente('Ana'), { monto: 50, concepto: 'renta', texto: '50 renta', grupo: 'Local' })
    const notas = new NotasCliente(cliente('Ana'))
    await notas.carga
    const [una, otra] = notas.pendientes
    // Paid on its own before the rest: 16 of 282 leave 266, which is 216 on the notes and 50 on
    // the tape.
    const aparte = await registrarAbono(una!, { monto: 16, metodoPago: 'EFECTIVO' })
    if (accion === 'liquidarTodo') await notas.liquidarTodo('EFECTIVO')
    else await notas.descontar(266, 'buen cliente', {} as never)
    expect(notas.porLiquidar).toBe(0)

    // Begins at the other note, whose one payment is that of the common press; the first note has
    // the separate 16 as well.
    const [suyo] = buscar('ListaVentas').abonosDe(otra!)
    const juntos = pagadoJunto(suyo!.abono)
    // Three parts, one for each note and one for the tape: 100, 116 and 50 make 266. The 16 that
    // were paid apart belong to no group but their own.
    expect([juntos.length, sumarPagado(juntos), pagadoJunto(aparte.abono).length]).toEqual([3, 266, 1])
    await anularJuntos(juntos, { fecha: '2026-03-05', constancia: 'Juan' } as never)
    // All three are owed again, each where it was before, and the 16 stay paid.
    expect([notas.porLiquidar, notas.deNotas, notas.deCinta]).toEqual([266, 216, 50])
    const efectivo = caja.delPeriodo(new Date()).reduce((suma, uno) => suma + uno.efectivo, 0)
    // Of the cash only the 16 are left: the 266 either went out again or, as a discount, never
    // were cash.
    expect(efectivo).toBe(16)
    // A second time is refused, or else the same 266 would be owed twice.
    await expect(anularJuntos(juntos, {} as never)).rejects.toThrow('ya se había eliminado')
  },
)

it('of what was settled here and at another till no more is owed anew than notes and tape lack then', async () => {
  const { cliente } = await abrirCaja({
    articulos: [{ idArticulo: 1, nombre: 'Café', precioVenta: 100, stock: 9 }],
    clientes: [{ nombreCliente: 'Ana', creditoCliente: 1000 }],
  })
  await registrar('ServicioCaja', new ServicioCaja()).lectura
  await fiar('Ana', cliente('Ana').idCliente, 0)
  await agregarRenglon(cliente('Ana'), { monto: 50, concepto: 'renta', texto: '50 renta', grupo: 'Local' })
  const notas = new NotasCliente(cliente('Ana'))
  await notas.carga
  const [nota] = notas.pendientes
  // The first of the payments is the one for the note; the one for the tape comes after it.
  const [pago] = await notas.liquidarTodo('EFECTIVO')
  const enOtra = { id_cliente: cliente('Ana').idUuid, tipo: 'abono', forma_pago: 'efectivo' }
  // Written in the way of rows that arrive from the cloud: another till took 100 for the same note
  // and 50 for the same group of the tape.
  await guardarDeNube(
    [
      { tabla: 'abonos', id: v7(), campos: { ...enOtra, monto: 100, id_venta: nota!.idUuid } },
      { tabla: 'abonos', id: v7(), campos: { ...enOtra, monto: 50, grupo: 'Local' } },
    ],
    (tx, filas) => escribirFilas(tx, filas, {}),
  )
  // He owed 166 and has now paid 166 here and 150 there, so 150 are in his favour. The balance
  // follows the rows a little later, hence the waiting.
  await vi.waitFor(() => expect(cliente('Ana').saldoFavor).toBe(150))
  // Both have to run at once: the deletion waits for the answers that `responder` gives, first
  // which payments are meant and then the consent.
  await Promise.all([
    eliminadoJunto(pago!.abono, 'Ana'),
    responder(['dialogo', pagadoJunto(pago!.abono)], [MODAL_COMPLETO, true]),
  ])
  // Taking back 166 while 150 are in his favour leaves 16 to owe, and not the whole sum again.
  expect(ultimoAviso()).toBe('Abonos: Eliminado: $16.00 se vuelven a deber')
  expect(cliente('Ana').deudaCliente).toBe(16)
})

it('what a customer settled at once is taken back whole, also where he was deleted since', async () => {
  const { cliente } = await abrirCaja({
    articulos: [{ idArticulo: 1, nombre: 'Café', precioVenta: 100, stock: 9 }],
    clientes: [{ nombreCliente: 'Ana', creditoCliente: 1000 }],
  })
  await registrar('ServicioCaja', new ServicioCaja()).lectura
  await fiar('Ana', cliente('Ana').idCliente, 0)
  await agregarRenglon(cliente('Ana'), { monto: 50, concepto: 'renta', texto: '50 renta', grupo: 'Local' })
  const notas = new NotasCliente(cliente('Ana'))
  await notas.carga
  const [pago] = await notas.liquidarTodo('EFECTIVO')
  const servicio = registrar('ServicioClientes', new ServicioClientes())
  // He owes nothing by now; his payments stay, and taking them back has to find him again.
  await servicio.eliminarClientes([cliente('Ana')], {} as never)
  // After a restart nobody who owes nothing is there.
  const clientes = registrar('ListaClientes', new ListaClientes())
  await clientes.carga
  expect(clientes.todos).toEqual([])
  await anularJuntos(pagadoJunto(pago!), { fecha: '2026-03-05', constancia: 'Juan' } as never)
  // He is in the list again with the whole debt: 116 of the note and 50 of the tape.
  expect(clientes.todos).toMatchObject([{ nombreCliente: 'Ana', deudaCliente: 166 }])
})

it('what was settled on his tape alone is one receipt too, and taken back with one press', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }] })
  await registrar('ServicioCaja', new ServicioCaja()).lectura
  // Two groups on the tape and no note at all. `carga` needs no waiting here, because
  // `liquidarTodo` waits for it itself.
  for (const grupo of ['Local', 'Luz'])
    await agregarRenglon(cliente('Ana'), { monto: 50, concepto: 'renta', texto: '50 renta', grupo })
  const notas = new NotasCliente(cliente('Ana'))
  const [pago] = await notas.liquidarTodo('EFECTIVO')
  // One of the two payments is enough to find both, one for each group.
  const juntos = pagadoJunto(pago!)
  expect(juntos.map(({ abono }) => abono.montoAbono)).toEqual([50, 50])
  await anularJuntos(juntos, { fecha: '2026-03-05', constancia: 'Juan' } as never)
  expect(notas.porLiquidar).toBe(100)
})

it('one payment that stands on his tape in parts, one for each invoice, is none of several', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }] })
  await registrar('ServicioCaja', new ServicioCaja()).lectura
  await agregarRenglon(cliente('Ana'), { monto: 90, concepto: 'renta', texto: '90 renta', grupo: 'Local' })
  // The first id is a random one by time, those of the parts are derived from a name.
  const [id, ...partes] = [v7(), uuidDeNombre('parte 1'), uuidDeNombre('parte 2')]
  const como = { grupo: 'Local', metodoPago: 'EFECTIVO', fecha: new Date() }
  const abono = { ...como, monto: -30, concepto: 'abono', texto: '-30 abono' }
  for (const uno of [id, ...partes]) await agregarRenglon(cliente('Ana'), { ...abono, id: uno })
  // Each part finds just itself, although all three lines share group, method and date.
  expect(partes.map(idUuid => pagadoJunto({ idUuid }).length)).toEqual([1, 1])
})

// With one group "su cinta" says enough. With two it would fit both parts, so each is called "este
// abono".
it.each([
  [['Local'], ['lo de su cinta']],
  [
    ['Local', 'Luz'],
    ['este abono', 'este abono'],
  ],
])('of what was settled at once it is told which part is meant: %j', async (grupos, dicho) => {
  const { cliente } = await abrirCaja({
    articulos: [{ idArticulo: 1, nombre: 'Café', precioVenta: 100, stock: 9 }],
    clientes: [{ nombreCliente: 'Ana', creditoCliente: 1000 }],
  })
  await registrar('ServicioCaja', new ServicioCaja()).lectura
  await fiar('Ana', cliente('Ana').idCliente, 0)
  for (const grupo of grupos)
    await agregarRenglon(cliente('Ana'), { monto: 50, concepto: 'renta', texto: '50 renta', grupo })
  const notas = new NotasCliente(cliente('Ana'))
  await notas.carga
  const pagos = await notas.liquidarTodo('EFECTIVO')
  const juntos = pagadoJunto(pagos[0]!)
  // What has a `uuidVenta` was paid on a note, the rest on the tape.
  const deNota = juntos.filter(({ uuidVenta }) => uuidVenta)
  expect(deNota.map(uno => nombrarSolo(uno, juntos))).toEqual([`lo de ${deNota[0]!.folioVenta}`])
  const deCinta = juntos.filter(({ uuidVenta }) => !uuidVenta)
  expect(deCinta.map(uno => nombrarSolo(uno, juntos))).toEqual(dicho)
})

it('a discount that came with what a terminal charged is no press of its own: its card is offered the money back', async () => {
  const { cliente } = await abrirCaja({
    articulos: [{ idArticulo: 1, nombre: 'Café', precioVenta: 100, stock: 9 }],
    clientes: [{ nombreCliente: 'Ana', creditoCliente: 1000 }],
  })
  await fiar('Ana', cliente('Ana').idCliente, 0)
  const [venta] = buscar('ListaVentas').todos
  // 100 by card and 16 of discount settle the 116. The UUID is derived from the terminal's
  // payment, as for one that was charged there.
  const { abono } = await registrarAbono(venta!, {
    uuid: uuidAbonoDeCobro({ idPagoTerminal: 7 }),
    monto: 100,
    descuento: 16,
    permiso: {} as never,
    metodoPago: 'TARJETA',
    folioPagoTerminal: 'F-7',
  })
  // The discount is a movement of its own beside the payment, yet the payment doesn't count as one
  // of several.
  expect(buscar('ListaVentas').abonosDe(venta!)).toHaveLength(2)
  expect(pagadoJunto(abono)).toHaveLength(1)
})
