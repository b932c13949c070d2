/*
 * Pins down the wording that documents show: file names, article names, folios, VAT labels,
 * invoice notes, account movements and vehicle notes. Most cases pass plain JSON through the
 * `leer…` readers first, so they rest on the defaults that those fill in as well as on the text
 * functions. Expected texts are compared whole, so a changed separator or amount format fails
 * here.
 */
import { expect, it } from 'vitest'
import { leerAbonoVenta } from './AbonoVenta'
import { leerDocumentoVenta } from './DocumentoVenta'
import { folioCortoOffline } from './folioCortoOffline'
import { leerLineaDocumento } from './LineaDocumento'
import { escribirPieCotizacion, leerPieCotizacion } from './PieCotizacion'
import {
  etiquetaIva,
  faltaIva,
  importeMovimiento,
  lineaMovimiento,
  nombreArchivoDocumento,
  nombreLineaConDetalle,
  notaCoberturaFactura,
  notasConVehiculo,
  textoVisibleLinea,
} from './textosDocumento'
import { leerVehiculoVenta } from './VehiculoVenta'

// Slashes and colons in a folio become underscores, and a blank folio gives way to the sale's
// number.
it.each([
  [{ folio: 'A/12:3' }, 'ticket_A_12_3.pdf'],
  [{ folio: ' ', idVenta: 45 }, 'ticket_45.pdf'],
  [{ folio: 'Q-1', tipoDocumento: 'cotizacion' }, 'cotizacion_Q-1.pdf'],
])('names the file of %j', (json, nombre) => {
  expect(nombreArchivoDocumento(leerDocumentoVenta(json))).toBe(nombre)
})

// The flag alone doesn't decide: a name not marked as HTML may still hold escaped markup, even
// escaped twice, and is to come out as plain text. `<M6>` must survive in both kinds, since it is
// part of the name and no tag.
it.each([
  ['Clavos & tornillos <M6>', false, 'Clavos & tornillos <M6>'],
  ['Clavos &amp;amp; tornillos', false, 'Clavos & tornillos'],
  ['&lt;p&gt;Clavos &lt;b&gt;2"&lt;/b&gt;&lt;/p&gt;', false, 'Clavos 2"'],
  ['<p>Clavos &amp;amp; <b>tornillos</b></p>', true, 'Clavos & tornillos'],
  ['<p>Tornillo &lt;M6&gt; &amp; tuerca</p>', true, 'Tornillo <M6> & tuerca'],
])('reads the name "%s" as people wrote it', (nombreArticulo, nombreArticuloEsHtml, texto) =>
  expect(textoVisibleLinea(leerLineaDocumento({ nombreArticulo, nombreArticuloEsHtml }))).toBe(texto),
)

// A size counts as already named only where it stands as a word of its own, in upper or lower
// case. The G in GUANTE, the M in CAMISA and the 4 of 1/4 don't count, so the size is still added.
it.each([
  ['GUANTE DE CARNAZA', 'G', '', 'GUANTE DE CARNAZA · G'],
  ['CAMISA', 'M', '', 'CAMISA · M'],
  ['TORNILLO 1/4', '4', '', 'TORNILLO 1/4 · 4'],
  ['Playera m', 'M', '', 'Playera m'],
  ['PLAYERA · M · ROJO', 'M', 'Rojo', 'PLAYERA · M · ROJO'],
  ['M', 'M', '', 'M'],
  ['PLAYERA', '', '', 'PLAYERA'],
])('tells of %s in size "%s" and colour "%s"', (nombreArticulo, tallaVariante, colorVariante, texto) =>
  expect(
    nombreLineaConDetalle({ nombreArticulo, nombreArticuloEsHtml: false, tallaVariante, colorVariante }),
  ).toBe(texto),
)

// The 13th hex digit is the UUID's version. Version 7 begins with the time, which documents made
// close together share, so its last eight digits are taken; other versions give their first eight.
it('shortens the folio of a document made here', () => {
  expect(folioCortoOffline('0190a1b2-c3d4-7e5f-8a9b-0c1d2e3f4a5b', ' c2 ')).toBe('C2-2E3F4A5B')
  expect(folioCortoOffline('a190a1b2-c3d4-4e5f-8a9b-0c1d2e3f4a5b')).toBe('OFF-A190A1B2')
})

// At 16%, a VAT of 80 belongs to 80 / 0.16 = 500, which fits within the subtotal of 1000 and is
// named. 200 would need 1250, more than the subtotal, so the label stays bare.
it.each([
  [16, 16, 100, 'IVA (16%)'],
  [10.5, 80, 1000, 'IVA 16% sobre $500.00'],
  [10.5, 200, 1000, 'IVA'],
])('labels a VAT of %d %% (%d on %d)', (ivaPorcentaje, ivaMonto, subtotal, etiqueta) => {
  expect(etiquetaIva({ ivaPorcentaje, ivaMonto, subtotal, items: [] })).toBe(etiqueta)
})

it('labels the VAT of a ticket with eggs by what it is on', () => {
  const items = [
    { precioUnitario: 42, cantidad: 1, tasaIva: 0 },
    { precioUnitario: 15.5, cantidad: 1 },
  ]
  // Only the second article bears VAT: 15.50 × 0.16 = 2.48, while the 42.00 at rate 0 adds
  // nothing.
  const venta = leerDocumentoVenta({ subtotal: 57.5, ivaMonto: 2.48, ivaPorcentaje: 16, items })
  expect(etiquetaIva(venta)).toBe('IVA 16% sobre $15.50')
})

// A VAT of zero isn't enough to say so: in the last row the sale does charge 16%, and its only
// line is exempt by its own rate.
it.each([
  ['VAT was left out of a hammer', 0, undefined, true],
  ['VAT was left out, and eggs bear none', 0, 0, true],
  ['eggs bear none', 16, 0, false],
])('says that prices lack their VAT, and only where it is so: %s', (_, ivaPorcentaje, tasaIva, falta) => {
  const items = [{ precioUnitario: 42, cantidad: 1, tasaIva }]
  expect(faltaIva(leerDocumentoVenta({ subtotal: 42, ivaMonto: 0, ivaPorcentaje, items }))).toBe(falta)
})

it('says what an invoice covers where part was paid before it', () => {
  // The VAT of 80 stands for 500 at 16%, so the invoice covers 580 of the 1080, and the other 500
  // was paid before it.
  const venta = { subtotal: 1000, ivaMonto: 80, ivaPorcentaje: 10.5, total: 1080 }
  const factura = { estadoFactura: 'TIMBRADA', uuidCfdi: 'x', serieFactura: 'A', folioCfdi: 7 }
  expect(notaCoberturaFactura(leerDocumentoVenta({ ...venta, ...factura }))).toBe(
    'La factura A-7 cubre solo el saldo restante: $580.00 ($500.00 + IVA 16%). ' +
      'Lo pagado antes de facturar ($500.00) no lleva IVA.',
  )
  // The same amounts without a stamped invoice give no note.
  expect(notaCoberturaFactura(leerDocumentoVenta(venta))).toBe('')
})

// A payment lowers the balance by its amount and its discount together, 100 + 10. An adjustment
// raises it by its amount, but one with a discount lowers it by that discount alone, and the 50 is
// left out.
it.each([
  [{ tipoMovimiento: 'ABONO', montoAbono: 100, montoDescuento: 10 }, '-$110.00'],
  [{ tipoMovimiento: 'AJUSTE', montoAbono: 50 }, '+$50.00'],
  [{ tipoMovimiento: 'AJUSTE', montoAbono: 50, montoDescuento: 20 }, '-$20.00'],
])('tells what %j does to the balance', (json, importe) => {
  expect(importeMovimiento(leerAbonoVenta(json))).toBe(importe)
})

it('describes a payment in one line', () => {
  const abono = leerAbonoVenta({
    metodoPago: 'TARJETA',
    last4Terminal: '1234',
    fechaAbono: '2025-03-05T13:05',
    eliminado: 'S',
  })
  expect(lineaMovimiento(abono, 2)).toBe(
    '#2 Abono · TARJETA · Pagado con terminal MP · Tarjeta ****1234 · 05/03/2025 1:05 p. m. · [ANULADO]',
  )
  expect(lineaMovimiento(abono, 2, { conTerminal: false })).not.toContain('terminal')
})

// Adding the same vehicle again must change nothing, and a footer kept in the notes must still be
// read back whole, with the vehicle in its `notas`. The line of another vehicle is replaced, even
// where it is written in capitals.
it('puts the vehicle into the notes once and leaves the footer readable', () => {
  const vehiculo = leerVehiculoVenta({ etiquetaVehiculo: 'NISSAN VERSA', anio: 2015, placa: 'abc123' })
  const linea = 'Vehículo: NISSAN VERSA · Año 2015 · Placa: ABC123'
  const pie = { incluirPie: true, factura: 'F', advertencia: '', lineas: ['UNA'], notas: '' }
  const notas = notasConVehiculo(escribirPieCotizacion(pie), vehiculo)
  expect(leerPieCotizacion(notas)).toEqual({ ...pie, notas: linea })
  expect(notasConVehiculo(notas, vehiculo)).toBe(notas)
  expect(notasConVehiculo('Urge', vehiculo)).toBe(`Urge\n${linea}`)
  // He came with the other car.
  expect(notasConVehiculo('VEHÍCULO: VW JETTA\nUrge', vehiculo)).toBe(`Urge\n${linea}`)
})
