/*
 * Runs one small report through both exports and checks what a spreadsheet would get from them.
 * The CSV is compared as text, line by line; the workbook is read back with leerTabla, and its
 * summary sheet is also unzipped to see how the cells are stored.
 */
import { strFromU8, unzipSync } from 'fflate'
import { expect, test } from 'vitest'
import type { DocumentoReporte } from '#business/document/DocumentoReporte'
import { leerTabla } from '#ui/files/leerTabla'
import { generarCsvReporte, xlsxReporte } from './exportarReporte'

/**
 * Each column tries another format. The 'enBlanco' one must vanish from both exports, and the
 * client's name has a leading = and a comma, so that it needs both an apostrophe and quotes in
 * CSV.
 */
const reporte: DocumentoReporte = {
  titulo: 'VENTAS',
  nombreArchivo: 'ventas',
  encabezados: ['Marzo'],
  secciones: [
    {
      titulo: 'Por día',
      columnas: [
        { clave: 'dia', etiqueta: 'Día', formato: 'fecha', ancho: 1 },
        { clave: 'quien', etiqueta: 'Cliente', formato: 'texto', ancho: 2 },
        { clave: 'total', etiqueta: 'Total', formato: 'moneda', ancho: 1 },
        { clave: 'parte', etiqueta: '%', formato: 'porcentaje', ancho: 1 },
        { clave: 'piezas', etiqueta: 'Piezas', formato: 'entero', ancho: 1 },
        { clave: 'firma', etiqueta: 'Firma', formato: 'enBlanco', ancho: 1 },
      ],
      filas: [
        {
          dia: '2024-03-05',
          quien: '=Ana, S.A.',
          total: -1234.5,
          parte: 12.345,
          piezas: 2.5,
          _resaltar: true,
        },
      ],
      totales: { total: 2 },
    },
  ],
  resumen: [
    ['Faltante', '-$1,235.05'],
    ['Artículos', '3,958'],
    ['Folio', '0012'],
  ],
}

test('a report as CSV has plain numbers, and no text that would run', () => {
  // Money keeps two decimals and percentages one, so 12.345 becomes 12.3. In the summary only
  // amounts with a $ turn into plain numbers; 3,958 stays text and is quoted for its comma.
  expect(generarCsvReporte(reporte).split('\r\n')).toEqual([
    '\uFEFFVENTAS',
    'Marzo',
    '',
    'Por día',
    'Día,Cliente,Total,%,Piezas',
    '05/03/2024,"\'=Ana, S.A.",-1234.50,12.3,3',
    ',,2.00,,',
    '',
    'Faltante,-1235.05',
    'Artículos,"3,958"',
    'Folio,0012',
    '',
  ])
  // Without sections or summary just the title line remains, still with the byte order mark.
  expect(generarCsvReporte({ titulo: 'A', nombreArchivo: 'a', secciones: [] })).toBe('\uFEFFA\r\n')
})

test('a list as CSV is a table for other programs, and nothing around it', () => {
  const [seccion] = reporte.secciones
  const columnas = seccion!.columnas.slice(1, 3)
  // One section with neither headings nor summary takes the short path: title, section name and
  // totals are all left out.
  const csv = generarCsvReporte({
    ...reporte,
    encabezados: [],
    resumen: [],
    secciones: [{ ...seccion!, columnas }],
  })
  expect(csv).toBe('\uFEFFCliente,Total\r\n"\'=Ana, S.A.",-1234.50\r\n')
})

test('as a workbook it can be sorted and summed at once', () => {
  const bytes = xlsxReporte(reporte)
  // The row of column names is skipped; the totals follow the data as an ordinary last row.
  const [, fila, totales] = leerTabla(bytes, 'a.xlsx')
  // A day is the number of days since the end of 1899.
  expect(fila).toEqual(['05/03/2024', '=Ana, S.A.', '-1234.5', '12.3', '3'])
  expect(totales?.[2]).toBe('2')
  expect(leerTabla(bytes, 'a.xlsx', { hoja: 'Resumen' })[0]).toEqual(['VENTAS'])
  const resumen = strFromU8(unzipSync(bytes)['xl/worksheets/sheet2.xml']!)
  // One match for each summary row: the money as a styled number, 3,958 as a plain number, and
  // 0012 as text, since a number would lose its zeros.
  expect(resumen.match(/ s="2"><v>-1235.05<|<v>3958<|>0012</g)).toHaveLength(3)
})
