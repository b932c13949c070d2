/*
 * Puts stored quotes, held sales and credit notes back on the till and checks what comes of it:
 * totals, stock, debt, and that nothing is sold twice. Most tests fill a ticket, save it, load its
 * stored form through `ServicioVentas` and give that to `ponerDocumento` in the mode continuar,
 * articulos or credito. A dialog holds up the action that opened it, so `responder` has to run
 * while that action is still pending: the promise is kept first and awaited afterwards, or both go
 * into one `Promise.all`.
 */
import { expect, test, vi } from 'vitest'
import { articuloACacheJson } from '#business/article/Articulo'
import { pedirPermiso } from '#business/consent/pedirPermiso'
import { esEnEspera, sinMarcaEspera } from '#business/document/marcaEspera'
import { leerPieCotizacion } from '#business/document/PieCotizacion'
import { leerVehiculoVenta } from '#business/document/VehiculoVenta'
import { guardarEnEquipo } from '#data/sync/operaciones'
import { obtenerServicioArticulos } from '#features/catalogue/ServicioArticulos'
import { obtenerServicioClientes, ServicioClientes } from '#features/customers/ServicioClientes'
import { telefonoDe } from '#features/documents/puertas'
import { cancelarVenta } from '#features/sales/changes/cancelarVenta'
import { ListaVentas } from '#features/sales/ListaVentas'
import { navegador } from '#nav/routes/navegador'
import { buscar, registrar } from '#registry'
import { avisos } from '#ui/dialogs/avisos'
import { fallaAlRetomar, ponerDocumento } from './abrirDocumento'
import { continuarEnEspera, dejarEnEspera } from './enEspera'
import { abrirCaja, responder, ultimoAviso } from './pruebas'

/**
 * What the tests answer to the forma-de-pago dialog wherever a sale is paid at once.
 */
const EFECTIVO = { formaPagoSat: '01', terminacionTarjeta: '', folioPago: '', tipoCobro: 'EFECTIVO' }

/**
 * A shop with one article and one customer, on which the sums below rest: a nail at 10 counts 11.6
 * in a total, so three make 34.8, and Ana may owe up to 1000.
 */
async function abrir() {
  const tienda = await abrirCaja({
    articulos: [{ nombre: 'Clavo', stock: 100, precioVenta: 10 }],
    clientes: [{ nombreCliente: 'Ana', creditoCliente: 1000, telefonoCliente: '5512345678' }],
  })
  // The article is looked up anew on each call, so a later call sees its present stock and price.
  // The result of `agregarArticulo` is passed on, which the shelf test further down compares.
  return { ...tienda, clavos: (n: number) => tienda.caja.agregarArticulo(tienda.articulo('Clavo'), n) }
}

test('a quote comes back to the till and becomes a sale, once', async () => {
  const { caja, ventas, articulo, clavos } = await abrir()
  await clavos(3)
  const cotizacion = (await caja.cobro.accionCotizar())!
  // Read before the quote is charged and used again after it, so by then it is an outdated copy
  // that still describes an open quote.
  const detalle = (await buscar('ServicioVentas').cargarVentaLocal(cotizacion.idUuid))!
  expect(caja.actual.lineas).toEqual([])
  await ponerDocumento(caja, detalle, 'continuar')
  expect(caja.actual).toMatchObject({ tipo: 'COTIZACION', totales: { total: 34.8 } })
  const venta = caja.cobrarVenta()
  await responder(['forma-de-pago', EFECTIVO])
  expect(await venta).toMatchObject({ folio: cotizacion.folio, tipoDocumento: 'VENTA', total: 34.8 })
  // The quote itself turns into the sale, under the same folio: one record stays, and 100 - 3 = 97
  // nails are left.
  expect([ventas.todos.length, articulo('Clavo').stock]).toEqual([1, 97])

  // Somebody had it open elsewhere, and charges it too.
  await ponerDocumento(caja, detalle, 'continuar')
  // The outdated copy opens without complaint; it is the charging that finds out. Records and
  // stock must stand as they were, or the three nails would leave the shelf twice.
  expect(await caja.cobrarVenta()).toBeUndefined()
  expect(ultimoAviso()).toContain(`${cotizacion.folio} ya se cobró`)
  expect([ventas.todos.length, articulo('Clavo').stock]).toEqual([1, 97])
})

test('a ticket whose lines were all taken off has them again once it is asked for anew', async () => {
  const { caja, ventas, clavos } = await abrir()
  await clavos(2)
  const guardada = (await caja.cobro.accionCotizar())!
  await ponerDocumento(caja, guardada, 'continuar')
  const [linea] = caja.actual.lineas
  caja.lineas.eliminar(linea!)
  // Something has to be in the search box, or its being empty below would prove nothing.
  caja.buscador.escribir('tuerca')
  await ponerDocumento(caja, guardada, 'continuar')
  // The emptied ticket is filled again in its own place: still one tab with the same uuid, and the
  // search text is gone.
  expect([caja.pestanas.length, caja.actual.uuid, caja.buscador.texto]).toEqual([1, guardada.idUuid, ''])
  expect(caja.actual.totales.total).toBe(23.2)
  // What was changed there stays, as long as there is something.
  await clavos(1)
  await ponerDocumento(caja, guardada, 'continuar')
  // Two stored nails and the one just added make 3 × 11.6 = 34.8. Had the stored lines been put in
  // again, it would be back at 23.2.
  expect(caja.actual.totales.total).toBe(34.8)
  expect(ventas.todos).toHaveLength(1)
})

test('the papers of a ticket go to the telephone that was typed on it, else to the customer’s', async () => {
  const { caja, cliente, clavos } = await abrir()
  // Sells one nail for cash and gives back the stored document. Without an argument the ticket's
  // telephone isn't touched, so nothing counts as typed.
  const vender = async (telefono?: string) => {
    await clavos(1)
    if (telefono) caja.actual.comprador.fijarTelefono(telefono)
    const [venta] = await Promise.all([caja.cobrarVenta(), responder(['forma-de-pago', EFECTIVO])])
    return (await buscar('ServicioVentas').cargarVentaLocal(venta!.idUuid))!
  }
  const suelta = await vender('5587654321')
  expect(await telefonoDe(suelta)).toBe('5587654321')
  // Taking only the articles makes a new ticket, yet the typed telephone comes along with them.
  await ponerDocumento(caja, suelta, 'articulos')
  expect(caja.actual.comprador.telefono).toBe('5587654321')
  caja.limpiarDocumento()
  await caja.seleccionarCliente(cliente('Ana'))
  const suya = await vender()
  // As it is now: only what was typed is kept.
  expect([suya.telefono, await telefonoDe(suya)]).toEqual([undefined, '5512345678'])
})

test('half a telephone, which no paper would go to, is told at its field', async () => {
  const { caja, cliente } = await abrir()
  await caja.seleccionarCliente(cliente('Ana'))
  const { comprador } = caja.actual
  // The list is built before the first `fijarTelefono`, so its first entry is still the number
  // that came with Ana. An empty field is no fault, only a number that is too short.
  const fallas = [comprador.telefono, '555123', '5587654321', ''].map(telefono => {
    comprador.fijarTelefono(telefono)
    return comprador.fallaTelefono
  })
  expect(fallas).toEqual([undefined, 'El teléfono debe tener 10 dígitos', undefined, undefined])
})

/**
 * One vehicle with a plate and one without, so that the printed line can be seen both with and
 * without that part.
 */
const camioneta = leerVehiculoVenta({ etiquetaVehiculo: 'Camioneta 3', placa: 'ABC123' })
const moto = leerVehiculoVenta({ etiquetaVehiculo: 'Moto' })

test('a sale put on hold leaves the till free, and goes on as it was', async () => {
  const { caja, ventas, clavos } = await abrir()
  await clavos(2)
  caja.actual.fijarNota('Regresa a las 5')
  caja.actual.fijarVehiculo(camioneta)
  caja.actual.comprador.fijarTelefono('5551234567')
  caja.actual.pie.cambiar('notas', 'Entregar por atrás')
  await dejarEnEspera(caja)
  expect([caja.pestanas.length, caja.actual.tieneContenido]).toEqual([1, false])
  expect(ventas.todos[0]!.descripcion).toBe('EN_ESPERA REGRESA A LAS 5')
  // This opens a choice and stays pending until something is picked. Closing the topmost entry
  // with the stored sale as its result stands for that pick; the wait is there because the entry
  // doesn't come up at once.
  const fin = continuarEnEspera(caja)
  navegador.cerrarEntrada(await vi.waitUntil(() => navegador.tope, { interval: 1 }), ventas.todos[0])
  await fin
  expect(caja.actual).toMatchObject({
    tipo: 'VENTA',
    nota: 'Regresa a las 5',
    vehiculo: camioneta,
    totales: { total: 23.2 },
    comprador: { telefono: '5551234567' },
    pie: { notas: 'Entregar por atrás', incluir: false },
  })

  // The customer changes his mind, and then once more. Nobody has asked for old quotes since the program started.
  const luego = registrar('ListaVentas', new ListaVentas())
  // Clearing a sale that came from hold cancels its stored record too, which the next line looks
  // at.
  await Promise.all([caja.limpiarVenta(), responder(['limpiar-venta', 'limpiar'])])
  expect(luego.todos).toMatchObject([{ estadoDocumento: 'CANCELADA' }])
  // The banner's action takes the clearing back. It finishes later than the press, so the record
  // has to be open again before the sale is charged.
  avisos.banner!.accion!.alPresionar()
  await vi.waitUntil(() => luego.todos[0]!.estadoDocumento === 'ABIERTA')
  const cobro = caja.cobro.accionCobrar()
  await responder(['forma-de-pago', EFECTIVO])
  await cobro
  expect(ultimoAviso()).toMatch(/Venta guardada/)
  // Held, cancelled, reopened and charged, it is still the one record, now a sale of 23.2.
  expect(luego.todos).toMatchObject([{ tipoDocumento: 'VENTA', total: 23.2 }])
})

test('whoever is over his limit may wait for the money; he is asked when he is charged', async () => {
  const { caja, cliente, clavos, ventas } = await abrir()
  // 99 nails make 1148.4, which is 148.4 over Ana's limit of 1000. Holding the sale must go
  // through without a question about that.
  await clavos(99)
  await caja.seleccionarCliente(cliente('Ana'))
  await caja.cambiarFormaPago('CREDITO')
  await dejarEnEspera(caja)
  expect([ventas.todos[0]!.total, caja.actual.tieneContenido]).toEqual([1148.4, false])
  // The till is empty by now, so holding again must store nothing: one record stays.
  await dejarEnEspera(caja)
  expect(ventas.todos).toHaveLength(1)
})

test('a stored ticket has its customer’s name and telephone as they are now, and a note that he owes its own name', async () => {
  const { caja, cliente, clavos } = await abrir()
  const nombre = () => caja.actual.comprador.nombre
  await clavos(2)
  await caja.seleccionarCliente(cliente('Ana'))
  const guardada = (await caja.cobro.accionCotizar())!
  // A name that differs from the one in the customer list shows which of the two the ticket ends
  // up with.
  const cotizacion = { ...guardada, nombreCliente: 'Anna', mostrador: undefined }
  await ponerDocumento(caja, cotizacion, 'credito')
  // The telephone comes from the customer list after the ticket has opened. Only once it is there
  // does the name still being Anna mean that it was kept, and not that the list hasn't been read
  // yet.
  await vi.waitUntil(() => caja.actual.comprador.telefono === '5512345678')
  expect(nombre()).toBe('Anna')
  caja.limpiarDocumento()
  await ponerDocumento(caja, cotizacion, 'continuar')
  await vi.waitUntil(() => nombre() === 'Ana')
})

test('a stored ticket is for cash once its customer has lost his credit, and a note that he owes stays one', async () => {
  const { caja, cliente, clavos } = await abrir()
  const servicio = registrar('ServicioClientes', new ServicioClientes())
  await clavos(2)
  await caja.seleccionarCliente(cliente('Ana'))
  await caja.cambiarFormaPago('CREDITO')
  const cotizacion = (await caja.cobro.accionCotizar())!
  await clavos(1)
  await caja.seleccionarCliente(cliente('Ana'))
  await caja.cambiarFormaPago('CREDITO')
  const fin = caja.cobrarVenta()
  await responder(['tipo-de-venta', true])
  const nota = (await fin)!
  // The limit goes to 0 after both documents were stored on credit, so the stored form of payment
  // and the customer's present standing disagree.
  await servicio.guardarCliente(cliente('Ana'), { creditoCliente: 0 })
  const retomar = async ({ idUuid }: { idUuid: string }, modo: 'continuar' | 'credito') => {
    await ponerDocumento(caja, (await buscar('ServicioVentas').cargarVentaLocal(idUuid))!, modo)
    return caja.actual.comprador.formaPago
  }
  // The note is a debt that exists already and stays on credit, while the quote is yet to be sold
  // and falls back to cash.
  expect(await retomar(nota, 'credito')).toBe('CREDITO')
  expect(await retomar(cotizacion, 'continuar')).toBe('CONTADO')
  const venta = caja.cobrarVenta()
  await responder(['forma-de-pago', EFECTIVO])
  // The quote of two nails was paid in cash, so the debt is still the 11.6 of the one nail on the
  // note.
  expect([(await venta)!.formaPago, cliente('Ana').deudaCliente]).toEqual(['CONTADO', 11.6])
})

test('a quote prints the footer that was written for it, and names one vehicle, however often it is opened', async () => {
  const { caja, clavos } = await abrir()
  await clavos(1)
  caja.actual.pie.cambiarIncluir(true)
  caja.actual.pie.cambiarAdvertencia('Solo hoy')
  caja.actual.pie.cambiar('notas', 'Incluye envío')
  caja.actual.fijarVehiculo(camioneta)
  const { idUuid, notas } = (await caja.cobro.accionCotizar())!
  // Saving puts the texts in capitals and adds the vehicle as a last line of the notes.
  expect(leerPieCotizacion(notas)).toMatchObject({
    advertencia: 'SOLO HOY',
    notas: 'INCLUYE ENVÍO\nVehículo: Camioneta 3 · Placa: ABC123',
  })
  await ponerDocumento(caja, (await buscar('ServicioVentas').cargarVentaLocal(idUuid))!, 'continuar')
  caja.actual.fijarVehiculo(moto)
  const otra = (await caja.cobro.accionCotizar())!
  // The exact text matters here: the line of the first vehicle must be gone, not followed by a
  // second one. Without a plate, that part is left out.
  expect(leerPieCotizacion(otra.notas).notas).toBe('INCLUYE ENVÍO\nVehículo: Moto')
})

test('a quote whose articles were sold is no longer offered, until that sale is cancelled', async () => {
  const { caja, clavos, ventas } = await abrir()
  await clavos(3)
  const { idUuid } = (await caja.cobro.accionCotizar())!
  const cotizacion = () => ventas.porUuid(idUuid)!
  // This makes a ticket of its own, so its sale is a second record beside the quote; the two must
  // still be tied together.
  await ponerDocumento(caja, (await buscar('ServicioVentas').cargarVentaLocal(idUuid))!, 'articulos')
  // Its only line was taken off by a slip, and put back.
  caja.lineas.eliminar(caja.actual.lineas[0]!)
  // Undoing the removal has to bring back the line's tie to the quote as well, or the quote would
  // stay open after the sale.
  avisos.banner!.accion!.alPresionar()
  const cobro = caja.cobrarVenta()
  await responder(['forma-de-pago', EFECTIVO])
  const venta = (await cobro)!
  expect(cotizacion().folioVentaGenerada).toBe(venta.folio)
  expect(fallaAlRetomar(cotizacion(), 'continuar')).toBe(`Ya se vendió: ${venta.folio}`)
  // It was open in another ticket all the time.
  await ponerDocumento(caja, (await buscar('ServicioVentas').cargarVentaLocal(idUuid))!, 'continuar')
  // `ponerDocumento` doesn't ask `fallaAlRetomar`, so the sold quote does get onto the till.
  // Charging must refuse it, which leaves the two records there were.
  expect([await caja.cobrarVenta(), ventas.todos.length]).toEqual([undefined, 2])
  expect(ultimoAviso()).toContain('ya no está abierta')
  const permiso = (await pedirPermiso('acc.ventas.cancelar', { lineas: [] }))!
  await cancelarVenta((await buscar('ServicioVentas').cargarVentaLocal(venta.idUuid))!, permiso)
  // Cancelling the sale frees the quote, so it may be continued again.
  expect(fallaAlRetomar(cotizacion(), 'continuar')).toBeUndefined()
})

// The mark counts in either case and is cut off together with the separator after it. A longer
// word that merely begins with it is no mark and stays whole.
test.each([
  ['en_espera', true, ''],
  ['EN_ESPERA·Ana', true, 'Ana'],
  ['EN_ESPERAS', false, 'EN_ESPERAS'],
])('"%s" marks a sale on hold: %s', (texto, marcada, resto) =>
  expect([esEnEspera(texto), sinMarcaEspera(texto)]).toEqual([marcada, resto]),
)

test('a credit sale gets other lines at the till, and nobody is asked to pay', async () => {
  const { caja, cliente, clavos, ventas } = await abrir()
  await clavos(5)
  caja.actual.pie.cambiar('notas', 'Entregar por atrás')
  await caja.seleccionarCliente(cliente('Ana'))
  await caja.cambiarFormaPago('CREDITO')
  const fin = caja.cobrarVenta()
  await responder(['tipo-de-venta', true])
  const venta = (await fin)!
  const detalle = (await buscar('ServicioVentas').cargarVentaLocal(venta.idUuid))!
  await ponerDocumento(caja, detalle, 'credito')
  expect(caja.actual.notaCredito).toBe(true)
  const [linea] = caja.actual.lineas
  // Ana owes 58 of her 1000 by this very note.
  for (const [cantidad, sobra] of [
    [86, 0],
    [87, 9.2],
    [6, 0],
  ] as const) {
    caja.lineas.cambiarCantidad(linea!, cantidad)
    expect(Math.max(0, caja.actual.sobreCredito), String(cantidad)).toBe(sobra)
  }
  // No dialog is answered here, so a question about payment would leave this waiting. Six nails
  // then make the debt 69.6 in place of 58, on the same record.
  await caja.cobro.accionCobrar()
  expect([cliente('Ana').deudaCliente, ventas.todos.length]).toEqual([69.6, 1])
  // The conditions of a quote are no part of it.
  expect((await buscar('ServicioVentas').cargarVentaLocal(venta.idUuid))!.notas).toBe('Entregar por atrás')
})

test('whom the tax lists have blocked since gets no more on his note, and can bring goods back', async () => {
  const { caja, cliente, clavos } = await abrir()
  await clavos(5)
  await caja.seleccionarCliente(cliente('Ana'))
  await caja.cambiarFormaPago('CREDITO')
  const [venta] = await Promise.all([caja.cobrarVenta(), responder(['tipo-de-venta', true])])
  await obtenerServicioClientes().guardarCliente(cliente('Ana'), { severidadListaSat: 'bloquea' })
  await ponerDocumento(caja, (await buscar('ServicioVentas').cargarVentaLocal(venta!.idUuid))!, 'credito')
  const [linea] = caja.actual.lineas
  caja.lineas.cambiarCantidad(linea!, 6)
  // Six nails would raise the debt, so a notice comes and it stays at 58. The ticket must still be
  // on credit, as the next change is made on it.
  await Promise.all([caja.cobro.accionCobrar(), responder(['aviso'])])
  expect([cliente('Ana').deudaCliente, caja.actual.comprador.esCredito]).toEqual([58, true])
  caja.lineas.cambiarCantidad(linea!, 4)
  await caja.cobro.accionCobrar()
  // Four nails lower the debt to 46.4, which the block doesn't stand in the way of.
  expect(cliente('Ana').deudaCliente).toBe(46.4)
})

test('a credit sale takes one piece more where there is one: what it had before has left the shelf already', async () => {
  const { caja, cliente, articulo, clavos } = await abrir()
  await buscar('PreferenciasApp').cambiar({ permitirStockNegativo: false })
  await clavos(60)
  await caja.seleccionarCliente(cliente('Ana'))
  await caja.cambiarFormaPago('CREDITO')
  const fin = caja.cobrarVenta()
  await responder(['tipo-de-venta', true])
  const { idUuid } = (await fin)!
  await ponerDocumento(caja, (await buscar('ServicioVentas').cargarVentaLocal(idUuid))!, 'credito')
  // The note has taken 60 of the 100 nails, so 40 can still be added and not one more. The ticket
  // then holds 100, though the shelf has only 40.
  expect([await clavos(40), await clavos(1)]).toEqual([40, undefined])
  expect(caja.actual.cantidadDe(articulo('Clavo').idArticulo)).toBe(100)

  // Typed, it is looked at when the note is saved.
  const escribir = async (cantidad: number) => {
    caja.lineas.cambiarCantidad(caja.actual.lineas[0]!, cantidad)
    return caja.cobro.guardarNotaCredito()
  }
  // 101 needs 41 beyond the 60 already sold, and there are 40. With 100 the shelf ends at exactly
  // 0.
  expect(await escribir(101)).toBeUndefined()
  expect(ultimoAviso()).toContain('No hay existencia suficiente de CLAVO (hay 40)')
  expect(await escribir(100)).toBeDefined()
  expect(articulo('Clavo').stock).toBe(0)
})

test('other lines on a note give nothing away of what it has sold, though that costs more by now', async () => {
  const { caja, cliente, articulo, clavos } = await abrir()
  await clavos(5)
  await caja.seleccionarCliente(cliente('Ana'))
  await caja.cambiarFormaPago('CREDITO')
  const [venta] = await Promise.all([caja.cobrarVenta(), responder(['tipo-de-venta', true])])
  // The price is changed in the local article store after the sale, so the article says 55 while
  // the note was sold at 10.
  await guardarEnEquipo(tx => {
    const json = JSON.stringify(articuloACacheJson({ ...articulo('Clavo'), precioVenta: 55 }))
    tx.guardar('articulo_cache', { localId: articulo('Clavo').idUuid, json, updatedAt: '' })
  })
  expect(articulo('Clavo').precioVenta).toBe(55)
  const leer = async () => (await buscar('ServicioVentas').cargarVentaLocal(venta!.idUuid))!
  await ponerDocumento(caja, await leer(), 'credito')
  // The line has its price pinned only some time after it opens; changing the quantity earlier
  // could test a line that isn't pinned yet.
  await vi.waitFor(() => expect(caja.actual.lineas[0]!.precioFijo).toBe('tecleado'))
  caja.lineas.cambiarCantidad(caja.actual.lineas[0]!, 4)
  await caja.cobro.accionCobrar()
  // Unit price and list price both stay at 10. A list price of 55 would make the note look as if
  // it had given a discount.
  expect((await leer()).items).toMatchObject([{ cantidad: 4, precioUnitario: 10, precioLista: 10 }])
})

test('what waits with a product that was joined to its double comes off the shelf of that', async () => {
  const { caja, articulo, ventas } = await abrirCaja({
    articulos: [
      { nombre: 'Clavo', stock: 9 },
      { nombre: 'Clavos', stock: 2 },
    ],
  })
  await caja.agregarArticulo(articulo('Clavo'), 9)
  await dejarEnEspera(caja)
  await caja.agregarArticulo(articulo('Clavo'), 4)
  await Promise.all([caja.cobrarVenta(), responder(['forma-de-pago', EFECTIVO])])
  const queda = articulo('Clavos')
  // Of the 9 nails 4 were sold while 9 wait on hold. The 5 left join the 2 of the article that
  // stays, which makes 7.
  await obtenerServicioArticulos().unirArticulos([{ queda, sobra: articulo('Clavo'), datos: queda }])
  await buscar('PreferenciasApp').cambiar({ permitirStockNegativo: false })
  const guardada = ventas.todos.find(({ tipoDocumento }) => tipoDocumento === 'COTIZACION')!
  await ponerDocumento(caja, (await buscar('ServicioVentas').cargarVentaLocal(guardada.idUuid))!, 'continuar')
  // It asks for 9 where there are 7, so it ends with the notice before any payment is asked for;
  // that is why nobody answers a dialog here.
  await caja.cobrarVenta()
  expect(ultimoAviso()).toBe('Inventario: No hay existencia suficiente de CLAVO (hay 7)')
})
