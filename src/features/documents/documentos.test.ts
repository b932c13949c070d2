/*
 * Checks the printed papers by reading them back: a document is built with leerDocumentoVenta or a
 * literal, turned into PDF bytes by one of the generators, and leerPdf gives the size and text of
 * its pages, on which the expectations are made. In that text, columns of a line stand two spaces
 * apart and lines are split by a newline, so spacing and order are part of what is tested. Tests
 * set up their own shop, with tiendaDePrueba or abrirCaja, before anything is generated, because
 * shop settings and registered services change what is printed. A few tests stop short of a PDF
 * and check the photos, the phone number or the customer's screen that go with a document.
 */
import { expect, it, vi } from 'vitest'
import { leerNombresDePapel } from '#app/nombresDePapel'
import { type DetalleVenta, leerDocumentoVenta } from '#business/document/DocumentoVenta'
import { leerLineaDocumento } from '#business/document/LineaDocumento'
import { escribirPieCotizacion, leerPieCotizacion } from '#business/document/PieCotizacion'
import { ponerLote } from '#business/goods/pruebas'
import { imagenPdf } from '#business/paper/imagenes'
import { abrirPdf } from '#business/paper/lector'
import { fijarUrlNegocio } from '#data/cloud/urls'
import { MediaLocalStore } from '#data/media/MediaLocalStore'
import { ListaClientes } from '#features/customers/ListaClientes'
import { ControladorVenta } from '#features/pos/ControladorVenta'
import { abrirCaja } from '#features/pos/pruebas'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import type { ContenidoPantallaCliente } from '#platform/PantallaCliente'
import { plataforma } from '#platform/Plataforma'
import { registrar } from '#registry'
import { fotosDePartidas } from './fotosDePartidas'
import { pdfCartaVenta } from './pdfCartaVenta'
import { pdfComprobanteAbono } from './pdfComprobanteAbono'
import { generarPdfCotizacion } from './pdfCotizacion'
import { pdfRemisionTaller } from './pdfRemisionTaller'
import { pdfReporte } from './pdfReporte'
import { pdfTicketVenta } from './pdfTicketVenta'
import { leerPdf, tiendaDePrueba } from './pruebas'
import { telefonoDe } from './puertas'

/**
 * The amounts agree with each other, and many expectations rest on them: 1 × 12,345.50 + 2.5 × 10
 * = 12,370.50, plus 16% VAT of 1,979.28 makes 14,349.78, less the discount of 49.78 leaves 14,300.
 * Tests spread this object and override fields, so a changed figure here breaks totals, balances
 * and differences further down. One name is HTML and the other carries a literal <B> marked as not
 * HTML, to show that tags are stripped only from the first.
 */
const venta = {
  folio: 'V-12',
  tipoDocumento: 'VENTA',
  estadoCobro: 'PAGADO',
  nombreCliente: 'ANA RUIZ',
  descripcion: 'PAGA TARDE',
  fechaDocumento: '2026-03-05T13:05',
  items: [
    { nombreArticulo: '<p>Taladro <b>20V</b></p>', sku: 'TAL-00020', cantidad: 1, precioUnitario: 12345.5 },
    {
      nombreArticulo: 'CABLE <B>',
      nombreArticuloEsHtml: false,
      sku: 'CAB',
      cantidad: 2.5,
      precioUnitario: 10,
      talla: '12',
      color: 'ROJO',
    },
  ],
  subtotal: 12370.5,
  ivaPorcentaje: 16,
  ivaMonto: 1979.28,
  descuentoMonto: 49.78,
  total: 14300,
}

// Widths come in millimetres and pages in points, 72 to the inch: 80 / 25.4 × 72 = 226.77. The
// narrow roll doesn't follow that sum, as 161.57 points are 57 mm, one less than the 58 asked for.
it.each([
  [80, 226.77],
  [58, 161.57],
] as const)('prints a sale on %d mm: one page, every figure on its line', async (ancho, puntos) => {
  await tiendaDePrueba({ empresaNombre: 'El Martillo', empresaTelefono: '55 1234 5678' })
  const paginas = await leerPdf(
    await pdfTicketVenta(leerDocumentoVenta({ ...venta, recibido: 14500, cambio: 200 }), { ancho }),
  )
  expect(paginas).toHaveLength(1)
  expect(paginas[0]!.ancho).toBeCloseTo(puntos, 1)
  // Prices are printed with VAT although the sale keeps them without: 12,345.50 × 1.16 = 14,320.78
  // and 10 × 1.16 = 11.60, times 2.5 is 29.00. The discount comes off that sum, and the subtotal
  // is worked back from the total: 14,300 / 1.16 = 12,327.59, which leaves 1,972.41 of VAT. That
  // is why neither figure equals the subtotal and ivaMonto of the sale.
  expect(paginas[0]!.texto.split('\n')).toEqual([
    'El Martillo',
    'Tel: 55 1234 5678',
    'TICKET VENTA',
    'Folio:  V-12',
    'Cliente:  ANA RUIZ',
    'Forma pago:  CONTADO',
    'Estado cobro:  PAGADO',
    'Fecha:  05/03/2026 1:05 p. m.',
    'SKU  CANT  P. UNIT.  IMPORTE',
    'Taladro 20V',
    'TAL-00020  1  $14,320.78  $14,320.78',
    'CABLE <B> · 12 · ROJO',
    'CAB  2.50  $11.60  $29.00',
    'Importe  $14,349.78',
    'Descuento  $49.78',
    'Subtotal  $12,327.59',
    'IVA (16%)  $1,972.41',
    'TOTAL  $14,300.00',
    'Recibido  $14,500.00',
    'Cambio  $200.00',
  ])
})

// At 58 mm the columns are tight. The weight must keep its third decimal, where 2.5 is printed as
// 2.50, and a code of 13 digits gets a line to itself, with the quantity starting the next one,
// instead of being cut or broken.
it('leaves a weight and a barcode whole on the narrowest ticket', async () => {
  await tiendaDePrueba()
  const items = [
    { nombreArticulo: 'QUESO', sku: 'Q', cantidad: 12.375, precioUnitario: 100 },
    { nombreArticulo: 'LECHE', sku: '7501234567890', cantidad: 2, precioUnitario: 20 },
  ]
  const [pagina] = await leerPdf(await pdfTicketVenta(leerDocumentoVenta({ ...venta, items }), { ancho: 58 }))
  expect(pagina!.texto).toContain('Q  12.375  $')
  expect(pagina!.texto).toContain('LECHE\n7501234567890\n2  $')
})

it('names whom it was sold to on every paper, whomever its invoice names', async () => {
  await tiendaDePrueba()
  const abonos = [{ idUuid: 'a', montoAbono: 1000, metodoPago: 'EFECTIVO' }]
  // The invoice's name is in nombreCliente and the buyer's in nombreClienteVenta. Where both are
  // given, the papers must print the second and leave the first out altogether.
  const facturada = leerDocumentoVenta({
    ...venta,
    nombreCliente: 'RUIZ E HIJOS',
    nombreClienteVenta: 'ANA RUIZ',
    abonos,
  })
  for (const pdf of [
    pdfTicketVenta(facturada, { ancho: 80 }),
    pdfCartaVenta(facturada),
    pdfComprobanteAbono(facturada, facturada.abonos[0]!),
  ]) {
    const texto = (await leerPdf(await pdf)).map(pagina => pagina.texto).join()
    expect([texto.includes('ANA RUIZ'), texto.includes('RUIZ E HIJOS')]).toEqual([true, false])
  }
})

// With tecleaPreciosConIva off, the line shows the bare price, 2.5 × 10.00 = 25.00, where the
// default shop prints 11.60 and 29.00. The column heads have to say S/IVA, or the lines would seem
// not to add up to the total.
it('says so where a shop shows its prices without the VAT that comes on them', async () => {
  await tiendaDePrueba({ tecleaPreciosConIva: false })
  const [pagina] = await leerPdf(await pdfTicketVenta(leerDocumentoVenta(venta), { ancho: 58 }))
  for (const texto of ['P.UNIT. S/IVA  IMP. S/IVA', 'CAB  2.50  $10.00  $25.00'])
    expect(pagina!.texto).toContain(texto)
})

it('names the parts of a payment that came in more than one way', async () => {
  await tiendaDePrueba()
  const parte = (tipoCobro: string, monto: number) => ({ formaPagoSat: '', tipoCobro, monto })
  const partes = [parte('EFECTIVO', 100), parte('TARJETA_DEBITO', 82)]
  const mixta = leerDocumentoVenta({ ...venta, formaPago: 'MIXTO', partes })
  const [pagina] = await leerPdf(await pdfTicketVenta(mixta, { ancho: 80 }))
  // The parts may wrap onto another line of the ticket, so all white space is folded into single
  // spaces before comparing. TARJETA_DEBITO is printed as plain "tarjeta".
  expect(pagina!.texto.replace(/\s+/g, ' ')).toContain('MIXTO: efectivo $100.00 · tarjeta $82.00')
})

it('tells what is still owed on a sale on credit', async () => {
  await tiendaDePrueba()
  // Given newest first on purpose: the ticket must number them by date, so the payment of 7 March
  // becomes #1 and that of 9 March #2. The one marked eliminado is still listed, as ANULADO, but
  // doesn't count: only 1,000 is applied, and 14,300 − 1,000 = 13,300 is owed.
  const abonos = [
    { montoAbono: 1000, metodoPago: 'EFECTIVO', fechaAbono: '2026-03-09T10:00' },
    { montoAbono: 500, metodoPago: 'TARJETA', fechaAbono: '2026-03-07T18:30', eliminado: 'S' },
  ]
  const credito = { ...venta, formaPago: 'credito', ivaMonto: 0, saldoPendiente: 13300, abonos }
  const [pagina] = await leerPdf(await pdfTicketVenta(leerDocumentoVenta(credito), { ancho: 80 }))
  const lineas = pagina!.texto.split('\n')
  expect(lineas.slice(0, 3)).toEqual(['COMPROBANTE', 'COMPRA A CREDITO', 'Folio:  V-12'])
  expect(lineas).toContain('PRECIOS SIN IVA')
  expect(pagina!.texto).toMatch(/#1 Abono · TARJETA .*-\$500\.00[\s\S]*ANULADO[\s\S]*#2 Abono · EFECTIVO/)
  expect(lineas.slice(-3)).toEqual([
    'Total nota  $14,300.00',
    'Aplicado (abonos/ajustes)  $1,000.00',
    'Saldo pendiente  $13,300.00',
  ])
  // With no payments the balance should equal the total, but 14,300 − 14,200 leaves 100 that no
  // movement explains. The ticket points out that difference; on the letter the total follows
  // directly after the empty list.
  const sinAbonos = { ...credito, abonos: [], saldoPendiente: 14200 }
  const [otra] = await leerPdf(await pdfTicketVenta(leerDocumentoVenta(sinAbonos), { ancho: 80 }))
  expect(otra!.texto).toContain('Sin movimientos registrados\nHay diferencia')
  expect(otra!.texto).toContain('($100.00).')
  const [carta] = await leerPdf(await pdfCartaVenta(leerDocumentoVenta(sinAbonos)))
  expect(carta!.texto).toContain('Sin movimientos registrados\nTotal nota')
  // Nobody paid what is owed no longer because the sale was cancelled.
  const cancelada = leerDocumentoVenta({ ...sinAbonos, estadoDocumento: 'CANCELADA', saldoPendiente: 0 })
  // A cancelled sale owes 0, so total less balance would come to 14,300 applied with no payment
  // behind it. Neither paper may show that as an applied amount or as a difference.
  for (const pdf of [pdfTicketVenta(cancelada, { ancho: 80 }), pdfCartaVenta(cancelada)])
    expect((await leerPdf(await pdf))[0]!.texto).not.toMatch(/Aplicado|diferencia/)
})

it.each([
  ['VENTA', ['CON FACTURA', 'Notas: PORTÓN AZUL'], ['VALIDA']],
  ['APARTADO', ['CON FACTURA', 'OJO', 'VALIDA', 'Notas: PORTÓN AZUL'], []],
])('prints as much of a footer as a ticket of type %s carries', async (tipoDocumento, estan, faltan) => {
  await tiendaDePrueba()
  const pie = { incluirPie: true, factura: 'con factura', advertencia: 'ojo', lineas: ['valida'] }
  // The footer travels inside the notes of the document, written there by escribirPieCotizacion.
  // Reading has to take it apart again: the shopper's notes are printed, while the __PIE mark of
  // the stored form must never reach the paper. A sale drops the warning and the extra lines,
  // which a layaway prints.
  const notas = escribirPieCotizacion({ ...pie, notas: 'Portón azul' })
  const documento = leerDocumentoVenta({ ...venta, tipoDocumento, notas })
  const [pagina] = await leerPdf(await pdfTicketVenta(documento, { ancho: 58 }))
  for (const texto of estan) expect(pagina!.texto).toContain(texto)
  for (const texto of [...faltan, '__PIE']) expect(pagina!.texto).not.toContain(texto)
})

it('writes characters that the usual font lacks', async () => {
  await tiendaDePrueba()
  const items = [{ nombreArticulo: 'Μπύρα Жигули 500 ml', cantidad: 1, precioUnitario: 1 }]
  const [pagina] = await leerPdf(await pdfTicketVenta(leerDocumentoVenta({ ...venta, items })))
  // Greek and Cyrillic letters must come back as the same characters, not as blanks or boxes.
  // Double spaces are folded first, so that the check doesn't depend on the text being read back
  // in one piece.
  expect(pagina!.texto.replaceAll('  ', ' ')).toContain('Μπύρα Жигули 500 ml')
})

it('lays a quote out on letter pages', async () => {
  await tiendaDePrueba({ empresaNombre: 'El Martillo' })
  const banco = {
    incluir: true,
    tipo: 'normal',
    banco: 'BX',
    titular: '',
    clabe: '0123',
    cuenta: '',
    rfc: '',
  }
  // Spreading banco alone wouldn't satisfy the type: in a const object its tipo is widened to
  // string. Written again inside the call, 'normal' keeps its literal type.
  const notas = escribirPieCotizacion({
    ...leerPieCotizacion('urge'),
    datosBancarios: { ...banco, tipo: 'normal' },
  })
  // Fifty lines of 2.5 × 10 give the 1,250 below, and 200 of VAT makes 1,450. They are also enough
  // to spill onto a second page and no further, which is what lets the test see the repeated table
  // head, the last line S49 and the footer there.
  const items = Array.from({ length: 50 }, (_, i) => ({ ...venta.items[1]!, sku: `S${i}` }))
  const cotizacion = leerDocumentoVenta({
    ...venta,
    tipoDocumento: 'COTIZACION',
    estadoDocumento: 'ABIERTA',
    nombreCliente: ' ',
    items,
    notas,
    subtotal: 1250,
    ivaMonto: 200,
    descuentoMonto: 0,
    total: 1450,
  })
  // Whatever follows the second page is gathered in mas, so a length of 0 proves that there are
  // exactly two. 612 × 792 points is a letter sheet, and the blank customer name has to turn into
  // PUBLICO GENERAL.
  const [primera, segunda, ...mas] = await leerPdf(await generarPdfCotizacion(cotizacion))
  expect([primera!.ancho, primera!.alto, mas.length]).toEqual([612, 792, 0])
  expect(primera!.texto).toContain('PUBLICO GENERAL')
  expect(primera!.texto).toContain('Página 1 de 2')
  expect(primera!.texto.split('\n')[0]).toMatch(/^EL MARTILLO .* V-12 {2}COTIZACION$/)
  expect(segunda!.texto.split('\n').slice(0, 2)).toEqual([
    'EL MARTILLO · Cotización V-12',
    'CANT.  SKU  DESCRIPCIÓN  P. UNITARIO  IMPORTE',
  ])
  for (const texto of [
    '2.50  S49  CABLE <B> · 12 · ROJO  $11.60  $29.00',
    'NOTAS: URGE',
    'CLABE: 0123',
    '$1,450.00',
  ])
    expect(segunda!.texto).toContain(texto)
})

it('frames a report and repeats its head on every page', async () => {
  await tiendaDePrueba({ empresaNombre: 'El Martillo' })
  // Two columns read the same key, yet the enBlanco one must stay empty: the row of Clavo 0 ends
  // right after $0.00, with no second amount.
  const columnas = [
    { etiqueta: 'Artículo', clave: 'nombre', formato: 'texto', ancho: 3 },
    { etiqueta: 'Valor', clave: 'valor', formato: 'moneda', ancho: 1 },
    { etiqueta: 'Contado', clave: 'valor', formato: 'enBlanco', ancho: 1 },
  ] as const
  const filas = Array.from({ length: 60 }, (_, i) => ({ nombre: `Clavo ${i}`, valor: i }))
  const paginas = await leerPdf(
    await pdfReporte({
      titulo: 'HOJA DE CONTEO',
      nombreArchivo: 'conteo',
      encabezados: ['Todos', 'Con existencia'],
      secciones: [
        { columnas, filas, totales: { valor: -1500 } },
        { titulo: 'Nada', columnas, filas: [] },
      ],
      resumen: [['Artículos', '60']],
    }),
  )
  expect(paginas.length).toBeGreaterThan(1)
  for (const [i, { texto }] of paginas.entries()) {
    expect(texto).toContain('HOJA DE CONTEO')
    expect(texto).toContain(`Página ${i + 1} de ${paginas.length}`)
  }
  const todo = paginas.map(pagina => pagina.texto).join('\n')
  expect(todo).toContain('Todos  ·  Con existencia\nARTÍCULO  VALOR  CONTADO\nClavo 0  $0.00\n')
  expect(todo).toMatch(/-\$1,500\.00\nNada\nSin registros con estos filtros\.\nArtículos {2}60/)
})

it('a sale on a sheet tells its account; the receipt of a payment what is left to pay', async () => {
  await tiendaDePrueba({ empresaNombre: 'El Martillo' })
  // The sale gets this payment, a voided copy of it and an adjustment of 7. The letter has to mark
  // the voided one, and the receipt must show the 300 as paid, the adjustment as −$7.00 and the
  // 14,000 that the sale gives as its balance.
  const abono = { idUuid: 'a', montoAbono: 300, metodoPago: 'EFECTIVO', fechaAbono: '2026-03-06T09:00' }
  const credito = leerDocumentoVenta({
    ...venta,
    formaPago: 'CREDITO',
    saldoPendiente: 14000,
    abonos: [
      abono,
      { ...abono, eliminado: 'S' },
      { idUuid: 'b', tipoMovimiento: 'AJUSTE', montoDescuento: 7, fechaAbono: '2026-03-06T09:00' },
    ],
  })
  const [carta] = await leerPdf(await pdfCartaVenta(credito))
  for (const texto of [
    'COMPRA A CREDITO',
    'SALDO PENDIENTE',
    '$14,300.00',
    'Aplicado (abonos/ajustes)',
    '[ANULADO]',
  ])
    expect(carta!.texto).toContain(texto)
  const [deContado] = await leerPdf(await pdfCartaVenta(leerDocumentoVenta(venta)))
  expect(deContado!.texto).toContain('2.50  CAB')
  // Nor what the cashier noted for the shop.
  expect(deContado!.texto).not.toMatch(/cr[eé]dito|PAGA TARDE/i)
  const [recibo] = await leerPdf(await pdfComprobanteAbono(credito, credito.abonos[0]!))
  expect(recibo!.texto).toContain('COMPROBANTE DE ABONO')
  expect(recibo!.texto).toMatch(/Total aplicado:\s+\$300\.00/)
  expect(recibo!.texto).toMatch(/ABONO\s+\$300\.00[\s\S]+AJUSTE\s+-\$7\.00/)
  expect(recibo!.texto).toMatch(/Saldo pendiente nota\s+\$14,000\.00/)
})

it('tells what was paid before, and what was left of it, below the total on every paper', async () => {
  await tiendaDePrueba()
  const encargo = { tipo: 'apartado', id: 'a', titulo: 'Apartado A-1', anticipo: 600 }
  const apartado = leerDocumentoVenta({ ...venta, encargo })
  for (const pdf of [pdfTicketVenta(apartado, { ancho: 80 }), pdfCartaVenta(apartado)]) {
    const [pagina] = await leerPdf(await pdf)
    // The lookbehind keeps "subtotal" from passing for the total. What matters is the order,
    // total, then advance, then rest; the amount of the rest isn't checked here.
    expect(pagina!.texto).toMatch(/(?<!sub)total\s+\$[\s\S]+anticipo · apartado a-1\s+-\$600\.00\s+resto/i)
  }
})

/** How high the smallest letters of the first page are, in points. */
async function letraMenor(bytes: Uint8Array): Promise<number> {
  const { pdf, cerrar } = await abrirPdf(bytes)
  const { items } = await (await pdf.getPage(1)).getTextContent()
  // The items are plain data already read out, so the reader can be closed before they are used.
  cerrar()
  // Entries without a str, and blank ones, are left out, since their height says nothing about
  // legible letters. If no text remained, Math.min() would give Infinity and pass a minimum check,
  // so check the page's text as well, as the test below does.
  return Math.min(...items.flatMap(uno => ('str' in uno && uno.str.trim() ? uno.height : [])))
}

it('names every part to a workshop, and no price, in letters that can be read there', async () => {
  await tiendaDePrueba({ empresaNombre: 'El Martillo' })
  // The empty unit must be printed as PZA, and the plate below, given in small letters, in
  // capitals. The empty vin leaves nothing behind on the line of the vehicle.
  const pieza = { cantidad: 2, unidad: '', numeroParte: 'BP-1', marca: 'BREMSE', descripcion: 'BALATAS' }
  const remision = {
    folio: 'REM-7',
    taller: 'LOPEZ',
    observaciones: '',
    unidad: 'TSURU',
    placa: 'abc1',
    vin: '',
  }
  const bytes = await pdfRemisionTaller({ ...remision, piezas: [pieza] })
  const [pagina] = await leerPdf(bytes)
  expect(pagina!.texto).toContain('2  PZA  BP-1  BREMSE  BALATAS')
  expect(pagina!.texto).toContain('Unidad: TSURU  ·  Placa: ABC1')
  expect(pagina!.texto).not.toContain('$')
  expect(await letraMenor(bytes)).toBeGreaterThanOrEqual(9)
})

it('has no letterhead while the shop has no name of its own', async () => {
  await tiendaDePrueba()
  const cotizacion = leerDocumentoVenta({ ...venta, tipoDocumento: 'COTIZACION' })
  const papeles = [await generarPdfCotizacion(cotizacion), await pdfCartaVenta(cotizacion)]
  for (const papel of papeles)
    expect((await leerPdf(papel)).map(({ texto }) => texto).join('\n')).not.toMatch(/mi negocio/i)
})

it('names on a quote who answers for it', async () => {
  await tiendaDePrueba({ firmaNombre: 'Ing. Ana Ruiz', firmaCedula: 'Céd. 123456' })
  const cotizacion = leerDocumentoVenta({ ...venta, tipoDocumento: 'COTIZACION' })
  const [pagina] = await leerPdf(await generarPdfCotizacion(cotizacion))
  expect(pagina!.texto).toMatch(/Autorizado\s[\s\S]*Ing\. Ana Ruiz\s[\s\S]*Céd\. 123456/)
})

it('prints a photo that has gone to the cloud without asking there', async () => {
  const { plataforma } = await tiendaDePrueba()
  // Spied on without a replacement, only to prove afterwards that no request was made.
  const pedir = vi.spyOn(plataforma.http, 'pedir')
  const medios = registrar('MediaLocalStore', new MediaLocalStore())
  const foto = new Uint8Array([255, 216, 255, 1, 2, 3])
  await medios.guardarMedioLocal('productos', 'f1', 'jpg', foto)
  const url = 'https://fotos.example/f1.jpg'
  // From here on the photo is known by its cloud address while its bytes are still on this device.
  // imagenPdf is given only that address and must find the local copy: the six bytes above are
  // /9j/AQID in base64.
  await medios.anotarEnNube(medios.entrada('productos', 'f1')!, url)
  expect(await imagenPdf(url, 96)).toBe('data:image/jpeg;base64,/9j/AQID')
  expect(pedir).not.toHaveBeenCalled()
})

it('prints the photo of the article where a document of another till names none', async () => {
  await tiendaDePrueba()
  const foto = (fin: string) => `data:image/jpeg;base64,/9j/AQID${fin}`
  const articulo = { imagenUrl: foto('BAUG'), imagenesExtra: [] }
  // The stub knows only article 7. The first line names no photo and takes the article's, the
  // second keeps its own although the article has one, and the third, with no article, gets no
  // entry. The result is keyed by position in the list, so two lines of the same article can
  // differ.
  registrar('ListaArticulos', { porNumero: (id: number) => (id === 7 ? articulo : undefined) } as never)
  const { items } = leerDocumentoVenta({
    ...venta,
    items: [{ idArticulo: 7 }, { idArticulo: 7, imagenUrl: foto('CQkJ') }, { nombreArticulo: 'FLETE' }],
  })
  expect([...(await fotosDePartidas(items))]).toEqual([
    [0, foto('BAUG')],
    [1, foto('CQkJ')],
  ])
})

it('prints a photo whose address is that of before the business moved', async () => {
  const { plataforma } = await tiendaDePrueba()
  plataforma.nube.direcciones.api = 'https://api.example'
  // The photo's address below still begins with the general api address, while the business now
  // has its own. Only the path is common to both, and the mock answers 200 solely at the new host,
  // so the image comes out only if the host is swapped before asking.
  fijarUrlNegocio('https://celda.example')
  const foto = `/v1/medios/imagen/${'a1'.repeat(32)}`
  vi.spyOn(plataforma.http, 'pedir').mockImplementation(async ({ url }) => ({
    estado: url === `https://celda.example${foto}` ? 200 : 404,
    encabezados: {},
    cuerpo: new Uint8Array([255, 216, 255, 1, 2, 3]),
  }))
  expect(await imagenPdf(`https://api.example${foto}`, 96)).toBe('data:image/jpeg;base64,/9j/AQID')
  fijarUrlNegocio()
})

it('shows a picture that the seller has put into a description, on the quote and on the letter', async () => {
  await tiendaDePrueba()
  const punto =
    'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='
  const nombreArticulo = `<p>Puerta</p><p><img src="data:image/png;base64,${punto}"></p>`
  const documento = leerDocumentoVenta({
    ...venta,
    items: [{ nombreArticulo, nombreArticuloEsHtml: true, cantidad: 1, precioUnitario: 10 }],
  })
  for (const pdf of [generarPdfCotizacion(documento), pdfCartaVenta(documento)]) {
    const [pagina] = await leerPdf(await pdf)
    // A drawn picture leaves no text to read back, so the test looks for what would stand in its
    // place: "[Imagen]" must be absent while the words of the same description remain.
    expect([pagina!.texto.includes('Puerta'), pagina!.texto.includes('[Imagen]')]).toEqual([true, false])
  }
})

it.each([
  ['the ticket', pdfTicketVenta, /cr[eé]dito restante/i],
  ['the letter', pdfCartaVenta, /credito restante/i],
  ['the receipt', (suya: DetalleVenta) => pdfComprobanteAbono(suya, suya.abonos[0]!), /deuda total cliente/i],
  ['the chat', async (suya: DetalleVenta) => telefonoDe(suya), '8112345678'],
])(
  'right after the start, before the customers have been read, %s knows whose it is',
  async (_, hacer, dice) => {
    const { cliente } = await abrirCaja({
      clientes: [{ nombreCliente: 'Ana', telefonoCliente: '8112345678' }],
    })
    // The id has to be taken before the lists are replaced below, while the customer can still be
    // looked up by name.
    const { idCliente } = cliente('Ana')
    const abonos = [{ idUuid: 'a', montoAbono: 300, metodoPago: 'EFECTIVO' }]
    const suya = leerDocumentoVenta({
      ...venta,
      idCliente,
      formaPago: 'CREDITO',
      saldoPendiente: 14000,
      abonos,
    })
    // Fresh lists take the place of the filled ones, as they are right after a start. The papers
    // and the phone lookup must therefore get the customer's data by themselves instead of relying
    // on a list that someone else has read.
    registrar('ListaClientes', new ListaClientes())
    registrar('ListaProveedores', new ListaProveedores())
    registrar('NombresDePapel', leerNombresDePapel)
    const hecho = await hacer(suya)
    // telefonoDe answers text and the others PDF bytes, hence the two ways to reach something
    // comparable. toMatch takes a plain string as a part to be found, so the phone number needs no
    // pattern.
    expect(typeof hecho === 'string' ? hecho : (await leerPdf(hecho))[0]?.texto).toMatch(dice)
  },
)

it('names goods on a sheet by their barcode where they have no other code', async () => {
  const { articulo } = await abrirCaja({ articulos: [{ nombre: 'Leche', codigoBarras: '7501234567890' }] })
  const { idArticulo } = articulo('Leche')
  // The line carries neither a code nor a barcode, only the article's id, so the number on the
  // sheet has to be looked up from the article.
  const items = [{ idArticulo, nombreArticulo: 'LECHE', cantidad: 2, precioUnitario: 20 }]
  const [pagina] = await leerPdf(await pdfCartaVenta(leerDocumentoVenta({ ...venta, items })))
  expect(pagina!.texto).toContain('2  7501234567890  LECHE')
})

it('what comes out of several batches is one thing to the customer, on his screen and on a quote; a part of a kit, too', async () => {
  const articulos = ['Leche', 'Pan'].map(nombre => ({ nombre, precioVenta: 25, stock: 9 }))
  const { articulo } = await abrirCaja({ modulos: { lotes: true }, articulos })
  // Each article gets two batches of 2, a month apart. Taking 3 can't be met from one batch, which
  // forces the split that the test is about.
  for (const nombre of ['Leche', 'Pan'])
    for (const mes of [0, 1])
      await ponerLote(articulo(nombre), 2, { costoUnitario: 9, fechaEntrada: new Date(2025, mes, 1) })
  const vistos: ContenidoPantallaCliente[] = []
  plataforma().pantallaCliente = { direccion: '', mostrar: async contenido => void vistos.push(contenido) }
  const caja = registrar('ControladorVenta', new ControladorVenta())
  await caja.abierta
  await caja.agregarArticulo(articulo('Leche'), 3)
  expect(caja.actual.lineas).toHaveLength(2)
  // The screen is updated without the caller waiting for it, so the last content is polled. The
  // till holds two lines for the milk, but the customer must see a single one of 3.
  await expect.poll(() => vistos.at(-1)?.lineas?.map(({ texto }) => texto)).toEqual(['3 × LECHE'])
  const componentesKit = [{ idArticulo: articulo('Pan').idArticulo, nombre: 'Pan', cantidad: 3 }]
  caja.lineas.agregarKit(
    leerLineaDocumento({ nombreArticulo: 'Lunch', cantidad: 1, precioUnitario: 50, componentesKit }),
  )
  const cotizacion = (await caja.generarCotizacion())!
  // The quote still keeps the split: two lines of milk without components, and a kit whose 3
  // loaves come from two batches as two components. Only the printed page joins them, giving LECHE
  // once and "3× Pan".
  expect(cotizacion.items.map(linea => linea.componentesKit?.length)).toEqual([undefined, undefined, 2])
  const [pagina] = await leerPdf(await generarPdfCotizacion(cotizacion))
  expect(pagina!.texto.match(/LECHE|\S+ Pan/g)).toEqual(['LECHE', '3× Pan'])
})
