/*
 * Checks how `reporteDeLista` turns records and column definitions into a report: title, dated
 * file name, default format, computed values and totals.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { reporteDeLista } from './reporteDeLista'

afterEach(() => void vi.useRealTimers())

test('a list on paper has its columns, and adds up those that it should', () => {
  // Months count from 0, so this is 5 March, the day in the file name.
  vi.useFakeTimers({ now: new Date(2026, 2, 5, 20) })
  const clientes = [
    { nombre: 'Ana', debe: 10.5 },
    { nombre: 'Beto', debe: 4 },
  ]
  // The date column comes first so that "Total" has to skip it and land under the first text
  // column.
  const columnas = [
    { clave: 'desde', etiqueta: 'Desde', formato: 'fecha' } as const,
    { clave: 'quien', etiqueta: 'Nombre', valor: ({ nombre }: { nombre: string }) => nombre.toUpperCase() },
    { clave: 'debe', etiqueta: 'Debe', formato: 'moneda', suma: true } as const,
  ]
  const { titulo, nombreArchivo, secciones } = reporteDeLista(clientes, { titulo: 'Clientes', columnas })
  expect([titulo, nombreArchivo]).toEqual(['CLIENTES', 'clientes_20260305'])
  expect(secciones[0]).toMatchObject({
    columnas: [{ formato: 'fecha' }, { formato: 'texto' }, { formato: 'moneda' }],
    filas: [
      { quien: 'ANA', debe: 10.5 },
      { quien: 'BETO', debe: 4 },
    ],
  })
  expect(secciones[0]!.totales).toEqual({ quien: 'Total', debe: 14.5 })
})
