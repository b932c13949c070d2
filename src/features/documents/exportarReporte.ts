/** A report as a spreadsheet. */

import type { DocumentoReporte } from '#business/document/DocumentoReporte'
import { leerFechaFlexible, numeroReporte } from '#data/database/valores'
import type { ArchivoElegido } from '#platform/Sistema'
import { type CeldaCsv, TIPO_CSV, textoCsv } from '#ui/files/escribirCsv'
import { DineroXlsx, escribirXlsx, type FormatoXlsx, type HojaXlsx, TIPO_XLSX } from '#ui/files/escribirXlsx'
import { type FormatoColumna, type SeccionReporte, textoCelda } from '#ui/lists/celdas'
import { leerDinero } from '#ui/text/formato'

const visibles = ({ columnas }: SeccionReporte) =>
  columnas.filter(({ formato }) => formato !== 'enBlanco' && formato !== 'foto')
const renglones = ({ filas, totales }: SeccionReporte) => (totales ? [...filas, totales] : filas)

/** Amounts are plain numbers, so that one can go on calculating with them. */
function celdaCsvReporte(valor: unknown, formato: FormatoColumna): CeldaCsv {
  if (valor === null || valor === undefined) return ''
  if (formato === 'moneda') return { cifra: numeroReporte(valor).toFixed(2) }
  if (formato === 'porcentaje') return { cifra: numeroReporte(valor).toFixed(1) }
  const texto = textoCelda(valor, formato)
  return formato === 'entero' || formato === 'cantidad' ? { cifra: texto.replaceAll(',', '') } : texto
}

/** The summary is written for paper: a spreadsheet goes on calculating with its money … */
const importeDe = (valor: string) => (/^-?\$[\d,.]+$/.test(valor) ? leerDinero(valor) : undefined)
/** … and with how many there are of something; what begins with 0 or is longer is a name. */
const cifraDe = (valor: string) =>
  /^-?(0|[1-9]\d{0,8}|[1-9]\d{0,2}(,\d{3})+)(\.\d+)?$/.test(valor)
    ? Number(valor.replaceAll(',', ''))
    : undefined

function valorResumen(valor: string) {
  const importe = importeDe(valor)
  return importe === undefined ? (cifraDe(valor) ?? valor) : new DineroXlsx(importe)
}

const tablaCsv = (seccion: SeccionReporte, filas = renglones(seccion)): CeldaCsv[][] => {
  const columnas = visibles(seccion)
  return [
    columnas.map(({ etiqueta }) => etiqueta),
    ...filas.map(fila => columnas.map(({ clave, formato }) => celdaCsvReporte(fila[clave], formato))),
  ]
}

export function generarCsvReporte(reporte: DocumentoReporte): string {
  const { titulo, subtitulo = '', encabezados = [], secciones, resumen = [] } = reporte
  const [lista] = secciones
  // Other programs expect the names of the columns first, and only records below them.
  if (lista && secciones.length + encabezados.length + resumen.length === 1)
    return textoCsv(tablaCsv(lista, lista.filas))
  return textoCsv([
    [`${titulo} ${subtitulo}`.trim()],
    ...encabezados.map(linea => [linea]),
    ...secciones.flatMap(seccion => [
      [],
      ...(seccion.titulo ? [[seccion.titulo]] : []),
      ...tablaCsv(seccion),
    ]),
    ...(resumen.length ? [[]] : []),
    ...resumen.map(([etiqueta, valor]) => {
      const importe = importeDe(valor)
      return [etiqueta, importe === undefined ? valor : { cifra: importe.toFixed(2) }]
    }),
  ])
}

const FORMATOS: Partial<Record<FormatoColumna, FormatoXlsx>> = {
  moneda: 'dinero',
  fecha: 'fecha',
  fechaHora: 'fechaHora',
}

/** No more than the screen shows, where Excel itself wouldn't leave them out. */
const DECIMALES_XLSX: Partial<Record<FormatoColumna, number>> = { porcentaje: 1, entero: 0, cantidad: 3 }

function valorXlsx(valor: unknown, formato: FormatoColumna): unknown {
  if (valor === null || valor === undefined) return ''
  if (formato === 'fecha' || formato === 'fechaHora') return leerFechaFlexible(valor) ?? String(valor)
  if (formato === 'texto') return textoCelda(valor, formato)
  return Number(numeroReporte(valor).toFixed(DECIMALES_XLSX[formato] ?? 6))
}

/** A sheet a section, to be sorted and filtered at once; what stands around them on paper has a sheet of its own. */
export function xlsxReporte(reporte: DocumentoReporte): Uint8Array {
  const { titulo, subtitulo = '', encabezados = [], secciones, resumen = [] } = reporte
  const hojas = secciones.map((seccion): HojaXlsx => {
    const columnas = visibles(seccion)
    return {
      nombre: seccion.titulo || titulo,
      filas: [
        columnas.map(({ etiqueta }) => etiqueta),
        ...renglones(seccion).map(fila =>
          columnas.map(({ clave, formato }) => valorXlsx(fila[clave], formato)),
        ),
      ],
      anchosColumna: columnas.map(({ clave, etiqueta, formato }) =>
        Math.min(
          50,
          Math.max(
            10,
            etiqueta.length + 2,
            ...seccion.filas.slice(0, 200).map(fila => textoCelda(fila[clave], formato).length + 2),
          ),
        ),
      ),
      formatos: columnas.map(({ formato }) => FORMATOS[formato]),
    }
  })
  return escribirXlsx([
    ...hojas,
    {
      nombre: 'Resumen',
      filas: [
        [titulo],
        ...[subtitulo, ...encabezados].filter(Boolean).map(linea => [linea]),
        [],
        ...resumen.map(([etiqueta, valor]) => [etiqueta, valorResumen(valor)]),
      ],
      anchosColumna: [40, 20],
    },
  ])
}

export const archivoReporte = (reporte: DocumentoReporte, forma: 'xlsx' | 'csv'): ArchivoElegido =>
  forma === 'xlsx'
    ? { nombre: `${reporte.nombreArchivo}.xlsx`, tipo: TIPO_XLSX, bytes: xlsxReporte(reporte) }
    : {
        nombre: `${reporte.nombreArchivo}.csv`,
        tipo: TIPO_CSV,
        bytes: new TextEncoder().encode(generarCsvReporte(reporte)),
      }
