import { beforeEach, expect, it } from 'vitest'
import type { Articulo } from '#business/article/Articulo'
import { precioConIva, precioSinIva } from '#business/price/precioConIva'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { archivoReporte } from '#features/documents/exportarReporte'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { perfilDeRol } from '#nav/access/PerfilAcceso'
import { RolActual } from '#nav/access/RolActual'
import { registrar } from '#registry'
import { escribirCsv } from '#ui/files/escribirCsv'
import { leerTabla } from '#ui/files/leerTabla'
import { ListaArticulos } from '../ListaArticulos'
import { reporteInventario } from '../list/exportarInventario'
import { obtenerServicioArticulos } from '../ServicioArticulos'
import { obtenerListaTaxonomia } from '../taxonomy/ListaTaxonomia'
import { ImportacionProductos } from './ImportacionProductos'
import { leerFilasProductos } from './leerProductos'

let lista: ListaArticulos

beforeEach(async () => {
  await abrirBaseDePrueba()
  registrar('RolActual', new RolActual()).fijarPerfil(perfilDeRol('ADMINISTRADOR'))
  registrar('ListaProveedores', new ListaProveedores())
  await obtenerListaTaxonomia().carga
  lista = registrar('ListaArticulos', new ListaArticulos())
  await lista.carga
})

const CABEZA = ['Nombre', 'Código de barras', 'Precio', 'Unidad', 'Stock', 'IVA', 'Foto']
const leer = (...filas: string[][]) => leerFilasProductos([CABEZA, ...filas])

it.each([
  [['', '7501'], 'Falta el nombre'],
  [['-clavo'], 'La celda empieza con = + - o @ (pega solo el valor)'],
  [['Clavo', '7 01'], 'El código de barras no es válido'],
  [['Clavo', '7.50E+12'], 'Excel acortó el código: da a la columna formato de número, sin decimales'],
  [['Clavo', '', 'diez'], 'Un número no es válido (precio, costo o existencia)'],
  [['Clavo', '', '#DIV/0!'], 'Un número no es válido (precio, costo o existencia)'],
  [['#N/A', '7501'], 'Una celda tiene un error de la hoja: #N/A'],
  [['Clavo', '', '1', '', '2.5'], 'La existencia debe ser entera si la unidad es pza'],
  [['Clavo', '', '1', '', '', '12'], 'IVA no válido (usa 16, 8, 0 o exento)'],
  [['Clavo', '', '1', '', '', '', 'http://2130706433/a.jpg'], 'Esa URL de imagen no está permitida'],
])('leaves %j out and says why', (fila, mensaje) => {
  expect(leer(fila)).toMatchObject({ filas: [], errores: [{ fila: 2, mensaje }] })
})

it('reads its own template, and says beforehand which amounts have VAT in them', () => {
  const { plantilla, describir } = new ImportacionProductos()
  const tabla = leerTabla(escribirCsv(plantilla.hojas[0]!.filas as string[][]), 'a.csv')
  const { filas, errores, columnasSinUso, formato } = leerFilasProductos(tabla)
  expect([errores, columnasSinUso, formato]).toEqual([[], [], undefined])
  expect(filas).toMatchObject([{ datos: { sku: 'TEST_GAL01', precioCompra: 10 }, existencia: 12 }])
  expect(precioConIva(filas[0]!.datos.precioVenta!)).toBe(15.5)
  expect(describir(filas[0]!).detalle).toContain('$15.50 c/IVA · costo $10.00 sin IVA')
})

it('reads a name back as the program exported it, and an accent of two characters as one', () => {
  const tabla = leerTabla(escribirCsv([['nombre'], ['-5 rollos'], ['Cafe\u0301']]), 'a.csv')
  expect(leerFilasProductos(tabla).filas.map(({ datos }) => datos.nombre)).toEqual(['-5 rollos', 'Café'])
})

it('takes a stock of 3.5 of what is weighed, also where no column tells the unit', () => {
  const datos = (...tabla: string[][]) => leerFilasProductos(tabla).filas[0]
  expect([
    datos(['nombre', 'existencia'], ['Frijol', '3.5']),
    datos(['nombre', 'existencia', 'unidad', 'clave_unidad'], ['Frijol', '3.5', '', 'KGM']),
  ]).toMatchObject([
    { existencia: 3.5, datos: { permiteDecimales: true } },
    { existencia: 3.5, datos: { permiteDecimales: true, unidadMedida: 'KG' } },
  ])
})

it('reads what another program exported, half kilos and short codes too', () => {
  const { filas, errores, formato } = leerFilasProductos([
    ['Código', 'Descripción', 'Precio Costo', 'Precio Venta', 'Precio Mayoreo', 'Inventario', 'Departamento'],
    ['12', 'Jamón', '$80.00', '$1,100.50', '90', '2.5', 'Salchichonería'],
  ])
  expect([errores, formato]).toEqual([[], 'Eleventa'])
  expect(filas).toMatchObject([
    { datos: { sku: '12', permiteDecimales: true }, existencia: 2.5, departamento: 'Salchichonería' },
  ])
})

it('takes a code for the same with and without its leading zero', () => {
  const { filas, errores } = leer(['Clavo', '750123456789'], ['Clavo 2"', '0750123456789'])
  expect([filas.length, errores]).toEqual([
    1,
    [{ fila: 3, mensaje: 'Código de barras repetido en el archivo' }],
  ])
})

it('takes no code that a spreadsheet has cut short for a code of the shop', () => {
  const fila = ['7.50E+12', 'Jamón', '80']
  expect(leerFilasProductos([['Código', 'Descripción', 'Precio'], fila, fila])).toMatchObject({
    filas: [],
    errores: [{ fila: 2 }, { fila: 3 }],
  })
})

it('counts a product once that several rows mean', async () => {
  const clavo = { nombre: 'Clavo', codigoBarras: '7501', sku: 'C1' }
  await obtenerServicioArticulos().crearArticuloLocal(clavo, { deltaStock: 5 })
  const { filas, errores } = leerFilasProductos([
    ['nombre', 'codigo_barras', 'sku', 'existencia', 'precio'],
    ['Clavo', '7501', '', '8', '2'],
    ['Clavo', '', 'C1', '10'],
    ['Clavo', '', '', '12'],
    ['CLAVO', '', '', '1'],
  ])
  expect(errores).toEqual([{ fila: 5, mensaje: 'Producto repetido en el archivo' }])
  const importacion = new ImportacionProductos()
  expect(filas.map(fila => importacion.describir(fila).detalle)).toEqual([
    expect.stringContaining('stock 5 → 8'),
    expect.stringContaining('stock 5 → 10'),
    'stock 5 → 12',
  ])
  const resultado = await importacion.importar(filas, () => {})
  expect(resultado).toEqual({ creados: 0, actualizados: 1, fallidos: 0 })
  expect(lista.todos.map(a => [a.stock, precioConIva(a.precioVenta)])).toEqual([[12, 2]])
})

it('knows a product by its code, whichever column that stood in before', async () => {
  const importar = (columna: string) =>
    new ImportacionProductos().importar(
      leerFilasProductos([
        ['nombre', columna],
        ['Pan', '7501'],
      ]).filas,
      () => {},
    )
  expect(await importar('clave')).toMatchObject({ creados: 1 })
  expect(await importar('codigo_barras')).toMatchObject({ creados: 0, actualizados: 1 })
  expect(lista.todos).toMatchObject([{ sku: '7501', codigoBarras: '7501' }])
})

/** Without what every write changes. */
const todos = () =>
  lista.todos.map(
    ({ nombre, codigoBarras, precioVenta, precioCompra, stock, ubicacion, ...a }: Articulo) => ({
      nombre,
      codigoBarras,
      precioVenta,
      precioCompra,
      stock,
      ubicacion,
      departamento: a.nombreDepartamento,
    }),
  )

it.each(['xlsx', 'csv'] as const)('takes the exported inventory back as it was, from %s', async forma => {
  const servicio = obtenerServicioArticulos()
  const huevo = { nombre: 'Huevo', sku: 'H-1', precioVenta: precioSinIva(42.5), precioCompra: 38 }
  await servicio.crearArticuloLocal({ ...huevo, tasaIva: '0', permiteDecimales: true }, { deltaStock: 2.5 })
  await servicio.crearArticuloLocal({ nombre: 'Clavo 2"', codigoBarras: '012345678905', precioVenta: 6.03 })
  const antes = structuredClone(lista.todos)
  const { nombre, bytes } = archivoReporte(reporteInventario(lista.todos), forma)
  const { filas, errores, columnasSinUso } = leerFilasProductos(leerTabla(bytes, nombre))
  expect([errores, columnasSinUso, filas.length]).toEqual([[], [], 2])
  await new ImportacionProductos().importar(filas, () => {})
  expect(lista.todos).toEqual(antes)
})

it('changes only what the file tells, brings nothing in twice, and takes it back', async () => {
  const servicio = obtenerServicioArticulos()
  const clavo = { nombre: 'Clavo', codigoBarras: '012345678905', precioCompra: 3, ubicacion: 'P1' }
  await servicio.crearArticuloLocal(clavo, { deltaStock: 5 })
  const antes = todos()
  const { filas } = leerFilasProductos([
    ['nombre', 'codigo_barras', 'existencia', 'departamento'],
    ['Clavo de acero', '0012345678905', '8', 'Ferretería'],
    ['Martillo', '', '', 'ferretería'],
  ])
  const importacion = new ImportacionProductos()
  expect(await importacion.importar(filas, () => {})).toEqual({ creados: 1, actualizados: 1, fallidos: 0 })
  const esperado = [
    {
      ...antes[0]!,
      nombre: 'Clavo de acero',
      codigoBarras: '0012345678905',
      stock: 8,
      departamento: 'Ferretería',
    },
    expect.objectContaining({ nombre: 'Martillo', stock: 0, departamento: 'Ferretería' }),
  ]
  expect(todos()).toEqual(esperado)
  expect(obtenerListaTaxonomia().todos).toHaveLength(1)

  // Sold since.
  await servicio.actualizarArticuloSinConexion(lista.todos[0]!, {}, { deltaStock: -1 })
  expect([importacion.hayUltima, await importacion.deshacerUltima(), importacion.hayUltima]).toEqual([
    true,
    2,
    false,
  ])
  expect(todos()).toEqual([{ ...antes[0]!, stock: 4 }])
  expect(obtenerListaTaxonomia().todos).toEqual([])

  await importacion.importar(filas, () => {})
  expect(await importacion.importar(filas, () => {})).toEqual({ creados: 0, actualizados: 2, fallidos: 0 })
})
