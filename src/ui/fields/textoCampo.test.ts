/*
 * Pins down which texts a number field refuses and in what words, and what `limpiarTexto` leaves
 * of a pasted text for several kinds of field.
 */
import { expect, test } from 'vitest'
import { fallaDeNumero, limpiarTexto } from './textoCampo'

// Undefined means that the text may stand, be it a number or only the beginning of one. Thirteen
// digits in a row pass the limit of eleven and are taken for a code; the plus and the blanks keep
// the telephone number from that rule, so it gets the general answer. `entero` changes the example
// in that answer to 12.
test.each([
  ['', {}, undefined],
  ['-', {}, undefined],
  ['.', {}, undefined],
  ['1,250', {}, undefined],
  ['12,5', {}, undefined],
  ['-3', { negativos: true }, undefined],
  ['-3', {}, 'No puede ser negativo'],
  ['10%', {}, 'Escribe solo un número, como 1,250.50'],
  ['$50', {}, undefined],
  ['$50', { cantidad: true }, 'Escribe solo un número, como 1,250.50'],
  ['12.5.3', {}, 'Escribe solo un número, como 1,250.50'],
  ['+52 33 1234 5678', {}, 'Escribe solo un número, como 1,250.50'],
  ['7501055300075', {}, 'Es demasiado grande; ¿es un código?'],
  ['1,250', { entero: true }, undefined],
  ['2.5', { entero: true }, 'Escribe un número entero, sin decimales'],
  ['a1b2', { entero: true }, 'Escribe solo un número, como 12'],
])('%j %j: %j', (texto, opciones, falla) => {
  expect(fallaDeNumero(texto, opciones)).toBe(falla)
})

test('a telephone keeps its own ten digits, whatever is pasted along with them', () => {
  const pegado = ['+52 33 1234 5678', '523312345678', '33 1234-5678']
  expect(pegado.map(texto => limpiarTexto(texto, { tipo: 'telefono' }))).toEqual(Array(3).fill('3312345678'))
})

test('a code is pasted without the marks that a chat has put around it', () =>
  expect(limpiarTexto('\u200e7501055300075\u202c', { tipo: 'codigo' })).toBe('7501055300075'))

test('a name is the same one, typed or pasted out of a PDF; a password stays as it is', () => {
  // Here each accent is a character of its own after its letter. NFC joins the two before the
  // capitals are made.
  const pegado = 'Jose\u0301 Mun\u0303oz'
  expect(limpiarTexto(pegado, { mayusculas: 'todas' })).toBe('JOS\u00c9 MU\u00d1OZ')
  expect(limpiarTexto(pegado, { tipo: 'secreto' })).toBe(pegado)
  expect(limpiarTexto('MUN\u0303J800101AB1', { tipo: 'rfc' })).toBe('MU\u00d1J800101AB1')
})
