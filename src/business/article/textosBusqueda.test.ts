/*
 * Pins down how texts are made comparable for the search, and how a description loses its markup.
 * The forms build on each other: a root is taken from a singular, a singular from the sound of a
 * normalised word. A change to one of the lower steps can therefore move the results of rows
 * further down.
 */
import { expect, it } from 'vitest'
import { pareceCodigo } from '#features/catalogue/search/coincidencias'
import { leerPalabras, terminosDeConsulta } from '#features/catalogue/search/leerPalabras'
import { otrasFormas } from '#features/catalogue/search/sinonimos'
import { textoPlanoDescripcion } from './textoDescripcion'
import { compactarCodigo, distanciaEdicion, normalizarTexto, raizDe, singularDe } from './textosBusqueda'

// The sharp s has no base letter to decompose to, so the table gives it a single s. The signs ½
// and ™ lie outside the Latin stretches and stay.
it.each([
  ['  ÁRBOL ', 'arbol'],
  ['Ñandú', 'nandu'],
  ['cafe\u0301', 'cafe'],
  ['Straße ﬁn Ⓐ Ｂ æ', 'strase fin a b ae'],
  ['5 ½ ™', '5 ½ ™'],
  ['', ''],
])('normalises %j', (texto, esperado) => expect(normalizarTexto(texto)).toBe(esperado))

it('keeps letters and digits of a code', () => expect(compactarCodigo('DS-2CE16D0T')).toBe('ds2ce16d0t'))

it.each([
  ['Tubo 1 1/2 pulgadas', 'tubo #38.1mm'],
  ['broca 3/8 pulg', 'broca #9.5mm'],
  ['0.5 in', '#12.7mm'],
  ['Disco 9.5 mm', 'disco #9.5mm'],
  ['Tornillo 1/4" x 2"', 'tornillo #6.4mm #50.8mm'],
  ['Codo 90° 1/2', 'codo 90 #12.7mm'],
  ['Tornillo grado 5 1/4"', 'tornillo grado 5 #6.4mm'],
  ['Arroz 1 kilo', 'arroz #1000g'],
  ['ARROZ 1,000 GRS', 'arroz #1000g'],
  ['frijol medio kilo', 'frijol #500g'],
  ['un cuarto de litro', '#250ml'],
  ['Refresco .6 L', 'refresco #600ml'],
  ['Refresco 600ml', 'refresco #600ml'],
  ['Cable cal. 12, 14 AWG', 'cable #12cal #14cal'],
  ['Tubo ced 40 sch80', 'tubo #40ced #80ced'],
  ['Cámara 4 MP Dahua', 'camara #4mp dahua'],
  ['Aceite 20W50', 'aceite 20w50'],
  ['Honda CR-V 07-09', 'honda crv @2007 @2008 @2009'],
  ['Foco H4 60/55 W', 'foco h4 60 #55w'],
  ['  ', ''],
])('reads %j word by word', (texto, esperado) => {
  expect(
    leerPalabras(texto)
      .map(({ clave }) => clave)
      .join(' '),
  ).toBe(esperado)
})

it('asks for no word that only joins others', () => {
  const terminos = (texto: string) => terminosDeConsulta(texto).map(({ clave }) => clave)
  // "del" joins words as "de" does, but alone it is kept, so the search still has something to ask
  // for.
  expect([terminos('disco de corte'), terminos('del')]).toEqual([['disco', 'corte'], ['del']])
})

// "lapices" sounds like "lapises" and loses "es"; "lápiz" sounds like "lapis", and the two meet
// there.
it.each([
  ['oyas', 'olla', true],
  ['valbula', 'válvula', true],
  ['asucar', 'azúcar', true],
  ['champu', 'shampoo', true],
  ['lapices', 'lápiz', true],
  ['cafeses', 'queso', false],
])('does %j sound like %j? %s', (a, b, esperado) =>
  expect(singularDe(normalizarTexto(a)) === singularDe(normalizarTexto(b))).toBe(esperado),
)

it('knows a word by its root, whoever it speaks of', () => {
  // All four come down to "Xik", where X stands for the sound of "ch".
  expect(['chico', 'chica', 'chicas', 'chicos'].map(raizDe)).toEqual(Array(4).fill(raizDe('chico')))
  // Only one final vowel goes: "salsa" becomes "sals", which is still not "sal".
  expect(raizDe('sal')).not.toBe(raizDe('salsa'))
})

// Two neighbours in the wrong order cost 1, not 2, as in "clietnes". From "caja" to "cajones" one
// letter changes and three are added, which makes 4.
it.each([
  ['camra', 'camara', 1],
  ['clietnes', 'clientes', 1],
  ['crote', 'corte', 1],
  ['abono', 'banco', 3],
  ['caja', 'cajones', 4],
  ['', 'ab', 2],
  ['x', 'x', 0],
])('%s and %s are %i slips apart', (a, b, distancia) => expect(distanciaEdicion(a, b)).toBe(distancia))

it.each([
  ['jabon de trastes', 'lavatrastes'],
  ['papel de baño', 'papel higienico'],
  ['pastillas freno tsuru', 'balata tsuru'],
  ['papitas', 'papas fritas'],
])('says %j otherwise, too', (consulta, otra) => {
  const formas = otrasFormas(terminosDeConsulta(consulta).map(({ clave }) => clave))
  // Roots on both sides make singular and plural alike, but one form has to match in full, with
  // its words in this order.
  expect(formas.map(forma => forma.map(raizDe))).toContainEqual(otra.split(' ').map(raizDe))
})

// Two digits are too few and three are enough. Two words are no code, even where both hold digits.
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

// Items of a nested list stand at the same level as their parent, without indent. A price with <
// and > in it isn't taken for HTML and stays as typed.
it.each([
  ['<p>Uno</p><ul><li>Dos</li></ul><img src="x" alt="Foto">', 'Uno\n• Dos\n[Imagen: Foto]'],
  [
    '<ul><li>Kit<ul><li>Broca</li></ul></li><li data-checked="true">Listo</li><li data-checked="false">Falta</li></ul>',
    '• Kit\n• Broca\n☑ Listo\n☐ Falta',
  ],
  ['<div>solo texto</div>', 'solo texto'],
  [
    'De <b>12 V</b><br>Sellada<div>Un año</div><p>Con<br>garantía</p>',
    'De 12 V\nSellada\nUn año\nCon\ngarantía',
  ],
  [
    '<blockquote>Solo hoy</blockquote><p>Uno</p><table><tr><td>M</td><td>G</td></tr></table>',
    'Solo hoy\nUno\nM\nG',
  ],
  ['precio < 5 y > 2', 'precio < 5 y > 2'],
  ['<p>a &amp; b<p>c', 'a & b\nc'],
  ['<html><head><title>x</title></head><body><h1>Hola</h1></body></html>', 'Hola'],
  [undefined, ''],
])('the text of %j', (html, esperado) => expect(textoPlanoDescripcion(html)).toBe(esperado))
