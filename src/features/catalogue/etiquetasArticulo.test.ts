/*
 * Checks that tags of one group are gathered though they stand apart, groups come out
 * alphabetically with their labels in input order, and a blank group name drops its tag.
 */
import { expect, it } from 'vitest'
import { resumenGruposEtiquetas } from './etiquetasArticulo'

const etiqueta = (nombreGrupo: string, nombreEtiqueta: string) => ({
  idEtiqueta: 1,
  idGrupoEtiqueta: 1,
  nombreGrupo,
  nombreEtiqueta,
})

it('gathers tags by their group', () => {
  const etiquetas = [
    etiqueta('Ferretería', 'tornillo'),
    etiqueta(' ', 'x'),
    etiqueta('Acabado', 'mate'),
    etiqueta('Ferretería', 'clavo'),
  ]
  expect(resumenGruposEtiquetas(etiquetas)).toBe('Acabado (mate) · Ferretería (tornillo, clavo)')
})
