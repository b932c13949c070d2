/*
 * Checks labels in the form in which they leave the program: printer commands are compared as
 * text, while PDF pages are read back as text or drawn as pictures and decoded by a barcode
 * reader. Small helpers build a label or a setup from a sample plus the few values a case changes.
 * The reader has to be loaded before a picture is decoded, and what it finds comes back as one
 * object keyed by format. The cases go from bare bars to the labels of drawers, and dwell on sizes
 * where something has to shrink or be left out.
 */
import { readFile } from 'node:fs/promises'
import { beforeAll, describe, expect, it } from 'vitest'
import { prepareZXingModule, readBarcodes } from 'zxing-wasm/reader'
import { dibujarPaginas } from '#business/paper/lector'
import { leerPdf, tiendaDePrueba } from '#features/documents/pruebas'
import { type AjustesEtiquetaGaveta, leerAjustesEtiquetaGaveta } from './AjustesEtiquetaGaveta'
import { barras128 } from './barras128'
import { type ConfigEtiquetas, leerConfigEtiquetas } from './ConfigEtiquetas'
import { GAVETA_MUESTRA } from './EtiquetaGaveta'
import { ETIQUETA_PRUEBA, type EtiquetaParaImprimir } from './EtiquetaParaImprimir'
import { documentoPdfEtiquetas, llevaBarrasPdf } from './pdfEtiquetas'
import { generarPdfEtiquetasGaveta } from './pdfGavetas'
import { llevaBarrasTspl, programasEtiquetas, programaTspl } from './programaTspl'

/**
 * The changes are laid over the defaults after those were read, so they aren't checked: a case
 * gets a size such as 10 × 5 mm exactly as written.
 */
const config = (cambios: Partial<ConfigEtiquetas> = {}): ConfigEtiquetas => ({
  ...leerConfigEtiquetas({}),
  ...cambios,
})
const completa = { incluirPrecio: true, incluirCodigoBarras: true }
const etiqueta = (cambios: Partial<EtiquetaParaImprimir>) => ({ ...ETIQUETA_PRUEBA, ...cambios })

beforeAll(async () => {
  const wasm = new URL(import.meta.resolve('zxing-wasm/reader/zxing_reader.wasm'))
  // The copy has a buffer of exactly the module's length; a Node buffer may be a view of a larger
  // one.
  const { buffer } = new Uint8Array(await readFile(wasm))
  // With the bytes at hand the reader needn't fetch them, and fireImmediately makes the wait last
  // until the module is ready.
  await prepareZXingModule({ overrides: { wasmBinary: buffer }, fireImmediately: true })
})

/** What a scanner reads on a picture. */
async function escanear(ancho: number, alto: number, rgba: Uint8ClampedArray) {
  const leidos = await readBarcodes(
    { width: ancho, height: alto, data: rgba, colorSpace: 'srgb' } as ImageData,
    {
      formats: ['Code128', 'QRCode'],
      tryHarder: true,
    },
  )
  // A second code of the same format would replace the first, but one of an unexpected format
  // makes the comparison fail. Blanks at either end don't count.
  return Object.fromEntries(leidos.map(({ format, text }) => [format, text.trim()]))
}

// The number is the width in modules. Start, check and stop take 11 + 11 + 13 = 35, each symbol
// between them 11. Thirteen digits are six pairs, a change of alphabet and one digit: 8 × 11 + 35
// = 123. A 0 leaves the width unchecked and asks only that the code can be read.
it.each([
  ['7501234567890', 123],
  ['12345678', 79],
  ['12', 46],
  ['A1', 57],
  ['ABC-12345-z', 0],
  ['AB1234567CD', 0],
  ['1234A', 0],
  ['~ {x}', 0],
])('draws %s so that a scanner reads it', async (codigo, total) => {
  const barras = barras128(codigo)!
  if (total) expect(barras.total).toBe(total)
  // One pixel for each module, with ten white ones on either side: a scanner needs that quiet zone
  // to find the ends.
  const ancho = barras.total + 20
  const rgba = new Uint8ClampedArray(ancho * 40 * 4).fill(255)
  for (let y = 0; y < 40; y++) {
    let x = 10
    // Widths alternate between bar and gap, beginning with a bar, so the even ones are black.
    // Three of the four bytes of a pixel are cleared; the fourth, its opacity, stays at 255.
    for (const [i, grueso] of barras.anchos.entries())
      for (let n = 0; n < grueso; n++, x++)
        if (i % 2 === 0) rgba.fill(0, (y * ancho + x) * 4, (y * ancho + x) * 4 + 3)
  }
  expect(await escanear(ancho, 40, rgba)).toEqual({ Code128: codigo })
})

describe('a label for a label printer', () => {
  it('is the same as ever', () => {
    // The whole program, so a shift by one dot fails. At 8 dots to the millimetre the label is 400
    // × 200. The QR has 29 modules of 5 dots, which puts the texts at 12 + 145 + 12 = 169. Its 31
    // characters and 11 blanks make 42, as many bytes as that size holds at level M.
    expect(programaTspl(ETIQUETA_PRUEBA, config(completa)).split('\n')).toEqual([
      'SIZE 50 mm,25 mm',
      'GAP 2 mm,0',
      'DIRECTION 1',
      'REFERENCE 0,0',
      'DENSITY 8',
      'SPEED 4',
      'CODEPAGE 1252',
      'CLS',
      `QRCODE 12,28,M,5,A,0,M2,S0,"PRUEBA ETIQUETA ÑANDÚ|PRUEBA-01${' '.repeat(11)}"`,
      'TEXT 169,12,"3",0,1,1,"PRUEBA"',
      'TEXT 169,47,"2",0,1,1,"PRUEBA-01"',
      'TEXT 169,74,"3",0,1,1,"$123.45"',
      'BARCODE 169,124,"128",40,1,0,1,2,"7501234567890"',
      'PRINT 1,1',
      '',
      '',
    ])
  })

  // Each row has its name, the changes to the setup, the changes to the label and the pieces the
  // program must contain. The pieces are bits of commands, so a row fixes the font or the module
  // size without the rest of the line.
  it.each<[string, Partial<ConfigEtiquetas>, Partial<EtiquetaParaImprimir>, string[]]>([
    [
      'all of the name where nothing else stands',
      {},
      {},
      ['"PRUEBA"', '"ETIQUETA"', '"ÑANDÚ"', '"PRUEBA-01"'],
    ],
    ['a smaller QR on a small label', { anchoMm: 30, altoMm: 20 }, {}, ['QRCODE 10,22,M,4,']],
    [
      'a QR that leaves room at the highest level',
      { nivelEccQr: 'H' },
      {},
      ['QRCODE 12,26,H,4,', 'TEXT 172,'],
    ],
    ['its QR alone where nothing fits beside it', { anchoMm: 20 }, {}, ['QRCODE']],
    [
      'thick bars for a short code',
      { incluirCodigoBarras: true },
      { codigoBarras: 'A12' },
      ['"128",40,1,0,2,4,"A12"'],
    ],
    [
      'no quotes that would end a text',
      {},
      { nombre: '1" \\\x1b2|3' },
      ['"1\' / 2|3"', '"1\' / 2 3|PRUEBA-01'],
    ],
    ['inches as they were typed in a letter', {}, { nombre: 'Tubo ½”' }, ['"TUBO ½\'"', "Tubo ½'|PRUEBA-01"]],
    [
      'the barcode in the QR where there is no SKU',
      {},
      { sku: ' ' },
      ['PRUEBA ETIQUETA ÑANDÚ|7501234567890'],
    ],
    [
      'whole words on a small label',
      { anchoMm: 40 },
      { nombre: 'Detergente en polvo' },
      ['"2",0,1,1,"DETERGENTE"', '"2",0,1,1,"EN POLVO"'],
    ],
    [
      'all of a long name in smaller letters',
      { incluirPrecio: true },
      { nombre: 'Amortiguador delantero Giro Libre Ka 98-04' },
      ['"2",0,1,1,"AMORTIGUADOR"', 'KA 98-04"'],
    ],
    ['at most 500 copies', { anchoMm: 62.5 }, { copias: 800 }, ['SIZE 62.5 mm,25 mm', 'PRINT 500,1']],
  ])('has %s', (_, ajustes, cambios, partes) => {
    const programa = programaTspl(etiqueta(cambios), config(ajustes))
    for (const parte of partes) expect(programa).toContain(parte)
    // Only the row whose first piece is the bare command asks for a QR without texts; those that
    // go on with coordinates aren't meant.
    if (partes[0] === 'QRCODE') expect(programa).not.toContain('TEXT')
  })

  it('never runs into the next one, nor prints a code that is another when it is read', () => {
    const chica = config({ ...completa, anchoMm: 100, altoMm: 20 })
    // The same 100 × 20 mm label has room for bars once the price is gone: here it is the height
    // that is short, not the width.
    expect(llevaBarrasTspl(ETIQUETA_PRUEBA, chica)).toBe(false)
    expect(llevaBarrasTspl(ETIQUETA_PRUEBA, { ...chica, incluirPrecio: false })).toBe(true)
    // A letter beyond ASCII, a quote, a backslash and an empty code: each leaves the label without
    // bars, rather than with bars that say something else.
    for (const codigoBarras of ['AÑO-1', 'A"1', 'A\\1', ''])
      expect(llevaBarrasTspl(etiqueta({ codigoBarras }), config(completa))).toBe(false)
    // The third text is picked out, so at 5 mm of height there may be two at most. A match without
    // results is null, hence the empty list.
    const [, , sku] = programaTspl(ETIQUETA_PRUEBA, config({ altoMm: 5 })).match(/^TEXT .*$/gm) ?? []
    expect(sku).toBeUndefined()
  })

  it('never cuts a price: it gets smaller, or isn’t there', () => {
    // Gives the price as printed, with its sign, or undefined where no quoted text begins with
    // one.
    const precioEn = (precio: number, anchoMm: number) =>
      /"(\$.*)"/.exec(
        programaTspl({ ...ETIQUETA_PRUEBA, precio }, config({ anchoMm, altoMm: 20, incluirPrecio: true })),
      )?.[1]
    // As the label narrows, the price first loses its empty cents and then goes altogether; no
    // width may show a part of the figure.
    expect([45, 30, 24].map(ancho => precioEn(12_500, ancho))).toEqual(['$12,500.00', '$12,500', undefined])
    // Cents that aren't zero are kept.
    expect(precioEn(12_500.5, 50)).toBe('$12,500.50')
    const conCodigo = (sku: string) => programaTspl(etiqueta({ sku }), config({ anchoMm: 30, altoMm: 20 }))
    // Nine characters still fit in the smallest font used here. Sixteen don't, and are left out
    // whole. The quote before ELE matters: inside the QR the SKU follows a bar, and may stay
    // there.
    expect(conCodigo('ELE-00014')).toContain('"1",0,1,1,"ELE-00014"')
    expect(conCodigo('ELE-00014-AZUL-2')).not.toContain('"ELE')
  })

  it('is one block for each article, in the alphabet of the printer', () => {
    // The second label asks for no copies, so it must not leave an empty block behind.
    const [uno, ...otros] = programasEtiquetas(
      [etiqueta({ nombre: 'Ñ€' }), etiqueta({ copias: 0 })],
      config(),
    )
    expect(otros).toEqual([])
    // Latin-1 turns each byte into one character: Ñ has to be a single byte, not the two of UTF-8,
    // and the euro sign comes out as a question mark.
    expect(Buffer.from(uno!).toString('latin1')).toContain('"Ñ?"')
  })
})

describe('labels as a PDF', () => {
  it.each<[string, Partial<ConfigEtiquetas>]>([
    ['of the usual size', {}],
    ['with the largest QR', { nivelEccQr: 'H', anchoMm: 70, altoMm: 30 }],
  ])('%s are read by a scanner as they come out of a label printer', async (_, ajustes) => {
    await tiendaDePrueba()
    const de = config({ ...completa, ...ajustes })
    // Eight pixels to the millimetre, the grid on which the PDF places its bars and modules: 50 mm
    // become 400 pixels. At another width the edges would fall between pixels.
    const [pagina] = await dibujarPaginas(await documentoPdfEtiquetas([ETIQUETA_PRUEBA], de), {
      ancho: de.anchoMm * 8,
    })
    expect(await escanear(pagina!.ancho, pagina!.alto, pagina!.rgba)).toEqual({
      Code128: '7501234567890',
      QRCode: 'PRUEBA ETIQUETA ÑANDÚ|PRUEBA-01',
    })
  })

  it('have a page each, of their size, with what fits', async () => {
    await tiendaDePrueba()
    const larga = etiqueta({ nombre: 'TORNILLO '.repeat(20), copias: 2 })
    // From a label with hardly any room to one with plenty: a text that overflowed would show up
    // as an extra page.
    for (const [anchoMm, altoMm] of [
      [50, 25],
      [30, 20],
      [10, 5],
      [200, 200],
    ] as const) {
      const de = config({ ...completa, anchoMm, altoMm })
      const paginas = await leerPdf(await documentoPdfEtiquetas([larga, ETIQUETA_PRUEBA], de))
      // Two copies and one more label make three pages. Sizes are compared in whole points: 50 mm
      // × 2.8346 is 141.73, so 142.
      expect(paginas.map(({ ancho, alto }) => [Math.round(ancho), Math.round(alto)])).toEqual(
        Array(3).fill([Math.round(anchoMm * 2.8346), Math.round(altoMm * 2.8346)]),
      )
    }
    const chica = config({ ...completa, anchoMm: 30, altoMm: 20 })
    // The QR ends at dot 126 of 240. The 114 that are left can't hold the 123 modules of this
    // code, even at one dot each.
    expect(llevaBarrasPdf(ETIQUETA_PRUEBA, chica)).toBe(false)
    const balata = etiqueta({ nombre: 'Balata delantera Kaizen Parts Vento', sku: 'REF-00003' })
    const [pagina] = await leerPdf(await documentoPdfEtiquetas([balata], chica))
    // The word has to be there in one piece, not broken over two lines.
    expect(pagina!.texto).toContain('DELANTERA')
  })

  it('have the end of a name, which tells one package from another', async () => {
    await tiendaDePrueba()
    const mole = etiqueta({ nombre: 'Mole poblano San Lázaro 500 g' })
    // The narrower label has to keep the last words too, by smaller letters if need be.
    for (const anchoMm of [50, 40]) {
      const [pagina] = await leerPdf(await documentoPdfEtiquetas([mole], config({ ...completa, anchoMm })))
      expect(pagina!.texto).toContain('500 G')
    }
  })
})

describe('the label of a drawer', () => {
  // These values go through the reader on purpose, and some are of the wrong type or out of range.
  // The case below shows what becomes of them: the text 70 is taken as a number, a height of 200
  // falls back to 30, and the text true doesn't switch the price on.
  const ajustes = leerAjustesEtiquetaGaveta({ anchoMm: '70', altoMm: 200, mostrarPrecioPublico: 'true' })
  // One drawer must give exactly one page, whatever its texts, so each case that uses this checks
  // for overflow as well.
  const textoDe = async (cambios: Partial<AjustesEtiquetaGaveta>, de = GAVETA_MUESTRA) => {
    await tiendaDePrueba()
    const [pagina, ...otras] = await leerPdf(
      await generarPdfEtiquetasGaveta([de], { ...ajustes, ...cambios }),
    )
    expect(otras).toEqual([])
    return pagina!.texto
  }

  it('says what the shop wants it to', async () => {
    expect(ajustes).toMatchObject({ anchoMm: 70, altoMm: 30, mostrarPrecioPublico: false })
    const todo = await textoDe({ altoMm: 40, mostrarPrecioPublico: true })
    for (const parte of [
      'FRITEC · GP-1593',
      'OEM: D1060',
      'NISSAN VERSA',
      '4 barrenos',
      'P2-A4-N3-G12',
      '$485.00',
    ])
      expect(todo).toContain(parte)
    // A price of zero counts as none, even where prices are switched on.
    expect(
      await textoDe({ mostrarPrecioPublico: true }, { ...GAVETA_MUESTRA, precioPublico: 0 }),
    ).not.toContain('$')
    const poco = await textoDe({
      mostrarCodigoFabricante: false,
      mostrarUbicacion: false,
      mostrarMedida: false,
    })
    // Compared as a whole: with the other texts switched off, only the description may be left.
    expect(poco).toBe('BALATA DELANTERA CERÁMICA')
  })

  it('is read by a scanner as it comes out of a label printer', async () => {
    await tiendaDePrueba()
    const [pagina] = await dibujarPaginas(await generarPdfEtiquetasGaveta([GAVETA_MUESTRA], ajustes), {
      ancho: ajustes.anchoMm * 8,
    })
    expect(await escanear(pagina!.ancho, pagina!.alto, pagina!.rgba)).toEqual({ QRCode: 'REABASTO|GP-1593' })
  })

  it.each([
    [30, 15],
    [40, 20],
    [50, 25],
  ])('tells what lies where, and for how much, on %d × %d mm', async (anchoMm, altoMm) => {
    // A long place and a price of five figures compete for the foot of the label. At 30 mm the QR
    // gives way; at 40 mm it stays, with 62.9 points beside it.
    const g = { ...GAVETA_MUESTRA, ubicacion: 'P12-A14-N3-G120', precioPublico: 12_485 }
    const texto = await textoDe({ anchoMm, altoMm, mostrarPrecioPublico: true }, g)
    for (const parte of ['FRITEC · GP-1593', 'P12-A14-N3-G120', '$12,485.00']) expect(texto).toContain(parte)
  })

  it('keeps to its page, however much there is to say', async () => {
    const larga = {
      ...GAVETA_MUESTRA,
      descripcion: 'BALATA '.repeat(40),
      ubicacion: 'PASILLO CENTRAL-ANAQUEL 12-N3',
    }
    // The foot is set aside before the description gets its lines, so forty words can't push the
    // price out.
    expect(await textoDe({ anchoMm: 25, altoMm: 15, mostrarPrecioPublico: true }, larga)).toContain('$485.00')
  })
})
