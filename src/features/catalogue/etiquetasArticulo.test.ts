import { expect, it } from 'vitest'
import { resumenGruposEtiquetas, textoOtrasSucursales } from './etiquetasArticulo'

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

it('tells what other branches have', () => {
  const existencias = [
    { nombre: 'Centro', existencia: 3 },
    { nombre: '', existencia: 2.5 },
    { nombre: 'Norte', existencia: 0 },
    { nombre: 'Sur', existencia: 7 },
  ]
  expect(textoOtrasSucursales(existencias)).toBe('Otras: Centro 3 · Sucursal 2.5 · Norte 0')
})
