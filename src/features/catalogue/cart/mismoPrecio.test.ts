/*
 * Takes carts filled by hand through llevarAVenta into a till that abrirCaja sets up, and checks
 * what went in, what stayed in the cart and what the seller was told. Where a dialog comes up,
 * responder has to run alongside the call that opens it: that call waits for the answer, so
 * awaiting it first would never end. The first test follows the same amounts on to the quote, the
 * ticket and the letter; the last merges two products while both are in a cart.
 */
import { expect, it, vi } from 'vitest'
import { SIN_PAGO } from '#business/document/FormaPagoElegida'
import { precioSinIva } from '#business/price/precioConIva'
import { precioHoy } from '#business/price/precioHoy'
import { pdfCartaVenta } from '#features/documents/pdfCartaVenta'
import { generarPdfCotizacion } from '#features/documents/pdfCotizacion'
import { pdfTicketVenta } from '#features/documents/pdfTicketVenta'
import { leerPdf } from '#features/documents/pruebas'
import { abrirCaja, responder, ultimoAviso } from '#features/pos/pruebas'
import { leerBloque } from '#features/printing/pruebas'
import { ticketTexto } from '#features/printing/ticketTexto'
import { navegador } from '#nav/routes/navegador'
import { buscar } from '#registry'
import { mostrarBannerAviso } from '#ui/dialogs/avisos'
import { CarritoLocal } from '../CarritoLocal'
import { obtenerServicioArticulos } from '../ServicioArticulos'
import { llevarAVenta } from './llevarAVenta'

/**
 * The prices are written as what the customer pays. precioSinIva is told no rate, yet the
 * zero-rated and the exempt product must still come out at 42 and 99.99.
 */
const articulos = [
  {
    nombre: 'Refresco',
    precioVenta: precioSinIva(18),
    precioMayoreo: precioSinIva(15.5),
    cantidadMinMayoreo: 6,
  },
  { nombre: 'Huevo', precioVenta: precioSinIva(42), tasaIva: '0' as const },
  { nombre: 'Libro', precioVenta: precioSinIva(99.99), tasaIva: 'exento' as const },
]

it('the same goods cost the same in list, cart, till, quote, ticket and letter', async () => {
  const { caja, articulo } = await abrirCaja({ articulos })
  // For a single piece the soft drink is 18, as its wholesale price begins at 6.
  expect(articulos.map(({ nombre }) => precioHoy(articulo(nombre)).pagado)).toEqual([18, 42, 99.99])
  const llenar = async () => {
    const carrito = new CarritoLocal()
    carrito.agregar(articulo('Refresco'), 7)
    carrito.agregar(articulo('Huevo'), 1.5)
    carrito.agregar(articulo('Libro'), 1)
    // Read before the transfer, which takes each line that went in out of the cart.
    const { total } = carrito
    await llevarAVenta(carrito)
    return [total, caja.actual.totales.total, carrito.unidades]
  }
  // 7 at 15.50, 1.5 at 42.00 and one at 99.99.
  expect(await llenar()).toEqual([271.49, 271.49, 0])
  // Quoting has to leave the till without an open ticket: the second filling answers no dialog,
  // and its total must be 271.49 again, not the double.
  const cotizacion = await caja.cobro.accionCotizar()
  expect(await llenar()).toEqual([271.49, 271.49, 0])
  const pago = { ...SIN_PAGO, formaPagoSat: '01', tipoCobro: 'EFECTIVO', recibido: 271.49 }
  const [venta] = await Promise.all([caja.cobrarVenta(), responder(['forma-de-pago', pago])])

  const pdfs = [
    generarPdfCotizacion(cotizacion!),
    pdfTicketVenta(venta!, { ancho: 80 }),
    pdfCartaVenta(venta!),
  ]
  const papeles = await Promise.all(pdfs.map(async pdf => (await leerPdf(await pdf))[0]!.texto))
  const tira = ticketTexto(venta!, buscar('PreferenciasApp')).slice(0, -1).map(leerBloque).join('\n')
  // Only the soft drink bears 16%: 108.50 / 1.16 is 93.53, and the remaining 14.97 is the tax. The
  // other two lines must not enter that base on any of the four papers.
  for (const papel of [...papeles, tira])
    for (const cifra of ['$108.50', '$63.00', '$99.99', 'IVA 16% sobre $93.53', '$14.97', '$271.49'])
      expect(papel).toContain(cifra)
})

it('weighs what one tap has put into the cart, and takes kilos that somebody typed as they are', async () => {
  const jamon = {
    usaBascula: true,
    permiteDecimales: true,
    unidadMedida: 'KG',
    precioVenta: precioSinIva(100),
  }
  const { caja, articulo } = await abrirCaja({
    articulos: [
      { nombre: 'Jamón', ...jamon },
      { nombre: 'Queso', ...jamon },
    ],
  })
  const carrito = new CarritoLocal()
  // No quantity is given, so this is the single unit that llevarAVenta sends to the scale. The
  // 0.75 of the next line is not 1 and goes in as it stands.
  carrito.agregar(articulo('Jamón'))
  carrito.agregar(articulo('Queso'), 0.75)
  // A price set in the cart has to outlast the weighing.
  carrito.fijarPrecio(articulo('Jamón'), 80)
  const llevar = async (...respuestas: Parameters<typeof responder>) =>
    (await Promise.all([llevarAVenta(carrito), responder(...respuestas)]))[0]
  // The scale is left without a weight: the cheese goes in, which is enough for true, and the ham
  // stays as one unit.
  expect(await llevar(['pesar'])).toBe(true)
  expect([caja.actual.lineas.map(({ cantidad }) => cantidad), carrito.unidades]).toEqual([[0.75], 1])
  // He stays at the cart.
  expect(await llevar(['dialogo', caja.actual], ['pesar'])).toBe(false)
  const pesado = { kilos: 0.5, escrito: true }
  expect(await llevar(['dialogo', caja.actual], ['pesar', pesado])).toBe(true)
  expect(caja.actual.lineas.map(({ cantidad }) => cantidad)).toEqual([0.75, 0.5])
  // 0.75 at 100 and 0.5 at the cart's price of 80 make 75 + 40 = 115.
  expect([caja.actual.totales.total, carrito.unidades]).toEqual([115, 0])
})

it('says why something stays in the cart', async () => {
  const { caja, articulo } = await abrirCaja({
    articulos: [{ nombre: 'Pan' }, { nombre: 'Leche', stock: 2 }],
  })
  await buscar('PreferenciasApp').cambiar({ permitirStockNegativo: false })
  const carrito = new CarritoLocal()
  carrito.agregar(articulo('Leche'), 3)
  carrito.agregar(articulo('Pan'), 1)
  // Looked for in vain at the till, and then found in the catalogue.
  caja.buscador.escribir('bolillo')
  await llevarAVenta(carrito)
  // The bread is the one line, the three of milk stay, and the till's search text is emptied
  // because something went in.
  expect([caja.actual.lineas.length, carrito.unidades, caja.buscador.texto]).toEqual([1, 3, ''])
  // The first sentence is the banner the till put up while it refused the milk; llevarAVenta puts
  // its own text behind it.
  expect(ultimoAviso()).toBe(
    'Carrito: No hay existencia suficiente de Leche (hay 2). Algunos artículos no entraron en la venta; se quedan en el carrito.',
  )
})

it('quotes what is sold out where nothing is sold below zero, and doesn’t charge it', async () => {
  const { caja, articulo } = await abrirCaja({ articulos: [{ nombre: 'Bomba de agua', stock: 0 }] })
  await buscar('PreferenciasApp').cambiar({ permitirStockNegativo: false })
  const carrito = new CarritoLocal()
  // Nothing of it is for sale, so llevarAVenta passes paraCotizar, and the till takes it in spite
  // of a stock of 0.
  carrito.agregar(articulo('Bomba de agua'), 2, 'cotizacion')
  expect([await llevarAVenta(carrito), carrito.unidades]).toEqual([true, 0])
  expect(await caja.cobrarVenta()).toBeUndefined()
  expect(ultimoAviso()).toBe('Inventario: No hay existencia suficiente de BOMBA DE AGUA (hay 0)')
  // The refused charge leaves the ticket as it was, so both units can still be quoted.
  expect((await caja.cobro.accionCotizar())?.items[0]?.cantidad).toBe(2)
})

it('takes no notice of something else for the reason', async () => {
  const { articulo } = await abrirCaja({ articulos: [{ nombre: 'Pan' }] })
  const carrito = new CarritoLocal()
  carrito.agregar(articulo('Pan'), 1)
  // A copy under a number the catalogue doesn't hold: it stays in the cart without the till
  // putting up a banner about it.
  carrito.agregar({ ...articulo('Pan'), idArticulo: 99, idUuid: 'borrado' }, 1)
  // This banner is already up when the transfer begins. Only one that changes during a refusal
  // counts as the reason, so the final notice must not begin with this text.
  mostrarBannerAviso({ titulo: 'Agotada', mensaje: 'Leche está en la venta', tono: 'aviso' })
  await llevarAVenta(carrito)
  expect(ultimoAviso()).toBe('Carrito: Algunos artículos no entraron en la venta; se quedan en el carrito.')
})

it('goes into whichever open ticket the seller says, and asks before it grows a note', async () => {
  const { caja, articulo } = await abrirCaja({ articulos })
  const llevar = async (destino: unknown) => {
    const carrito = new CarritoLocal()
    carrito.agregar(articulo('Libro'), 1)
    await Promise.all([llevarAVenta(carrito), destino && responder(['dialogo', destino])])
    // The index of the tab on screen, then the number of lines in each tab.
    return [caja.indice, ...caja.pestanas.map(({ lineas }) => lineas.length)]
  }
  // With nothing in any ticket there is no question, so no answer is prepared.
  expect(await llevar(undefined)).toEqual([0, 1])
  const primero = caja.actual
  // The second tab is opened and shown: index 1, with one line in each.
  expect(await llevar('nueva')).toEqual([1, 1, 1])
  expect(await llevar(primero)).toEqual([0, 1, 1])
  // The same book joined its line instead of making another, which the line counts alone wouldn't
  // show.
  expect(primero.lineas[0]!.cantidad).toBe(2)
  // An empty note is still the customer's.
  caja.limpiarDocumento()
  caja.actual.notaCredito = true
  // The note stays at 0 lines, and the book joins the one already in the second tab.
  expect(await llevar(caja.pestanas[1])).toEqual([1, 0, 1])
})

it('leaves a ticket alone that is being paid', async () => {
  const { caja, articulo } = await abrirCaja({ articulos })
  await caja.agregarArticulo(articulo('Libro'), 1)
  const venta = caja.cobrarVenta()
  // The payment dialog has to be on top first, or the transfer might be tried before the ticket is
  // being paid.
  await vi.waitUntil(() => navegador.tope?.nombre === 'forma-de-pago')
  const carrito = new CarritoLocal()
  carrito.agregar(articulo('Huevo'), 2)
  expect([await llevarAVenta(carrito), carrito.unidades, caja.actual.lineas.length]).toEqual([false, 2, 1])
  // Closes the payment without a choice, so that the pending sale ends within this test.
  await responder(['forma-de-pago'])
  await venta
})

it('sells what was joined to its double since as that one, with what there was of both', async () => {
  const { articulo } = await abrirCaja({ articulos })
  const [sobra, queda] = [articulo('Refresco'), articulo('Huevo')]
  const carrito = new CarritoLocal()
  carrito.agregar(sobra, 2)
  carrito.agregar(queda, 1.5)
  carrito.agregar(sobra, 1, 'cotizacion')
  // Nobody tells the cart directly; it has to follow the merge by itself, a little later, hence
  // the waiting below. The 2 and 1.5 for sale become 3.5, and the 1 for a quote stays apart.
  await obtenerServicioArticulos().unirArticulos([{ queda, sobra, datos: queda }])
  await vi.waitFor(() =>
    expect(carrito.lineas).toMatchObject([
      { articulo: { nombre: queda.nombre }, cantidadVenta: 3.5, cantidadCotizacion: 1 },
    ]),
  )
  // The product that was merged away must not leave its mark of being gone on the line that took
  // its place.
  expect(carrito.lineas[0]).not.toHaveProperty('yaNoEsta')
})
