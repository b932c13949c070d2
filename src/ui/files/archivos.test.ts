/*
 * Checks that spreadsheets, separated text and XML come out as the expected rows of text, and that
 * unsuitable files are refused with the right code. Workbooks are either written by `escribirXlsx`
 * and read back, or zipped by `libro` from bits of XML, which allows forms that the writer might
 * not produce. Most cases pass through `leerTabla`, which is given the bytes and a file name. The
 * cases build their own input and share only constants and helpers, so their order doesn't matter.
 */
import { strToU8, unzipSync, zipSync } from 'fflate'
import { describe, expect, it, test } from 'vitest'
import { ArchivoIlegible } from './ArchivoIlegible'
import { celdaCsv, escribirCsv } from './escribirCsv'
import { escribirXlsx, letrasColumna } from './escribirXlsx'
import { hojasPlantilla } from './importacion'
import { extensionArchivo, leerTabla } from './leerTabla'
import { textoNumerico } from './leerXlsx'
import { decodificarXml, leerXml } from './leerXml'
import { detectarSeparador, leerTextoSeparado } from './textoSeparado'

/**
 * Gives the code of a refusal, any other error as it is, and undefined when nothing was thrown.
 * The last two never equal an expected code, so both fail the test.
 */
const codigoDe = (leer: () => unknown) => {
  try {
    leer()
  } catch (error) {
    return error instanceof ArchivoIlegible ? error.codigo : error
  }
}

/**
 * The order matters: "Hoja1" is first, "productos" second, and the ids lead through `RELACIONES`
 * to their files.
 */
const LIBRO =
  '<workbook><sheets><sheet name="Hoja1" r:id="a"/><sheet name="productos" r:id="b"/></sheets></workbook>'
/**
 * Shows both ways to write a target: the first counts from `xl/` and means `xl/worksheets/1.xml`,
 * the second is absolute and means `xl/otra.xml`. Cases that supply just the latter expect it to
 * be read although the first sheet has no file.
 */
const RELACIONES =
  '<Relationships><Relationship Id="a" Target="worksheets/1.xml"/><Relationship Id="b" Target="/xl/otra.xml"/></Relationships>'
/**
 * What is passed in is spread last, so a case can add parts or replace the two given here.
 */
const libro = (hojas: Record<string, string>) =>
  zipSync(
    Object.fromEntries(
      Object.entries({ 'xl/workbook.xml': LIBRO, 'xl/_rels/workbook.xml.rels': RELACIONES, ...hojas }).map(
        ([nombre, xml]) => [nombre, strToU8(xml)],
      ),
    ),
  )
const hoja = (filas: string) => `<worksheet><sheetData>${filas}</sheetData></worksheet>`

describe('a workbook', () => {
  it('is read as its writer wrote it, the preferred sheet first', () => {
    const filas = [
      ['nombre', 'precio', ''],
      ['Galleta <"surtida"> & más', 15.5, '=1+1'],
    ]
    // Covers names that need changing: colon and slash become spaces, and "PRODUCTOS", which
    // differs from "Productos" only in case, gets a 2.
    const bytes = escribirXlsx([
      { nombre: 'Ventas: marzo/abril', filas: [['otra']] },
      { nombre: 'Productos', filas, anchosColumna: [30] },
      { nombre: 'PRODUCTOS', filas: [] },
    ])
    // Neither the capitals of the extension nor those of the sheet name may matter. The formula
    // was given as text and has to return as that text.
    expect(leerTabla(bytes, 'Lista.XLSX', { hoja: 'productos' })).toEqual([
      ['nombre', 'precio', ''],
      ['Galleta <"surtida"> & más', '15.5', '=1+1'],
    ])
    const xml = new TextDecoder().decode(unzipSync(bytes)['xl/workbook.xml'])
    expect(Array.from(xml.matchAll(/name="([^"]*)"/g), ([, nombre]) => nombre)).toEqual([
      'Ventas  marzo abril',
      'Productos',
      'PRODUCTOS 2',
    ])
  })

  it('to be filled in shows its headers whole', () => {
    const columna = { etiqueta: '', otros: [], ayuda: '', ejemplo: 'Galleta surtida con chispas' }
    // `cantidad_min_mayoreo` has 20 characters against 2 of its example, and 20 + 3 is 23.
    // `nombre` has 6 against 27 of its example, and 27 + 3 is 30.
    const columnas = { cantidad_min_mayoreo: { ...columna, ejemplo: 10 }, nombre: columna }
    const [hoja] = hojasPlantilla({ hoja: 'Productos', uno: 'artículo', columnas, notas: [] })
    expect(hoja!.anchosColumna).toEqual([23, 30])
  })

  it('keeps rows and columns where the sheet has them', () => {
    // Row 2 skips B, which must come back empty, and its last cell has no reference, so it follows
    // C as D. Rows 1, 3 and 4 come back as empty rows. BI5, in the 61st column, is not in the
    // result, and the formatted cell in the last row must not add a million rows.
    const celdas = [
      '<row r="2"><c r="A2" t="s"><v>0</v></c><c r="C2"><v>12.0</v></c><c><v>7501001112223</v></c></row>',
      '<row r="5"><c r="A5" t="str"><f>A1</f><v></v></c><c r="BI5"><v>9</v></c><c r="B5" t="b"><v>true</v></c></row>',
      // Formatted, and empty.
      '<row r="1048576"><c r="A1048576" s="1"/></row>',
    ]
    // The runs "Gal" and "leta" are one text; the phonetic hint in `rPh` doesn't belong to it.
    const textos = '<sst><si><r><t>Gal</t></r><r><t>leta</t></r><rPh><t>x</t></rPh></si></sst>'
    // The sheet asked for holds nothing but a blank, so the rows are expected from the other one.
    const bytes = libro({
      'xl/otra.xml': hoja('<row r="1"><c r="A1"><v> </v></c></row>'),
      'xl/worksheets/1.xml': hoja(celdas.join('')),
      'xl/sharedStrings.xml': textos,
    })
    expect(leerTabla(bytes, 'a.xlsx', { hoja: 'Productos' })).toEqual([
      [],
      ['Galleta', '', '12', '7501001112223'],
      [],
      [],
      ['=formula', '0'],
    ])
  })

  it('shows codes and days as the spreadsheet does', () => {
    // The 14 under `cellStyleXfs` is a trap: the `s` of a cell counts within `cellXfs`. The quoted
    // "día" and "y" are plain letters of a format, so the "y" must not turn an amount into a date.
    const estilos = `<styleSheet><numFmts><numFmt numFmtId="164" formatCode="0000000000000"/>
      <numFmt numFmtId="165" formatCode="[$-80A]&quot;día&quot; d/mmm"/><numFmt numFmtId="166" formatCode="&quot;y&quot;#,##0.00"/></numFmts>
      <cellStyleXfs><xf numFmtId="14"/></cellStyleXfs>
      <cellXfs><xf numFmtId="0"/><xf numFmtId="164"/><xf numFmtId="14"/><xf numFmtId="165"/><xf numFmtId="166"/><xf numFmtId="22"/></cellXfs></styleSheet>`
    // Pairs of style and value. Style 1 has 13 digits and fills 36000291452 up to 0036000291452;
    // 46082 is a day under styles 2 and 3 and a plain number under 0; 46082.5 loses its half day.
    const celdas = [
      [1, '36000291452'],
      [2, '46082'],
      [3, '46082'],
      [4, '12.5'],
      [0, '46082'],
      [5, '46082.5'],
    ].map(([estilo, valor]) => `<c s="${estilo}"><v>${valor}</v></c>`)
    const bytes = libro({ 'xl/otra.xml': hoja(`<row>${celdas.join('')}</row>`), 'xl/styles.xml': estilos })
    expect(leerTabla(bytes, 'a.xlsx')).toEqual([
      ['0036000291452', '01/03/2026', '01/03/2026', '12.5', '46082', '01/03/2026'],
    ])
  })

  it('is read with a prefix before each name, and keeps the errors of its cells', () => {
    // The second cell has both a formula and an error; the error is what has to come back.
    const celdas =
      '<x:row r="1"><x:c r="A1" t="inlineStr"><x:is><x:t>Clavo</x:t></x:is></x:c><x:c r="B1" t="e"><x:f>1/0</x:f><x:v>#DIV/0!</x:v></x:c></x:row>'
    const conPrefijo = `<x:worksheet><x:sheetData>${celdas}</x:sheetData></x:worksheet>`
    expect(leerTabla(libro({ 'xl/otra.xml': conPrefijo }), 'a.xlsx')).toEqual([['Clavo', '#DIV/0!']])
  })

  // A text that merely looks like a number, such as a date, passes unchanged, and 1e+30 stays as
  // written, whereas 2.5e-3 is written out as 0.0025.
  test.each([
    ['12.0', '12'],
    ['1.0E+15', '1000000000000000.0'],
    ['1.5E-7', '0.'],
    ['2.5e-3', '0.0025'],
    ['2024-01-01', '2024-01-01'],
    ['1e+30', '1e+30'],
  ])('%s is %s', (escrito, leido) => expect(textoNumerico(escrito)).toBe(leido))
})

// Name and content both count: the same opening bytes are a broken workbook under `.xlsx` and a
// binary file under `.csv`, and a single zero byte is enough to make a text binary.
test.each([
  ['lista.xls', [1, 2, 3], 'xls_no_soportado'],
  ['lista.csv', [0xd0, 0xcf, 0x11, 0xe0, 0], 'xls_no_soportado'],
  ['lista.xlsx', [1, 2, 3, 4], 'archivo_no_xlsx'],
  ['lista.xlsx', [0x50, 0x4b, 3, 4, 9, 9], 'xlsx_invalido'],
  ['lista.csv', [0x50, 0x4b, 3, 4], 'archivo_binario'],
  ['lista.csv', [65, 0, 66], 'archivo_binario'],
  ['lista', [65], 'extension_no_permitida'],
])('%s with %j is refused as %s', (nombre, bytes, codigo) => {
  expect(codigoDe(() => leerTabla(Uint8Array.from(bytes), nombre))).toBe(codigo)
})

it('refuses what would fill the memory once unpacked, without unpacking it', () => {
  // 210 million spaces pack into less than 300,000 bytes, so the size of the file gives no hint;
  // the unpacked size has to be considered.
  const bomba = libro({ 'xl/otra.xml': ' '.repeat(210_000_000) })
  expect(bomba.length).toBeLessThan(300_000)
  expect(codigoDe(() => leerTabla(bomba, 'a.xlsx'))).toBe('xlsx_demasiado_grande')
})

it('refuses more rows than an import takes, whatever file they are in', () => {
  // 50,101 short rows, once as a workbook and once as text: both must end in the same code.
  const lleno = '<row><c t="str"><v>a</v></c></row>'.repeat(50_101)
  const archivos = { 'a.xlsx': libro({ 'xl/otra.xml': hoja(lleno) }), 'a.csv': strToU8('a\n'.repeat(50_101)) }
  for (const [nombre, bytes] of Object.entries(archivos))
    expect(codigoDe(() => leerTabla(bytes, nombre))).toBe('demasiadas_filas')
})

// The same letter in two encodings. A name that no decoder knows must not fail: the bytes are then
// read as UTF-8.
it.each([
  ['ISO-8859-1', [0xf1]],
  ['UTF-8', [0xc3, 0xb1]],
  ['lo-que-sea', [0xc3, 0xb1]],
])('reads XML in the letters that it names: %s', (letras, ene) => {
  const inicio = new TextEncoder().encode(`<?xml version="1.0" encoding="${letras}"?>`)
  expect(decodificarXml(Uint8Array.from([...inicio, ...ene]))).toMatch(/ñ$/)
})

describe('a text file', () => {
  it('is read in the letters that Excel for Windows writes, too', () => {
    // 0xf1 followed by "o" is not valid UTF-8, so the reader has to fall back on the Windows
    // letters.
    expect(leerTabla(Uint8Array.from([0x6e, 0x69, 0xf1, 0x6f]), 'a.txt')).toEqual([['niño']])
    expect(extensionArchivo('lista.')).toBe('')
    // "Texto Unicode (*.txt)"
    const utf16 = Uint8Array.from([0xff, 0xfe, 0xf1, 0, 9, 0, 0x31, 0])
    // After the two bytes of the mark, each pair is one character, low byte first: ñ, a tab, and
    // 1. The tab parts them into two cells.
    expect(leerTabla(utf16, 'a.txt')).toEqual([['ñ', '1']])
  })

  // The more frequent one wins, a tie or no separator at all gives the comma, and what stands in
  // quotes doesn't count. In the last case the two commas of the title must not outweigh the table
  // below it.
  test.each([
    ['a;b;c,d', ';'],
    ['a,b;c', ','],
    ['"a;b";c\td\te', '\t'],
    ['a', ','],
    ['Lista de precios, mayo, 2026\n\nNombre;Precio\nClavo;12,50\nTuerca;3', ';'],
  ])('%j is parted by %j', (linea, separador) => expect(detectarSeparador(linea)).toBe(separador))

  // A quote opens a quoted cell only at its start, so the inch marks stay as they are. Within
  // quotes, a doubled one is a single quote, and commas and line breaks are text. A comma at the
  // end of a line adds an empty cell, an empty line an empty row, a final line break nothing.
  test.each([
    ['a,"b ""c"", d\ne",\r\n\nf', [['a', 'b "c", d\ne', ''], [], ['f']]],
    [
      'Tubo 1/2" PVC,5\nCodo 3/4",6',
      [
        ['Tubo 1/2" PVC', '5'],
        ['Codo 3/4"', '6'],
      ],
    ],
    ['a\n', [['a']]],
    ['', []],
  ])('%j', (texto, filas) => expect(leerTextoSeparado(texto)).toEqual(filas))

  it('comes back as it was written, and runs no formula', () => {
    // A text that a spreadsheet would run gets an apostrophe in front. The number -5 and the
    // `cifra` go without, since they are given as figures; the text "-5" below does get one.
    const bytes = escribirCsv([['=SUM(A1)', 'Calle 1, "B"', -5, { cifra: '-12.50' }]])
    // The mark of UTF-8 comes first; reading the file back must not leave it in the first cell.
    expect([...bytes.slice(0, 3)]).toEqual([0xef, 0xbb, 0xbf])
    expect(leerTabla(bytes, 'a.csv')).toEqual([["'=SUM(A1)", 'Calle 1, "B"', '-5', '-12.50']])
    expect(celdaCsv('-5')).toBe("'-5")
  })
})

// Indexes start at 0. There are 26 names of one letter and 676 of two, 702 in all, so 701 is the
// last with two and 702 the first with three.
test.each([
  [0, 'A'],
  [25, 'Z'],
  [27, 'AB'],
  [701, 'ZZ'],
  [702, 'AAA'],
])('column %i is %s', (indice, letras) => expect(letrasColumna(indice)).toBe(letras))

it('expands no entities that a document brings along', () => {
  // `&amp;lt;` is decoded once, to `&lt;`, and not again to a bracket. The entity declared in the
  // document stays as written, and the CDATA joins the text around it.
  const xml = '<!DOCTYPE a [<!ENTITY b "bbbb">]><a c="&amp;lt;">&b;<![CDATA[<d>]]></a>'
  expect(leerXml(xml).hijos).toEqual([{ nombre: 'a', atributos: { c: '&lt;' }, hijos: [], texto: '&b;<d>' }])
})
