/*
 * Follows an invoice line through its rules: state, cost and pieces under review, reading from
 * XML, a first draft of a new product, and recognition of a known one. Most cases start from one
 * empty line or from the sample invoice and change only the fields they are about, so the defaults
 * of leerDocumentoCompra and the figures in FACTURA carry many expectations. Drafts are imitated
 * by sending lines through JSON and leerDocumentoCompra again.
 */
import { describe, expect, it, test } from 'vitest'
import { leerArticuloJson } from '#business/article/Articulo'
import { articuloDeLinea } from './articuloDeLinea'
import { type LineaLeida, leerDocumentoCompra } from './DocumentoCompra'
import {
  conCampo,
  costoPorPieza,
  diferenciaContraTotal,
  estadoLinea,
  type LineaPrecarga,
  lineaPrecarga,
  notaConversion,
} from './LineaPrecarga'
import { CfdiNoSirve, leerCfdiCompra } from './leerCfdiCompra'
import { type Conocidos, candidatosDe, piezasPropuestas, reconocerLinea } from './reconocerLineas'

/**
 * A line read from nothing, so it holds the defaults. The cost cases below count on its VAT rate
 * being 0.16.
 */
const [base] = leerDocumentoCompra({ lineas: [{}] }).lineas as [LineaLeida]
const articulo = { idArticulo: 7, nombreArticulo: 'Tornillo', sku: 'T' }
/**
 * Has a product unless a case takes it away, since a line without one is red whatever else it
 * says.
 */
const linea = (cambios: Partial<LineaPrecarga>): LineaPrecarga => ({
  ...lineaPrecarga(base, 1),
  articulo,
  ...cambios,
})

describe('a line under review', () => {
  // 2.5 of a product sold whole is red, but 2.5 thousands are 2500 pieces and green. Medium
  // confidence stays yellow until somebody confirms it.
  test.each([
    [{ articulo: undefined }, 'rojo'],
    [{ cantidad: 2.5, confianza: 'alta' }, 'rojo'],
    [{ cantidad: 2.5, factorConversion: 1000, confianza: 'alta' }, 'verde'],
    [{ cantidad: 2.5, confianza: 'alta', articulo: { ...articulo, permiteDecimales: true } }, 'verde'],
    [{ confianza: 'media' }, 'amarillo'],
    [{ confianza: 'media', confirmada: true }, 'verde'],
  ] as const)('with %j is %s', (cambios, estado) => expect(estadoLinea(linea(cambios))).toBe(estado))

  // 116 with VAT is 116 / 1.16 = 100 without. A product marked `sinIva` keeps its 100 although the
  // line has a rate. The cost of one piece is rounded to four decimals: 10 / 3 gives 3.3333.
  test.each([
    [{ costoUnitario: 116 }, true, false, 100],
    [{ costoUnitario: 116 }, true, true, 116],
    [{ costoUnitario: 100 }, false, true, 116],
    [{ costoUnitario: 100, tasaIva: 0 }, false, true, 100],
    [{ costoUnitario: 100, articulo: { ...articulo, sinIva: true } }, true, false, 100],
    [{ costoUnitario: 10, factorConversion: 3 }, false, false, 3.3333],
    [{ costoUnitario: 4.3, factorConversion: 1000 }, false, false, 0.0043],
  ])('%j, printed with VAT %s, kept with it %s, costs %f a piece', (cambios, incluyen, conIva, costo) =>
    expect(costoPorPieza(linea(cambios), incluyen, conIva)).toBe(costo),
  )

  // What can't be used turns into a harmless number instead of an error: 1 for quantity and
  // pieces, 0 for the cost. A comma counts as the decimal point.
  test.each([
    ['cantidad', '0', 1],
    ['cantidad', '1,5', 1.5],
    ['factorConversion', '1000001', 1],
    ['costoUnitario', '-1', 0],
    ['costoUnitario', 'abc', 0],
  ] as const)('takes for its %s %j: %f', (campo, texto, valor) =>
    expect(conCampo(linea({}), campo, texto)[campo]).toBe(valor),
  )

  // Only a factor other than 1 is worth a note; a unit without a name is called "unidad".
  test.each([
    [{ cantidad: 12, factorConversion: 24, unidadProveedor: 'caja' }, '12 caja x 24'],
    [{ cantidad: 1.25, factorConversion: 4 }, '1.25 unidad x 4'],
    [{ cantidad: 3 }, ''],
  ])('%j is noted as %j', (cambios, nota) => expect(notaConversion(linea(cambios))).toBe(nota))
})

// The difference is lines minus total. 8 pesos on about a thousand are let pass as rounding, 20
// are told, and without a total there is nothing to compare.
test.each([
  [1008, undefined],
  [1020, -20],
  [50, 950],
  [undefined, undefined],
])('lines of 1,000.00 against a total of %s differ by %s', (total, diferencia) => {
  const lineas = [linea({ cantidad: 10, costoUnitario: 100 })]
  expect(diferenciaContraTotal({ total, preciosIncluyenIva: true }, lineas)).toBe(diferencia)
})

/**
 * The box line has a discount, a second tax and VAT. The rice has no code, unit text or taxes,
 * which tries the fallbacks. The lower-case RFC, the double space and the escaped ampersand are
 * there to be tidied by the reader.
 */
const FACTURA = `<?xml version="1.0" encoding="UTF-8"?>
<cfdi:Comprobante xmlns:cfdi="http://www.sat.gob.mx/cfd/4" Version="4.0" Serie="A" Folio="981" Fecha="2026-03-05T10:20:00" Moneda="MXN" SubTotal="1120.00" Descuento="20.00" Total="1272.80" TipoDeComprobante="I" MetodoPago="PPD">
  <cfdi:Emisor Rfc="dno010101aa1" Nombre="DISTRIBUIDORA DEL NORTE &amp; HNOS" RegimenFiscal="601"/>
  <cfdi:Receptor Rfc="XAXX010101000" Nombre="TIENDA"/>
  <cfdi:Conceptos>
    <cfdi:Concepto ClaveProdServ="50202306" NoIdentificacion="R-600" Cantidad="10" ClaveUnidad="XBX" Unidad="CAJA" Descripcion="REFRESCO COLA  600 ML" ValorUnitario="100.00" Importe="1000.00" Descuento="20.00">
      <cfdi:Impuestos><cfdi:Traslados>
        <cfdi:Traslado Base="980" Impuesto="003" TipoFactor="Tasa" TasaOCuota="0.080000" Importe="78.40"/>
        <cfdi:Traslado Base="1058.4" Impuesto="002" TipoFactor="Tasa" TasaOCuota="0.160000" Importe="169.34"/>
      </cfdi:Traslados></cfdi:Impuestos>
    </cfdi:Concepto>
    <cfdi:Concepto ClaveProdServ="50221101" Cantidad="4" ClaveUnidad="H87" Descripcion="ARROZ 1 KG" ValorUnitario="30" Importe="120"/>
  </cfdi:Conceptos>
  <cfdi:Complemento><tfd:TimbreFiscalDigital xmlns:tfd="http://www.sat.gob.mx/TimbreFiscalDigital" UUID="5E0A0C7B-3D7E-4D9A-9B43-0C9C6E1B7A11"/></cfdi:Complemento>
</cfdi:Comprobante>`

describe('an invoice as XML', () => {
  it('is read with what each unit really costs', () => {
    const documento = leerCfdiCompra(FACTURA)
    // The box costs 105.84 with discount and second tax inside, while VAT stays apart as 0.16. The
    // rice gets its unit from the key H87.
    expect(documento).toMatchObject({
      proveedorTexto: 'DISTRIBUIDORA DEL NORTE & HNOS',
      rfcEmisor: 'DNO010101AA1',
      folio: 'A981',
      uuid: '5e0a0c7b-3d7e-4d9a-9b43-0c9c6e1b7a11',
      fecha: new Date(2026, 2, 5, 10, 20),
      total: 1272.8,
      aCredito: true,
      lineas: [
        {
          codigo: 'R-600',
          descripcion: 'REFRESCO COLA 600 ML',
          cantidad: 10,
          costoUnitario: 105.84,
          tasaIva: 0.16,
        },
        {
          codigo: '',
          descripcion: 'ARROZ 1 KG',
          cantidad: 4,
          unidad: 'pieza',
          costoUnitario: 30,
          tasaIva: 0,
        },
      ],
    })
  })

  it('adds up where taxes are withheld or local ones come on top', () => {
    // Put in place of the opening Complemento tag, so the invoice gets taxes of its own at the top
    // level and the local ones land beside the stamp.
    const impuestos = `<cfdi:Impuestos TotalImpuestosRetenidos="9.88"/><cfdi:Complemento>
      <implocal:ImpuestosLocales TotaldeRetenciones="0.00" TotaldeTraslados="30.00"/>`
    // The lines come to 1227.74 with VAT for the boxes and 120 for the rice, 1347.74 together;
    // less 9.88 withheld and plus 30.00 of local taxes, that is 1367.86.
    const documento = leerCfdiCompra(
      FACTURA.replace('<cfdi:Complemento>', impuestos).replace(/Total="1272.80"/, 'Total="1367.86"'),
    )
    expect(documento.retenido).toBe(-20.12)
    // `map` hands over the index as second argument, which serves as the uid here.
    const lineas = documento.lineas.map(lineaPrecarga)
    expect(diferenciaContraTotal(documento, lineas)).toBeUndefined()
    // Without the boxes only 120 is left against 1347.74, which shows that the comparison above
    // doesn't pass for lack of a total.
    expect(diferenciaContraTotal(documento, lineas.slice(1))).toBeLessThan(-1000)
  })

  test.each([
    ['<a/>', 'no es una factura'],
    [FACTURA.replace('TipoDeComprobante="I"', 'TipoDeComprobante="P"'), 'complemento de pago'],
    ['<cfdi:Comprobante version="3.2" tipoDeComprobante="ingreso"/>', '2017'],
  ])('that is none is refused in words', (xml, motivo) => {
    // Read twice because one check is for the class, on which leerDocumentoDeCompra decides
    // whether to show the message as it is, and the other for its words.
    expect(() => leerCfdiCompra(xml)).toThrow(CfdiNoSirve)
    expect(() => leerCfdiCompra(xml)).toThrow(motivo)
  })
})

// toMatchObject compares only the fields that are named, so what a case leaves out isn't checked.
// Freight is known by its key E48, the deposit by its description alone, for its key is that of a
// piece.
test.each([
  [
    'a box',
    { claveProdServ: '50202306', claveUnidad: 'XBX', tasaIva: 0.16 },
    { claveProdServ: '50202306', unidadMedida: 'PIEZA' },
  ],
  [
    'cheese',
    { claveUnidad: 'KGM', tasaIva: 0 },
    { claveUnidad: 'KGM', unidadMedida: 'KG', permiteDecimales: true, usaBascula: true, tasaIva: '0' },
  ],
  [
    'freight',
    { claveUnidad: 'E48', tasaIva: 0.16 },
    { claveUnidad: 'E48', esServicio: true, precio: '0', unidadMedida: 'PIEZA' },
  ],
  [
    'the deposit for bottles',
    { claveUnidad: 'H87', descripcion: 'DEPÓSITO DE ENVASES' },
    { esServicio: true, precio: '0' },
  ],
])('%s that is new begins with what the invoice tells of it', (_, leida, datos) =>
  expect(articuloDeLinea({ ...base, ...leida }).datos).toMatchObject(datos),
)

it('is as exempt in a draft as it was on the invoice', () => {
  // Both fields are needed: a rate of 0 without `exento` would make the product "0" instead of
  // "exento".
  const leida = { ...base, tasaIva: 0, exento: true as const }
  const [guardada] = leerDocumentoCompra(JSON.parse(JSON.stringify({ lineas: [leida] }))).lineas
  expect(articuloDeLinea(guardada!).datos).toMatchObject({ tasaIva: 'exento' })
})

describe('the product of a line', () => {
  // Its purchase price of 10 is the measure for the cases below: a supplier's price near it means
  // one piece, a multiple of it a box.
  const refresco = leerArticuloJson({
    idArticulo: 5,
    nombre: 'Refresco cola 600',
    sku: 'RC',
    skuProveedor: 'R-600',
    precioCompra: 10,
  })
  const arroz = leerArticuloJson({ idArticulo: 6, nombre: 'Arroz 1 kg' })
  const todos = [refresco, arroz]
  // Stands in for what `reconocer` builds from the lists. A code finds only the refresco, the part
  // number only the rice.
  const conocidos: Conocidos = {
    porNumero: numero => todos.find(a => a.idArticulo === numero),
    porCodigo: codigo => todos.filter(a => a.skuProveedor === codigo),
    porParte: codigo => (codigo === 'GP1593' ? [arroz] : []),
    porNombre: nombre => todos.find(a => a.nombre.toUpperCase() === nombre),
    alias: [],
  }
  const [cajas, kilos] = leerCfdiCompra(FACTURA).lineas as [LineaLeida, LineaLeida]
  // Its code is in lower case and still has to match R-600 on the invoice.
  const alias = {
    codigo: 'r-600',
    descripcion: '',
    idArticulo: 5,
    unidadProveedor: 'caja',
    factorConversion: 24,
  }

  // The columns are the line, what is known, the product expected, the confidence and the pieces.
  // A code alone gives high confidence only if the price fits too: 11 against 10 does, 250
  // doesn't. The 12 of C/12 is a count, the 600 of C/600 ML a content. A product suggested by the
  // cloud that porNumero doesn't find gives way to the code.
  test.each([
    ['by its code, but a box wants a look', cajas, conocidos, 5, 'media', 1],
    [
      'by the number of its maker, for another may have it',
      { ...kilos, codigo: 'gp1593', descripcion: 'BALATA' },
      conocidos,
      6,
      'media',
      1,
    ],
    [
      'with the pieces that its name tells',
      { ...cajas, descripcion: 'REFRESCO C/12' },
      conocidos,
      5,
      'media',
      12,
    ],
    ['without what one holds', { ...cajas, descripcion: 'REFRESCO C/600 ML' }, conocidos, 5, 'media', 1],
    ['as it was learnt, with the pieces in a box', cajas, { ...conocidos, alias: [alias] }, 5, 'alta', 24],
    [
      'by its code, and costs what it did',
      { ...cajas, claveUnidad: 'H87', unidad: 'Pieza', costoUnitario: 11 },
      conocidos,
      5,
      'alta',
      1,
    ],
    [
      'by its code, but costs as much as a box',
      { ...cajas, claveUnidad: 'H87', unidad: 'Pieza', costoUnitario: 250 },
      conocidos,
      5,
      'media',
      1,
    ],
    ['by its name', kilos, conocidos, 6, 'media', 1],
    [
      'by its code, where the cloud names one that is gone',
      { ...cajas, articuloSugerido: articulo, confianza: 'alta' },
      conocidos,
      5,
      'media',
      1,
    ],
    [
      'by no name that only resembles it',
      { ...kilos, descripcion: 'ARROZ 900 G' },
      conocidos,
      undefined,
      'sin_match',
      1,
    ],
  ])('is found %s', (_, leida, con, id, confianza, factor) => {
    const hallada = reconocerLinea(leida, con)
    expect(hallada.articuloSugerido?.idArticulo).toBe(id)
    expect([hallada.confianza, hallada.factorConversion]).toEqual([confianza, factor])
    const parecidos = candidatosDe(hallada, () => [arroz])
    // Where no product was settled on, the search has to supply the candidates; here it returns
    // the rice whatever it is asked.
    if (!id) expect(parecidos.map(c => c.idArticulo)).toEqual([6])
  })

  // A number in the name counts as pieces when the price agrees: 500 / 48 is near 10, so 48, but a
  // packet at 11 already costs what one piece does, so 1. With no number in the name the price
  // decides: 240 / 10 = 24.
  test.each([
    ['ATUN 48/140 GR', 'XBX', 500, 48],
    ['PASTA CAJA CON 50', 'XBX', 500, 50],
    ['AZUCAR 10/1', 'XBX', 100, 10],
    ['TORNILLO 3/4', 'XBX', 10, 1],
    // Many suppliers call a box a piece, and a packet that is sold as one costs what it did.
    ['SARDINA 24/425', 'H87', 240, 24],
    ['SERVILLETA C/100', 'XPK', 11, 1],
    ['GALLETA 12 PZAS', 'XUN', 9, 1],
    ['REFRESCO', 'XBX', 240, 24],
  ])('one %s (%s) at %d is %d pieces', (descripcion, claveUnidad, costoUnitario, piezas) => {
    // The unit text is emptied so that only the key speaks; the code R-600 stays and leads to the
    // refresco.
    const una = { ...cajas, unidad: '', descripcion, claveUnidad, costoUnitario }
    expect(reconocerLinea(una, conocidos).factorConversion).toBe(piezas)
    // Nobody knew its code: whoever says which product it is says as much.
    const linea = lineaPrecarga({ ...una, codigo: '' }, 1)
    // The product is handed in as if somebody had picked it, and has to lead to the same count as
    // recognition by code.
    expect(piezasPropuestas(linea, refresco)).toBe(piezas)
  })

  it('leaves the pieces as somebody typed them, also in a draft', () => {
    const una = { ...cajas, codigo: '', descripcion: 'PASTA CAJA CON 50', claveUnidad: 'XBX' }
    const dicha = conCampo(lineaPrecarga(una, 1), 'factorConversion', '1')
    const [guardada] = leerDocumentoCompra(JSON.parse(JSON.stringify({ lineas: [dicha] }))).lineas
    // The untouched line and the typed one both hold a factor of 1, yet only the first gets the 50
    // of its name. So conCampo has to leave a sign that the number was typed, and the draft has to
    // keep it.
    expect([una, dicha, guardada!].map(linea => piezasPropuestas(linea))).toEqual([50, 1, 1])
  })
})
