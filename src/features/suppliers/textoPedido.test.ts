/*
 * Pins how order entries become text: amounts are added up by code, and lines are sorted by code.
 */
import { expect, test } from 'vitest'
import { agruparPedidoProveedor } from './textoPedido'

const entrada = (cantidad: number, skuProveedor: string, sku = '') => ({ cantidad, sku, skuProveedor })

// 2.999 is rounded to 3, while 20 keeps its zero; blank codes and a total of zero give no line.
test.each([
  [[entrada(2, 'b-1'), entrada(3, ' B-1 '), entrada(1.5, 'a-2')], '1.5 X A-2\n5 X B-1'],
  [[entrada(4, '', 'int-9'), entrada(4, ' ', ''), entrada(0, 'z')], '4 X INT-9'],
  [[entrada(2.999, 'x'), entrada(20, 'y')], '3 X X\n20 X Y'],
  [[{ ...entrada(2, ''), codigoBarras: '7501', nombre: 'Arroz' }], '2 X 7501'],
  [[{ ...entrada(2, ''), nombre: 'Jitomate' }], '2 X JITOMATE'],
  [['M', 'G', 'M'].map(talla => ({ ...entrada(1, 'PLA'), talla })), '1 X PLA G\n2 X PLA M'],
  [[], ''],
])('%j is ordered as %j', (entradas, texto) => {
  expect(agruparPedidoProveedor(entradas)).toBe(texto)
})
