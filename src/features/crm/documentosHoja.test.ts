/*
 * Checks that sheets, their materials and the quotes and sales linked to them stay in step. Each
 * test opens a till, waits for the lists it needs, saves a sheet and then quotes, closes or
 * charges it. Calls that open a dialog settle only once `responder` has answered, so they are
 * started first and awaited afterwards or together with the answer. The outcome is mostly read
 * back from the lists, since a sheet held in a variable may be older than what was saved since.
 */
import '#app/conVentas'
import { expect, test } from 'vitest'
import { EN_EFECTIVO } from '#business/document/FormaPagoElegida'
import { nuevoUuid } from '#data/database/ids'
import { guardarDeNube } from '#data/sync/operaciones'
import { escribirFilas } from '#data/sync/Receptor'
import { leerPdf } from '#features/documents/pruebas'
import { ponerDocumento } from '#features/pos/abrirDocumento'
import { abrirCaja, responder } from '#features/pos/pruebas'
import { cambiarEstadoCotizacion } from '#features/sales/changes/puertas'
import { unirNotas } from '#features/sales/changes/unirNotas'
import { abrirDocumento } from '#features/sales/puertas'
import { buscar, registrar } from '#registry'
import { cotizarMateriales } from './cotizarMateriales'
import {
  desvincularDocumento,
  documentosDe,
  dondeEsta,
  nombrarDocumento,
  obtenerDocumentosHoja,
} from './ListaDocumentosHoja'
import { materialesDe, obtenerListaHojas, obtenerMaterialesHoja } from './ListaHojas'
import { generarHistorialHojas } from './papers/pdfHistorialHojas'
import { reporteHoja } from './papers/reporteHoja'
import { cerrarHoja, cobrarHoja, formasDeCerrar, porCobrarDe } from './sheet/accionesHoja'
import { queFalta, sinCobrar } from './sinCobrar'
import { vincularDocumento } from './vincularDocumento'

test('a quote that belongs to a sheet is its sale once it was charged', async () => {
  const { caja, articulo, cliente } = await abrirCaja({
    articulos: [{ nombre: 'Cámara', precioVenta: 1000 }],
    clientes: [{ nombreCliente: 'Luis' }],
  })
  const hojas = obtenerListaHojas()
  await Promise.all([hojas.carga, obtenerDocumentosHoja().carga])
  const hoja = await hojas.guardar(hojas.nuevo({ titulo: 'Instalar' }))
  await caja.agregarArticulo(articulo('Cámara'))
  caja.actual.comprador.fijarCliente(cliente('Luis'))
  const { idUuid, folio } = (await caja.cobro.generarCotizacion())!
  const cotizacion = buscar('ListaVentas').porUuid(idUuid)!
  // The two calls run one after the other. The first makes the link and gives true; the second
  // finds it there and gives false, so the sheet still has a single document below.
  expect([await vincularDocumento(hoja, cotizacion), await vincularDocumento(hoja, cotizacion)]).toEqual([
    true,
    false,
  ])
  expect(documentosDe(hoja).map(nombrarDocumento)).toEqual([`Cotización ${folio}`])
  // The sheet was nobody's.
  expect(hojas.porUuid(hoja.idUuid)?.cliente).toBe(cliente('Luis').idUuid)

  // The sale keeps the folio of the quote, so the existing link is enough: the same document is
  // now named “Venta” instead of “Cotización”.
  const venta = caja.cobrarVenta()
  await responder(['forma-de-pago', EN_EFECTIVO])
  await venta
  expect(documentosDe(hoja).map(nombrarDocumento)).toEqual([`Venta ${folio}`])

  const { bytes, incompleto } = await reporteHoja(hoja)
  const paginas = await leerPdf(bytes)
  expect(paginas[0]!.texto).toContain(`Documento: Venta ${folio}`)
  const [historial] = await leerPdf(await generarHistorialHojas('Luis', [hoja]))
  expect(historial!.texto).toContain(`Doc: Venta ${folio}`)
  // Nothing is missing from the report, and its second and last page carries the folio as well,
  // not just the line on the first.
  expect([incompleto, paginas.length, paginas.at(-1)?.texto]).toEqual([
    false,
    2,
    expect.stringContaining(folio),
  ])

  await desvincularDocumento(hoja.idUuid, documentosDe(hoja)[0]!)
  expect(documentosDe(hoja)).toEqual([])
})

test('the materials of a sheet become a quote of it, each but once, at the price that stands there', async () => {
  const { articulo, ventas } = await abrirCaja({ articulos: [{ nombre: 'Cámara', precioVenta: 1000 }] })
  const [hojas, materiales] = [obtenerListaHojas(), obtenerMaterialesHoja()]
  await Promise.all([hojas.carga, materiales.carga])
  const hoja = await hojas.guardar(hojas.nuevo({ titulo: 'Instalar' }))
  // The price of a material includes tax: 1160 is the article's 1000 plus 16 %. Without `de`, the
  // material is free text that belongs to no article.
  const usar = (descripcion: string, cantidad: number, de = '') =>
    materiales.guardar(
      materiales.nuevo({ hoja: hoja.idUuid, descripcion, cantidad, precio: 1160, articulo: de }),
    )
  await usar('Cámara', 2, articulo('Cámara').idUuid)
  expect(await cotizarMateriales(hoja)).toMatchObject({
    total: 2320,
    descripcion: expect.stringMatching(/^HOJA DE TRABAJO #.+ · INSTALAR$/),
  })
  // The first quote covers both cameras, so nothing is left, and the answer is undefined rather
  // than an empty quote.
  expect(await cotizarMateriales(hoja)).toBeUndefined()
  await usar('Mano de obra', 1)
  // Only the new labour is quoted, 1 × 1160. With the cameras in it again, the total would be
  // 3480.
  expect(await cotizarMateriales(hoja)).toMatchObject({ total: 1160 })
  expect(documentosDe(hoja).length).toBe(2)
  // Each tells in which it is, also where more of it was used since.
  const dichos = () =>
    materialesDe(hoja.idUuid).map(({ idUuid }) =>
      dondeEsta(hoja, documentosDe(hoja), idUuid).map(uno => [uno.documento.folio, uno.cantidad]),
    )
  const [una, otra] = documentosDe(hoja)
  // One list for each material, with a pair of folio and quantity for each document that holds it:
  // 2 cameras in the first quote, 1 labour in the second.
  expect(dichos()).toEqual([[[una!.folio, 2]], [[otra!.folio, 1]]])
  // What was cancelled holds nothing any more.
  await cambiarEstadoCotizacion(ventas.todos[0]!.idUuid, 'CANCELADA')
  // The total shows which quote was cancelled: the 2 × 1160 of the cameras are free to be quoted
  // again, while the labour stays in the other one.
  expect(await cotizarMateriales(hoja)).toMatchObject({ total: 2320 })
})

test('work for somebody who is named only at the till is his, and so is a quote of it that is made there', async () => {
  const { caja, cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Luis' }] })
  // Closing a sheet towards the till also changes the tab of the shell. There is no shell here, so
  // the change is registered as a function that does nothing.
  registrar('EstadoPestanasVentas', { irAPestanaShell: () => {} } as never)
  const [hojas, materiales] = [obtenerListaHojas(), obtenerMaterialesHoja()]
  await Promise.all([hojas.carga, materiales.carga])
  const { idUuid } = await hojas.guardar(hojas.nuevo({ titulo: 'Instalar' }))
  await materiales.guardar(
    materiales.nuevo({ hoja: idUuid, descripcion: 'Mano de obra', cantidad: 1, precio: 300 }),
  )
  // The sheet is looked up again on each call, because a quote or sale in between may have saved
  // it anew. Awaiting `cerrada` before the answer would never end, as the dialog would stay open.
  const cerrar = async (como: string) => {
    const cerrada = cerrarHoja(hojas.porUuid(idUuid)!)
    await responder(['dialogo', como])
    await cerrada
  }
  await cerrar('cobrar')
  expect(caja.actual.nota).toMatch(/^Hoja de trabajo #.+ · Instalar$/)
  const { folio } = (await caja.cobro.generarCotizacion())!
  // The link to the sheet may be written after the quote has been returned, so it is polled for
  // instead of being read once.
  await expect
    .poll(() => documentosDe(hojas.porUuid(idUuid)!).map(nombrarDocumento))
    .toEqual([`Cotización ${folio}`])
  // Now that a quote stands, the sheet is closed by selling it. Luis is chosen only after that, so
  // the customer expected below can only have come from the ticket.
  await cerrar('vender')
  caja.actual.comprador.fijarCliente(cliente('Luis'))
  const venta = caja.cobrarVenta()
  await responder(['forma-de-pago', EN_EFECTIVO])
  await venta
  expect(hojas.porUuid(idUuid)).toMatchObject({ estado: 'CERRADA', cliente: cliente('Luis').idUuid })
})

test('a quoted job is whose quote it becomes at the till, or who pays for it', async () => {
  const { caja, cliente } = await abrirCaja({
    clientes: [{ nombreCliente: 'Luis' }, { nombreCliente: 'Ana' }],
  })
  const [hojas, materiales] = [obtenerListaHojas(), obtenerMaterialesHoja()]
  await Promise.all([hojas.carga, materiales.carga])
  // Makes a sheet for nobody, quotes it and puts the quote on the ticket. It returns a function
  // instead of a value, so that each poll reads the customer from the list anew.
  const cotizar = async () => {
    const hoja = await hojas.guardar(hojas.nuevo({ titulo: 'Instalar' }))
    await materiales.guardar(
      materiales.nuevo({ hoja: hoja.idUuid, descripcion: 'Mano de obra', cantidad: 1, precio: 300 }),
    )
    await ponerDocumento(caja, (await cotizarMateriales(hoja))!, 'continuar')
    return () => hojas.porUuid(hoja.idUuid)?.cliente
  }
  const deLuis = await cotizar()
  caja.actual.comprador.fijarCliente(cliente('Luis'))
  // The first way to get a customer: the quote is saved again at the till, now in the name of
  // Luis, without any sale.
  await caja.cobro.generarCotizacion()
  await expect.poll(deLuis).toBe(cliente('Luis').idUuid)

  const deAna = await cotizar()
  caja.actual.comprador.fijarCliente(cliente('Ana'))
  // The second way: the quote is charged at once, and whoever pays becomes the customer of the
  // sheet.
  const venta = caja.cobrarVenta()
  await responder(['forma-de-pago', EN_EFECTIVO])
  await venta
  await expect.poll(deAna).toBe(cliente('Ana').idUuid)
  // Ana's sale must reach her own sheet only; the one before keeps Luis.
  expect(deLuis()).toBe(cliente('Luis').idUuid)
})

test('a quoted job ends with the sale of its quote, and of what was used since', async () => {
  const { caja, articulo } = await abrirCaja({
    articulos: [{ nombre: 'Cámara', precioVenta: 1000, stock: 5 }],
  })
  registrar('EstadoPestanasVentas', { irAPestanaShell: () => {} } as never)
  const [hojas, materiales] = [obtenerListaHojas(), obtenerMaterialesHoja()]
  await Promise.all([hojas.carga, materiales.carga])
  const hoja = await hojas.guardar(hojas.nuevo({ titulo: 'Instalar', tipo: 'CAMARAS' }))
  const { idUuid: hojaUuid } = hoja
  const usar = (descripcion: string, precio: number, de = '') =>
    materiales.guardar(materiales.nuevo({ hoja: hojaUuid, descripcion, cantidad: 1, precio, articulo: de }))
  await usar('Cámara', 1160, articulo('Cámara').idUuid)
  const { idUuid, folio } = (await cotizarMateriales(hoja))!
  // Used after the quote was made, so it is on the sheet but not in the document that `vender`
  // brings to the till.
  await usar('Mano de obra', 300)
  const cerrar = async () => {
    const cerrada = cerrarHoja(hojas.porUuid(hojaUuid)!)
    await responder(['dialogo', 'vender'])
    await cerrada
  }
  await cerrar()
  await cerrar()
  // Closing twice opens one tab and adds nothing twice: 1160 from the quote plus 300 of labour
  // since make 1460.
  expect([caja.pestanas.length, caja.actual.totales.total]).toEqual([1, 1460])
  // One more of them before the customer pays.
  await usar('Cable', 40)
  // The ticket was filled before the cable was noted, so charging it gives undefined and no
  // payment is asked for. Closing the sheet once more brings the missing 40 over.
  expect(await caja.cobrarVenta()).toBeUndefined()
  await cerrar()
  const venta = caja.cobrarVenta()
  await responder(['forma-de-pago', EN_EFECTIVO])
  // 1160 + 300 + 40 = 1500, under the id of the quote: it has become the sale itself, and no
  // second document stands beside it.
  expect((await venta)!).toMatchObject({ idUuid, total: 1500 })
  const cerrada = hojas.porUuid(hojaUuid)!
  expect(cerrada).toMatchObject({ estado: 'CERRADA', venta: idUuid })
  // Nothing waits to be charged, one document is left, and the stock went from 5 to 4, so the
  // camera was taken out once, although the sheet was brought to the till three times.
  expect([sinCobrar(cerrada), documentosDe(cerrada).map(nombrarDocumento), articulo('Cámara').stock]).toEqual(
    [[], [`Venta ${folio}`], 4],
  )
  // Also what its quote hadn't.
  const enSuVenta = materialesDe(hojaUuid).map(uno =>
    dondeEsta(cerrada, documentosDe(cerrada), uno.idUuid).map(({ cantidad }) => cantidad),
  )
  // Each of the three materials is in the sale with its quantity of 1, including the labour and
  // the cable, which were added after the quote.
  expect(enSuVenta).toEqual([[1], [1], [1]])
})

test.each([
  ['was used', 'cobrar'],
  ['was quoted', 'vender'],
  ['a technician used', 'cobrar'],
])('what %s after the quote of a sheet was sold is charged alone', async (que, forma) => {
  const { caja } = await abrirCaja({})
  registrar('EstadoPestanasVentas', { irAPestanaShell: () => {} } as never)
  const [hojas, materiales] = [obtenerListaHojas(), obtenerMaterialesHoja()]
  await Promise.all([hojas.carga, materiales.carga])
  const hoja = await hojas.guardar(hojas.nuevo({ titulo: 'Instalar' }))
  const usar = (descripcion: string, precio: number) =>
    materiales.guardar(materiales.nuevo({ hoja: hoja.idUuid, descripcion, cantidad: 1, precio }))
  const cobrar = async () => {
    const venta = caja.cobrarVenta()
    await responder(['forma-de-pago', EN_EFECTIVO])
    return (await venta)!.total
  }
  await usar('Cable', 100)
  const { idUuid } = (await cotizarMateriales(hoja))!
  await abrirDocumento(buscar('ListaVentas').porUuid(idUuid)!)
  expect(await cobrar()).toBe(100)
  // With everything sold, `vender` is no longer offered. `cobrar` still is, but with the warning
  // that the customer would pay twice.
  const formas = await formasDeCerrar(hoja)
  expect(formas.map(({ valor, detalle }) => [valor, detalle])).toEqual([
    ['cerrar', undefined],
    ['cobrar', 'El cliente los pagaría dos veces'],
  ])
  expect(porCobrarDe(hoja)).toEqual({ cuanto: '' })
  await usar('Mano de obra', 300)
  // Only what was used after the sale is missing: 300 for the labour, and not the 100 of the
  // cable, which is paid.
  expect(porCobrarDe(hoja)).toEqual({ cuanto: ' · faltan $300.00', mensaje: '1 × Mano de obra' })
  // A new quote for the labour alone makes `vender` the way to close. In the other two rows the
  // labour is in no document, so the answer is `cobrar`.
  if (forma === 'vender') await cotizarMateriales(hoja)
  let terminar = cerrarHoja
  // `que` is more than part of the title: the row with “technician” closes the sheet in that role
  // first, where the dialog is just confirmed. Then the former profile is put back and
  // `cobrarHoja` charges the sheet that is already closed.
  if (que.includes('technician')) {
    const rol = buscar('RolActual')
    const { perfil } = rol
    rol.fijarRol('TECNICO')
    await Promise.all([cerrarHoja(hojas.porUuid(hoja.idUuid)!), responder(['dialogo', true])])
    rol.fijarPerfil(perfil)
    terminar = cobrarHoja
  }
  await Promise.all([terminar(hojas.porUuid(hoja.idUuid)!), responder(['dialogo', forma])])
  // 300 and not 400: whichever way was taken, the cable that was sold before isn't on this ticket.
  expect(await cobrar()).toBe(300)
  expect(hojas.porUuid(hoja.idUuid)!.estado).toBe('CERRADA')
})

test.each([
  ['COTIZACION', ''],
  ['SERVICIOS', 'Cámara'],
] as const)(
  'of a sheet of kind %s whose materials are quoted, “%s” waits for the office',
  async (tipo, falta) => {
    await abrirCaja({})
    const [hojas, materiales] = [obtenerListaHojas(), obtenerMaterialesHoja()]
    await Promise.all([hojas.carga, materiales.carga])
    const hoja = await hojas.guardar(hojas.nuevo({ titulo: 'Visita', tipo }))
    const usar = (descripcion: string) =>
      materiales.guardar(materiales.nuevo({ hoja: hoja.idUuid, descripcion, cantidad: 1, precio: 116 }))
    await usar('Cámara')
    await cotizarMateriales(hoja)
    buscar('RolActual').fijarRol('TECNICO')
    await Promise.all([cerrarHoja(hoja), responder(['dialogo', true])])
    const cerrada = hojas.porUuid(hoja.idUuid)!
    // The same quoted camera counts differently by kind. On a COTIZACION sheet the quote was the
    // aim, so nothing waits and the joined text is empty; on a SERVICIOS sheet it still has to be
    // charged.
    expect([
      cerrada.estado,
      sinCobrar(cerrada)
        .map(({ descripcion }) => descripcion)
        .join(),
    ]).toEqual(['CERRADA', falta])
  },
)

test('who leaves a job as its quote reads what isn’t in it', async () => {
  await abrirCaja({})
  const [hojas, materiales] = [obtenerListaHojas(), obtenerMaterialesHoja()]
  await Promise.all([hojas.carga, materiales.carga])
  const hoja = await hojas.guardar(hojas.nuevo({ titulo: 'Revisar' }))
  const usar = (descripcion: string) =>
    materiales.guardar(materiales.nuevo({ hoja: hoja.idUuid, descripcion, cantidad: 1, precio: 100 }))
  // Asks for the ways to close anew each time and picks the one that charges nothing, as its
  // detail changes with the materials.
  const dejar = async () => (await formasDeCerrar(hoja)).find(({ valor }) => valor === 'cerrar')
  await usar('Bomba')
  await cotizarMateriales(hoja)
  expect(await dejar()).toMatchObject({ etiqueta: 'Dejar como cotización', detalle: undefined })
  await usar('Cable')
  // Only the cable is named. The pump is in the quote that still stands, which is why the detail
  // was undefined a moment ago.
  expect(await dejar()).toMatchObject({ detalle: 'Sin cotizar: 1 × Cable' })
})

test('what a technician noted on a visit waits to be quoted, not to be charged', async () => {
  await abrirCaja({})
  const [hojas, materiales] = [obtenerListaHojas(), obtenerMaterialesHoja()]
  await Promise.all([hojas.carga, materiales.carga])
  const { idUuid: id } = await hojas.guardar(hojas.nuevo({ titulo: 'Visita', tipo: 'COTIZACION' }))
  await materiales.guardar(materiales.nuevo({ hoja: id, descripcion: 'Cámara', cantidad: 1, precio: 116 }))
  const rol = buscar('RolActual')
  // The profile is kept and put back after closing, so that only the closing is done as a
  // technician and the rest with the rights from before.
  const { perfil } = rol
  rol.fijarRol('TECNICO')
  await Promise.all([cerrarHoja(hojas.porUuid(id)!), responder(['dialogo', true])])
  rol.fijarPerfil(perfil)
  const cerrada = hojas.porUuid(id)!
  // On this kind of sheet the unquoted camera is what is missing, so the next step is `cotizar`,
  // although `sinCobrar` lists it as well.
  expect([queFalta(cerrada), sinCobrar(cerrada).length]).toEqual(['cotizar', 1])
  // Not awaited on purpose: the dialog has to be answered first, and the poll below waits for the
  // quote that comes of it.
  void cobrarHoja(cerrada)
  await responder(['dialogo', 'cotizar'])
  await expect.poll(() => documentosDe(cerrada).map(({ venta }) => venta?.total)).toEqual([116])
  expect(sinCobrar(hojas.porUuid(id)!)).toEqual([])
})

test('quotes of a sheet that were joined are one, and nobody pays for its materials twice', async () => {
  const { caja, articulo } = await abrirCaja({
    articulos: [{ nombre: 'Cámara', precioVenta: 1000, stock: 5 }],
  })
  registrar('EstadoPestanasVentas', { irAPestanaShell: () => {} } as never)
  const [hojas, materiales] = [obtenerListaHojas(), obtenerMaterialesHoja()]
  await Promise.all([hojas.carga, materiales.carga])
  const hoja = await hojas.guardar(hojas.nuevo({ titulo: 'Instalar', tipo: 'CAMARAS' }))
  // Each call quotes only what it has just added, since the earlier material is already in a
  // quote. So there are two quotes to join, of 1160 and 300.
  const cotizar = async (descripcion: string, precio: number, de = '') => {
    await materiales.guardar(
      materiales.nuevo({ hoja: hoja.idUuid, descripcion, cantidad: 1, precio, articulo: de }),
    )
    return (await cotizarMateriales(hoja))!
  }
  const { folio } = await unirNotas([
    await cotizar('Cámara', 1160, articulo('Cámara').idUuid),
    await cotizar('Mano de obra', 300),
  ])
  expect(documentosDe(hoja).map(nombrarDocumento)).toEqual([`Cotización ${folio}`])
  // Another device hasn't seen the single ones.
  expect(obtenerDocumentosHoja().todos.map(vinculo => vinculo.folio)).toEqual([folio, folio])
  expect(await cotizarMateriales(hoja)).toBeUndefined()
  await Promise.all([cerrarHoja(hoja), responder(['dialogo', 'vender'])])
  await Promise.all([caja.cobrarVenta(), responder(['forma-de-pago', EN_EFECTIVO])])
  const cerrada = hojas.porUuid(hoja.idUuid)!
  // The camera left the stock once, 5 to 4, and nothing waits: the joined quote covers the
  // materials of both single ones.
  expect([cerrada.estado, sinCobrar(cerrada), articulo('Cámara').stock]).toEqual(['CERRADA', [], 4])
  expect(documentosDe(cerrada).map(nombrarDocumento)).toEqual([`Venta ${folio}`])
})

test('a quote that was made for nobody is sold to whom the work was done for', async () => {
  const { caja, articulo, cliente } = await abrirCaja({
    articulos: [{ nombre: 'Cámara', precioVenta: 1000 }],
    clientes: [{ nombreCliente: 'Luis', creditoCliente: 5000 }, { nombreCliente: 'Ana' }],
  })
  registrar('EstadoPestanasVentas', { irAPestanaShell: () => {} } as never)
  const hojas = obtenerListaHojas()
  await Promise.all([hojas.carga, obtenerMaterialesHoja().carga, obtenerDocumentosHoja().carga])
  const hoja = await hojas.guardar(hojas.nuevo({ titulo: 'Instalar', cliente: cliente('Luis').idUuid }))
  await caja.agregarArticulo(articulo('Cámara'))
  // No customer was chosen at the till, so the quote is nobody's, while the sheet it is linked to
  // belongs to Luis.
  const { idUuid } = (await caja.cobro.generarCotizacion())!
  await vincularDocumento(hoja, buscar('ListaVentas').porUuid(idUuid)!)
  const cerrar = () =>
    Promise.all([cerrarHoja(hojas.porUuid(hoja.idUuid)!), responder(['dialogo', 'vender'])])
  await cerrar()
  const { comprador } = caja.actual
  // Luis comes from the sheet as a full customer, with his credit, and not just as a name. The
  // total is 1000 plus 16 %, which makes 1160.
  expect([comprador.nombre, comprador.puedeComprarACredito, caja.actual.totales.total]).toEqual([
    'Luis',
    true,
    1160,
  ])
  // Somebody else pays for it, as the cashier knows.
  comprador.fijarCliente(cliente('Ana'))
  // Closing again must not put the sheet's customer back: a choice made at the till since then
  // stands.
  await cerrar()
  expect(caja.actual.comprador.nombre).toBe('Ana')
})

test('a quote that was made for somebody else is sold to him', async () => {
  const { caja, articulo, cliente } = await abrirCaja({
    articulos: [{ nombre: 'Cámara', precioVenta: 1000 }],
    clientes: [{ nombreCliente: 'Luis' }, { nombreCliente: 'Ana' }],
  })
  registrar('EstadoPestanasVentas', { irAPestanaShell: () => {} } as never)
  const hojas = obtenerListaHojas()
  await Promise.all([hojas.carga, obtenerMaterialesHoja().carga, obtenerDocumentosHoja().carga])
  const hoja = await hojas.guardar(hojas.nuevo({ titulo: 'Instalar', cliente: cliente('Luis').idUuid }))
  await caja.agregarArticulo(articulo('Cámara'))
  // Here the quote has a customer of its own, and he goes before the one of the sheet when it is
  // sold.
  caja.actual.comprador.fijarCliente(cliente('Ana'))
  const { idUuid } = (await caja.cobro.generarCotizacion())!
  await vincularDocumento(hoja, buscar('ListaVentas').porUuid(idUuid)!)
  await Promise.all([cerrarHoja(hojas.porUuid(hoja.idUuid)!), responder(['dialogo', 'vender'])])
  expect(caja.actual.comprador.nombre).toBe('Ana')
})

test('materials that another program has charged belong to that sale, and aren’t charged again', async () => {
  const { caja, articulo } = await abrirCaja({ articulos: [{ nombre: 'Cámara', precioVenta: 1000 }] })
  const [hojas, materiales] = [obtenerListaHojas(), obtenerMaterialesHoja()]
  await Promise.all([hojas.carga, materiales.carga])
  const hoja = await hojas.guardar(hojas.nuevo({ titulo: 'Instalar', tipo: 'CAMARAS' }))
  await caja.agregarArticulo(articulo('Cámara'))
  const cobro = caja.cobrarVenta()
  await responder(['forma-de-pago', EN_EFECTIVO])
  const { idUuid: id_venta, folio } = (await cobro)!
  const [cobrada, otra] = [nuevoUuid(), nuevoUuid()]
  // Writes a material as it arrives from the cloud, under the column names of its table and past
  // the list's own `guardar`. `id_servicio` is what ties it to the sheet.
  const llegar = (id: string, campos: object) =>
    guardarDeNube(
      [{ tabla: 'crm_materiales', id, campos: { ...campos, id_servicio: hoja.idUuid } }],
      escribir,
    )
  // `llegar` above reads this only when it is called, so it may be declared after it, but the
  // first call has to stay below this line.
  const escribir: Parameters<typeof guardarDeNube>[1] = (tx, filas) => escribirFilas(tx, filas, {})
  // `id_venta` alone makes the sale a document of the sheet; `vincularDocumento` is never called
  // in this test.
  await llegar(cobrada, { descripcion: 'Cámara', cantidad: 1, precio_unitario: 1000, id_venta })
  expect(documentosDe(hoja)).toMatchObject([{ folio, esVenta: true, propio: true }])
  const formas = async () => (await formasDeCerrar(hoja)).map(({ etiqueta }) => etiqueta)
  expect((await formas())[0]).toBe(`Cerrar: ya están en la Venta ${folio}`)
  await llegar(otra, { descripcion: 'Cable', cantidad: 1, precio_unitario: 100 })
  // The price from the cloud is without tax: 100 becomes 116. The camera isn't counted, as its
  // sale is known.
  expect(porCobrarDe(hoja)).toEqual({ cuanto: ' · faltan $116.00', mensaje: '1 × Cable' })
  expect(await cotizarMateriales(hoja)).toMatchObject({ total: 116 })
})

test('a quote that was made for nobody is sold to whom its sheet names, also where he has no record', async () => {
  const { caja, articulo } = await abrirCaja({ articulos: [{ nombre: 'Cámara', precioVenta: 1000 }] })
  registrar('EstadoPestanasVentas', { irAPestanaShell: () => {} } as never)
  const hojas = obtenerListaHojas()
  await hojas.carga
  // Only a name is given and no customer record, so there is no id that the till could look up.
  const hoja = await hojas.guardar(hojas.nuevo({ titulo: 'Instalar', nombreCliente: 'Don Pepe' }))
  await caja.agregarArticulo(articulo('Cámara'))
  const { idUuid } = (await caja.cobro.generarCotizacion())!
  await vincularDocumento(hoja, buscar('ListaVentas').porUuid(idUuid)!)
  const cerrada = cerrarHoja(hoja)
  await responder(['dialogo', 'vender'])
  await cerrada
  // The name has to reach the ticket as text for the document, since there is no customer to
  // select.
  expect(caja.actual.comprador.nombreDocumento).toBe('Don Pepe')
})
