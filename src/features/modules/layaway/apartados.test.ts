/*
 * Takes layaways through their whole life against a till set up for tests: put aside with a
 * deposit, handed over, cancelled, or taken in from old settings. `abrir` builds the shop and a
 * form that already holds one dress for Ana, and its helpers save that form and read the cash in
 * the drawer. Questions to the user are answered through `responder`, so a step that asks has to
 * be started first and awaited only after its answer. Most checks pair the drawer with the stock,
 * as a layaway moves money and goods at different times.
 */
import { when } from 'mobx'
import { expect, test, vi } from 'vitest'
import { EN_EFECTIVO } from '#business/document/FormaPagoElegida'
import { nombreLineaConDetalle } from '#business/document/textosDocumento'
import { cobrarAnticipo } from '#business/drawer/anticipos'
import { apartadasDe, existenciaDe } from '#business/goods/apartadas'
import { nuevoUuid } from '#data/database/ids'
import { anotarArticulo } from '#features/accounts/tape/accionesRenglon'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { obtenerServicioArticulos } from '#features/catalogue/ServicioArticulos'
import { abrirCaja, responder, ultimoAviso } from '#features/pos/pruebas'
import { cobrarEncargo } from '#features/pos/puertas'
import { leerEstadoResultados } from '#features/reports/income/estadoResultados'
import { ServicioCaja } from '#features/sales/cash/ServicioCaja'
import { ControladorNuevaDevolucion } from '#features/warehouse/returns/ControladorNuevaDevolucion'
import { plataforma } from '#platform/Plataforma'
import { buscar, registrar } from '#registry'
import { apartados, articulosDe, obtenerApartados } from './ListaApartados'
import { nuevoApartado } from './nuevoApartado'
import { tomarApartadosDeAntes } from './tomarApartadosDeAntes'

/**
 * Two dresses are in stock, and 1000 / 1.16 as stored price makes each come to 1000 in the totals
 * below. Sums such as 200, 800 and 240 all follow from that.
 */
async function abrir(modulos = {}) {
  const caja = await abrirCaja({
    modulos,
    articulos: [{ nombre: 'Vestido', stock: 2, precioVenta: 1000 / 1.16 }],
    clientes: [{ nombreCliente: 'Ana' }],
  })
  registrar('ServicioCaja', new ServicioCaja())
  registrar('EstadoPestanasVentas', { irAPestanaShell: () => {} } as never)
  const { f, renglones } = nuevoApartado()
  renglones.agregar(caja.articulo('Vestido'))
  f.cambiar('cliente', caja.cliente('Ana').idUuid)
  const apartar = async (anticipo: string) => {
    // Below 200 the form refuses the deposit before any payment is asked for, so only larger ones
    // get an answer. Saving is started without `await`, since it can't end until that answer has
    // come.
    f.cambiar('anticipo', anticipo)
    const guardado = f.guardar()
    if (Number(anticipo) >= 200) await responder(['forma-de-pago', { ...EN_EFECTIVO, cambio: 300 }])
    return guardado
  }
  return {
    ...caja,
    f,
    renglones,
    apartar,
    efectivo: () => buscar('ServicioCaja').resumen(new Date()).pendiente,
  }
}

test('a dress of $1,000 is put aside for 200 or more, and handed over for the rest', async () => {
  const { caja, f, apartar, efectivo, articulo } = await abrir()
  // Kept so that the real price can be put back after the try with a price of 0.
  const { lineas } = f.datos
  f.cambiar(
    'lineas',
    lineas.map(linea => ({ ...linea, precio: '0' })),
  )
  // The deposit is 0 as well, yet the fault is on `lineas`: `revisar` looks at what the goods cost
  // before it looks at the deposit.
  expect([await apartar('0'), f.falla?.campo]).toEqual([undefined, 'lineas'])
  f.cambiar('lineas', lineas)
  expect(await apartar('199')).toBeUndefined()
  expect(f.falla).toEqual({ campo: 'anticipo', mensaje: 'Anticipo debe ser al menos 20 % del total' })
  // An ordinary sale comes first: 1200 received less 200 change leaves 1000 in the drawer and one
  // dress in stock. Its change must not be mistaken for that of the deposit, which is 300.
  await Promise.all([
    caja.agregarArticulo(articulo('Vestido')).then(caja.cobrarVenta),
    responder(['forma-de-pago', { ...EN_EFECTIVO, recibido: 1200, cambio: 200 }]),
  ])
  expect(caja.cobro.ultimo?.pago.cambio).toBe(200)
  const apartado = (await apartar('200'))!
  apartados.avisarGuardado('Guardado')
  await vi.waitFor(() => expect(ultimoAviso()).toBe('Guardado: Cambio: $300.00'))
  expect(caja.cobro.ultimo).toBeUndefined()
  // The answer got lost, and it is saved once more.
  await obtenerApartados().guardar(
    apartado,
    undefined,
    cobrarAnticipo(apartado.idUuid, 200, EN_EFECTIVO, 'Ana'),
  )
  // 1000 from the sale and 200 from the deposit make 1200, so saving the same layaway twice took
  // its deposit once. The stock is still 1, because a dress that is put aside has not left yet.
  expect([efectivo(), articulo('Vestido').stock]).toEqual([1200, 1])
  const { idUuid: id, cliente, anticipo } = apartado
  const encargo = { tipo: 'apartado', id, titulo: apartados.nombrar(apartado), anticipo }
  // The till charges 1000 less the deposit of 200. With those 800 the drawer goes from 1200 to
  // 2000, and now the last dress leaves the stock.
  await cobrarEncargo({ encargo, cliente, lineas: articulosDe(apartado) })
  expect(caja.actual.porPagar).toBe(800)
  const venta = caja.cobrarVenta()
  await responder(['forma-de-pago', EN_EFECTIVO])
  expect((await venta)!.items).toMatchObject([{ nombreArticulo: 'VESTIDO', cantidad: 1 }])
  expect([efectivo(), articulo('Vestido').stock]).toEqual([2000, 0])
  expect(obtenerApartados().todos).toMatchObject([
    { estado: 'entregado', total: 1000, movido: expect.any(Date) },
  ])
})

test('what is scanned while a layaway is being saved isn’t in it, and waits for the next one', async () => {
  const { f, renglones, apartar, articulo } = await abrir()
  f.cambiar('anticipo', '200')
  // Its identity is given right before it is written.
  when(
    () => f['identidad'] !== '',
    () => void renglones.agregar(articulo('Vestido')),
  )
  // Saving sets off the `when` above, whose effect runs once, as soon as the identity is there.
  // The second dress thus lands in the form while the first is being written.
  const apartado = (await apartar('200'))!
  expect([apartado.total, articulosDe(apartado).map(({ cantidad }) => cantidad)]).toEqual([1000, [1]])
  // What goes beyond the saved lines stays in the form: one dress of the two.
  expect(renglones.masQue(f.inicial.lineas)).toMatchObject([{ nombre: 'Vestido', cantidad: 1 }])
})

test('a dress that was joined to its double since leaves the stock of that one', async () => {
  const { caja, apartar, articulo } = await abrir()
  // The customer is split off because `cobrarEncargo` takes it on its own; `articulosDe` gets it
  // back below.
  const { cliente, ...apartado } = (await apartar('200'))!
  const servicio = obtenerServicioArticulos()
  const [queda] = await servicio.crearArticulosLocales([{ nombre: 'Vestido largo', precioVenta: 900 }])
  // The dress that was put aside is the one that goes, so the layaway still names a product that
  // has been merged into another.
  await servicio.unirArticulos([{ queda: queda!, sobra: articulo('Vestido'), datos: queda! }])
  const encargo = { tipo: 'apartado', id: apartado.idUuid, titulo: 'Apartado', anticipo: 200 }
  await cobrarEncargo({ encargo, cliente, lineas: articulosDe({ ...apartado, cliente }) })
  // The agreed price holds: 1000 less 200 is 800, although the product that remains costs 900.
  expect(caja.actual.porPagar).toBe(800)
  const venta = caja.cobrarVenta()
  await responder(['forma-de-pago', EN_EFECTIVO])
  await venta
  // The two dresses came over with the join, and one of them has just been handed over.
  expect(articulo('Vestido largo').stock).toBe(1)
})

test('whoever sells the last ones reads for whom they lie there, and she gets hers without a question', async () => {
  const { caja, apartar, articulo } = await abrir({ apartado: true })
  const { idUuid: id, ...apartado } = (await apartar('200'))!
  const vestido = articulo('Vestido')
  // Both are still counted as stock, with the one that is spoken for named beside them. The return
  // to a supplier has to show the same text.
  expect(existenciaDe(vestido)).toBe('2, 1 apartada')
  const alProveedor = new ControladorNuevaDevolucion()
  alProveedor.renglones.agregar(vestido)
  expect(alProveedor.existenciaDe(alProveedor.renglones.todos[0]!)).toBe('2, 1 apartada')
  // Tells whether a sale came about. The document is cleared either way, so that a refused sale
  // doesn't leave its lines to the next one.
  const vender = async (cantidad: number, ...respuestas: [string, unknown][]) => {
    await caja.agregarArticulo(vestido, cantidad)
    const [venta] = await Promise.all([caja.cobrarVenta(), responder(...respuestas)])
    caja.limpiarDocumento()
    return venta !== undefined
  }
  // Of two dresses one is spoken for. Selling both raises the question, and a no stops the sale;
  // selling one goes straight to payment. After that the only one left is Ana's, so even a single
  // dress raises the question again.
  expect(await vender(2, ['dialogo', false])).toBe(false)
  expect(await vender(1, ['forma-de-pago', EN_EFECTIVO])).toBe(true)
  expect(await vender(1, ['dialogo', false])).toBe(false)
  const encargo = { tipo: 'apartado', id, titulo: 'Apartado de Ana', anticipo: 200 }
  await cobrarEncargo({ encargo, lineas: articulosDe({ idUuid: id, ...apartado }) })
  // Only the payment is answered here, as her own layaway must not stand in the way of handing it
  // over.
  await Promise.all([caja.cobrarVenta(), responder(['forma-de-pago', EN_EFECTIVO])])
  expect([articulo('Vestido').stock, apartadasDe(vestido.idUuid)]).toEqual([0, []])
})

test('the last dress isn’t put aside for another customer, nor written on her tape, without a question', async () => {
  const { f, apartar, articulo, cliente } = await abrir({ apartado: true })
  const [renglon] = f.datos.lineas
  // Two dresses come to 2000, so 400 is the least deposit, and no dress is left that isn't spoken
  // for.
  f.cambiar('lineas', [{ ...renglon!, cantidad: 2 }])
  expect(await apartar('400')).toBeDefined()
  const otro = nuevoApartado()
  otro.renglones.agregar(articulo('Vestido'))
  otro.f.cambiar('cliente', cliente('Ana').idUuid)
  // The whole price is paid at once, so the deposit can't be why this one isn't saved; the refused
  // question is.
  otro.f.cambiar('anticipo', '1000')
  const [guardado] = await Promise.all([otro.f.guardar(), responder(['dialogo', false])])
  expect([guardado, obtenerApartados().todos.length]).toEqual([undefined, 1])
  const cinta = { destino: '', alAnotar: () => {} } as never
  const [anotado] = await Promise.all([
    anotarArticulo(cinta, cliente('Ana'), articulo('Vestido'), 'vestido', nuevoUuid()),
    responder(['dialogo', false]),
  ])
  // Refusing the question writes nothing on the tape and leaves both dresses in stock.
  expect([anotado, articulo('Vestido').stock]).toEqual([false, 2])
})

test('a service is promised to whoever wants it, without a question', async () => {
  const { articulo, cliente } = await abrirCaja({
    modulos: { apartado: true },
    articulos: [{ nombre: 'Ajuste', esServicio: true, stock: 0, precioVenta: 100 / 1.16 }],
    clientes: [{ nombreCliente: 'Ana' }],
  })
  registrar('ServicioCaja', new ServicioCaja())
  // With a stock of 0 the same service is promised twice. Only the payment is answered, so a
  // question about stock would find no answer; `cuantos` is also the number of layaways expected
  // after each round.
  for (const cuantos of [1, 2]) {
    const { f, renglones } = nuevoApartado()
    renglones.agregar(articulo('Ajuste'))
    f.cambiar('cliente', cliente('Ana').idUuid)
    f.cambiar('anticipo', '100')
    await Promise.all([f.guardar(), responder(['forma-de-pago', EN_EFECTIVO])])
    expect(obtenerApartados().todos).toHaveLength(cuantos)
  }
})

test('one that is cancelled gives back its deposit, and can’t be charged any more', async () => {
  const { caja, apartar, efectivo } = await abrir()
  const apartado = (await apartar('250'))!
  const encargo = { tipo: 'apartado', id: apartado.idUuid, titulo: 'Apartado de Ana', anticipo: 250 }
  // The layaway is opened at the till before it is cancelled, so a sale for it is already waiting
  // there. Charging that sale afterwards has to fail, as its deposit of 250 has gone back in cash
  // and the drawer is at 0.
  await cobrarEncargo({ encargo, lineas: articulosDe(apartado) })
  await Promise.all([apartados.cancelar(apartado), responder(['dialogo', 'EFECTIVO'])])
  expect([efectivo(), obtenerApartados().todos[0]!.estado]).toEqual([0, 'cancelado'])
  expect(await caja.cobrarVenta()).toBeUndefined()
  expect(ultimoAviso()).toContain('Apartado de Ana ya no está pendiente')
})

test('a deposit that the shop keeps is earned on that day, and the drawer stays as it is', async () => {
  const { apartar, efectivo } = await abrir()
  const apartado = (await apartar('250'))!
  const hoy = { desde: new Date(), hasta: new Date() }
  // While the layaway is open its deposit is in the drawer but isn't income yet.
  expect(await leerEstadoResultados(hoy)).toMatchObject({ retenido: 0, neta: 0 })
  // With `nada` no money goes back: the drawer keeps its 250, and the same 250 now count as
  // retained and net, but not as sold.
  await Promise.all([apartados.cancelar(apartado), responder(['dialogo', 'nada'])])
  expect(efectivo()).toBe(250)
  expect(await leerEstadoResultados(hoy)).toMatchObject({ vendido: 0, retenido: 250, neta: 250 })
})

test('what another till did while somebody was asked isn’t done again: a deposit goes back once', async () => {
  const { apartar, efectivo } = await abrir()
  // This copy stays as it was read, still open, and both attempts use it, like a till that hasn't
  // heard of the first one.
  const visto = (await apartar('250'))!
  const cancelar = async () => {
    // `catch(String)` turns a failure into its text, so that the second attempt can be compared
    // instead of ending the test.
    const cancelado = apartados.cancelar(visto).catch(String)
    await responder(['dialogo', 'TARJETA'])
    return cancelado
  }
  expect(await cancelar()).toMatchObject({ estado: 'cancelado' })
  expect(await cancelar()).toContain('cambió mientras tanto')
  // Paid back by card, the 250 stay in the drawer and are counted once as returned through the
  // bank; a second return would make 500.
  expect([efectivo(), buscar('ServicioCaja').resumen(new Date()).devueltoBanco]).toEqual([250, 250])
})

test('a dress is put aside in its size, and that one leaves the shelf', async () => {
  const { caja, articulo, apartar } = await abrir({ variantes: true })
  const tallas = obtenerListaVariantes()
  const [m, l] = ['M', 'L'].map(talla => tallas.nuevo({ idProducto: articulo('Vestido').idUuid, talla }))
  for (const talla of [m!, l!]) await tallas.guardar(talla)
  const apartando = apartar('200')
  // The size is asked for while the layaway is being saved, so L is answered before the result is
  // awaited.
  await responder(['dialogo', l])
  const apartado = (await apartando)!
  expect(articulosDe(apartado)).toMatchObject([{ variante: l!.idUuid, nombre: 'Vestido · L' }])
  // One of an earlier version doesn't tell.
  const encargo = { tipo: 'apartado', id: apartado.idUuid, titulo: 'Apartado de Ana', anticipo: 200 }
  // An empty `variante` makes the till ask for the size, and this time M is chosen.
  const abriendo = cobrarEncargo({ encargo, lineas: [{ ...articulosDe(apartado)[0]!, variante: '' }] })
  await responder(['dialogo', m])
  await abriendo
  expect(caja.actual.lineas.map(nombreLineaConDetalle)).toEqual(['VESTIDO · M'])
  const venta = caja.cobrarVenta()
  await responder(['forma-de-pago', EN_EFECTIVO])
  await venta
  // The size named at the handover is the one that leaves: M, which had none, goes to -1, and L
  // stays at 0 although the layaway was saved with it.
  expect([m, l].map(talla => tallas.porUuid(talla!.idUuid)!.stock)).toEqual([-1, 0])
})

test('the deposit is a fifth of what the size costs that was chosen last', async () => {
  const { f, articulo, apartar } = await abrir({ variantes: true })
  const tallas = obtenerListaVariantes()
  const deVestido = { idProducto: articulo('Vestido').idUuid }
  await tallas.guardar(tallas.nuevo({ ...deVestido, talla: 'M' }))
  const grande = await tallas.guardar(tallas.nuevo({ ...deVestido, talla: 'XL', precio: 1200 / 1.16 }))
  f.cambiar('anticipo', '200')
  // 200 passes the first check, as the dress still costs 1000. With XL it comes to 1200, whose
  // fifth is 240, so the check after the choice refuses it before any payment is asked for.
  const apartando = f.guardar()
  await responder(['dialogo', grande])
  expect([await apartando, f.falla?.campo]).toEqual([undefined, 'anticipo'])
  expect(await apartar('240')).toMatchObject({ total: 1200, anticipo: 240 })
})

test('one that only tells what it comes to is sold as that', async () => {
  const { caja } = await abrir()
  const lista = obtenerApartados()
  const total = 500
  // Its only line carries a name and a total but no product. The title takes its name from that
  // line, and the till charges the 500 as they stand.
  const apartado = await lista.guardar(
    lista.nuevo({
      idUuid: nuevoUuid(),
      total,
      lineas: [{ ...lista.nuevo().lineas[0]!, nombre: 'Beto', total }],
    }),
  )
  const encargo = { tipo: 'apartado', id: apartado.idUuid, titulo: apartados.nombrar(apartado) }
  expect(encargo.titulo).toBe('Apartado de Beto')
  await cobrarEncargo({ encargo, lineas: articulosDe(apartado) })
  expect(caja.actual.totales.total).toBe(500)
})

test('those of early versions are taken in once', async () => {
  await abrir()
  // The two differ on purpose: spaces around a name, a missing colon, a comma for thousands, a
  // dollar sign, and a state in capitals with a space behind it.
  const antes = [
    { titulo: ' Ana ', detalle: 'Anticipo: 100 total 400' },
    { nombre_cliente: 'Beto', detalle: 'total:1,250, anticipo: $250', extra: { estado: 'ENTREGADO ' } },
  ]
  await plataforma().preferencias.guardar('vavo.apartados', JSON.stringify(antes))
  // The first round takes the setting away, so the second finds nothing, and there are two
  // layaways instead of four.
  for (const _ of [1, 2]) await tomarApartadosDeAntes()
  expect(obtenerApartados().todos).toMatchObject([
    { total: 400, anticipo: 100, estado: 'abierto', lineas: [{ nombre: 'Ana' }] },
    { total: 1250, anticipo: 250, estado: 'entregado' },
  ])
})
