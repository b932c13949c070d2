/*
 * Pins down the text tools on which the search rests: normalising, writing sizes in one way,
 * splitting into words, expanding a word, and telling codes and models from plain words. Most
 * cases are tables of input and expected result, and joined strings make the order of the words
 * part of the check. The last table covers the plain text taken from descriptions in HTML.
 */
import { describe, expect, it } from 'vitest'
import { textoPlanoDescripcion } from '#business/article/textoDescripcion'
import { coincidenPalabras, pareceCodigo, pareceModelo } from './coincidencias'
import { NormalizadorBusqueda } from './NormalizadorBusqueda'
import {
  baseMegapixeles,
  compactarCodigo,
  distanciaEdicion,
  normalizarTexto,
  reescribirMedidas,
  tokenizarBusqueda,
} from './textosBusqueda'

// Ligatures, circled and full-width letters are unfolded, but "½" and "™" stay, which a plain
// compatibility normalisation would take apart.
it.each([
  ['  ÁRBOL ', 'arbol'],
  ['Ñandú', 'nandu'],
  ['cafe\u0301', 'cafe'],
  ['Straße ﬁn Ⓐ Ｂ æ', 'strase fin a b ae'],
  ['5 ½ ™', '5 ½ ™'],
  ['', ''],
])('normalises %j', (texto, esperado) => expect(normalizarTexto(texto)).toBe(esperado))

it('keeps letters and digits of a code', () => expect(compactarCodigo('DS-2CE16D0T')).toBe('ds2ce16d0t'))

// The results are keys to compare, not numbers to reckon with: point, slash and blank vanish, so 1
// 1/2 becomes "112" and 0.5 becomes "05".
it.each([
  ['tubo 1 1/2 pulgadas', 'tubo 112pulg'],
  ['broca 3/8 pulg', 'broca 38pulg'],
  ['0.5 in', '05pulg'],
  ['disco 9.5 mm', 'disco 95mm'],
  ['cable cal. 12', 'cable cal12'],
  ['14 AWG', 'cal14'],
  ['tubo ced 40', 'tubo ced40'],
  ['sch80', 'ced80'],
  ['disco 4"', 'disco 4pulg'],
])('writes the sizes of %j in one way', (texto, esperado) => expect(reescribirMedidas(texto)).toBe(esperado))

// A number joins only a known unit that follows it: "8 canales" and "megapixeles 5" stay apart.
it.each([
  ['Cámara 4 MP Dahua', 'camara 4mp dahua'],
  ['grabadora 8 canales', 'grabadora 8 canales'],
  ['camara 4.5 mp', 'camara 4 5mp'],
  ['Tubo PVC 1 1/2 pulg ced 40', 'tubo pvc 112pulg ced40'],
  ['4 megapixeles', '4megapixel'],
  ['megapixeles 5', 'megapixeles 5'],
  ['  ', ''],
])('splits %j into tokens', (texto, esperado) => expect(tokenizarBusqueda(texto).join(' ')).toBe(esperado))

it('reads megapixels only with their unit', () => {
  // `map` also passes the index, so `baseMegapixeles` must not give a meaning to a second
  // parameter.
  expect(['4mp', '2megapixeles', '4', '4mm'].map(baseMegapixeles)).toEqual(['4', '2', undefined, undefined])
})

it('counts the edits between two words', () => {
  expect([
    distanciaEdicion('camra', 'camara'),
    distanciaEdicion('', 'ab'),
    distanciaEdicion('x', 'x'),
  ]).toEqual([1, 2, 0])
})

describe('what a word also stands for', () => {
  const normalizador = new NormalizadorBusqueda()
  // The typed word comes first. Sizes bring their equals in other units: 3/4 inch is 0.75 inch or
  // 19.05 mm, hence "075pulg" and "1905mm".
  it.each([
    ['camra', 'camra camara cam cctv domo ptz domos'],
    ['cables', 'cables registro conexion electrica caja cable'],
    ['4mp', '4mp mp megapixel mega mpix mpx 4mpx 4mpix 4mega 4megapixel 4megapixels'],
    ['1080', '1080 1080p'],
    ['1080p', '1080p 1080'],
    ['dahua', 'dahua'],
    ['axis', 'axis axi'],
    ['m', 'm mp megapixel mega mpix mpx'],
    ['cctv', 'cctv camara camaras domo domos'],
    ['sds', 'sds rotomartillo'],
    ['34pulg', '34pulg 3/4 075pulg 19mm 1905mm trescuartos'],
    ['cal12', 'cal12 awg12 12awg thw12 c12'],
    ['llave', 'llave perico perica stilson'],
    ['', ''],
  ])('%j', (termino, esperado) => expect(normalizador.expandirTermino(termino).join(' ')).toBe(esperado))

  // Without its point "317mm" may be 3.17 mm, about 1/8 inch (3.175), or 31.7 mm, about 1 1/4 inch
  // (31.75).
  it('a size with two meanings has both', () => {
    expect(normalizador.expandirTermino('317mm')).toEqual(
      expect.arrayContaining(['1/8', '18pulg', '1-1/4', '125pulg']),
    )
  })
})

// Three digits are enough for a code, two aren't. A size such as "1-1/2" is none despite its dash,
// nor is anything here with a blank in it.
it.each([
  ['7501055300075', true],
  ['12', false],
  ['123', true],
  ['43211500', true],
  ['DS-2CE16D0T', true],
  ['1-1/2', false],
  ['rj45', true],
  ['4mp', true],
  ['camara 4mp', false],
  ['hfw1230s 2mp', false],
  ['perico', false],
  ['a-b', true],
])('is %j a code? %s', (texto, esperado) => expect(pareceCodigo(texto)).toBe(esperado))

// Not the same as a code: "hfw1230s 2mp" is a model but no code, and "43211500" a code but no
// model.
it.each([
  ['ds-2ce16d0t', true],
  ['hfw1230s 2mp', true],
  ['camara 4mp', false],
  ['cable 12awg', false],
  ['43211500', false],
])('is %j a model? %s', (texto, esperado) => expect(pareceModelo(texto)).toBe(esperado))

// "pija" and "pila" are one edit apart, "pija" and "pelo" three. A word may also be contained in a
// longer one, but an empty one matches nothing.
it.each([
  ['tornillo', 'tornilo', true],
  ['pija', 'pila', true],
  ['pija', 'pelo', false],
  ['martillo', 'martillos', true],
  ['miniesmeriladora', 'esmeriladora', true],
  ['', 'a', false],
])('are %j and %j the same word? %s', (a, b, esperado) => expect(coincidenPalabras(a, b)).toBe(esperado))

// Signs that open no tag stay as text, an unclosed paragraph still breaks the line, and the title
// in the head is left out.
it.each([
  ['<p>Uno</p><ul><li>Dos</li></ul><img src="x" alt="Foto">', 'Uno\n• Dos\n[Imagen: Foto]'],
  ['<div>solo texto</div>', 'solo texto'],
  ['precio < 5 y > 2', 'precio < 5 y > 2'],
  ['<p>a &amp; b<p>c', 'a & b\nc'],
  ['<html><head><title>x</title></head><body><h1>Hola</h1></body></html>', 'Hola'],
  [undefined, ''],
])('the text of %j', (html, esperado) => expect(textoPlanoDescripcion(html)).toBe(esperado))
