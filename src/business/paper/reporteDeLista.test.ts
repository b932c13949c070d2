import { expect, test } from 'vitest'
import { reporteDeLista } from './reporteDeLista'

test('a list on paper has its columns, and adds up those that it should', () => {
  const clientes = [
    { nombre: 'Ana', debe: 10.5 },
    { nombre: 'Beto', debe: 4 },
  ]
  const columnas = [
    { clave: 'quien', etiqueta: 'Nombre', valor: ({ nombre }: { nombre: string }) => nombre.toUpperCase() },
    { clave: 'debe', etiqueta: 'Debe', formato: 'moneda', suma: true } as const,
  ]
  const { titulo, nombreArchivo, secciones } = reporteDeLista(clientes, { titulo: 'Clientes', columnas })
  expect([titulo, nombreArchivo]).toEqual(['CLIENTES', 'clientes'])
  expect(secciones[0]).toMatchObject({
    columnas: [{ formato: 'texto' }, { formato: 'moneda' }],
    filas: [
      { quien: 'ANA', debe: 10.5 },
      { quien: 'BETO', debe: 4 },
    ],
    totales: { quien: 'Total', debe: 14.5 },
  })
})
