/*
 * Runs tables of inputs through the plain string helpers behind the HTML cleaning: the style,
 * class and picture filters that the sanitizer's hooks apply, and the check whether a text is HTML
 * at all. The sanitizer is built on the first call of `sanearHtml`, which no case here makes.
 */
import { expect, test } from 'vitest'
import { pareceHtml } from './pareceHtml'
import { limpiarClases, limpiarEstilo, rutaImagenLocal } from './sanearHtml'

// What becomes of the HTML itself is tried in a real browser: e2e/kit.e2e.ts

test.each([
  ['color: red; position: fixed; TEXT-ALIGN: right', 'color: red; TEXT-ALIGN: right'],
  ['background-color: url(https://x.mx)', ''],
  ['background: red', ''],
  ['width: \\65xpression(x())', ''],
  ['', ''],
])('of the style %j stays %j', (estilo, queda) => {
  // Names are compared in lower case but rules return as written; `width` is allowed, yet its
  // backslash drops the rule.
  expect(limpiarEstilo(estilo)).toBe(queda)
})

test('of classes stay those of the program’s own editor', () => {
  // The double space gives an empty class, which the pattern drops too.
  expect(limpiarClases('MuiDialog-root ql-align-center  ql-editor ql-indent-2')).toBe(
    'ql-align-center ql-indent-2',
  )
})

test.each([
  ['file:///fotos/mi%20foto.png', '/fotos/mi foto.png'],
  ['file:///fotos/100%.png', undefined],
  [' media/1.jpg ', 'media/1.jpg'],
  ['HTTPS://x.mx/1.jpg', undefined],
  ['data:image/png;base64,AA', undefined],
  ['', undefined],
])('the picture %j is the file %j', (src, ruta) => {
  expect(rutaImagenLocal(src)).toBe(ruta)
})

test.each([
  ['<P>hola</P>', true],
  ['una<br>y otra', true],
  ['TORNILLO <M6> ZINC', false],
  ['5 < 6', false],
  ['a <b', false],
  ['', false],
])('%j looks like HTML: %s', (texto, si) => {
  expect(pareceHtml(texto)).toBe(si)
})
