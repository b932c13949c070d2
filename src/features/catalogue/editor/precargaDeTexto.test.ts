/*
 * Checks what precargaDeTexto makes of a text that found nothing: a bar code, a key, a name, a
 * name with its code, or goods sold by weight. The table runs without opening a till; the second
 * test opens two in turn, because there the answer depends on what the catalogue holds.
 */
import { expect, it } from 'vitest'
import { abrirCaja } from '#features/pos/pruebas'
import { etiqueta } from '../search/pruebas'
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

it('begins what is weighed by the PLU on its label, which has another code for each bag', async () => {
  // Both begin with 2000042 and differ only in the weight after it, 01250 and 00480, so both must
  // give PLU 42.
  const bolsas = [etiqueta('200004201250'), etiqueta('200004200480')]
  const empezadas = () => bolsas.map(bolsa => precargaDeTexto(bolsa))
  const jamon = { nombre: 'Jamón', usaBascula: true }
  await abrirCaja({ articulos: [jamon] })
  expect(empezadas()).toMatchObject(bolsas.map(() => ({ datos: { plu: '42', unidadMedida: 'KG' } })))
  // Where nothing is weighed it is a code like any other.
  await abrirCaja({ articulos: [{ nombre: 'Taladro' }] })
  expect(empezadas()).toEqual(bolsas.map(codigoBarras => ({ codigoBarras })))
})
