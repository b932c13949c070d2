/*
 * Checks the drawing of reports from end to end: data is gathered, a real PDF is drawn, and its
 * text or bytes are read back. Each test sets up the test shop first, because gathering the data
 * reads the company and its logo.
 */
import { expect, test, vi } from 'vitest'
import type { DocumentoReporte } from '#business/document/DocumentoReporte'
import { unirPdfs } from '#business/paper/lector'
import { datosReporte, dibujarReporte } from './pdfReporte'
import { leerPdf, tiendaDePrueba } from './pruebas'

/**
 * Base64 of the picture with which the first test answers requests.
 */
const PIXEL =
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='

/**
 * One row has a picture address and the other none, so both kinds of cell are drawn. The other
 * tests replace its sections.
 */
const reporte: DocumentoReporte = {
  titulo: 'INVENTARIO',
  nombreArchivo: 'inventario',
  secciones: [
    {
      columnas: [
        { clave: 'foto', etiqueta: 'Foto', formato: 'foto', ancho: 1 },
        { clave: 'nombre', etiqueta: 'Nombre', formato: 'texto', ancho: 1 },
      ],
      filas: [
        { foto: 'https://x.mx/a.png', nombre: 'Clavo' },
        { foto: undefined, nombre: 'Tuerca' },
      ],
    },
  ],
}

test('pictures stand in a table, and one that can’t be had holds nothing up', async () => {
  const { plataforma } = await tiendaDePrueba()
  // Answers every request alike, so the test doesn't depend on a network.
  vi.spyOn(plataforma.http, 'pedir').mockResolvedValue({
    estado: 200,
    encabezados: {},
    cuerpo: Uint8Array.from(atob(PIXEL), letra => letra.charCodeAt(0)),
  })
  // Latin-1 gives one character for each byte, so the PDF's markup can be searched as text.
  const pdf = await dibujarReporte(await datosReporte(reporte))
  expect(new TextDecoder('latin1').decode(pdf)).toContain('/Subtype /Image')
  expect((await leerPdf(pdf))[0]!.texto).toMatch(/Clavo\s+-\s+Tuerca/)
})

test('a long report drawn in pieces is one document, whose pages are numbered through', async () => {
  await tiendaDePrueba()
  // Without sections each piece is one page long, so 0, 1 and 2 pages before must give the numbers
  // 1, 2 and 3.
  const datos = await datosReporte({ ...reporte, secciones: [] })
  const piezas = [0, 1, 2].map(paginasAntes => dibujarReporte({ ...datos, paginasAntes }))
  const paginas = await leerPdf(await unirPdfs(await Promise.all(piezas)))
  expect(paginas.map(({ texto }) => /Página (.*)/.exec(texto)?.[1])).toEqual(['1', '2', '3'])
})

test('a code and an amount stay in one piece, however narrow their column is', async () => {
  await tiendaDePrueba()
  // The narrow columns get a tenth of the table each, too little for thirteen digits at full size.
  const columnas = [
    { clave: 'nombre', etiqueta: 'Nombre', formato: 'texto', ancho: 8 },
    { clave: 'sku', etiqueta: 'SKU', formato: 'texto', ancho: 1 },
    { clave: 'costo', etiqueta: 'Costo', formato: 'moneda', ancho: 1 },
  ] as const
  const filas = [{ nombre: 'Clavo', sku: '7501055300075', costo: 123_456.7 }]
  const pdf = await dibujarReporte(await datosReporte({ ...reporte, secciones: [{ columnas, filas }] }))
  expect((await leerPdf(pdf))[0]!.texto).toMatch(/7501055300075\s+\$123,456\.70/)
})
