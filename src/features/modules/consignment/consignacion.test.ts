/*
 * Follows goods on consignment from the day a producer leaves them until he is paid, through the
 * real lists, till, exchanges, counts, kits and tapes. Most tests take goods in, move them in one
 * way and then compare his account with amounts worked out beforehand. Two rules run through them:
 * the shop's own pieces go before the producer's, and each piece is settled once, with whatever
 * happens after a payment going to the next consignment. Prices are stored without tax, so 100 is
 * paid as 116, and 100 / 1.16 as an even 100.
 */
import { expect, test, vi } from 'vitest'
import { articuloACacheJson } from '#business/article/Articulo'
import { EN_EFECTIVO } from '#business/document/FormaPagoElegida'
import { type Consignacion, obtenerConsignaciones } from '#business/goods/ListaConsignaciones'
import { obtenerLotes } from '#business/goods/ListaLotes'
import { nuevoUuid } from '#data/database/ids'
import { isoLocal } from '#data/database/tiempo'
import { ListaSucursales } from '#data/settings/ListaSucursales'
import { guardarEspejo } from '#data/sync/espejo'
import { guardarEnEquipo } from '#data/sync/operaciones'
import { ligarArticulo, sacarArticulo } from '#features/accounts/tape/articuloDeRenglon'
import { leerCargo } from '#features/accounts/tape/leerCargo'
import { leerRenglones } from '#features/accounts/tape/RenglonCinta'
import { agregarRenglon, quitarRenglon } from '#features/accounts/tape/renglones'
import { obtenerListaKits } from '#features/catalogue/ListaKits'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { leerPdf } from '#features/documents/pruebas'
import { abrirCaja, responder } from '#features/pos/pruebas'
import { leerEstadoResultados } from '#features/reports/income/estadoResultados'
import { ServicioCaja } from '#features/sales/cash/ServicioCaja'
import { filasDeVenta } from '#features/sales/filasVenta'
import { obtenerLineasVendidas } from '#features/sales/LineasVendidas'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { obtenerConteos } from '#features/warehouse/counts/ListaConteos'
import { registrarAjusteStock } from '#features/warehouse/registrarAjusteStock'
import { perfilDeRol } from '#nav/access/PerfilAcceso'
import { MODAL_COMPLETO } from '#nav/routes/rutas'
import { buscar, buscarOpcional, registrar } from '#registry'
import { EditorCambio } from '../exchanges/EditorCambio'
import { cuentaDe, cuentaDeLotes, restoDe, restoDeProductor } from './cuentaDe'
import { liquidar } from './liquidar'
import { nuevaConsignacion } from './nuevaConsignacion'
import { pdfConsignacion } from './pdfConsignacion'
import { comisionesDeConsignacion } from './puertas'

/**
 * Typed `never`, it fits wherever a permission is asked for; these tests are about amounts and not
 * about who may settle or remove.
 */
const permiso = {} as never

/** What somebody leaves to be sold. */
async function consignar(
  datos: Partial<Record<'comision' | 'gastos', string>>,
  agregar: (renglones: ReturnType<typeof nuevaConsignacion>['renglones']) => unknown,
) {
  // A test may have registered the list already, and then it is used again. The producer is a new
  // one at each call, though the name stays the same, so two calls give two producers.
  const proveedores =
    buscarOpcional('ListaProveedores') ?? registrar('ListaProveedores', new ListaProveedores())
  const { idUuid: proveedor } = await proveedores.guardar(proveedores.nuevo({ nombre: 'DON CHON' }))
  const { f, renglones } = nuevaConsignacion()
  // Goes through the form, as the screen does, so its checks apply here too. The commission and
  // the expenses are set last.
  for (const [campo, valor] of Object.entries({ folio: 'M-1', proveedor, ...datos }))
    f.cambiar(campo as 'folio', valor)
  agregar(renglones)
  // A refused save gives undefined; the callers count on this one going through.
  return (await f.guardar())!
}

// Columns: commission in percent, expenses, what was paid for each line (negative for a return),
// and the expected account. In the second, 200 less 30 and 10 leaves 160. In the fourth, a sale of
// 69 comes back in seven parts: 15 % of it is 10.35, while seven times 1.48 is 10.36, so returns
// rounded one by one would leave a cent over.
test.each([
  // Each line's commission is whole cents.
  [15, 0, [33.33, 33.33], { vendido: 66.66, comision: 10, neto: 56.66 }],
  [15, 10, [100, 100], { vendido: 200, comision: 30, neto: 160 }],
  // What came back had cost less than the other one.
  [15, 0, [100, 90, -90], { vendido: 100, comision: 15, neto: 85 }],
  [15, 0, [69, ...Array<number>(7).fill(-69 / 7)], { vendido: 0, comision: 0, neto: 0 }],
  [100, 0, [50], { vendido: 50, comision: 50, neto: 0 }],
])('%s %% and $%s of expenses on %j', (comision, gastos, pagados, cuenta) => {
  // One piece in or out for each amount, told by its sign.
  const vendidas = pagados.map(pagado => ({ lote: 'a', cantidad: Math.sign(pagado), pagado }))
  expect(cuentaDeLotes({ comision, gastos }, ['a'], vendidas, [])).toMatchObject(cuenta)
})

// Walks through a whole round: refused forms, a sale that mixes own and foreign goods, a return,
// the payment, and a second consignment that takes over the rest.
test('the shop’s own goods go first, the producer gets his part of the others, once', async () => {
  const { caja, articulo, cliente } = await abrirCaja({
    modulos: { consignacion: true, cambios: true },
    clientes: [{ nombreCliente: 'Ana' }],
    articulos: [{ nombre: 'Caja de mango', stock: 2, precioVenta: 100, tasaIva: '0' }],
  })
  const enCaja = registrar('ServicioCaja', new ServicioCaja())
  const proveedores = registrar('ListaProveedores', new ListaProveedores())
  const don = await proveedores.guardar(proveedores.nuevo({ nombre: 'DON CHON' }))
  const { f, renglones } = nuevaConsignacion()
  // Without a producer nothing is saved, and the failure names the field.
  expect([await f.guardar(), f.falla?.campo]).toEqual([undefined, 'proveedor'])
  f.cambiar('folio', 'M-1')
  f.cambiar('proveedor', don.idUuid)
  f.cambiar('comision', '15')
  // Later nothing new could come into it.
  const [vacia] = await Promise.all([f.guardar(), responder([MODAL_COMPLETO, false])])
  // The save asks first when there are no lines, so the answer has to be given while it waits. The
  // answer is no: nothing is saved.
  expect([vacia, f.falla?.campo]).toEqual([undefined, 'lineas'])
  renglones.agregar(articulo('Caja de mango'), 10)
  const consignacion = (await f.guardar())!
  const [lote] = obtenerLotes().todos
  // Two of its own and ten of his make 12. The batch costs what he will get: 116 less 15 % is
  // 98.6.
  expect([articulo('Caja de mango').stock, lote]).toMatchObject([12, { existencia: 10, costoUnitario: 98.6 }])

  // The sale waits for the payment method. Its promise is therefore kept, and awaited only after
  // the answer; awaiting it at once would never end.
  const vender = async (cantidad: number) => {
    await caja.agregarArticulo(articulo('Caja de mango'), cantidad)
    caja.actual.comprador.fijarCliente(cliente('Ana'))
    const venta = caja.cobrarVenta()
    await responder(['forma-de-pago', EN_EFECTIVO])
    return (await venta)!
  }
  // Two of its own, and eight of his.
  const { idUuid, items } = await vender(10)
  expect(items.map(({ idLote, cantidad }) => [idLote, cantidad])).toEqual([
    [undefined, 2],
    [lote!.idUuid, 8],
  ])
  const editor = new EditorCambio()
  await editor.leerTicket(idUuid)
  // The ticket has the article twice, with and without a batch. Only the piece with one changes
  // the producer's account.
  editor.devolver(editor.piezas.find(({ mercancia }) => mercancia[0]?.lote)!, 1)
  await editor.f.guardar()
  const cuenta = await cuentaDe(consignacion)
  // Eight sold and one returned leave seven: 7 * 116 = 812, of which 15 % is 121.8.
  expect(cuenta).toMatchObject({ vendido: 812, comision: 121.8, neto: 690.2, lotes: [{ cantidad: 7 }] })

  // Paid in cash, his part has to leave the drawer, and just once: the second attempt with the
  // same account is refused.
  const antes = enCaja.resumen(new Date()).pendiente
  const pagada = await liquidar(consignacion, 'efectivo', cuenta, permiso)
  expect(antes - enCaja.resumen(new Date()).pendiente).toBeCloseTo(690.2)
  await expect(liquidar(consignacion, 'efectivo', cuenta, permiso)).rejects.toThrow('Solo se liquida')

  // What is left goes on with the next one: his paper says what it said.
  const lista = obtenerConsignaciones()
  const otra = await lista.guardar(lista.nuevo({ folio: 'M-2', comision: 10 }))
  // The batch is moved by hand to the next consignment, with the three pieces left in it. What it
  // sold before must stay on the first account.
  await obtenerLotes().guardar({ ...obtenerLotes().todos[0]!, idConsignacion: otra.idUuid })
  await vender(1)
  // One piece at the new commission: 116 less 10 % is 104.4. The paid account keeps its 812.
  expect(await cuentaDe(otra)).toMatchObject({ vendido: 116, neto: 104.4, lotes: [{ cantidad: 1 }] })
  expect(await cuentaDe(pagada)).toMatchObject({ vendido: 812, neto: 690.2 })
})

test('what goes on at another commission costs the shop what its producer gets by then', async () => {
  const { caja, articulo } = await abrirCaja({
    modulos: { consignacion: true },
    articulos: [{ nombre: 'Mango', stock: 0, precioVenta: 100, tasaIva: '0' }],
  })
  registrar('ServicioCaja', new ServicioCaja())
  const primera = await consignar({ comision: '15' }, renglones => renglones.agregar(articulo('Mango'), 2))
  // Settled before anything was sold, so both mangos are left over.
  await liquidar(primera, 'efectivo', await cuentaDe(primera), permiso)
  // Saved without adding a line: the producer's remainder comes along, and a consignment made up
  // of that alone is accepted.
  const { f } = nuevaConsignacion(primera.proveedor)
  f.cambiar('folio', 'M-2')
  f.cambiar('comision', '50')
  await f.guardar()
  await caja.agregarArticulo(articulo('Mango'), 1)
  const venta = caja.cobrarVenta()
  await responder(['forma-de-pago', EN_EFECTIVO])
  await venta
  const hoy = new Date()
  // Half of 116, by the new 50 %. At the old 15 % it would have been 17.4.
  expect(await comisionesDeConsignacion({ desde: hoy, hasta: hoy })).toBe(58)
})

// The goods are taken in at 100 and the price changes afterwards. Commission follows what the
// customer paid and not the price on the day of arrival: 34.8 of 232, 8.7 of 58, 12 of 80.
test.each([
  ['at a higher price', 200, 232],
  ['at a lower price', 50, 58],
  ['with a discount', 100, 80],
])('what a producer left, sold %s, earns the shop its commission on that', async (_, precioVenta, pagado) => {
  const { caja, articulo, ventas } = await abrirCaja({
    modulos: { consignacion: true },
    articulos: [{ nombre: 'Mango', stock: 0, precioVenta: 100, tasaIva: '0' }],
  })
  registrar('ServicioCaja', new ServicioCaja())
  await consignar({ comision: '15' }, renglones => renglones.agregar(articulo('Mango'), 2))
  // Written straight into the stored articles, so the batch isn't touched and keeps the cost it
  // got on arrival.
  const json = JSON.stringify(articuloACacheJson({ ...articulo('Mango'), precioVenta }))
  await guardarEnEquipo(tx =>
    tx.guardar('articulo_cache', { localId: articulo('Mango').idUuid, json, updatedAt: '' }),
  )
  // The list takes up the stored change a little later; selling before that would use the old
  // price.
  await vi.waitFor(() => expect(articulo('Mango').precioVenta).toBe(precioVenta))
  await caja.agregarArticulo(articulo('Mango'), 1)
  // 116 - 80 = 36 in the last case. In the others it is zero, give or take a rounding error, which
  // is why it is compared with 1.
  const descuento = precioVenta * 1.16 - pagado
  if (descuento > 1) caja.actual.fijarDescuento(String(descuento))
  // At the shop's own price nobody has to agree: that isn't below its cost.
  else buscar('RolActual').fijarPerfil(perfilDeRol('VENDEDOR'))
  const venta = caja.cobrarVenta()
  await responder(['forma-de-pago', EN_EFECTIVO])
  await venta
  expect(ventas.todos[0]!.total).toBe(pagado)
  const hoy = new Date()
  expect(await comisionesDeConsignacion({ desde: hoy, hasta: hoy })).toBeCloseTo(pagado * 0.15)
})

// The settled state arrives here as a synced record, without `liquidar` having run on this device.
// The paid amounts must hold all the same, and the pieces sold until then must not be owed again.
test('whom another program has paid isn’t paid once more for the same', async () => {
  const { caja, articulo } = await abrirCaja({
    modulos: { consignacion: true },
    articulos: [{ nombre: 'Caja de mango', stock: 0, precioVenta: 100 / 1.16, tasaIva: '0' }],
  })
  registrar('ServicioCaja', new ServicioCaja())
  const suya = await consignar({ comision: '15' }, renglones =>
    renglones.agregar(articulo('Caja de mango'), 10),
  )
  const vender = async (cantidad: number) => {
    await caja.agregarArticulo(articulo('Caja de mango'), cantidad)
    // Sale and answer run side by side, as the sale can't end before the payment method is given.
    await Promise.all([caja.cobrarVenta(), responder(['forma-de-pago', EN_EFECTIVO])])
  }
  await vender(6)
  // It tells the cloud no more than that, and the cloud what it came to.
  const campos = {
    id_proveedor: suya.proveedor,
    folio: 'M-1',
    comision_pct: 15,
    estado: 'liquidada',
    vendido: 600,
    comision: 90,
    neto: 510,
    actualizado_en: new Date().toISOString(),
  }
  // Six at 100 make 600, less 90 is 510: the same figures this device would come to.
  await guardarEnEquipo(tx => guardarEspejo(tx, [{ tabla: 'consignaciones', id: suya.idUuid, campos }]))
  // The record is fetched again from the list, since `suya` is still the open one from before.
  const lista = obtenerConsignaciones()
  expect(await cuentaDe(lista.porUuid(suya.idUuid)!)).toMatchObject({ vendido: 600, neto: 510 })
  // Four of ten are left, and none of the six sold counts as unpaid.
  expect(await restoDeProductor(suya.proveedor)).toMatchObject({ quedan: 4, vendidas: 0, neto: 0 })

  // Sold on the same day, but after he was paid.
  await vender(1)
  expect(await restoDeProductor(suya.proveedor)).toMatchObject({ quedan: 3, vendidas: 1 })

  const { f } = nuevaConsignacion(suya.proveedor)
  f.cambiar('folio', 'M-2')
  const otra = (await f.guardar())!
  // No commission was set for the second one, so the whole 100 is his.
  expect(await cuentaDe(otra)).toMatchObject({ vendido: 100, neto: 100, lotes: [{ cantidad: 1 }] })
  // The piece sold later hasn't slipped into the account that was paid.
  expect(await cuentaDe(lista.porUuid(suya.idUuid)!)).toMatchObject({ vendido: 600, neto: 510 })
})

// Two payments with a return between them. The return belongs to pieces already paid, so it lowers
// the next account and leaves the first as it was.
test('what is sold or comes back after a producer was paid is on his next account, once', async () => {
  const { caja, articulo } = await abrirCaja({
    modulos: { consignacion: true, cambios: true },
    articulos: [{ nombre: 'Caja de mango', stock: 0, precioVenta: 100 / 1.16, tasaIva: '0' }],
  })
  registrar('ServicioCaja', new ServicioCaja())
  const primera = await consignar({ comision: '15' }, renglones =>
    renglones.agregar(articulo('Caja de mango'), 10),
  )
  const vender = async (cantidad: number) => {
    await caja.agregarArticulo(articulo('Caja de mango'), cantidad)
    const venta = caja.cobrarVenta()
    await responder(['forma-de-pago', EN_EFECTIVO])
    return (await venta)!.idUuid
  }
  // The account is read right before paying, so it covers all that has happened until then.
  const pagar = async (una: Consignacion) => liquidar(una, 'transferencia', await cuentaDe(una), permiso)
  const siguiente = async (folio: string) => {
    const { f } = nuevaConsignacion(primera.proveedor)
    f.cambiar('folio', folio)
    f.cambiar('comision', '15')
    return (await f.guardar())!
  }

  const venta = await vender(6)
  await pagar(primera)
  // Six were sold and paid; four pieces go on.
  expect(await restoDe([primera])).toMatchObject({ quedan: 4, vendidas: 0 })
  const editor = new EditorCambio()
  await editor.leerTicket(venta)
  editor.devolver(editor.piezas[0]!, 1)
  await editor.f.guardar()

  // He got $85 too much.
  const segunda = await siguiente('M-2')
  // Nothing sold yet, and one piece back: -100 and its commission of 15 make -85.
  expect(await cuentaDe(segunda)).toMatchObject({ neto: -85 })
  await vender(5)
  // Five sold less the one returned: 500 - 100 = 400, and 15 % off leaves 340.
  expect(await cuentaDe(segunda)).toMatchObject({ vendido: 400, neto: 340 })
  await pagar(segunda)

  // All sold out by now, and still his.
  expect(articulo('Caja de mango').stock).toBe(0)
  // Both accounts are paid and no piece is left, so there is nothing to carry on.
  expect(await restoDeProductor(primera.proveedor)).toMatchObject({ lotes: [], quedan: 0 })
})

// With no sales the account falls below zero by the expenses, and the money runs the other way.
test('a producer who takes everything home again pays his expenses, and is done', async () => {
  const { articulo } = await abrirCaja({
    modulos: { consignacion: true },
    articulos: [{ nombre: 'Mango', stock: 0, precioVenta: 100 / 1.16, tasaIva: '0' }],
  })
  const enCaja = registrar('ServicioCaja', new ServicioCaja())
  const suya = await consignar({ comision: '15', gastos: '30' }, renglones =>
    renglones.agregar(articulo('Mango'), 2),
  )
  const [pagina] = await leerPdf(await pdfConsignacion(suya))
  // His part of one piece: 100 less 15 %.
  expect(pagina!.texto).toContain('$85.00')
  expect(pagina!.texto).toMatch(/El productor paga\s*\$30\.00/)
  const antes = enCaja.resumen(new Date()).pendiente
  expect(await liquidar(suya, 'efectivo', await cuentaDe(suya), permiso)).toMatchObject({
    estado: 'liquidada',
  })
  // The drawer gains the 30 he pays, where a payment to him would take money out.
  expect(enCaja.resumen(new Date()).pendiente - antes).toBeCloseTo(30)
})

// A loss takes the shop's own piece first, like a sale. Only the producer's pieces are owed.
test('what gets lost in the shop is owed to its producer as if it had been sold, once, and is the shop’s loss', async () => {
  const { articulo } = await abrirCaja({
    modulos: { consignacion: true },
    articulos: [{ nombre: 'Mango', stock: 1, precioVenta: 100, precioCompra: 50 }],
  })
  const primera = await consignar({ comision: '15' }, renglones => renglones.agregar(articulo('Mango'), 20))
  const perder = (cuantos: number) =>
    registrarAjusteStock([{ articulo: articulo('Mango'), delta: -cuantos }], 'MERMA')
  // One of its own, and three of his: $116 each, less what the shop would have kept.
  await perder(4)
  const cuenta = await cuentaDe(primera)
  // Three at 116 are 348, less 15 % is 295.8. It stands apart from `vendido`, which stays 0.
  expect(cuenta).toMatchObject({ vendido: 0, porPerdidas: 295.8, neto: 295.8, lotes: [{ perdidas: 3 }] })
  const hoy = { desde: new Date(), hasta: new Date() }
  // The shop's own piece at its cost of 50, and three of his at 85 each, which is 98.6 without
  // tax.
  expect(await leerEstadoResultados(hoy)).toMatchObject({ merma: 50 + 3 * 85 })

  registrar('ServicioCaja', new ServicioCaja())
  await liquidar(primera, 'transferencia', cuenta, permiso)
  await perder(1)
  const { f } = nuevaConsignacion(primera.proveedor)
  f.cambiar('folio', 'M-2')
  f.cambiar('comision', '10')
  // The piece lost after the payment is owed by the new consignment at its own 10 %: 116 less
  // 11.6.
  expect(await cuentaDe((await f.guardar())!)).toMatchObject({ neto: 104.4, lotes: [{ perdidas: 1 }] })
})

// Starts from 21 mangos, one of them the shop's. The chiles are counted along with them to show
// that goods without a batch take the counted number and nothing else.
test('what a count misses of a producer’s goods is owed to him, until another count finds it', async () => {
  const { articulo } = await abrirCaja({
    modulos: { consignacion: true },
    articulos: [
      { nombre: 'Mango', stock: 1, precioVenta: 100 },
      { nombre: 'Chile', stock: 9 },
    ],
  })
  const consignacion = await consignar({ comision: '15' }, renglones =>
    renglones.agregar(articulo('Mango'), 20),
  )
  registrar('ListaSucursales', new ListaSucursales())
  // The count has to be closed before the account is read. Gives back the stock of mangos, the
  // stock of the batch, the chiles, the lost pieces and what is owed for them.
  const contar = async (mangos: number) => {
    const conteos = obtenerConteos()
    const conteo = await conteos.crear('', '')
    const cuentas = { contados: 1, conDiferencia: 1 }
    await conteos.contar(conteo, articulo('Mango').idUuid, mangos, cuentas)
    await conteos.contar(conteo, articulo('Chile').idUuid, 7, cuentas)
    await conteos.cerrar(conteo)
    const { lotes, porPerdidas } = await cuentaDe(consignacion)
    const quedan = [articulo('Mango').stock, obtenerLotes().todos[0]!.existencia, articulo('Chile').stock]
    return [...quedan, lotes[0]!.perdidas, porPerdidas]
  }
  // The first one missing was the shop's own.
  expect(await contar(17)).toEqual([17, 17, 7, 3, 295.8])
  // Two turn up again, so the batch rises from 17 to 19 and one loss is still owed.
  expect(await contar(19)).toEqual([19, 19, 7, 1, 98.6])
  // One more than there ever was is nobody's.
  expect(await contar(21)).toEqual([21, 20, 7, 0, 0])
})

// One dress comes back and another goes out, both from the same batch. The account must end with
// one sale, whichever of the two is still with the customer.
test('who exchanges a dress of a producer for another of hers keeps one: she is paid for one', async () => {
  const { caja, articulo } = await abrirCaja({
    modulos: { consignacion: true, cambios: true },
    articulos: [{ nombre: 'Vestido', stock: 0, precioVenta: 1000 / 1.16 }],
  })
  registrar('ServicioCaja', new ServicioCaja())
  const consignacion = await consignar({ comision: '20' }, renglones =>
    renglones.agregar(articulo('Vestido'), 5),
  )
  await caja.agregarArticulo(articulo('Vestido'))
  const venta = caja.cobrarVenta()
  await responder(['forma-de-pago', EN_EFECTIVO])
  const { idUuid } = (await venta)!
  const quedan = () => [articulo('Vestido').stock, obtenerLotes().todos[0]!.existencia]
  const editor = new EditorCambio()
  await editor.leerTicket(idUuid)
  // The ticket has a single dress, so nothing is marked as returned here; only the new one is
  // chosen.
  await editor.elegir('sale', articulo('Vestido'))
  await editor.f.guardar()
  // Five less the one she keeps are four, in the stock as in the batch. 1000 less 20 % is 800.
  expect([quedan(), await cuentaDe(consignacion)]).toMatchObject([[4, 4], { vendido: 1000, neto: 800 }])

  // And in the end she gives that one back, too.
  const otro = new EditorCambio()
  await otro.leerTicket(idUuid)
  // The same ticket is read again, now with the exchanged dress on it. Saving without a new
  // article gives it back.
  await otro.f.guardar()
  expect([quedan(), await cuentaDe(consignacion)]).toMatchObject([[5, 5], { vendido: 0, neto: 0 }])
})

// A kit is sold at one price, and the producer's goods are only a part of it. The split has to
// come out the same from the sale stored here and from synced rows alone.
test('what goes out in a kit is the producer’s for its share of the price, at every till, until it comes back', async () => {
  const { caja, articulo } = await abrirCaja({
    modulos: { consignacion: true, cambios: true },
    articulos: [
      { nombre: 'Mango', precioVenta: 100, stock: 0, tasaIva: '0' },
      { nombre: 'Chamoy', precioVenta: 50, precioCompra: 20, stock: 9, tasaIva: '0' },
    ],
  })
  registrar('ServicioCaja', new ServicioCaja())
  const consignacion = await consignar({ comision: '15' }, renglones =>
    renglones.agregar(articulo('Mango'), 10),
  )

  // The list of kits has to be loaded before one is written, or the scan could come too early.
  await obtenerListaKits().carga
  const componentes = [
    { id_producto: articulo('Mango').idUuid, cantidad: 2 },
    { id_producto: articulo('Chamoy').idUuid, cantidad: 1 },
  ]
  const json = JSON.stringify({ id: 'k1', nombre: 'Antojo', sku: 'ANT-1', precio: 200 / 1.16, componentes })
  await guardarEnEquipo(tx => tx.guardar('sync_hecho', { tabla: 'kits', id: 'k1', json, updatedAt: '' }))
  await caja.buscador.escanear('ANT-1')
  const cobrada = caja.cobrarVenta()
  await responder(['forma-de-pago', EN_EFECTIVO])
  const venta = (await cobrada)!

  // Two mangos for 232 and one chamoy for 58 by themselves: four fifths of the kit's $200 are his.
  const hoy = { desde: new Date(), hasta: new Date() }
  const cuentas = async () => {
    const { vendido, comision, lotes } = await cuentaDe(consignacion)
    return [vendido, comision, lotes[0]!.cantidad, await comisionesDeConsignacion(hoy)]
  }
  // 232 / 290 of 200 is 160, and 15 % of that is 24, for two mangos.
  expect(venta.total).toBe(200)
  const ganado = await cuentas()
  expect(ganado.slice(0, 3)).toEqual([160, 24, 2])
  // In the sales figures the kit stays one article; its mangos and chamoy don't show up as sales
  // of their own.
  const [kit] = await obtenerLineasVendidas().sumar(hoy, 'articulo')
  expect(kit).toMatchObject({ nombre: 'ANTOJO', cantidad: 1, pagado: 200, ventas: 1 })

  // At another till, which only has the rows.
  const filas = filasDeVenta((await buscar('ServicioVentas').cargarVentaLocal(venta.idUuid))!)
  await guardarEnEquipo(tx => tx.borrar('venta_local', { localId: venta.idUuid }))
  const esParte = ({ tabla }: (typeof filas)[number]) => tabla === 'movimientos_inventario'
  // What was in the kit may come later than its sale.
  for (const suyas of [filas.filter(fila => !esParte(fila)), filas.filter(esParte)]) {
    await guardarEnEquipo(tx => {
      for (const { tabla, id, campos } of suyas)
        tx.guardar('sync_hecho', {
          tabla,
          id,
          json: JSON.stringify({ id, ...campos }),
          updatedAt: isoLocal(),
        })
    })
    // Asked for after each half, so the sales are read once while the kit's parts are still absent
    // and have to be brought up to date when these arrive.
    await obtenerLineasVendidas().total(hoy)
  }
  expect(await cuentas()).toEqual(ganado)

  const editor = new EditorCambio()
  await editor.leerTicket(venta.idUuid)
  editor.devolver(editor.piezas[0]!)
  await editor.f.guardar()
  // Returning the kit takes back the mangos in it along with the money.
  expect((await cuentas()).slice(0, 3)).toEqual([0, 0, 0])
})

// A tape line takes goods without passing the till, and still has to follow the same order: own
// pieces first, then the producer's.
test('what customers take on their tapes is paid to its producer, once the shop’s own pieces are gone, until they bring it back', async () => {
  const { articulo, cliente } = await abrirCaja({
    modulos: { consignacion: true },
    clientes: [{ nombreCliente: 'Ana' }],
    articulos: [
      { nombre: 'Caja de mango', stock: 2, precioVenta: 100 / 1.16, precioCompra: 50, tasaIva: '0' },
    ],
  })
  const consignacion = await consignar({ comision: '15' }, renglones =>
    renglones.agregar(articulo('Caja de mango'), 10),
  )
  const id = nuevoUuid()
  const mango = { articulo: articulo('Caja de mango'), piezas: 5 }
  // The pieces leave the stock under the id the line will get. That same id and the parts are
  // handed on when the line is written, which ties the two together.
  const { articulo: suyo, partes } = await sacarArticulo(mango, id)
  await agregarRenglon(
    cliente('Ana'),
    { ...leerCargo('500 mango'), grupo: 'Otros', id, articulo: suyo },
    undefined,
    partes,
  )
  const cuentas = async () => {
    const { vendido, comision, lotes } = await cuentaDe(consignacion)
    return [vendido, comision, lotes[0]!.cantidad, obtenerLotes().todos[0]!.existencia]
  }
  // Of five, two were the shop's: three at 100 are his, 45 of it commission, and seven stay in the
  // batch.
  expect(await cuentas()).toEqual([300, 45, 3, 7])
  const hoy = { desde: new Date(), hasta: new Date() }
  // Two for $100 that had cost $50, and three of which the shop keeps $15.
  expect((await leerEstadoResultados(hoy)).cintas).toBe(145)
  const [renglon] = await leerRenglones(cliente('Ana'))
  await quitarRenglon(renglon!, permiso)
  // Removing the line puts all five back: ten in the batch and twelve in stock.
  expect([await cuentas(), articulo('Caja de mango').stock]).toEqual([[0, 0, 0, 10], 12])
})

test('what a producer left and leaves in an exchange, or on a tape for less, earns the shop its commission on what was paid', async () => {
  const { caja, articulo, cliente } = await abrirCaja({
    modulos: { consignacion: true, cambios: true },
    clientes: [{ nombreCliente: 'Ana' }],
    articulos: [{ nombre: 'Vestido', stock: 0, precioVenta: 1000 / 1.16, tasaIva: '0' }],
  })
  registrar('ServicioCaja', new ServicioCaja())
  await consignar({ comision: '20' }, renglones => renglones.agregar(articulo('Vestido'), 5))
  await caja.agregarArticulo(articulo('Vestido'))
  // 1000 less 200: the dress is paid with 800, and the exchange carries that price on to the other
  // one.
  caja.actual.fijarDescuento('200')
  const venta = caja.cobrarVenta()
  await responder(['forma-de-pago', EN_EFECTIVO])
  const hoy = { desde: new Date(), hasta: new Date() }
  const editor = new EditorCambio()
  await editor.leerTicket((await venta)!.idUuid)
  await editor.elegir('sale', articulo('Vestido'))
  await editor.f.guardar()
  // 20 % of 800. Reckoned on the full price it would be 200.
  expect(await comisionesDeConsignacion(hoy)).toBe(160)

  // First a line of plain text with an amount, and the dress linked to it later: the commission is
  // then 20 % of the 600 charged.
  await agregarRenglon(cliente('Ana'), { ...leerCargo('600 vestido'), grupo: 'Otros' })
  const [renglon] = await leerRenglones(cliente('Ana'))
  await ligarArticulo(renglon!, { articulo: articulo('Vestido'), piezas: 1 }, permiso)
  expect((await leerEstadoResultados(hoy)).cintas).toBe(120)
})

// The article is the same for both, so only the size on the batch tells whose dress was sold.
test('of a dress that two producers left in different sizes, each is paid for hers', async () => {
  const { caja, articulo } = await abrirCaja({
    modulos: { consignacion: true, variantes: true },
    articulos: [{ nombre: 'Vestido', stock: 0, precioVenta: 1000 / 1.16 }],
  })
  registrar('ServicioCaja', new ServicioCaja())
  const tallas = obtenerListaVariantes()
  const [m, l] = ['M', 'L'].map(talla => tallas.nuevo({ idProducto: articulo('Vestido').idUuid, talla }))
  for (const talla of [m!, l!]) await tallas.guardar(talla)
  const [deM, deL] = [
    await consignar({}, renglones => renglones.agregar(articulo('Vestido'), 3, { variante: m })),
    await consignar({}, renglones => renglones.agregar(articulo('Vestido'), 3, { variante: l })),
  ]
  await caja.agregarArticulo(articulo('Vestido'), 2, { variante: l })
  const venta = caja.cobrarVenta()
  await responder(['forma-de-pago', EN_EFECTIVO])
  await venta
  // Two of size L at 1000 each; the producer of size M gets nothing for them.
  expect([await cuentaDe(deM), await cuentaDe(deL)]).toMatchObject([{ vendido: 0 }, { vendido: 2000 }])
  const [pagina] = await leerPdf(await pdfConsignacion(deL))
  expect(pagina!.texto).toContain('Vestido · L')
})

test('a size that is sold for less costs the shop less, too', async () => {
  const { articulo } = await abrirCaja({
    modulos: { consignacion: true, variantes: true },
    articulos: [{ nombre: 'Vestido', precioVenta: 1000 / 1.16, tasaIva: '0' }],
  })
  const chica = await obtenerListaVariantes().guardar(
    obtenerListaVariantes().nuevo({
      idProducto: articulo('Vestido').idUuid,
      talla: 'CH',
      precio: 500 / 1.16,
    }),
  )
  await consignar({ comision: '20' }, renglones =>
    renglones.agregar(articulo('Vestido'), 3, { variante: chica }),
  )
  // The cost comes from the price of the size and not of the article: 500 less 20 % is 400, where
  // the article's own 1000 would give 800.
  expect(obtenerLotes().todos).toMatchObject([{ costoUnitario: 400 }])
})
