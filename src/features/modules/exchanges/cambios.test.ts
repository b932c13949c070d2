/*
 * Plays whole exchanges and returns through the till: a sale is made, EditorCambio reads its
 * ticket, something is saved, and then drawer, stock, balance and notices are compared with sums
 * worked out by hand. A step that opens a dialog is started without await, answered with responder
 * and only then awaited, since it can't end before its answer. Services are found through one
 * registry, so a test that puts in its own, or takes one out, changes what the code after it
 * finds. Later tests write rows as if they came from the cloud, to play a second till that took
 * back or cancelled the same sale.
 */
import type { ReactElement } from 'react'
import { expect, test, vi } from 'vitest'
import { devueltoDeVenta, regresosDeVenta } from '#business/document/conVentas'
import type { DetalleVenta } from '#business/document/DocumentoVenta'
import { conEfectivo, EN_EFECTIVO, SIN_PAGO } from '#business/document/FormaPagoElegida'
import { exigirBase } from '#data/database/BaseLocal'
import { nuevoUuid } from '#data/database/ids'
import { unirPartes } from '#data/records/Registros'
import { guardarDeNube, guardarEnEquipo, registrarOperacion } from '#data/sync/operaciones'
import { escribirFilas } from '#data/sync/Receptor'
import { pasarACinta } from '#features/accounts/pagarCinta'
import { registrarSaldoFavor } from '#features/accounts/saldoFavor'
import { IndiceRefacciones, obtenerRefacciones } from '#features/autoparts/IndiceRefacciones'
import { leerCobro } from '#features/card-terminal/CobroTerminal'
import { estadosCobro } from '#features/card-terminal/reconciliation/estadosCobro'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { obtenerServicioArticulos } from '#features/catalogue/ServicioArticulos'
import { abrirCaja, alContado, responder, ultimoAviso } from '#features/pos/pruebas'
import { leerEstadoResultados } from '#features/reports/income/estadoResultados'
import { avisarCoincidencias } from '#features/sales/avisarCoincidencias'
import { ServicioCaja } from '#features/sales/cash/ServicioCaja'
import { cancelarVenta } from '#features/sales/changes/cancelarVenta'
import { unirNotas } from '#features/sales/changes/unirNotas'
import { registrarAbono } from '#features/sales/registrarAbono'
import { perfilDeRol } from '#nav/access/PerfilAcceso'
import { fijarLugares } from '#nav/routes/lugares'
import { navegador } from '#nav/routes/navegador'
import { MODAL_COMPLETO } from '#nav/routes/rutas'
import { buscar, quitar, registrar } from '#registry'
import { avisos } from '#ui/dialogs/avisos'
import { anularCambio } from './anularCambio'
import { avisarCambio } from './avisarCambio'
import { devueltoEnDosCajas } from './devueltoEnDosCajas'
import { EditorCambio } from './EditorCambio'
import { obtenerCambios, obtenerIncompatibilidades } from './ListaCambios'
import { loQueTiene } from './loQueTiene'
import { anular } from './pedirAnular'
import { formaDeReembolso } from './reembolso'
import { fallaDelTicket } from './registrarCambio'

/** Ana has bought so many alternators of $450, with 10 % off. */
async function vender({
  aCredito = false,
  cuantos = 1,
  precio = 500,
  descuento,
}: {
  /**
   * On credit nothing is paid at the sale, so the drawer starts at 0 and Ana owes the whole sum.
   */
  aCredito?: boolean
  /**
   * Taken from a stock of 7, so 7 is the most that can be sold without going below zero.
   */
  cuantos?: number
  /**
   * Price of one with 16 % tax in it; the article is stored without that tax, hence the division
   * by 1.16 below.
   */
  precio?: number
  /**
   * Off the whole sale, not off each piece. Left out, it is 50 for each one: two cost 1000 − 100 =
   * 900, which makes 450 apiece.
   */
  descuento?: number
} = {}) {
  // The costs matter as much as the prices: 300 for the alternator and 350 for the other one give
  // the 50 of extra cost that the income check below counts on.
  const abierta = await abrirCaja({
    modulos: { cambios: true },
    clientes: [{ nombreCliente: 'Ana', creditoCliente: 10_000 }],
    articulos: [
      { nombre: 'Alternador', codigoBarras: '7501', stock: 7, precioVenta: precio / 1.16, precioCompra: 300 },
      { nombre: 'Marcha', stock: 5, precioVenta: 500 / 1.16, precioCompra: 350 },
    ],
  })
  const { caja, articulo, cliente } = abierta
  // Registered before the sale is charged, and kept, so that the drawer that is read afterwards is
  // the one in which the sale was entered.
  const enCaja = registrar('ServicioCaja', new ServicioCaja())
  await caja.agregarArticulo(articulo('Alternador'), cuantos)
  caja.actual.comprador.fijarCliente(cliente('Ana'))
  caja.actual.fijarDescuento(String(descuento ?? 50 * cuantos))
  if (aCredito) await caja.cambiarFormaPago('CREDITO')
  // Not awaited yet: the charge waits for the dialog that the next line answers, and awaiting it
  // here would block for good.
  const vendida = caja.cobrarVenta()
  await responder(...(aCredito ? [['tipo-de-venta', true] as [string, boolean]] : alContado))
  const venta = (await vendida)!
  // A new editor with each call, which reads the ticket again. So it shows what he has after the
  // exchanges saved so far, not what he bought at first.
  const abrir = async () => {
    const editor = new EditorCambio()
    await editor.leerTicket(venta.idUuid)
    return editor
  }
  // In the order alternator, other piece. From 7 and 5, a sale of one alternator leaves [6, 5].
  const existencias = () => ['Alternador', 'Marcha'].map(nombre => articulo(nombre).stock)
  // The drawer is a function because its sum has to be worked out at the moment of asking; a
  // number kept here would still show the state after the sale.
  return { ...abierta, venta, abrir, existencias, efectivo: () => enCaja.resumen(new Date()).pendiente }
}

// Goes the whole way there and back: two exchanges in a row, then both undone from the last to the
// first, then the sale cancelled. The drawer runs 450, 500, 0, 500, 450, 0.
test('who gets one of $500 for what he paid $450 pays $50 more, and can bring that one back, too', async () => {
  const { abrir, articulo, efectivo, existencias, venta, cliente } = await vender()
  const editor = await abrir()
  expect(editor.f.datos).toMatchObject({
    cliente: cliente('Ana').idUuid,
    entra: { nombre: 'ALTERNADOR', precio: '450.00' },
  })
  await editor.elegir('sale', articulo('Marcha'))
  editor.f.cambiar('vehiculo', 'Versa 2020')
  // Positive means that the customer pays: 500 for what goes out less the 450 he paid for what
  // comes in.
  expect(editor.diferencia).toBe(50)
  const guardado = editor.f.guardar()
  // Only the 50 stay in the drawer: 200 received less 150 given back. That 150 is what
  // editor.vuelto hands to the notice afterwards.
  await responder(['forma-de-pago', { ...EN_EFECTIVO, recibido: 200, cambio: 150 }])
  const suyo = (await guardado)!
  expect(suyo).toMatchObject({ folioVenta: venta.folio, nombreCliente: 'Ana', forma: 'efectivo' })
  await avisarCambio(suyo, editor.vuelto)
  await vi.waitFor(() => expect(ultimoAviso()).toContain('El cliente pagó $50.00. Su cambio: $150.00.'))
  // 450 of the sale and 50 of the difference are 500. The alternator goes from 6 back to 7, the
  // other piece from 5 to 4.
  expect([efectivo(), existencias()]).toEqual([500, [7, 4]])
  expect(obtenerIncompatibilidades().todos).toMatchObject([{ nombre: 'ALTERNADOR', vehiculo: 'Versa 2020' }])
  // Reads the line of exchanges in today's income. 50 / 1.16 is 43.10, and the goods cost 350 −
  // 300 = 50 more, so 43.10 − 50 gives −6.90.
  const ganado = async () => (await leerEstadoResultados({ desde: new Date(), hasta: new Date() })).cambios
  // 50 without VAT, for goods that cost 50 more.
  expect(await ganado()).toBe(-6.9)

  // What he has by now is the other one.
  const otro = await abrir()
  // The price is now the 500 at which he got it, no longer the 450 of the alternator, and that is
  // what its return pays out next.
  expect(otro.piezas).toMatchObject([{ nombre: 'Marcha', precio: 500, cantidad: 1 }])
  await otro.f.guardar()
  // All 500 leave the drawer, and a ticket opened after that has no piece left to bring back.
  expect([efectivo(), existencias(), (await abrir()).piezas]).toEqual([0, [7, 5], []])

  // The list holds the older exchange first. Both are kept here because the list itself is dropped
  // from the registry next.
  const [primero, segundo] = obtenerCambios().todos
  // Also right after a start, when nobody has asked for any exchange yet.
  quitar('ListaCambios')
  // The signs differ: +50 came into the drawer with the first, −500 went out with the second.
  expect(await regresosDeVenta(venta)).toMatchObject([
    { folio: primero!.folio, diferencia: 50 },
    { folio: segundo!.folio, diferencia: -500 },
  ])
  // An invoice would name what he no longer has.
  expect(await devueltoDeVenta(venta)).toEqual([`Ya hubo un cambio o devolución (${segundo!.folio}).`])

  // Taken back one after the other, the sale is as it was, and can be cancelled like any other.
  await expect(cancelarVenta(venta, {} as never)).rejects.toThrow('Anula primero')
  // The second exchange took back the very piece that the first one handed out. Undoing the first
  // alone would ask for a piece that he no longer has, so the newest must go first.
  await expect(anularCambio(primero!, {} as never)).rejects.toThrow(`anula antes ${segundo!.folio}`)
  await anularCambio(segundo!, {} as never)
  // Undoing the return brings its 500 back into the drawer and takes the piece off the shelf
  // again, 5 to 4: the state after the first exchange.
  expect([efectivo(), existencias()]).toEqual([500, [7, 4]])
  await anularCambio(primero!, {} as never)
  expect([efectivo(), existencias(), await ganado()]).toEqual([450, [6, 5], 0])
  // An exchange can be undone once only; a second time would move money and stock again for
  // nothing.
  await expect(anularCambio(primero!, {} as never)).rejects.toThrow()
  await cancelarVenta(venta, {} as never)
  // The cancellation gives back the 450 and puts the alternator on the shelf, so the count ends at
  // 7 and 5, where it stood before the sale.
  expect([efectivo(), existencias()]).toEqual([0, [7, 5]])
})

// Undoing must not depend on finding the article among those still listed. A service shows it
// best, as the exchange is otherwise as plain as can be: cash sale, return, undo.
test('an exchange of work that was brought back is taken back, too, though its record is gone since', async () => {
  const { caja, articulo } = await abrirCaja({ articulos: [{ nombre: 'Rectificado', esServicio: true }] })
  registrar('ServicioCaja', new ServicioCaja())
  await caja.agregarArticulo(articulo('Rectificado'), 1)
  const vendida = caja.cobrarVenta()
  await responder(...alContado)
  const editor = new EditorCambio()
  await editor.leerTicket((await vendida)!.idUuid)
  const cambio = await editor.f.guardar()
  // Hidden between the return and its undoing, which is the order that matters here. An exchange
  // that is undone leaves the list, so the list has to be empty at the end.
  await obtenerServicioArticulos().ocultarArticulos([articulo('Rectificado')])
  await anularCambio(cambio!, {} as never)
  expect(obtenerCambios().todos).toEqual([])
})

test('a ticket is read before its piece comes back, and whoever opened it hears that it can’t be', async () => {
  const { venta, abrir } = await vender()
  // Taken from an editor that did read the ticket, so this piece carries the line of the sale it
  // belongs to, like a draft kept from before.
  const { entra } = (await abrir()).f.datos
  // Fails once only, and just for the read by the editor below; the one above has already read its
  // ticket.
  const lectura = vi
    .spyOn(buscar('ServicioVentas'), 'cargarVentaLocal')
    .mockRejectedValueOnce(new Error('disco'))
  // As it was half typed before a restart.
  const editor = new EditorCambio(venta.idUuid)
  // Saving now is refused although the piece looks complete: without the ticket nobody can tell
  // how many he has or what he paid.
  editor.f.cambiar('entra', entra)
  expect([await editor.f.guardar(), editor.f.falla?.mensaje]).toEqual([
    undefined,
    'El ticket aún no se ha leído. Inténtalo en un momento.',
  ])
  await editor.leerTicket()
  expect(ultimoAviso()).toMatch(/^Ticket: No se pudo leer/)
  // After the failure the link to the sale and to its line is gone, but the name that was typed
  // stays, so it isn't lost to whoever goes on without the ticket.
  expect(editor.f.datos).toMatchObject({ venta: '', entra: { nombre: 'ALTERNADOR', de: '' } })
  lectura.mockRestore()
  // The same editor can read the ticket afterwards; one failed read doesn't spoil it.
  await editor.leerTicket(venta.idUuid)
  expect(editor.piezas).toHaveLength(1)
})

test('the ticket that was chosen last holds, however late the one before it comes or fails', async () => {
  const { venta } = await vender()
  // Another id and folio on the same contents, so that only these two tell which of the tickets
  // has won.
  const otra = { ...venta, idUuid: nuevoUuid(), folio: 'V-LENTA' }
  // Both ends of the slow read are tried: it brings its sale late, or it fails late. Neither may
  // overwrite the ticket that was read meanwhile, nor clear it.
  for (const llega of [true, false]) {
    const lectura = vi.spyOn(buscar('ServicioVentas'), 'cargarVentaLocal')
    let terminar = () => {}
    // Holds up just one read. The second ticket goes through the real method and is done before
    // this one is let go.
    lectura.mockReturnValueOnce(
      new Promise((seguir, fallar) => {
        // A promise runs its function at once, so terminar is set before anybody can call it.
        terminar = () => (llega ? seguir(otra) : fallar(new Error('sin red')))
      }),
    )
    const editor = new EditorCambio(otra.idUuid)
    const lenta = editor.leerTicket()
    await editor.leerTicket(venta.idUuid)
    // The older read ends only now, after the newer one is complete; awaiting it next makes sure
    // that its answer has been dealt with before the check.
    terminar()
    await lenta
    expect([editor.venta?.folio, editor.f.datos.venta]).toEqual([venta.folio, venta.idUuid])
    lectura.mockRestore()
  }
})

// What the editor fills in by itself from the ticket, piece and customer, doesn't count as
// touched; otherwise leaving would ask about work that nobody did.
test('whoever opened the exchange of a sale and leaves has nothing to save, though its only piece stands there', async () => {
  const { venta, articulo } = await vender()
  const editor = new EditorCambio(venta.idUuid)
  await editor.leerTicket()
  expect([editor.f.datos.entra.nombre, editor.f.datos.cliente !== '', editor.f.tocado]).toEqual([
    'ALTERNADOR',
    true,
    false,
  ])
  // The first choice made by hand sets the mark.
  await editor.elegir('sale', articulo('Marcha'))
  expect(editor.f.tocado).toBe(true)
})

test('whoever leaves right after a ticket couldn’t be read has nothing to save', async () => {
  await vender()
  // An id that belongs to no sale, so the read finds nothing. The editor then clears it, and this
  // clearing mustn't count as a change either.
  const editor = new EditorCambio(nuevoUuid())
  await editor.leerTicket()
  expect([editor.f.datos.venta, editor.f.tocado]).toEqual(['', false])
})

// Two pieces on credit, 900 owed. The refusals come first and must leave nothing behind, so that
// the one return that is allowed accounts for all that has moved.
test('nobody gets more back than he has or paid, nor cash for what he hasn’t paid', async () => {
  const { venta, abrir, efectivo, existencias, cliente } = await vender({ aCredito: true, cuantos: 2 })
  const editor = await abrir()
  // With nothing paid yet the balance is proposed rather than cash, and the only piece of the
  // ticket is filled in with its full quantity of 2.
  expect([editor.forma, editor.f.datos.entra.cantidad]).toEqual(['abono_cuenta_taller', '2'])
  editor.f.cambiar('forma', 'efectivo')
  // The cases build on each other, as escribir changes only the fields it is given: 3 is more than
  // 2; then 1 at 500 is above the 450 he paid; then 1 at 450 is right in number and price, so that
  // only the unpaid sale is left to object to.
  for (const [mensaje, cambios] of [
    ['De ALTERNADOR solo tiene 2 de esa venta.', { cantidad: '3' }],
    ['Pagó $450.00 por cada una.', { cantidad: '1', precio: '500' }],
    [`${venta.folio} aún no se paga: abónalo a su saldo a favor.`, { precio: '450' }],
  ] as const) {
    editor.escribir('entra', cambios)
    expect(await editor.f.guardar()).toBeUndefined()
    expect(editor.f.falla).toEqual({ campo: 'entra', mensaje })
  }
  editor.f.cambiar('forma', 'abono_cuenta_taller')
  // Keeps the piece out of stock. The balance still grows by 1 × 450, but the shelf stays at 7 − 2
  // = 5.
  editor.f.cambiar('danada', true)
  await editor.f.guardar()
  // Damaged, it isn't on the shelf.
  expect([efectivo(), existencias(), cliente('Ana').saldoFavor]).toEqual([0, [5, 5], 450])
  // Joined with another note it would be as if he still had both.
  await expect(unirNotas([venta, { ...venta, idUuid: nuevoUuid() }])).rejects.toThrow('déjala aparte')
})

test('who brings more than one line of his ticket holds is told where the others stand', async () => {
  const { venta } = await vender({ cuantos: 2 })
  // The same line twice makes two lines of 2, together 4. Three are then fewer than he has but
  // more than one line holds, which needs another message than having too few.
  const deDosLotes = { ...venta, items: [...venta.items, ...venta.items] }
  const [pieza] = loQueTiene(deDosLotes)
  const entra = { ...pieza!, cantidad: 3 }
  expect(fallaDelTicket({ venta: deDosLotes, entra, forma: 'efectivo' }, 0)).toContain('hay 2 en ese renglón')
})

// The discount stays with the note that had it. Spread over the joined 1000, the $50 would make
// each piece worth 475, and whoever returned the undiscounted one would lose 25.
test('of joined notes each piece comes back for what he paid, though only one of them had a discount', async () => {
  const { caja, articulo, cliente, venta } = await vender({ aCredito: true })
  await caja.agregarArticulo(articulo('Marcha'), 1)
  caja.actual.comprador.fijarCliente(cliente('Ana'))
  await caja.cambiarFormaPago('CREDITO')
  // Charge and answer run side by side, because the charge ends only once its dialog has been
  // answered.
  const [otra] = await Promise.all([caja.cobrarVenta(), responder(['tipo-de-venta', true])])
  const unida = await unirNotas([venta, otra!])
  // 450 and 500, the whole of the joined note, so that it is paid when its pieces are read.
  await registrarAbono(unida, { monto: 950, metodoPago: 'EFECTIVO' })
  const editor = new EditorCambio()
  await editor.leerTicket(unida.idUuid)
  expect(editor.piezas.map(({ nombre, precio }) => [nombre, precio])).toEqual([
    ['ALTERNADOR', 450],
    ['MARCHA', 500],
  ])
})

// Follows one return until nothing is owed. Balance and debt stand side by side at 450 each, and
// the balance can be paid out only as far as it exceeds the debt.
test('what came back before it was paid pays his debt, and no money leaves the drawer for it', async () => {
  const { venta, abrir, cliente, ventas } = await vender({ aCredito: true })
  const cambio = await (await abrir()).f.guardar()
  const ana = () => cliente('Ana')
  expect([ana().saldoFavor, ana().deudaCliente]).toEqual([450, 450])
  // Nothing pays it by itself: whoever took it back is told, and led there.
  fijarLugares([{ ruta: '/cobranza/abonar', pagina: vi.fn() }])
  await avisarCambio(cambio!)
  fijarLugares([])
  await vi.waitFor(() => expect(ultimoAviso()).toContain('Tiene $450.00 más a su favor. Aún debe $450.00.'))
  const reembolsar = (monto: number) =>
    registrarSaldoFavor(ana(), { tipo: 'REEMBOLSO', metodoPago: 'EFECTIVO', monto, nota: '' })
  // 450 of balance against 450 of debt leave nothing free to be paid out.
  await expect(reembolsar(450)).rejects.toThrow('respalda lo que debe')
  // What he leaves here, and what he pays, is his.
  await registrarSaldoFavor(ana(), { tipo: 'DEPOSITO', metodoPago: 'EFECTIVO', monto: 30, nota: '' })
  await reembolsar(30)
  // Paying the debt with cash frees the balance: the 450 that were refused above can now go out,
  // and both sums end at 0.
  await registrarAbono(ventas.porUuid(venta.idUuid)!, { monto: 450, metodoPago: 'EFECTIVO' })
  await reembolsar(450)
  expect([ana().saldoFavor, ana().deudaCliente]).toEqual([0, 0])
})

test('what came back unpaid is no money, either, once its note has moved to his tape', async () => {
  const { venta, abrir, cliente, ventas } = await vender({ aCredito: true })
  const ana = () => cliente('Ana')
  await (await abrir()).f.guardar()
  const mover = (tipo: 'DEPOSITO' | 'REEMBOLSO', monto: number) =>
    registrarSaldoFavor(ana(), { tipo, metodoPago: 'EFECTIVO', monto, nota: '' })
  // The balance is 450 from the return and 30 in cash, 480 in all. Moving the note to the tape
  // pays nothing, so only the 30 may leave the drawer.
  await mover('DEPOSITO', 30)
  const partes = pasarACinta(ana(), ventas.porUuid(venta.idUuid)!, nuevoUuid())
  // The move is made of several parts that are joined into one operation, so they are saved
  // together.
  await registrarOperacion({ tipo: 'venta.abono', descripcion: 'A la cinta', ...unirPartes(partes) })
  await expect(mover('REEMBOLSO', 480)).rejects.toThrow('Sólo se pueden devolver $30.00')
  await mover('REEMBOLSO', 30)
})

test('a note that moved to his tape is as unpaid as before: no cash for what comes back of it', async () => {
  const { venta, abrir, cliente, ventas } = await vender({ aCredito: true })
  const nota = ventas.porUuid(venta.idUuid)!
  await registrarOperacion({
    tipo: 'venta.abono',
    descripcion: 'A la cinta',
    ...unirPartes(pasarACinta(cliente('Ana'), nota, nuevoUuid())),
  })
  // Opened after the move, so that the editor judges the note as it stands by then. Cash is
  // refused for it just as for a note that never moved.
  const editor = await abrir()
  editor.f.cambiar('forma', 'efectivo')
  expect(await editor.f.guardar()).toBeUndefined()
  expect(editor.f.falla?.mensaje).toContain('aún no se paga')
})

// The price of one is rounded for show, but the sum isn't made from it. 70 − 1 = 69, a seventh is
// 9.86, yet 7 × 9.86 would be 69.02. Likewise 399.96 − 1.50 = 398.46, a quarter is shown as 99.62,
// and 4 × 99.62 would be 398.48.
test.each([
  [7, 10, 1, '9.86', 69],
  // Half a cent more than $99.61.
  [4, 99.99, 1.5, '99.62', 398.46],
])('%s of $%s with $%s off are worth just that', async (cuantos, precio, descuento, cadaUno, todos) => {
  const { abrir, efectivo } = await vender({ cuantos, precio, descuento })
  const editor = await abrir()
  expect(editor.f.datos.entra.precio).toBe(cadaUno)
  editor.escribir('entra', { cantidad: `${cuantos}` })
  expect(editor.diferencia).toBe(-todos)
  await editor.f.guardar()
  // What came in with the sale has gone out to the cent; two cents too many would show here as a
  // drawer below zero.
  expect(efectivo()).toBe(0)
})

test('seven for $69.00 that come back one by one are worth $69.00, and what his balance paid goes back to that', async () => {
  const { abrir, articulo, caja, cliente, efectivo } = await vender({
    cuantos: 7,
    precio: 10,
    descuento: 1,
  })
  const devueltos: number[] = []
  // Each turn reads the ticket anew, since what the next piece is worth depends on what has been
  // paid back so far.
  for (let i = 0; i < 7; i++) {
    const editor = await abrir()
    expect(editor.forma).toBe('efectivo')
    devueltos.push(-editor.diferencia)
    await editor.f.guardar()
  }
  // Seven equal sums of whole cents can't make 69.00, so two different ones are expected, and an
  // empty drawer shows that together they are exact.
  expect([new Set(devueltos).size, efectivo()]).toEqual([2, 0])

  // Puts 600 in cash into the empty drawer and on her balance. The sale below takes 500 of the
  // balance and moves no cash.
  await registrarSaldoFavor(cliente('Ana'), {
    tipo: 'DEPOSITO',
    monto: 600,
    metodoPago: 'EFECTIVO',
    nota: '',
  })
  await caja.agregarArticulo(articulo('Marcha'), 1)
  await caja.seleccionarCliente(cliente('Ana'))
  const vendida = caja.cobrarVenta()
  await responder(['forma-de-pago', { ...SIN_PAGO, aFavor: 500 }])
  const editor = new EditorCambio()
  await editor.leerTicket((await vendida)!.idUuid)
  await editor.f.guardar()
  // The 500 return to the balance, 100 + 500, while the drawer keeps the 600 of the deposit.
  expect([efectivo(), cliente('Ana').saldoFavor]).toEqual([600, 600])
})

test('money that a card has paid goes back to that card, and the drawer keeps its cash', async () => {
  const { caja, articulo, efectivo } = await vender()
  // This second sale names no customer and is paid by card alone, so whatever the return does to
  // the cash would show as a difference from antes.
  await caja.agregarArticulo(articulo('Marcha'))
  const vendida = caja.cobrarVenta()
  const pago = { formaPagoSat: '28', terminacionTarjeta: '', folioPago: '', tipoCobro: 'TARJETA_DEBITO' }
  await responder(['forma-de-pago', pago])
  const editor = new EditorCambio()
  await editor.leerTicket((await vendida)!.idUuid)
  expect(editor.forma).toBe('tarjeta')
  const antes = efectivo()
  await editor.f.guardar()
  // The 500 are counted as given back through the bank, and the cash is the same before and after.
  expect([efectivo(), buscar('ServicioCaja').resumen(new Date()).devueltoBanco]).toEqual([antes, 500])
})

test('what a terminal had charged is offered back to the card, as much of it as came back', async () => {
  const { caja, articulo } = await vender()
  await caja.agregarArticulo(articulo('Marcha'), 2)
  const vendida = caja.cobrarVenta()
  // The number of the terminal's payment ties the sale to the charge of the same number further
  // down, and so makes a refund on the card possible.
  const pago = { ...SIN_PAGO, formaPagoSat: '04', tipoCobro: 'TARJETA_CREDITO', idPagoTerminal: 7 }
  await responder(['forma-de-pago', pago])
  const editor = new EditorCambio()
  const { idUuid, folio: folioVenta } = (await vendida)!
  await editor.leerTicket(idUuid)
  // One of two: 500 of the 1000 charged. The refund must offer this half and not the whole charge.
  editor.escribir('entra', { cantidad: '1' })
  const cambio = (await editor.f.guardar())!
  const cobro = leerCobro({ idPagoTerminal: 7, monto: 1000, estado: 'APROBADO', aplicado: true, folioVenta })
  // Stands in for the service that looks up charges, so the refund finds this one without a
  // network. It is taken out of the registry at the end.
  registrar('ServicioMercadoPago', { obtenerCobro: async () => cobro } as never)
  const enConciliacion = estadosCobro({ debeDevolverse: () => false, reemplazar() {} } as never)
    .acciones(cobro)
    .find(({ etiqueta }) => etiqueta === 'Reembolsar')!
  // Whoever had no line then does it later.
  for (const reembolsar of [() => editor.reembolsarTarjeta(cambio), enConciliacion.alPresionar!]) {
    const ofrecido = reembolsar()
    const { dibujar } = await vi.waitUntil(() => navegador.tope?.nombre === 'reembolso' && navegador.tope)
    // The dialog is only asked for its element, not shown, which is enough to read the charge and
    // the sum it was given.
    expect((dibujar!(() => {}) as ReactElement).props).toMatchObject({ cobro, monto: 500 })
    await responder(['reembolso'])
    await ofrecido
  }
  quitar('ServicioMercadoPago')
})

test('a card gets back no more than it has paid, however much comes back and however often', async () => {
  const { caja, articulo, efectivo } = await vender()
  // Sells two for 1000, the given part by card and the rest in cash, then returns them in the
  // given portions. Answers with how each portion was paid back and, last, by how much the cash
  // changed.
  const vuelven = async (pagoTarjeta: number, cantidades: readonly string[]) => {
    await caja.agregarArticulo(articulo('Marcha'), 2)
    const vendida = caja.cobrarVenta()
    const conTarjeta = { ...SIN_PAGO, formaPagoSat: '04', tipoCobro: 'TARJETA_CREDITO' }
    await responder(['forma-de-pago', conEfectivo(conTarjeta, 1000 - pagoTarjeta, pagoTarjeta)])
    const { idUuid } = (await vendida)!
    const antes = efectivo()
    const devuelto: unknown[] = []
    for (const cantidad of cantidades) {
      // A new editor for each portion, so that it knows what the card got back with the portion
      // before.
      const editor = new EditorCambio()
      await editor.leerTicket(idUuid)
      editor.escribir('entra', { cantidad })
      const cambio = await editor.f.guardar()
      devuelto.push(cambio!.devuelto.map(({ forma, monto }) => `${forma} ${monto}`).join(' '))
    }
    return [...devuelto, efectivo() - antes]
  }
  // The card gets its whole share of 600, and cash covers the remaining 400.
  expect(await vuelven(600, ['2'])).toEqual(['EFECTIVO 400 TARJETA 600', -400])
  expect(await vuelven(300, ['2'])).toEqual(['EFECTIVO 700 TARJETA 300', -700])
  // One by one the card comes first: 500 of its 600 go back with the first piece. For the second
  // it has 100 left, and the other 400 come from the drawer.
  expect(await vuelven(600, ['1', '1'])).toEqual(['TARJETA 500', 'EFECTIVO 400 TARJETA 100', -400])

  // Taken back, the money is where it was.
  const hay = efectivo()
  // Looks for the return that was split with 100 on the card, which is the last one above; the
  // earlier split ones have 600 and 300 there.
  const ultimo = obtenerCambios().todos.find(
    ({ devuelto }) => devuelto.length === 2 && devuelto[1]?.monto === 100,
  )
  await anularCambio(ultimo!, {} as never)
  // Only the cash part returns to the drawer; the 100 never were in it.
  expect(efectivo() - hay).toBe(400)
})

test('another one of the same is his for what he paid, and the seller asks nobody; for his money she does, and it is noted', async () => {
  const { abrir, articulo, efectivo, existencias } = await vender()
  // From here on the user is a seller. The sale itself was made before, so its steps don't run
  // into her limits.
  buscar('RolActual').fijarPerfil(perfilDeRol('VENDEDOR'))
  const editor = await abrir()
  await editor.elegir('sale', articulo('Alternador'))
  editor.f.cambiar('danada', true)
  // The one that goes out is priced at the 450 he paid instead of the 500 it costs now, which
  // makes the exchange even.
  expect([editor.f.datos.sale.precio, editor.diferencia]).toEqual(['450.00', 0])
  expect(await editor.f.guardar()).toMatchObject({ forma: 'mano_a_mano', autorizo: '' })
  // The sale took one, the exchange another, and the damaged one doesn't go back on the shelf: 7 −
  // 2 = 5.
  expect([efectivo(), existencias()]).toEqual([450, [5, 5]])
  const guardado = (await abrir()).f.guardar()
  // Now money would leave the drawer, so the save waits for this permission, and the record keeps
  // how it was given.
  await responder(['autorizacion', true])
  expect((await guardado)?.autorizo).toContain('autorizado con código local en pantalla')
})

// Three cost 1350 and 450 of it are paid, just enough for one. The first return uses this up, and
// the second finds nothing paid that could go back.
test('of a note that is paid in part nobody gets more cash than he brought', async () => {
  const { venta, abrir, efectivo, ventas } = await vender({ aCredito: true, cuantos: 3 })
  await registrarAbono(ventas.porUuid(venta.idUuid)!, { monto: 450, metodoPago: 'EFECTIVO' })
  // Sets up one piece for cash without saving, so that the same request can be made twice and only
  // the state of the note differs.
  const deUna = async () => {
    const editor = await abrir()
    editor.escribir('entra', { cantidad: '1' })
    // He still owes for the others: unless he asks for money it stays on his account.
    expect(editor.forma).toBe('abono_cuenta_taller')
    editor.f.cambiar('forma', 'efectivo')
    return editor
  }
  expect(await (await deUna()).f.guardar()).toBeDefined()
  const otro = await deUna()
  expect(await otro.f.guardar()).toBeUndefined()
  expect(otro.f.falla?.mensaje).toContain('aún no se paga')
  expect(efectivo()).toBe(0)
})

// The editor still shows the sale as it was read. The save therefore has to look at it again, or
// the piece would come back a second time and the balance would grow as well.
test('nothing comes back of a sale that was cancelled while it was shown', async () => {
  const { abrir, existencias, venta, cliente } = await vender()
  const editor = await abrir()
  editor.f.cambiar('forma', 'abono_cuenta_taller')
  await cancelarVenta(venta, {} as never)
  expect(await editor.f.guardar([], true)).toBeUndefined()
  expect(editor.f.sinGuardar).toBe(`La venta ${venta.folio} está cancelada.`)
  // The 7 comes from the cancellation alone; a return on top of it would make 8.
  expect([existencias(), cliente('Ana').saldoFavor]).toEqual([[7, 5], 0])
})

// Reading another ticket replaces all that the first one filled in. The second sale has no
// customer, so Ana must vanish, or his return would go to her account.
test('after a wrong ticket what comes back is a piece of the right one, whoever bought it', async () => {
  const { caja, articulo, venta } = await vender()
  await caja.agregarArticulo(articulo('Marcha'), 1)
  const vendida = caja.cobrarVenta()
  await responder(...alContado)
  const { idUuid } = (await vendida)!
  const editor = new EditorCambio()
  await editor.leerTicket(venta.idUuid)
  await editor.leerTicket(idUuid)
  expect(editor.f.datos).toMatchObject({ cliente: '', entra: { nombre: 'MARCHA', precio: '500.00' } })
})

test('a part or a reason that is missing is said, and an electrical one may stay out for good', async () => {
  const { abrir } = await vender()
  const editor = await abrir()
  // A blank counts as no reason at all.
  editor.f.cambiar('motivo', ' ')
  expect(await editor.f.guardar()).toBeUndefined()
  expect(editor.f.falla).toMatchObject({ campo: 'motivo', mensaje: 'Indica la pieza devuelta y el motivo.' })
  editor.f.cambiar('motivo', 'Falló')
  // A negative price, a word and an empty field get the same answer, and none of them is taken for
  // 0.
  for (const precio of ['-3', 'mucho', '']) {
    editor.escribir('entra', { precio })
    expect([await editor.f.guardar(), editor.f.falla?.mensaje]).toEqual([
      undefined,
      'Escribe cuánto cuesta cada una',
    ])
  }
  editor.escribir('entra', { precio: '450' })
  // The rule is stored with a space at its end and must hold all the same. Compared as it stands
  // it would match nothing, and the electrical part would be taken back.
  registrar('ConfiguracionNegocio', { valorDe: () => ({ devolucion_electrica_rol: 'prohibido ' }) } as never)
  editor.f.cambiar('electrica', true)
  expect(await editor.f.guardar()).toBeUndefined()
  expect(editor.f.falla?.mensaje).toContain('no se aceptan devoluciones en partes eléctricas')
  expect(buscar('ListaCambios').todos).toEqual([])
})

test('an electrical part is known as one, also where nobody has looked at part sheets since the start', async () => {
  const { abrir, articulo } = await vender()
  const { fichas } = obtenerRefacciones()
  await fichas.carga
  const id_producto = articulo('Alternador').idUuid
  // The warranty noted on the part's sheet is what marks it as electrical; the name of the article
  // has no say in it.
  await fichas.guardar(fichas.nuevo({ id_producto, tipo_garantia: 'sin_garantia_electrica' }))
  // A new index that has loaded nothing yet. The editor has to wait for the sheets, because with
  // an index still empty the part would pass as an ordinary one.
  registrar('IndiceRefacciones', new IndiceRefacciones())
  const editor = await abrir()
  expect(editor.f.datos).toMatchObject({ entra: { articulo: id_producto }, electrica: true })
  // What was sold as a mere text isn't the part that was touched before it.
  editor.devolver({ ...editor.piezas[0]!, de: '1', articulo: '', nombre: 'Flete' })
  expect(editor.f.datos.electrica).toBe(false)

  registrar('IndiceRefacciones', new IndiceRefacciones())
  // Without a ticket the part is chosen by hand, which is another way into the same question and
  // needs the same wait.
  const sinTicket = new EditorCambio()
  await sinTicket.elegir('entra', articulo('Alternador'))
  expect(sinTicket.f.datos.electrica).toBe(true)
})

test('what is named in passing is the piece of the ticket or the product, and a price that was typed holds', async () => {
  const { abrir, articulo } = await vender({ cuantos: 2 })
  const editor = await abrir()
  const { idUuid } = articulo('Alternador')
  // Typing a name loosens the tie to the product, so for the moment nothing would go back into
  // stock. The quantity of 1 is kept when the piece is found again.
  editor.escribir('entra', { nombre: 'alternador', cantidad: '1' })
  expect(editor.entraEnExistencia).toBe(false)
  await editor.elegir('entra', articulo('Alternador'), undefined, true)
  expect(editor.entraEnExistencia).toBe(true)
  expect(editor.f.datos.entra).toMatchObject({ de: '0', articulo: idUuid, cantidad: '1', precio: '450.00' })

  // The price is typed together with the name, before any product is known, so it survives the
  // recognition: 480 and not 500.
  editor.escribir('sale', { nombre: 'marcha', precio: '480' })
  await editor.elegir('sale', articulo('Marcha'), undefined, true)
  expect(editor.f.datos.sale).toMatchObject({ articulo: articulo('Marcha').idUuid, precio: '480' })
  // Chosen on purpose it costs what it costs, and so does another one that is named instead of it.
  await editor.elegir('sale', articulo('Marcha'))
  expect(editor.f.datos.sale.precio).toBe('500.00')
  editor.escribir('sale', { nombre: 'alternador' })
  await editor.elegir('sale', articulo('Alternador'), undefined, true)
  // The 500 belonged to the other piece and doesn't carry over. For the one he bought it is the
  // 450 he paid.
  expect(editor.f.datos.sale).toMatchObject({ articulo: idUuid, precio: '450.00' })
  // What was agreed for this one holds when its name is typed again, and for no other one.
  editor.escribir('sale', { precio: '400' })
  // The order matters: first the same product again, which keeps the agreed 400, then a different
  // one, which has to drop it.
  for (const [nombre, precio] of [
    ['Alternador', '400'],
    ['Marcha', '500.00'],
  ] as const) {
    editor.escribir('sale', { nombre })
    await editor.elegir('sale', articulo(nombre), undefined, true)
    expect(editor.f.datos.sale.precio).toBe(precio)
  }
})

test('a size comes back and another one goes out by their own codes, also after the product was joined to its double', async () => {
  const { caja, articulo } = await abrirCaja({
    modulos: { cambios: true, variantes: true },
    articulos: [
      { nombre: 'Playera', stock: 0, precioVenta: 100 },
      { nombre: 'Playera polo', stock: 0, precioVenta: 100 },
    ],
  })
  registrar('ServicioCaja', new ServicioCaja())
  const lista = obtenerListaVariantes()
  await lista.carga
  // The sizes and their codes belong to the product that is about to be joined away, so both have
  // to follow it to the one that stays.
  const poner = (talla: string, codigoBarras: string) =>
    lista.guardar(lista.nuevo({ idProducto: articulo('Playera').idUuid, talla, codigoBarras }))
  const [chica, grande] = [await poner('CH', '7501'), await poner('G', '7502')]
  await caja.agregarArticulo(articulo('Playera'), 1, { variante: chica })
  const vendida = caja.cobrarVenta()
  await responder(...alContado)
  const { idUuid } = (await vendida)!
  const queda = articulo('Playera polo')
  // Done between sale and return, so the ticket still names the old product while the stock is
  // already kept under the new one.
  await obtenerServicioArticulos().unirArticulos([{ queda, sobra: articulo('Playera'), datos: queda }])
  const editor = new EditorCambio()
  await editor.leerTicket(idUuid)
  await editor.escanear('7502')
  // What comes in keeps the name on the ticket, and what goes out has the name of today; the ids
  // of the sizes are what ties both to their stock.
  expect(editor.f.datos).toMatchObject({
    entra: { nombre: 'PLAYERA · CH', variante: chica.idUuid },
    sale: { nombre: 'Playera polo · G', variante: grande.idUuid },
  })
  expect(await editor.f.guardar()).toBeTruthy()
  // The small one was sold and came back, 0 − 1 + 1 = 0, and the large one went out from 0. The
  // product's own count is the sum of both, −1.
  expect([chica, grande].map(una => lista.porUuid(una.idUuid)?.stock)).toEqual([0, -1])
  expect(articulo('Playera polo').stock).toBe(-1)
})

test('the only piece of a ticket is scanned as what comes back, and then as what he gets for it', async () => {
  const { abrir } = await vender({ cuantos: 2 })
  const editor = await abrir()
  // Both pieces are proposed at first: 2 × 450.
  expect(editor.diferencia).toBe(-900)
  await editor.escanear('7501')
  // The first scan names what is in his hand, one piece, so the proposed 2 becomes 1 and nothing
  // goes out yet.
  expect([editor.f.datos.sale.nombre, editor.diferencia]).toEqual(['', -450])
  await editor.escanear('7501')
  // The second scan of the same code can't mean what comes back again, so it is what he gets, at
  // the 450 he paid.
  expect([editor.f.datos.sale.nombre, editor.diferencia]).toEqual(['Alternador', 0])

  const enLaOtra = await abrir()
  // With the side given, the code goes there at once, without first being taken for what comes
  // back.
  await enLaOtra.escanear('7501', 'sale')
  expect(enLaOtra.f.datos.sale.nombre).toBe('Alternador')
  enLaOtra.escribir('entra', { nombre: 'Marcha' })
  expect(await enLaOtra.f.guardar()).toBeUndefined()
  expect(enLaOtra.f.falla?.mensaje).toBe('De esa venta no tiene Marcha.')
})

// Two were sold. One comes back here and one at the other till, which is still right. The other
// till's next two are both too many: 1 + 1 + 2 − 2 = 2, at 450 each 900.
test('the same piece that two tills take back was paid for twice: each is told how much', async () => {
  const { abrir, venta } = await vender({ cuantos: 2 })
  const soltar = avisarCoincidencias([devueltoEnDosCajas])
  // Writes an exchange of the same sale as a row from the cloud. It moves no money here, which is
  // how this till can tell it from its own.
  const deOtra = async (cantidad: number) => {
    const id = nuevoUuid()
    const entro = [{ de: '0', nombre: 'Alternador', cantidad, precio: 450 }]
    const valor = { folio: 'CAM-9', id_venta: venta.idUuid, folio_venta: venta.folio, entro, salio: [] }
    const fila = { tabla: 'configuracion', id, campos: { clave: `cambio.${id}`, valor } }
    await guardarDeNube([fila], (tx, filas) => escribirFilas(tx, filas, {}))
    // Gives a notice time to appear. Without it the check that none came would pass before one
    // could.
    await new Promise(seguir => setTimeout(seguir, 700))
  }
  const editor = await abrir()
  editor.escribir('entra', { cantidad: '1' })
  await editor.f.guardar()
  await deOtra(1)
  expect(ultimoAviso() ?? '').not.toContain('dos cajas')
  await deOtra(2)
  await expect.poll(ultimoAviso).toContain('$900.00 de más')
  // What he brings back next he has paid in cash as well, though more than that has gone out.
  const pagado = { EFECTIVO: -450, TARJETA: 0, TRANSFERENCIA: 0 }
  // Cash already stands at −450 after too much went out. That mustn't turn the next return away
  // from cash, and there is no customer whose balance could take it.
  expect(formaDeReembolso({ ...venta, idCliente: undefined }, pagado, 450)).toBe('efectivo')
  soltar()
})

/** Another till has cancelled it, and this one has nothing left to tell. */
async function cancelarEnOtra({ idUuid, folio }: DetalleVenta) {
  // Nothing of this till may still be waiting to be sent, and the sale's own row is marked as sent
  // below; the cancellation then arrives at a till that has no changes of its own.
  await exigirBase().ejecutar("UPDATE outbox SET estado = 'hecho'")
  await guardarEnEquipo(tx =>
    tx.actualizarCon('venta_local', "UPDATE venta_local SET estadoSync = 'sincronizado' WHERE localId = ?", [
      idUuid,
    ]),
  )
  const fila = { tabla: 'ventas', id: idUuid, campos: { folio, estado: 'cancelada', total: 450 } }
  await guardarDeNube([fila], (tx, filas) => escribirFilas(tx, filas, {}))
}

test.each([
  { por: 'money', dice: '$450.00 de más en la venta FOLIO. Anula CAM-' },
  { por: 'another piece', dice: 'regrese lo que se llevó: la venta FOLIO se canceló' },
  { por: 'one like it', dice: 'regrese lo que se llevó: la venta FOLIO se canceló' },
])('what came back for $por of a sale that another till has cancelled is told', async ({ por, dice }) => {
  // Three returns before the cancellation arrives: for cash, for a dearer piece and for an equal
  // one. Only the first has a sum to name; for the others the notice speaks of the goods he took
  // with him.
  const { abrir, articulo, venta } = await vender()
  const soltar = avisarCoincidencias([devueltoEnDosCajas])
  const editor = await abrir()
  const origenActual = { origenEquipoId: 'una', origenNombre: 'Una' }
  registrar('ServicioRedLocal', { config: { modo: 'nubeDirecto' }, origenActual } as never)
  editor.escribir('entra', { cantidad: '1' })
  if (por !== 'money') await editor.elegir('sale', articulo(por === 'one like it' ? 'Alternador' : 'Marcha'))
  // Sets the price to what he paid, so that the exchange is even and no money moves either way.
  if (por === 'one like it') editor.escribir('sale', { precio: '450' })
  const guardado = editor.f.guardar()
  // Only the dearer piece leaves a difference, 500 − 450, and opens the payment dialog. In the
  // other cases no dialog would come to be answered.
  if (por === 'another piece') await responder(['forma-de-pago', EN_EFECTIVO])
  expect(await guardado).toBeTruthy()
  await cancelarEnOtra(venta)
  await expect.poll(ultimoAviso, { timeout: 3000 }).toContain(dice.replace('FOLIO', venta.folio))
  // Whoever does so gives him nothing for which he has his money.
  const anulado = anular(obtenerCambios().todos[0]!)
  const pregunta = await vi.waitUntil(() => navegador.tope?.nombre === MODAL_COMPLETO && navegador.tope)
  const { props } = pregunta.dibujar!(() => {}) as ReactElement<{ mensaje: string }>
  expect(props.mensaje).toContain('el cliente no se lleva ALTERNADOR')
  // Closed without a yes, since only its text matters here. The call is awaited afterwards so that
  // it doesn't reach into the next test.
  navegador.cerrarEntrada(pregunta)
  await anulado
  soltar()
})

test('what came back at one till of a sale that another one cancelled is nothing to a third', async () => {
  const { venta } = await vender()
  // Notices of earlier tests would still be the last one shown, and the check for none at the end
  // would then read those.
  avisos.vaciar()
  const soltar = avisarCoincidencias([devueltoEnDosCajas])
  const id = nuevoUuid()
  const entro = [{ de: '0', nombre: 'Alternador', cantidad: 1, precio: 450 }]
  const valor = { folio: 'CAM-9', id_venta: venta.idUuid, folio_venta: venta.folio, entro, salio: [] }
  const fila = { tabla: 'configuracion', id, campos: { clave: `cambio.${id}`, valor } }
  await guardarDeNube([fila], (tx, filas) => escribirFilas(tx, filas, {}))
  await cancelarEnOtra(venta)
  // Long enough for a notice that comes late, as nothing else tells that none will follow. This
  // till neither paid the return nor cancelled the sale, so it has nothing to settle.
  await new Promise(seguir => setTimeout(seguir, 900))
  expect(ultimoAviso() ?? '').not.toContain('dos cajas')
  soltar()
})

test('a part that comes back broken is not noted as one that did not fit, and a reason that was typed stays', async () => {
  const { abrir } = await vender()
  const editor = await abrir()
  // Kept to compare with later: taking the mark off again has to bring back this very reason and
  // not leave an empty one.
  const habitual = editor.f.datos.motivo
  editor.marcarDanada(true)
  expect(editor.f.datos).toMatchObject({ danada: true, motivo: 'Dañada o en garantía' })
  editor.marcarDanada(false)
  expect(editor.f.datos.motivo).toBe(habitual)
  // Once typed by hand the reason belongs to the user, and marking the piece as damaged no longer
  // replaces it.
  editor.f.cambiar('motivo', 'Hace ruido')
  editor.marcarDanada(true)
  expect(editor.f.datos.motivo).toBe('Hace ruido')
})
