/*
 * Draws one made-up invoice as sheet and as roll and reads the results back, as text or as a
 * picture, to check what a person or a scanner finds on them. The invoice goes through
 * `escribirCfdi` and `leerCfdiXml` first, so the papers get what a real XML would give them.
 * `tiendaDePrueba` comes before any drawing, because the papers take the business's data from its
 * settings.
 */
import { readFile } from 'node:fs/promises'
import { expect, it } from 'vitest'
import { prepareZXingModule, readBarcodes } from 'zxing-wasm/reader'
import { calcularFactura } from '#business/invoice/calcularFactura'
import { escribirCfdi } from '#business/invoice/escribirCfdi'
import { leerCfdiXml } from '#business/invoice/leerCfdiXml'
import { dibujarPaginas } from '#business/paper/lector'
import { leerPdf, tiendaDePrueba } from '#features/documents/pruebas'
import { pdfFactura } from './pdfFactura'
import { pdfTicketFactura } from './pdfTicketFactura'
import { urlVerificacionSat } from './textosCfdi'

const persona = { regimenFiscal: '601', codigoPostal: '72000' }
const renglon = { claveProdServ: '31161504', claveUnidad: 'H87', noIdentificacion: '', objetoImp: '02' }

/**
 * Without a stamp it also lacks certificate and seal, which makes it a preview.
 */
function factura(conTimbre: boolean) {
  // Two at $100 make 200, 16 % of that is 32, so the total is 232; the tests below look for these
  // sums.
  const importes = calcularFactura([
    { ...renglon, descripcion: 'TORNILLO & TUERCA', cantidad: 2, precioUnitario: 100, tasa: 16 },
  ])
  const timbre = {
    uuid: '816210c0-1188-4799-a745-78debe58aae4',
    fechaTimbrado: '2026-12-31T10:00:00',
    rfcProvCertif: 'SPR190613I52',
    selloCfd: 'abcdefgh12345678',
    selloSat: 'S',
    noCertificadoSat: '3',
    version: '1.1',
  }
  const xml = escribirCfdi(
    {
      ...importes,
      serie: 'A',
      folio: '7',
      fecha: new Date(2026, 11, 31),
      formaPago: '01',
      metodoPago: 'PUE',
      lugarExpedicion: '72000',
      emisor: { ...persona, nombre: 'MUÑOZ & HIJOS', rfc: 'M&H850101AB1' },
      receptor: { ...persona, nombre: 'CARLOS CORTES', rfc: 'COSC8001137NA', usoCfdi: 'G03' },
    },
    conTimbre ? { noCertificado: '3', certificado: 'C', sello: 'S', timbre } : undefined,
  )
  // The ampersands in names, RFC and description must survive the escaping in the XML and its
  // undoing here.
  return leerCfdiXml(xml)
}

const leer = async (pdf: Promise<Uint8Array>) => {
  const paginas = await leerPdf(await pdf)
  return paginas.map(({ texto }) => texto).join(' ')
}

it('a cancelled invoice says so on every paper, and a preview that it is none', async () => {
  await tiendaDePrueba()
  const cfdi = factura(true)
  // Both states are drawn, so the word must be missing from a valid invoice as well as present on
  // a cancelled one.
  for (const cancelada of [false, true])
    for (const texto of [
      await leer(pdfFactura(cfdi, { cancelada })),
      await leer(pdfTicketFactura(cfdi, { ancho: 58, cancelada })),
    ]) {
      for (const dato of ['A-7', 'MUÑOZ & HIJOS', 'TORNILLO & TUERCA', '$232.00'])
        expect(texto).toContain(dato)
      expect(texto.includes('CANCELADA')).toBe(cancelada)
    }
  expect(await leer(pdfFactura(factura(false)))).toContain('SIN VALIDEZ FISCAL')
})

it('shows on the roll, too, by whom and when it was sealed', async () => {
  await tiendaDePrueba()
  const cfdi = factura(true)
  for (const texto of [
    await leer(pdfFactura(cfdi)),
    await leer(pdfTicketFactura(cfdi, { ancho: 58 })),
    await leer(pdfTicketFactura(cfdi, { ancho: 80 })),
  ]) {
    // Long seals are broken over lines, and breaks may fall anywhere. With spaces and zero-width
    // spaces taken out, the text can be searched in one piece.
    const seguido = texto.replace(/[\s\u200b]/g, '')
    // The last one is the end of the stamp's original string: the seal of the CFDI, the number of
    // the SAT certificate and the closing bars.
    for (const dato of ['Ingreso(I)', 'SPR190613I52', 'Fechatimbrado', 'SellodelSAT', 'abcdefgh12345678|3||'])
      expect(seguido.toLowerCase()).toContain(dato.toLowerCase())
  }
})

it('tells the VAT on sheet and roll, also where the XML has it in one sum', async () => {
  await tiendaDePrueba()
  // With no transferred taxes listed, only the sum is left to tell the 32.
  const cfdi = { ...factura(true), traslados: [] }
  for (const pdf of [pdfFactura(cfdi), pdfTicketFactura(cfdi, { ancho: 80 })])
    expect(await leer(pdf)).toMatch(/IVA\s+\$32\.00/)
})

it.each([
  [{ empresaNombre: 'Abarrotes Lupita' }],
  [{ empresaNombre: 'Muñoz & Hijos' }],
  [{ empresaNombre: 'Muñoz & Hijos', ticketMostrarLogoYDatosEmpresa: false }],
])('names the legal name on the roll, and just once: %j', async ajustes => {
  await tiendaDePrueba(ajustes)
  const texto = await leer(pdfTicketFactura(factura(true), { ancho: 80 }))
  // The three cases are another trade name, the same name in other letters, and the business's
  // block switched off. Case is ignored, so "Muñoz & Hijos" beside "MUÑOZ & HIJOS" would count as
  // two; no match at all fails, too.
  expect(texto.match(/muñoz & hijos/gi)).toHaveLength(1)
})

it('leads to the page that verifies it, whatever stands in an RFC', () => {
  const { searchParams } = new URL(urlVerificacionSat(factura(true)))
  // An ampersand left bare in the address would cut the RFC to "M" and start a new parameter. `tt`
  // has six decimals, and `fe` is the last eight characters of the seal: abcdefgh12345678 gives
  // 12345678.
  expect(Object.fromEntries(searchParams)).toEqual({
    id: '816210c0-1188-4799-a745-78debe58aae4',
    re: 'M&H850101AB1',
    rr: 'COSC8001137NA',
    tt: '232.000000',
    fe: '12345678',
  })
  expect(urlVerificacionSat(factura(false))).toBe('')
})

it('has a code that can be read, of the 2.75 cm that the tax authority asks for', async () => {
  await tiendaDePrueba()
  const wasm = new URL(import.meta.resolve('zxing-wasm/reader/zxing_reader.wasm'))
  // Copied into an array of its own, since the buffer behind a Node Buffer can be larger than the
  // file.
  const { buffer } = new Uint8Array(await readFile(wasm))
  // Handing over the bytes keeps the reader from loading its module over the network.
  await prepareZXingModule({ overrides: { wasmBinary: buffer }, fireImmediately: true })
  const cfdi = factura(true)
  // Four dots for each millimetre of a letter's 216.
  const [hoja] = await dibujarPaginas(await pdfFactura(cfdi), { ancho: 864 })
  const { ancho: width, alto: height, rgba: data } = hoja!
  const [codigo] = await readBarcodes({ width, height, data, colorSpace: 'srgb' } as ImageData, {
    formats: ['QRCode'],
    tryHarder: true,
  })
  expect(codigo?.text).toBe(urlVerificacionSat(cfdi))
  const { topLeft, topRight } = codigo!.position
  // Four dots per millimetre are 40 per centimetre, so 110 dots are 2.75 cm. One decimal allows
  // less than 0.05 cm of difference, which is 2 dots.
  expect((topRight.x - topLeft.x) / 40).toBeCloseTo(2.75, 1)
})
