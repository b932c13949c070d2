/*
 * Checks that the amounts of an invoice agree with each other and with what was charged, that a
 * ticket says the same VAT as its invoice, and that what is written as XML can be read back. Fixed
 * cases go straight to calcularFactura or through a sale and importesDeVenta, while one test draws
 * thousands of sales from a seeded generator. Several results are then added up anew by fallas,
 * which works from the finished amounts alone and names each sum that doesn't hold.
 */
import { describe, expect, it } from 'vitest'
import { redondear2 } from '#data/database/valores'
import { type DocumentoVenta, leerDocumentoVenta } from '../document/DocumentoVenta'
import { ivaPagado } from '../document/desglose'
import { leerLineaDocumento } from '../document/LineaDocumento'
import { lineasParaUnir } from '../document/lineaVendida'
import { calcularTotales } from '../document/totales'
import { precioSinIva } from '../price/precioConIva'
import { calcularFactura } from './calcularFactura'
import { escribirCfdi } from './escribirCfdi'
import { importesDeVenta } from './importesDeVenta'
import { leerCfdiXml } from './leerCfdiXml'
import type { ImportesFactura, RenglonFactura, TasaFactura } from './SolicitudTimbrado'

/**
 * Only quantity, price and rate matter to the amounts, so the rest is fixed. With objetoImp '02'
 * the line counts towards the taxes in fallas; the XML test overrides that field.
 */
const renglon = (cantidad: number, precioUnitario: number, tasa: TasaFactura): RenglonFactura => ({
  descripcion: 'X',
  noIdentificacion: 'X',
  claveProdServ: '50202306',
  claveUnidad: 'H87',
  objetoImp: '02',
  cantidad,
  precioUnitario,
  tasa,
})

/**
 * Whole cents can be compared with ===, which sums of decimals such as 0.1 + 0.2 would fail.
 */
const centavos = (monto: number) => Math.round(monto * 100)

/** What the tax authority adds up: each fault in words. */
function fallas({ conceptos, subTotal, descuento, traslados, total }: ImportesFactura): string[] {
  // Adds whole millionths, so that float errors don't pile up over many lines.
  const suma = (montos: number[]) => montos.reduce((a, b) => a + Math.round(b * 1e6), 0) / 1e6
  const de = (tasa: TasaFactura) => conceptos.filter(uno => uno.tasa === tasa && uno.objetoImp === '02')
  // A sum rounded to cents may be half a cent off the exact one; the last digit leaves room for
  // float noise. 213.95 against 213.948275 passes.
  const cerca = (a: number, b: number) => Math.abs(a - b) < 0.0050001
  // Each check gives true or its word, and the filter keeps the words: an empty list means that
  // the amounts hold together.
  return [
    cerca(subTotal, suma(conceptos.map(uno => uno.importe))) || 'subtotal',
    cerca(descuento, suma(conceptos.map(uno => uno.descuento))) || 'descuento',
    traslados.every(({ tasa, base }) => cerca(base, suma(de(tasa).map(uno => uno.base)))) || 'base',
    traslados.every(({ tasa, importe }) => cerca(importe, suma(de(tasa).map(uno => uno.iva ?? 0)))) || 'iva',
    conceptos.every(uno => Math.abs(uno.importe - uno.cantidad * uno.precioUnitario) < 1e-6) || 'importe',
    conceptos.every(uno => uno.descuento <= uno.importe && uno.base >= 0) || 'base negativa',
    centavos(total) ===
      centavos(subTotal) - centavos(descuento) + traslados.reduce((s, t) => s + centavos(t.importe), 0) ||
      'total',
  ].filter(falla => falla !== true) as string[]
}

describe('the amounts of an invoice', () => {
  it('has each rate by itself, the discount within the base, and comes to what was charged', () => {
    // With VAT the lines come to 54 + 63 + 70 + 39.90 = 226.90. The discount of 10 includes VAT
    // too, so each line gives up 10 / 226.90 of its amount: 46.551723 loses 2.051641.
    const factura = calcularFactura(
      [renglon(3, 15.517241, 16), renglon(1.5, 42, 0), renglon(2, 35, 'exento'), renglon(1, 34.396552, 16)],
      { descuento: 10, total: 216.9 },
    )
    expect(
      factura.conceptos.map(({ importe, descuento, base, iva }) => [importe, descuento, base, iva]),
    ).toEqual([
      [46.551723, 2.051641, 44.500082, 7.120013],
      [63, 2.776554, 60.223446, 0],
      [70, 3.08506, 66.91494, undefined],
      [34.396552, 1.515934, 32.880618, 5.260899],
    ])
    // The rounded figures must add up by themselves: 213.95 - 9.43 + 12.38 = 216.90.
    expect(factura).toMatchObject({
      subTotal: 213.95,
      descuento: 9.43,
      total: 216.9,
      traslados: [
        { tasa: 16, base: 77.38, importe: 12.38 },
        { tasa: 0, base: 60.22, importe: 0 },
        { tasa: 'exento', base: 66.91, importe: 0 },
      ],
    })
  })

  it('comes to what the till charged, whatever was sold and however many notes were joined', () => {
    // A fixed seed draws the same sales on each run, so a failure can be repeated. The products
    // stay far below 2^53 and are therefore exact.
    let semilla = 7
    const azar = (hasta: number) => {
      semilla = (semilla * 48271) % 2147483647
      return semilla % hasta
    }
    const venderNota = () => {
      const lineas = Array.from({ length: 1 + azar(12) }, () => {
        const pagado = (1 + azar(50_000)) / 100
        const tasaIva = [undefined, undefined, 0, 8][azar(4)]
        // A line without a rate of its own gets its price without VAT; one with a rate keeps the
        // paid price as it is.
        return leerLineaDocumento({
          nombreArticulo: 'X',
          cantidad: azar(3) ? 1 + azar(9) : (1 + azar(5000)) / 1000,
          precioUnitario: tasaIva === undefined ? precioSinIva(pagado) : pagado,
          tasaIva,
        })
      })
      const impuestos = { aplicaIva: azar(8) > 0, tasaIva: 16 }
      const sinRebaja = calcularTotales(lineas, impuestos)
      // Stays below half of the total: one of $100 gives at most $49.99. Without Math.max a total
      // of a cent would ask for azar(0), which is NaN.
      const rebaja = azar(3) ? 0 : azar(Math.max(1, Math.floor(sinRebaja.total * 50))) / 100
      const { total, descuento, tasaIva } = calcularTotales(lineas, impuestos, rebaja)
      return leerDocumentoVenta({ items: lineas, ivaPorcentaje: tasaIva, descuentoMonto: descuento, total })
    }
    // Joined notes keep one rate for the whole, 16 as soon as one of them had VAT, while discounts
    // and totals are the sums of the single notes.
    const unir = (notas: readonly DocumentoVenta[]) => {
      const sumar = (montos: number[]) => redondear2(montos.reduce((a, b) => a + b, 0))
      return {
        ...notas[0]!,
        items: notas.flatMap(lineasParaUnir),
        ivaPorcentaje: notas.some(({ ivaPorcentaje }) => ivaPorcentaje > 0) ? 16 : 0,
        descuentoMonto: sumar(notas.map(nota => nota.descuentoMonto)),
        total: sumar(notas.map(nota => nota.total)),
      }
    }
    const distintas = Array.from({ length: 5000 }, () => {
      // Three in four are single notes, the others 2 to 15 joined ones.
      const venta = azar(4) ? venderNota() : unir(Array.from({ length: 2 + azar(14) }, venderNota))
      const factura = importesDeVenta(venta, { esExento: () => azar(4) === 0, paraPublico: azar(5) === 0 })
      // The difference in cents comes first, then the faults. Only sales with either are kept, so
      // a failing run shows what was wrong with each.
      return [centavos(factura.total) - centavos(venta.total), ...fallas(factura)]
    }).filter(([centavos, ...otras]) => centavos !== 0 || otras.length)
    expect(distintas).toEqual([])
  })

  it.each([
    // Of the second one subtotal and discount miss a cent of the total.
    [
      [
        [3, 139.99],
        [1, 89.5],
      ],
      9.47,
      68.97,
    ],
    [[[3, 496.18]], 148.85, 184.78],
    [
      [
        [1, 1250],
        [2, 34.9],
      ],
      0,
      182.04,
    ],
  ] as const)('a ticket of %j less $%d says the VAT of its invoice', (piezas, rebaja, iva) => {
    // The prices of the table include VAT. In the first case 3 × 139.99 + 89.50 - 9.47 = 500, of
    // which 500 × 16 / 116 = 68.97 is VAT.
    const items = piezas.map(([cantidad, precio]) =>
      leerLineaDocumento({ nombreArticulo: 'X', cantidad, precioUnitario: precioSinIva(precio) }),
    )
    const {
      subtotal,
      iva: ivaMonto,
      total,
    } = calcularTotales(items, { aplicaIva: true, tasaIva: 16 }, rebaja)
    const venta = leerDocumentoVenta({
      items,
      subtotal,
      ivaMonto,
      ivaPorcentaje: 16,
      descuentoMonto: rebaja,
      total,
    })
    // Both are held against the same figure: agreeing with each other on a wrong amount isn't
    // enough.
    expect([ivaPagado(venta), importesDeVenta(venta).traslados[0]!.importe]).toEqual([iva, iva])
  })

  it.each([
    // Price and VAT jump a cent at the same place.
    [[[1, 40.907407]], 8, 19, 25.18],
    [
      [
        [1, 349.103448],
        [4.879, 382.491379],
      ],
      16,
      325.01,
      2244.71,
    ],
  ] as const)('%j at %s %% less $%s comes to $%s', (piezas, tasa, descuento, total) => {
    // These prices are without VAT, but discount and total include it: 40.907407 × 1.08 = 44.18,
    // less 19 is 25.18.
    const renglones = piezas.map(([cantidad, precio]) => renglon(cantidad, precio, tasa))
    const factura = calcularFactura(renglones, { descuento, total })
    // The faults follow the total in one list, so a single fault is enough to differ from the
    // expected one.
    expect([factura.total, ...fallas(factura)]).toEqual([total])
  })

  it.each([
    ['AGREGAR', 142, 158, [16, 0]],
    ['DESGLOSAR', 128.21, 142, [16, 0]],
    ['SIN_IVA', 142, 142, [0]],
    ['AGREGAR_SALDO', 71, 79, [16, 0]],
    ['DESGLOSAR_SALDO', 64.1, 71, [16, 0]],
  ] as const)(
    '%s: goods sold without their VAT, beside eggs that have none',
    (modoIva, subTotal, total, tasas) => {
      // The eggs carry rate 0 themselves and keep it in each mode; the soap has no rate, so the
      // mode decides.
      const items = [
        leerLineaDocumento({ nombreArticulo: 'Jabón', cantidad: 1, precioUnitario: 100 }),
        leerLineaDocumento({ nombreArticulo: 'Huevo', cantidad: 1, precioUnitario: 42, tasaIva: 0 }),
      ]
      // The mode only counts because ivaPorcentaje is 0. The open balance is half of the total, so
      // the _SALDO modes invoice half of each line: 50 + 21 = 71, plus 8 of VAT when it is added.
      const venta = {
        folio: 'V-1',
        items,
        ivaPorcentaje: 0,
        descuentoMonto: 0,
        total: 142,
        saldoPendiente: 71,
      }
      const factura = importesDeVenta(venta, { modoIva })
      // DESGLOSAR takes the VAT out of the soap alone: 100 / 1.16 + 42 = 128.21, and the total
      // stays at 142.
      expect([factura.subTotal, factura.total]).toEqual([subTotal, total])
      expect(factura.traslados.map(({ tasa }) => tasa)).toEqual(tasas)
    },
  )
})

it('says in its XML what it was given, whatever stands in the names', () => {
  const persona = { rfc: 'EKU9003173C9', regimenFiscal: '601', codigoPostal: '72000' }
  // The second line has objetoImp '01': its 5 count in the subtotal of 25 but bring no tax entry.
  // The third costs nothing.
  const importes = calcularFactura([
    { ...renglon(2, 10, 16), descripcion: 'Tornillo & "tuerca" 1|2' },
    { ...renglon(1, 5, 0), objetoImp: '01' },
    renglon(1, 0, 16),
  ])
  // Months count from 0, so 11 is December; the hour must come back as local time, without a shift
  // to UTC.
  const xml = escribirCfdi({
    ...importes,
    serie: 'A',
    folio: '15',
    fecha: new Date(2026, 11, 31, 23, 5, 9),
    formaPago: '01',
    metodoPago: 'PUE',
    lugarExpedicion: '72000',
    emisor: { ...persona, nombre: 'MUÑOZ & HIJOS' },
    receptor: { ...persona, nombre: "L'ORO <1>", usoCfdi: 'G03' },
  })
  const leido = leerCfdiXml(xml)
  expect(leido).toMatchObject({
    serie: 'A',
    folio: '15',
    fecha: '2026-12-31T23:05:09',
    nombreEmisor: 'MUÑOZ & HIJOS',
    nombreReceptor: "L'ORO <1>",
    subTotal: 25,
    total: 28.2,
    totalImpuestosTrasladados: 3.2,
    traslados: [{ tasa: 16, base: 20, importe: 3.2 }],
    timbre: undefined,
  })
  // The bar comes back as a space, and the line that costs nothing isn't among the concepts.
  expect(leido.conceptos.map(({ descripcion }) => descripcion)).toEqual(['Tornillo & "tuerca" 1 2', 'X'])
})

it.each([
  ['', 'XML CFDI vacío'],
  ['<a/>', 'No se encontró cfdi:Comprobante'],
])('%s is no invoice', (xml, mensaje) => {
  expect(() => leerCfdiXml(xml)).toThrow(mensaje)
})

it('reads invoices of other programs, too', () => {
  // Names without prefix and in other cases, single quotes, a comma for thousands and an empty
  // total. The doubly escaped & must be decoded once, not twice.
  const xml = `<Comprobante SUBTOTAL='1,000.50' total=''><Conceptos><Concepto Cantidad='2' Descripcion='A &amp;amp; B'/></Conceptos></Comprobante>`
  expect(leerCfdiXml(xml)).toMatchObject({
    subTotal: 1000.5,
    total: 0,
    moneda: 'MXN',
    conceptos: [{ cantidad: 2, descripcion: 'A &amp; B' }],
  })
})
