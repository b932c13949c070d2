/*
 * Checks which tag groups the editor offers for a product, which tags survive a change of
 * category, and how searching and single choice behave. Most tests share one small clothing tree
 * and one shirt, built once below and never changed; variations are made as copies. The last test
 * builds its own tree, since it needs groups that differ in how many tags they allow.
 */
import { expect, test } from 'vitest'
import { ArbolTaxonomia } from '../taxonomy/ArbolTaxonomia'
import { lugarEn, type NivelArbol, type NodoTaxonomia } from '../taxonomy/NodoTaxonomia'
import {
  buscarEtiquetas,
  etiquetasQueSiguen,
  gruposAjenos,
  gruposAplicables,
  subcategoriaDeEtiquetas,
} from './etiquetasEditor'

const nodos: NodoTaxonomia[] = []
/**
 * Adds a node below its parent, which must exist already because lugarEn works out the place from
 * it.
 */
const poner = (nivel: NivelArbol, nombre: string, padre?: NodoTaxonomia) => {
  // The name doubles as the uuid, so expectations stay readable; two nodes of the same name would
  // clash.
  const nodo = { idUuid: nombre, nivel, nombre, en: lugarEn(nivel, padre), orden: 0, oculto: false }
  nodos.push({ ...nodo, permiteMultiples: true })
  // Returns the very object that went into the list, not the first copy: gruposAplicables compares
  // subcategories by identity, and so does toBe below.
  return nodos.at(-1)!
}
const ropa = poner('departamento', 'Ropa')
const playeras = poner('categoria', 'Playeras', ropa)
const gorras = poner('categoria', 'Gorras', ropa)
const [lisas, rayadas] = ['Lisas', 'Rayadas'].map(nombre => poner('subcategoria', nombre, playeras))
for (const [grupo, lugar, etiqueta] of [
  ['Marca', ropa, 'Rinbros'],
  ['Cuello', playeras, 'Redondo'],
  ['Tela', lisas, 'Algodón'],
  ['Raya', rayadas, 'Ancha'],
  ['Visera', gorras, 'Curva'],
] as const)
  poner('etiqueta', etiqueta, poner('grupo', grupo, lugar))
/**
 * Built only now, when all the nodes have been put in the list.
 */
const arbol = new ArbolTaxonomia(nodos)

/**
 * Rinbros hangs from the department and Algodón from the subcategory Lisas, so only the second
 * tells the subcategory.
 */
const playera = { departamento: 'Ropa', categoria: 'Playeras', etiquetas: ['Rinbros', 'Algodón'] }

test('a subcategory shows what its products may have, and nothing that they have already is lost from view', () => {
  const titulos = (datos: typeof playera, subcategoria?: NodoTaxonomia) =>
    gruposAplicables(arbol, datos, subcategoria).map(({ grupo }) => grupo.nombre)
  expect(arbol.nodo(subcategoriaDeEtiquetas(arbol, playera))).toBe(lisas)
  expect(titulos(playera, lisas)).toEqual(['Marca', 'Cuello', 'Tela'])
  // Tela belongs to Lisas, yet stays because the shirt has Algodón; with Lisas chosen above, Raya
  // goes, as no tag of it is in use.
  expect(titulos(playera, rayadas)).toEqual(['Marca', 'Cuello', 'Tela', 'Raya'])
  // With no subcategory chosen both are offered: Marca, Cuello, Tela and Raya. Visera is missing,
  // being of another category.
  expect(titulos(playera)).toHaveLength(4)
})

test('in another category a product keeps the tags that are for its whole department', () => {
  // Algodón sits below Playeras and is lost; Rinbros sits below Ropa and stays.
  expect(etiquetasQueSiguen(arbol, { ...playera, categoria: 'Gorras' })).toEqual(['Rinbros'])
  expect(etiquetasQueSiguen(arbol, { ...playera, categoria: '' })).toEqual(['Rinbros'])
  expect(etiquetasQueSiguen(arbol, playera)).toEqual(playera.etiquetas)
})

test('a tag that belongs elsewhere by now shows with its place', () => {
  const ajenos = (etiquetas: string[]) => {
    const datos = { ...playera, etiquetas }
    return gruposAjenos(arbol, datos, gruposAplicables(arbol, datos)).map(({ titulo, etiquetas }) => [
      titulo,
      ...etiquetas.map(({ nombre }) => nombre),
    ])
  }
  expect([ajenos(playera.etiquetas), ajenos(['Rinbros', 'Curva'])]).toEqual([
    [],
    [['Ropa › Gorras › Visera', 'Curva']],
  ])
})

test.each([
  ['algodon', ['Algodón']],
  ['tela', ['Algodón']],
  ['o', ['Rinbros', 'Redondo', 'Algodón']],
  ['seda', []],
])('«%s» finds %o', (texto, nombres) => {
  // For «o», the title Cuello matches and brings its whole group, while Rinbros and Algodón match
  // by their own names.
  const hallados = buscarEtiquetas(gruposAplicables(arbol, playera, lisas), texto)
  expect(hallados.flatMap(({ etiquetas }) => etiquetas.map(({ nombre }) => nombre))).toEqual(nombres)
})

test('a subgroup takes as many tags of one product as its group', () => {
  // Made without poner, which allows several tags everywhere. An empty place makes these groups
  // for all products, so they are offered even with no department.
  const [talla, marca] = [true, false].map((permiteMultiples, i): NodoTaxonomia => {
    const nombre = `Grupo ${i}`
    return { idUuid: nombre, nivel: 'grupo', nombre, en: {}, orden: i, oculto: false, permiteMultiples }
  })
  const dentro = [talla!, marca!].map((grupo, i): NodoTaxonomia => {
    const nombre = `Subgrupo ${i}`
    // No subgroup says so itself.
    return {
      ...grupo,
      idUuid: nombre,
      nivel: 'subgrupo',
      nombre,
      en: lugarEn('subgrupo', grupo),
      permiteMultiples: false,
    }
  })
  const grupos = gruposAplicables(new ArbolTaxonomia([talla!, marca!, ...dentro]), {
    departamento: '',
    categoria: '',
    etiquetas: [],
  })
  // Each subgroup comes right after its group and follows that group's permiteMultiples, although
  // its own is false in both cases.
  expect(grupos.map(({ grupo, soloUna }) => [grupo.nombre, soloUna])).toEqual([
    ['Grupo 0', false],
    ['Subgrupo 0', false],
    ['Grupo 1', true],
    ['Subgrupo 1', true],
  ])
})
