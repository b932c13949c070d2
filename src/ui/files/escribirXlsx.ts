/*
 * Builds an .xlsx workbook in memory: each part is put together as an XML string, and all of them
 * are zipped into one byte array. `escribirXlsx` settles the sheet names first, then has `xmlHoja`
 * write the cells of each sheet and `xmlEstilos` the one style table that they share. Cells point
 * into that table by number, so the order of `FORMATOS`, the numbers given in `xmlHoja` and the
 * list in `xmlEstilos` must agree. Texts stand in the cells themselves, so there is no table of
 * shared strings.
 */
import { strToU8, zipSync } from 'fflate'

export const TIPO_XLSX = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet'

/** How a column shows its numbers and days; a `Date` becomes a day that Excel can sort. */
const FORMATOS = { dinero: 4, fecha: 14, fechaHora: 22 } as const
export type FormatoXlsx = keyof typeof FORMATOS

/** An amount of money in a column that holds other things, too. */
export class DineroXlsx {
  constructor(readonly monto: number) {}
}

export interface HojaXlsx {
  readonly nombre: string
  /** The first one is the header. Numbers are numbers, anything else is text and never a formula. */
  readonly filas: readonly (readonly unknown[])[]
  /** In letters, from the first column on. */
  readonly anchosColumna?: readonly number[]
  /**
   * One for each column, in order; undefined leaves it plain. Header cells and strings take no
   * notice of it.
   */
  readonly formatos?: readonly (FormatoXlsx | undefined)[]
}

const OFICINA = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships'
const PAQUETE = 'http://schemas.openxmlformats.org/package/2006'
const LIBRO = 'http://schemas.openxmlformats.org/spreadsheetml/2006/main'
const TIPO_PARTE = 'application/vnd.openxmlformats-officedocument.spreadsheetml'

// biome-ignore lint/suspicious/noControlCharactersInRegex: XML can't hold them
const CONTROL = /[\x00-\x08\x0b\x0c\x0e-\x1f]/g
const ENTIDADES: Record<string, string> = { '&': '&amp;', '"': '&quot;', '<': '&lt;', '>': '&gt;' }
const escaparXml = (texto: string): string =>
  texto.replace(CONTROL, '').replace(/[&"<>]/g, letra => ENTIDADES[letra]!)

/** 0 is "A", 27 is "AB". */
export function letrasColumna(indice: number): string {
  // For 27 `resto` is 1, so `letrasColumna(0)` puts "A" in front, and 27 % 26 = 1 adds "B". One is
  // taken off because these letters have no zero: 26 is "AA", not "BA".
  const resto = Math.floor(indice / 26)
  return (resto ? letrasColumna(resto - 1) : '') + String.fromCharCode(65 + (indice % 26))
}

const LARGO_HOJA = 31

/** Excel takes no more letters, and none of these. What stands in brackets goes first. */
function nombreHoja(nombre: string): string {
  const limpio = nombre.replace(/[[\]:*?/\\]/g, ' ').trim()
  // Only a name that is too long loses its brackets, from the first one to the end; a short one
  // keeps them.
  const corto = limpio.length > LARGO_HOJA ? limpio.replace(/\s*\(.*$/, '') : limpio
  // The cut may end on a blank, hence the second trim. A name of which nothing is left becomes
  // "Hoja".
  return corto.slice(0, LARGO_HOJA).trim() || 'Hoja'
}

/** Excel repairs, and so distrusts, a workbook in which two have the same. */
function nombresDeHojas(hojas: readonly HojaXlsx[]): string[] {
  const usados = new Set<string>()
  return hojas.map(({ nombre }) => {
    const suyo = nombreHoja(nombre)
    let unico = suyo
    // Names are compared in lower case, as Excel does: after "Ventas", "ventas" becomes "ventas
    // 2". The base is shortened by the length of the suffix, to 29 letters for " 2" and 28 for "
    // 10", so the result never exceeds 31.
    for (let n = 2; usados.has(unico.toLowerCase()); n++)
      unico = `${suyo.slice(0, LARGO_HOJA - ` ${n}`.length)} ${n}`
    usados.add(unico.toLowerCase())
    return unico
  })
}

/** Days since the end of 1899, in local time. */
const diaExcel = (fecha: Date) => (fecha.getTime() - fecha.getTimezoneOffset() * 60_000) / 86_400_000 + 25_569

/**
 * Used for column widths: 12 is written "12.0", and 12.5 stays as it is.
 */
const textoReal = (numero: number) => (Number.isInteger(numero) ? `${numero}.0` : String(numero))

function xmlHoja({ filas, anchosColumna = [], formatos = [] }: HojaXlsx): string {
  const estilos = Object.keys(FORMATOS)
  const celda = (valor: unknown, columna: number, fila: number) => {
    // An amount brings its own format, whatever its column has.
    const formato = valor instanceof DineroXlsx ? 'dinero' : formatos[columna]
    // Place in `cellXfs`: 0 is plain, 1 the bold header, then `FORMATOS` in its order, so "dinero"
    // is 2, "fecha" 3 and "fechaHora" 4. `fila` counts from 1 here.
    const estilo = fila === 1 ? 1 : formato && typeof valor !== 'string' ? 2 + estilos.indexOf(formato) : 0
    const inicio = `<c r="${letrasColumna(columna)}${fila}"${estilo ? ` s="${estilo}"` : ''}`
    // Days turn into their serial number: noon of January 1, 1970, local time, is 25569.5.
    const numero = valor instanceof Date ? diaExcel(valor) : valor instanceof DineroXlsx ? valor.monto : valor
    // NaN and the infinities can't stand in a numeric cell, so they go on as text; an invalid date
    // does, too.
    if (typeof numero === 'number' && Number.isFinite(numero)) return `${inicio}><v>${numero}</v></c>`
    // Null and undefined become an empty text, while 0 and false keep theirs.
    const texto = escaparXml(String(valor ?? ''))
    return `${inicio} t="inlineStr"><is><t xml:space="preserve">${texto}</t></is></c>`
  }
  const columnas = anchosColumna.map(
    (ancho, i) => `<col min="${i + 1}" max="${i + 1}" width="${textoReal(ancho)}" customWidth="1"/>`,
  )
  const renglones = filas.map(
    (fila, i) => `<row r="${i + 1}">${fila.map((valor, c) => celda(valor, c, i + 1)).join('')}</row>`,
  )
  // `cols` has to stand before `sheetData`, and is left out when there are no widths, as an empty
  // one isn't valid.
  return `<worksheet xmlns="${LIBRO}">${columnas.length ? `<cols>${columnas.join('')}</cols>` : ''}<sheetData>${renglones.join('')}</sheetData></worksheet>`
}

function xmlEstilos(hojas: readonly HojaXlsx[]): string {
  // The styles are shared by the whole workbook, so one sheet with a format or an amount brings in
  // all three. Without any, no cell refers beyond style 1, and the two basic ones suffice.
  const propios = hojas.some(
    ({ formatos, filas }) =>
      formatos?.length || filas.some(fila => fila.some(valor => valor instanceof DineroXlsx)),
  )
    ? Object.values(FORMATOS)
    : []
  const xf = '<xf numFmtId="0" fontId="0" fillId="0" borderId="0"'
  const formatos = propios.map(
    id => `<xf numFmtId="${id}" fontId="0" fillId="0" borderId="0" xfId="0" applyNumberFormat="1"/>`,
  )
  // Excel keeps the first two fills, "none" and "gray125", for itself. The count of `cellXfs` is
  // the two basic styles plus the formats: 2 or 5.
  return `<styleSheet xmlns="${LIBRO}"><fonts count="2"><font><sz val="11"/><name val="Calibri"/></font><font><b/><sz val="11"/><name val="Calibri"/></font></fonts><fills count="2"><fill><patternFill patternType="none"/></fill><fill><patternFill patternType="gray125"/></fill></fills><borders count="1"><border><left/><right/><top/><bottom/><diagonal/></border></borders><cellStyleXfs count="1">${xf}/></cellStyleXfs><cellXfs count="${2 + propios.length}">${xf} xfId="0"/><xf numFmtId="0" fontId="1" fillId="0" borderId="0" xfId="0" applyFont="1"/>${formatos.join('')}</cellXfs><cellStyles count="1"><cellStyle name="Normal" xfId="0" builtinId="0"/></cellStyles></styleSheet>`
}

/** An Excel workbook. The header of each sheet is bold. */
export function escribirXlsx(hojas: readonly HojaXlsx[]): Uint8Array {
  const tipo = (parte: string, clase: string) =>
    `<Override PartName="/xl/${parte}.xml" ContentType="${TIPO_PARTE}.${clase}+xml"/>`
  const relacion = (id: number, clase: string, destino: string) =>
    `<Relationship Id="rId${id}" Type="${OFICINA}/${clase}" Target="${destino}"/>`
  const relaciones = (...lista: string[]) =>
    `<Relationships xmlns="${PAQUETE}/relationships">${lista.join('')}</Relationships>`
  const nombres = nombresDeHojas(hojas)
  // `n` ties a sheet together: its file name, its `sheetId` and its `rId` all come from it. The
  // styles take the next free id, so with three sheets they are rId4.
  const numeradas = hojas.map((hoja, i) => ({ hoja, nombre: nombres[i]!, n: i + 1 }))
  const partes: Record<string, string> = {
    ...Object.fromEntries(numeradas.map(({ hoja, n }) => [`xl/worksheets/sheet${n}.xml`, xmlHoja(hoja)])),
    '[Content_Types].xml': `<Types xmlns="${PAQUETE}/content-types"><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/><Default Extension="xml" ContentType="application/xml"/>${tipo('workbook', 'sheet.main')}${tipo('styles', 'styles')}${numeradas.map(({ n }) => tipo(`worksheets/sheet${n}`, 'worksheet')).join('')}</Types>`,
    '_rels/.rels': relaciones(relacion(1, 'officeDocument', 'xl/workbook.xml')),
    'xl/workbook.xml': `<workbook xmlns="${LIBRO}" xmlns:r="${OFICINA}"><sheets>${numeradas.map(({ nombre, n }) => `<sheet name="${escaparXml(nombre)}" sheetId="${n}" r:id="rId${n}"/>`).join('')}</sheets></workbook>`,
    'xl/_rels/workbook.xml.rels': relaciones(
      ...numeradas.map(({ n }) => relacion(n, 'worksheet', `worksheets/sheet${n}.xml`)),
      relacion(hojas.length + 1, 'styles', 'styles.xml'),
    ),
    'xl/styles.xml': xmlEstilos(hojas),
  }
  const declaracion = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n'
  return zipSync(
    Object.fromEntries(Object.entries(partes).map(([nombre, xml]) => [nombre, strToU8(declaracion + xml)])),
  )
}
