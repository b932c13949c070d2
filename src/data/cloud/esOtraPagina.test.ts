/*
 * Checks that an answer counts as a foreign page only when a status below 400, an HTML type and a
 * leading "<", blanks aside, come together.
 */
import { expect, it } from 'vitest'
import { esOtraPagina } from './esOtraPagina'

it.each([
  [200, 'text/html; charset=utf-8', '\n<!doctype html><title>Inicia sesión</title>', true],
  [200, 'text/html; charset=utf-8', 'ok', false],
  [200, 'application/json', '{"ok":true}', false],
  [200, 'text/html', '', false],
  [503, 'text/html', '<html>', false],
])('a %i of %s that says %j is another page: %s', (estado, tipo, texto, es) => {
  const cuerpo = new TextEncoder().encode(texto)
  expect(esOtraPagina({ estado, encabezados: { 'content-type': tipo }, cuerpo })).toBe(es)
})
