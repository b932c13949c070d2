/*
 * Turns sales into tickets of plain letters and reads them back line by line with `leerBloque`,
 * which drops commands and line feeds. What is compared is therefore the text on the paper, with
 * its blanks, so a column that shifts by one place fails. The paper width and the printer profile
 * come from the preferences of a test shop, which `ticketTexto` takes along with the sale.
 */
import { expect, it } from 'vitest'
import { leerDocumentoVenta } from '#business/document/DocumentoVenta'
import { tiendaDePrueba } from '#features/documents/pruebas'
import { leerBloque } from './pruebas'
import { ticketTexto } from './ticketTexto'

// The name of the article carries ESC p, the start of a drawer command. Only the ESC is dropped,
// which leaves "Cablep"; had it stayed, `leerBloque` would have skipped it with the two letters
// after it and read "Cablecalibre".
it('a sale in the printer’s letters keeps its columns, and no name gives it orders', async () => {
  const { preferencias } = await tiendaDePrueba({
    empresaNombre: 'Ferretería y Materiales El Martillo',
    impresoraAnchoMm: 58,
  })
  const venta = leerDocumentoVenta({
    folio: 'V-1',
    tipoDocumento: 'VENTA',
    // As a PDF has it: the accent is a letter of its own.
    nombreCliente: 'I\u0301n\u0303igo “Nacho”',
    subtotal: 25,
    total: 25,
    saldoPendiente: 15,
    fechaDocumento: '2026-03-05T13:05',
    vence: '2026-03-20T00:00',
    notas: 'Sin cambios\nVehículo: NISSAN TSURU · Año 2004 · Placa: ABC123D',
    items: [
      {
        nombreArticulo: 'Cable\x1bp calibre 12 rojo\npor metro para uso rudo en exteriores',
        sku: 'CABLE-12-ROJO',
      },
    ].map(linea => ({ ...linea, cantidad: 2.5, precioUnitario: 10 })),
  })
  // Lines hold 32 letters and break between words: "Vehículo: NISSAN TSURU · Año" has 28, and "
  // 2004" would make 33. A line break in the notes is kept, while the one in the article's name
  // becomes a blank. The last block is left out.
  expect(ticketTexto(venta, preferencias).slice(0, -1).map(leerBloque)).toEqual([
    'Ferretería y Materiales El',
    'Martillo',
    '-'.repeat(32),
    'TICKET VENTA',
    'Folio: V-1',
    'Cliente: Íñigo "Nacho"',
    'Forma pago: CONTADO',
    'Estado cobro: PENDIENTE',
    'Fecha: 05/03/2026 1:05 p. m.',
    'Vence: 20/03/2026',
    '-'.repeat(32),
    'SKU     CANT    P.UNIT   IMPORTE',
    '-'.repeat(32),
    'Cablep calibre 12 rojo por metro',
    'para uso rudo en exteriores',
    'CABLE-12-ROJO',
    '        2.50    $10.00    $25.00',
    '-'.repeat(32),
    'Subtotal: $25.00',
    'PRECIOS SIN IVA',
    'TOTAL: $25.00',
    'Saldo pendiente: $15.00',
    '-'.repeat(32),
    'Notas: Sin cambios',
    'Vehículo: NISSAN TSURU · Año',
    '2004 · Placa: ABC123D',
  ])
})

// On 58 mm the code has 8 places before the quantity. CABLE-12 fills them and 12.50 would touch
// it, so the code gets a line of its own; REF-00071 has 9, but a lone 1 starts at the eleventh
// place and leaves a blank. LIBRE is not printed as a code.
it.each([
  [58, 'REF-00071', 1, ['REF-00071 1     $10.00    $10.00']],
  [58, 'LIBRE', 1, ['          1     $10.00    $10.00']],
  [58, 'CABLE-12', 12.5, ['CABLE-12', '        12.50   $10.00   $125.00']],
  [58, 'JAMON', 2.375, ['JAMON   2.375   $10.00    $23.75']],
  [80, 'CABLE-12-ROJO-MT', 12.5, ['CABLE-12-ROJO-MT        12.50   $10.00   $125.00']],
] as const)(
  'on %d mm %s keeps its whole code, apart from its quantity',
  async (ancho, sku, cantidad, filas) => {
    const { preferencias } = await tiendaDePrueba({ impresoraAnchoMm: ancho })
    const items = [{ nombreArticulo: 'Uno', sku, cantidad, precioUnitario: 10 }]
    const textos = ticketTexto(leerDocumentoVenta({ tipoDocumento: 'VENTA', items }), preferencias).map(
      leerBloque,
    )
    expect(textos).toContain('Cliente: PUBLICO GENERAL')
    const desde = textos.indexOf('Uno') + 1
    expect(textos.slice(desde, desde + filas.length)).toEqual(filas)
  },
)

it('what went out of two batches is one thing that the customer bought; what was rung up twice stays two', async () => {
  const { preferencias } = await tiendaDePrueba({ impresoraAnchoMm: 80 })
  const linea = (nombreArticulo: string, mas: object) => ({ nombreArticulo, precioUnitario: 25.5, ...mas })
  const venta = leerDocumentoVenta({
    folio: 'V-1',
    tipoDocumento: 'VENTA',
    subtotal: 127.5,
    total: 127.5,
    items: [
      linea('Leche', { idArticulo: 7, cantidad: 1, idLote: 'viejo', costoUnitario: 20 }),
      linea('Leche', { idArticulo: 7, cantidad: 2, costoUnitario: 21 }),
      linea('Pan', { cantidad: 1 }),
      linea('Pan', { cantidad: 1 }),
    ],
  })
  const renglones = ticketTexto(venta, preferencias).slice(0, -1).map(leerBloque)
  // Takes the quantity and the amount on either side of the unit price; lines without that price
  // add nothing.
  const cifras = renglones.flatMap(texto => /(\S+) +\$25\.50 +(\$\S+)/.exec(texto)?.slice(1).join(' ') ?? [])
  expect(cifras).toEqual(['3 $76.50', '1 $25.50', '1 $25.50'])
})

// Lines may have 28 letters here instead of 32. The tax is 16 % of 10,000 alone, as the eggs have
// a rate of 0, and its amount must stand whole on a line of its own.
it('no amount is broken in two by a printer whose lines are short', async () => {
  const { preferencias } = await tiendaDePrueba({
    impresoraAnchoMm: 58,
    impresoraDriverPerfil: 'EPSON_TM_P20',
  })
  const venta = leerDocumentoVenta({
    tipoDocumento: 'VENTA',
    formaPago: 'CREDITO',
    subtotal: 10_045.5,
    ivaPorcentaje: 16,
    ivaMonto: 1600,
    total: 11_645.5,
    saldoPendiente: 11_645.5,
    items: [
      { nombreArticulo: 'Estufa', cantidad: 1, precioUnitario: 10_000 },
      { nombreArticulo: 'Huevo', cantidad: 1, precioUnitario: 45.5, tasaIva: 0 },
    ],
  })
  const filas = ticketTexto(venta, preferencias).slice(0, -1).map(leerBloque)
  expect(filas.filter(fila => fila.length > 28)).toEqual([])
  expect(filas).toContain('$1,600.00')
})
