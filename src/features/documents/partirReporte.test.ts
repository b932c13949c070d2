/*
 * Checks how a report is cut into parts: how many rows each gets, how it is labelled and numbered,
 * and where totals and summary end up. Small limits passed as the second argument stand in for the
 * usual thousands of rows.
 */
import { expect, it } from 'vitest'
import type { DocumentoReporte } from '#business/document/DocumentoReporte'
import { partirReporte } from './partirReporte'

const reporte = (cuantas: number): DocumentoReporte => ({
  titulo: 'HOJA',
  subtitulo: '#1',
  nombreArchivo: 'hoja',
  resumen: [['Total', '5']],
  secciones: [
    {
      columnas: [{ etiqueta: 'Ubic.', clave: 'ubicacion', formato: 'texto', ancho: 1 }],
      filas: Array.from({ length: cuantas }, (_, i) => ({ ubicacion: `A-${i + 1}` })),
      totales: { ubicacion: 'Total' },
    },
  ],
})

it('prints thousands of rows in parts that say what is in them, with the sums under the last one', () => {
  // Five rows at two a part give 2, 2 and 1.
  const partes = partirReporte(reporte(5), 2)
  expect(partes.map(({ de }) => de)).toEqual([
    'A-1 a A-2 · 2 renglones',
    'A-3 a A-4 · 2 renglones',
    'A-5 a A-5 · 1 renglón',
  ])
  expect(
    partes.map(({ reporte: { subtitulo, nombreArchivo, resumen, secciones } }) => [
      subtitulo,
      nombreArchivo,
      resumen?.length,
      secciones[0]!.totales !== undefined,
    ]),
  ).toEqual([
    ['#1 · 1 de 3', 'hoja_1', undefined, false],
    ['#1 · 2 de 3', 'hoja_2', undefined, false],
    ['#1 · 3 de 3', 'hoja_3', 1, true],
  ])
  const corto = reporte(2)
  const [lista] = reporte(5).secciones
  const resumen = { ...lista!, titulo: 'Por departamento', filas: [{ ubicacion: 'Aseo' }] }
  // The limit of 4 counts rows across sections: the one-row table leaves room for 3 of the list,
  // and the other 2 go on. The label follows the longest table of a part, hence A-1 and not Aseo.
  const deDos = partirReporte({ ...reporte(5), secciones: [resumen, lista!] }, 4)
  expect(deDos.map(({ de, reporte }) => [de, reporte.secciones.map(({ filas }) => filas.length)])).toEqual([
    ['A-1 a A-3 · 3 renglones', [1, 3]],
    ['A-4 a A-5 · 2 renglones', [2]],
  ])
  // Two rows fit a limit of 2, so the report comes back whole, with no label or number.
  expect(partirReporte(corto, 2)).toEqual([{ de: '', reporte: corto }])
})
