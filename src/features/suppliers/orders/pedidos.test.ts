/*
 * Tests the calculations around supplier orders without a database: how orders and lines go to
 * rows and back, how lines are grouped by supplier and priced, and how much of a product to buy.
 * linea fills in a plain line, so that a test names just the fields it is about.
 */
import { expect, test } from 'vitest'
import { leerArticuloJson } from '#business/article/Articulo'
import { esPedido } from '#business/supplier/filasPedido'
import type { Proveedor } from '#business/supplier/Proveedor'
import { describir } from '#data/records/columna'
import { calcularReabasto, cantidadReponer } from '../reabasto'
import { agruparPorProveedor, costoEstimado, nombreArchivoTxt } from './grupos'
import { COLUMNAS_LINEA, COLUMNAS_PEDIDO, type LineaPedido } from './PedidoProveedor'

const linea = (datos: Partial<LineaPedido>): LineaPedido => ({
  idUuid: 'l',
  idPedido: 'p',
  idArticulo: 'a',
  idVariante: '',
  idProveedor: '',
  nombreProveedor: '',
  nombre: 'A',
  sku: 'S',
  cantidad: 1,
  marcado: false,
  recibida: 0,
  ...datos,
})

test('an order comes back from its row as it was, and is no receipt', () => {
  const pedido = {
    titulo: 'Surtido',
    notas: 'n',
    estado: 'COMPLETADO' as const,
    creadoEn: new Date('2026-03-05T10:00:00Z'),
  }
  const suyo = { ...pedido, idUuid: 'p', idPedido: 1 }
  const pedidos = describir(COLUMNAS_PEDIDO)
  const fila = pedidos.escribir(suyo)
  expect(pedidos.leer({ ...fila, id: 'p' }, 1)).toEqual(suyo)
  expect([fila, { estado: 'recibida' }, {}].map(esPedido)).toEqual([true, false, false])
  const lineas = describir(COLUMNAS_LINEA)
  // The second line has no cost; it must come back without one, and not with a zero.
  for (const una of [linea({ costoUnitario: 2.5, marcado: true }), linea({ idProveedor: 'v' })])
    expect(lineas.leer({ ...lineas.escribir(una), id: 'l' }, 1)).toEqual(una)
})

test('lines stand with their supplier, those without one at the end', () => {
  // The keys run against the names, so an order by key instead of by name would show.
  const proveedores: Record<string, Partial<Proveedor>> = {
    z: { nombre: 'Abarrotera', telefono: '1' },
    a: { nombre: 'Zorro' },
  }
  const lineas = [
    linea({}),
    linea({ idProveedor: 'a' }),
    linea({ idProveedor: 'z', costoUnitario: 3, cantidad: 2 }),
  ]
  const grupos = agruparPorProveedor(lineas, uuid => proveedores[uuid] as Proveedor)
  expect(grupos.map(({ nombre }) => nombre)).toEqual(['Abarrotera', 'Zorro', 'Sin proveedor'])
  // Lines without a cost add nothing: 3 × 2 is all there is.
  expect(costoEstimado(lineas)).toBe(6)
  expect(nombreArchivoTxt('Semana 3', { ...grupos[0]!, nombre: 'Ferretería López' })).toBe(
    'pedido_semana_3_ferreteria_lopez.txt',
  )
})

// For a stock of 4 and a minimum of 10, twice the minimum is 20, less 4 is 16; with a minimum of 1
// the two extra pieces win, 1 + 2 = 3. A stock above the minimum gives no row at all.
test.each([
  [{ stock: 0, stockMinimo: 1 }, 3],
  [{ stock: 4, stockMinimo: 10 }, 16],
  [{ stock: 3, stockMinimo: 3 }, 3],
  [{ stock: -3, stockMinimo: 2 }, 7],
  [{ stock: 0.5, stockMinimo: 0.5 }, 2],
  [{ stock: 11, stockMinimo: 10 }, undefined],
  // 4.4 less 1.4 is a trace more than 3.
  [{ stock: 1.4, stockMinimo: 2.2 }, 3],
  [{ stock: 0, stockMinimo: 0 }, undefined],
  [{ stock: 0, stockMinimo: 5, esServicio: true }, undefined],
])('%j asks for %s', (datos, cantidad) => {
  const [renglon] = calcularReabasto([leerArticuloJson(datos)], () => undefined)
  expect(renglon?.cantidadPedir).toBe(cantidad)
})

// Here nothing is doubled: the answer is the distance to the minimum, and a negative stock widens
// it, 5 + 2 = 7.
test.each([
  [2, 3],
  [5, 0],
  [-2, 7],
])('with a stock of %d and a minimum of 5, %d are bought again', (stock, cantidad) =>
  expect(cantidadReponer(leerArticuloJson({ stock, stockMinimo: 5 }))).toBe(cantidad),
)
