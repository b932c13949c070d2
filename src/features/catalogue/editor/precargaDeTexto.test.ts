import { expect, it } from 'vitest'
import { precargaDeTexto } from './precargaDeTexto'

it.each([
  ['7501000111222', { codigoBarras: '7501000111222' }],
  [' bx-99 ', { sku: 'bx-99' }],
  ['A-1'.repeat(14), { nombre: 'A-1'.repeat(14) }],
  ['Balata fina', { nombre: 'Balata fina' }],
  ['3*Balata fina', { nombre: 'Balata fina' }],
  ['balata fina|BX-99', { nombre: 'balata fina', sku: 'BX-99' }],
  ['Jabón|7501000111222', { nombre: 'Jabón', codigoBarras: '7501000111222' }],
  ['Jabón|', { nombre: 'Jabón' }],
])('begins a new product with %s', (texto, precarga) => {
  expect(precargaDeTexto(texto)).toEqual(precarga)
})
