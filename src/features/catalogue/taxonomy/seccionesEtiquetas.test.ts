/*
 * Checks which sections seccionesEtiquetas builds from a small tree of two departments, and in
 * what order. The first test prints each section as one line of title and tag names, with and
 * without a search; the second adds a group without tags to the shared nodes and looks at the
 * groups alone.
 */
import { expect, test } from 'vitest'
import { ArbolTaxonomia } from './ArbolTaxonomia'
import { lugarEn, type NivelArbol, type NodoTaxonomia } from './NodoTaxonomia'
import { seccionesEtiquetas } from './seccionesEtiquetas'

const nodos: NodoTaxonomia[] = []
const poner = (nivel: NivelArbol, nombre: string, padre?: NodoTaxonomia) => {
  // The name serves as UUID as well, so no two nodes here may share a name.
  const nodo = { idUuid: nombre, nivel, nombre, en: lugarEn(nivel, padre), orden: 0, oculto: false }
  nodos.push({ ...nodo, permiteMultiples: true })
  return nodos.at(-1)!
}
const ropa = poner('departamento', 'Ropa')
for (const [categoria, grupo, etiqueta] of [
  ['Gorras', 'Visera', 'Curva'],
  ['Playeras', 'Cuello', 'Redondo'],
] as const)
  poner('etiqueta', etiqueta, poner('grupo', grupo, poner('categoria', categoria, ropa)))
/**
 * Unlike Ropa, Pan has a group of its own beside its category, so its section lists both tags.
 */
const pan = poner('departamento', 'Pan')
poner('etiqueta', 'Trigal', poner('grupo', 'Marca', pan))
poner('etiqueta', 'Dulce', poner('grupo', 'Sabor', poner('categoria', 'Pan blanco', pan)))

test.each([
  [
    '',
    [
      'Pan: Trigal Dulce',
      'Pan › Pan blanco: Dulce',
      'Ropa: Curva Redondo',
      'Ropa › Gorras: Curva',
      'Ropa › Playeras: Redondo',
    ],
  ],
  ['curva', ['Ropa › Gorras: Curva']],
])('a department stands for the tags of all its categories, searched «%s»', (texto, esperadas) => {
  // Searching «curva» leaves one category under Ropa; with no groups of its own and only one place
  // below, Ropa gets no section.
  const secciones = seccionesEtiquetas(new ArbolTaxonomia(nodos), { texto })
  expect(
    secciones.map(({ titulo, etiquetas }) => `${titulo}: ${etiquetas.map(e => e.nombre).join(' ')}`),
  ).toEqual(esperadas)
})

test('a group without tags is there for whoever may add one', () => {
  const arbol = new ArbolTaxonomia([
    ...nodos,
    { ...pan, idUuid: 'Peso', nivel: 'grupo', nombre: 'Peso', en: lugarEn('grupo', pan) },
  ])
  // Index 0 is Pan itself, as a place comes before those in it.
  const gruposDePan = (conVacios: boolean) =>
    seccionesEtiquetas(arbol, { departamento: 'Pan', conVacios })[0]!.grupos.map(({ titulo }) => titulo)
  expect(gruposDePan(false)).toEqual(['Marca'])
  expect(gruposDePan(true)).toEqual(['Marca', 'Peso'])
})
