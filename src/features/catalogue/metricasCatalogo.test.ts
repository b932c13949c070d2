/*
 * Checks how products are merged into lines, and the limit of 500.
 */
import { expect, test } from 'vitest'
import { lineasMetricasCatalogo } from './metricasCatalogo'

test('one line a code; the last product gives its data', () => {
  const productos = [
    { nombre: 'a', codigoBarras: ' 1 ', sku: 's', unidadMedida: 'KG', precioCompra: 1.005 },
    { nombre: ' ', codigo_barras: '1' },
    { nombre: 'caja', unidad: 'caja', costo: -1 },
    { nombre: 'b', codigo_barras: '1', costo: '2.5' },
    { nombre: 'Caja' },
  ]
  // "b" replaces "a" under code 1, so the sku of "a" is gone. The nameless product is not counted,
  // hence 2 and not 3.
  expect(lineasMetricasCatalogo(productos)).toEqual([
    { nombre: 'b', unidad: 'pza', frecuencia: 2, codigo_barras: '1', costo_promedio: 2.5 },
    { nombre: 'Caja', unidad: 'pza', frecuencia: 2 },
  ])
  expect(lineasMetricasCatalogo(Array.from({ length: 700 }, (_, i) => ({ nombre: `p${i}` })))).toHaveLength(
    500,
  )
})
