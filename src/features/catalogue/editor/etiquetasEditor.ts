import { sinAcentos } from '#ui/text/sinAcentos'
import { type ArbolTaxonomia, compararNatural, esGlobales } from '../taxonomy/ArbolTaxonomia'
import { nombreRuta } from '../taxonomy/destinos'
import { obtenerListaTaxonomia } from '../taxonomy/ListaTaxonomia'
import type { NodoTaxonomia } from '../taxonomy/NodoTaxonomia'
import type { DatosArticulo } from './DatosArticulo'
import type { EditorArticulo } from './EditorArticulo'

type Lugar = Pick<DatosArticulo, 'departamento' | 'categoria' | 'etiquetas'>

export interface GrupoOfrecido {
  /** A group, or one of its subgroups. */
  grupo: NodoTaxonomia
  titulo: string
  etiquetas: readonly NodoTaxonomia[]
  /** A product has one of them at a time; a subgroup is as its group. */
  soloUna: boolean
  /** It belongs to another place: these tags can only be taken off. */
  ajeno?: true
}

function tituloDe(grupo: NodoTaxonomia, arbol: ArbolTaxonomia): string {
  const lugar = arbol.padre(grupo)
  if (grupo.nivel === 'subgrupo') return `${lugar?.nombre} › ${grupo.nombre}`
  if (esGlobales(grupo)) return lugar ? `Todo ${lugar.nombre}` : grupo.nombre
  return lugar?.nivel === 'subcategoria' ? `${lugar.nombre} › ${grupo.nombre}` : grupo.nombre
}

const lugaresDe = (arbol: ArbolTaxonomia, { departamento, categoria }: Lugar) =>
  [arbol.nodo(departamento || undefined), arbol.nodo(categoria || undefined)].filter(
    lugar => lugar !== undefined,
  )

/** Those that a product of that place may belong to. */
export const subcategoriasDe = (arbol: ArbolTaxonomia, lugar: Lugar): readonly NodoTaxonomia[] =>
  lugaresDe(arbol, lugar)
    .flatMap(padre => arbol.de(padre, 'subcategoria'))
    .filter(arbol.seVe)

/** No product names its subcategory: its tags tell, unless they are of several. */
export function subcategoriaDeEtiquetas(arbol: ArbolTaxonomia, { etiquetas }: Lugar): string {
  const [una = '', otra] = new Set(
    etiquetas
      .map(uuid => arbol.nodo(uuid))
      .flatMap(etiqueta => (etiqueta && arbol.arriba(etiqueta, 'subcategoria')?.idUuid) ?? []),
  )
  return otra ? '' : una
}

/**
 * The groups whose tags a product of that place may have: those for all, of its department and of its category. Of one
 * subcategory's groups the others are left out, but for those of which it has a tag.
 */
export function gruposAplicables(arbol: ArbolTaxonomia, lugar: Lugar, subcategoria?: NodoTaxonomia) {
  const { etiquetas } = lugar
  const lugares = lugaresDe(arbol, lugar)
  const tiene = (otra: NodoTaxonomia) =>
    arbol.etiquetas(otra).some(({ idUuid }) => etiquetas.includes(idUuid))
  const subcategorias = lugares
    .flatMap(padre => arbol.de(padre, 'subcategoria'))
    .filter(otra => !subcategoria || otra === subcategoria || tiene(otra))
  const grupos = [
    ...arbol.gruposDeTodos,
    ...[...lugares, ...subcategorias].flatMap(lugar => arbol.de(lugar, 'grupo')),
  ]
  return grupos
    .filter(arbol.seVe)
    .flatMap(grupo => [grupo, ...arbol.de(grupo, 'subgrupo').filter(arbol.seVe)])
    .map(
      (grupo): GrupoOfrecido => ({
        grupo,
        titulo: tituloDe(grupo, arbol),
        soloUna: !arbol.arriba(grupo, 'grupo')?.permiteMultiples,
        etiquetas: arbol
          .de(grupo, 'etiqueta')
          .filter(uno => !uno.oculto || etiquetas.includes(uno.idUuid))
          .toSorted((a, b) => compararNatural(a.nombre, b.nombre)),
      }),
    )
}

/**
 * The tags of a product that belong elsewhere since somebody has moved them, or its category: they show on it, so whoever edits it
 * can take them off.
 */
export function gruposAjenos(
  arbol: ArbolTaxonomia,
  datos: Pick<Lugar, 'etiquetas'>,
  ofrecidos: readonly GrupoOfrecido[],
): GrupoOfrecido[] {
  const deAqui = new Set(ofrecidos.flatMap(({ etiquetas }) => etiquetas))
  const grupos = new Map<NodoTaxonomia, NodoTaxonomia[]>()
  for (const uuid of datos.etiquetas) {
    const etiqueta = arbol.nodo(uuid)
    const grupo = etiqueta && arbol.padre(etiqueta)
    if (grupo && arbol.seVe(etiqueta) && !deAqui.has(etiqueta))
      grupos.set(grupo, [...(grupos.get(grupo) ?? []), etiqueta])
  }
  return [...grupos].map(([grupo, etiquetas]) => ({
    grupo,
    titulo: nombreRuta(grupo, arbol),
    etiquetas,
    soloUna: false,
    ajeno: true,
  }))
}

/** Of its tags those that a product may keep where it is put now. */
export function etiquetasQueSiguen(arbol: ArbolTaxonomia, lugar: Lugar): string[] {
  const posibles = new Set(
    gruposAplicables(arbol, lugar).flatMap(({ etiquetas }) => etiquetas.map(({ idUuid }) => idUuid)),
  )
  return lugar.etiquetas.filter(uuid => posibles.has(uuid))
}

/** What is called so, or belongs to a group that is. */
export function buscarEtiquetas(grupos: readonly GrupoOfrecido[], texto: string): readonly GrupoOfrecido[] {
  const buscado = sinAcentos(texto.trim())
  if (!buscado) return grupos
  const coincide = (nombre: string) => sinAcentos(nombre).includes(buscado)
  return grupos.flatMap(ofrecido => {
    const etiquetas = coincide(ofrecido.titulo)
      ? ofrecido.etiquetas
      : ofrecido.etiquetas.filter(({ nombre }) => coincide(nombre))
    return etiquetas.length ? [{ ...ofrecido, etiquetas }] : []
  })
}

/** The tags after a tap on one; in a group for one at a time it takes the place of the other. */
function alternarEtiqueta(arbol: ArbolTaxonomia, datos: Lugar, etiqueta: NodoTaxonomia) {
  const { idUuid } = etiqueta
  if (datos.etiquetas.includes(idUuid)) return { etiquetas: datos.etiquetas.filter(otra => otra !== idUuid) }
  const grupo = arbol.arriba(etiqueta, 'grupo')
  const hermanas = arbol.padre(etiqueta)
  const fuera =
    grupo && !grupo.permiteMultiples && hermanas
      ? arbol.de(hermanas, 'etiqueta').map(otra => otra.idUuid)
      : []
  const suya = arbol.arriba(etiqueta, 'categoria')?.idUuid
  return {
    etiquetas: [...datos.etiquetas.filter(otra => !fuera.includes(otra)), idUuid],
    categoria: suya === datos.categoria ? undefined : suya,
  }
}

/** A tap on a tag, or a new one made for this product. */
export function marcarEtiqueta(f: EditorArticulo['formulario'], etiqueta: NodoTaxonomia) {
  const { arbol } = obtenerListaTaxonomia()
  const departamento = arbol.arriba(etiqueta, 'departamento')?.idUuid
  if (departamento && !f.datos.etiquetas.includes(etiqueta.idUuid)) {
    // A new one may have been put where this product doesn't belong. One that has no place yet goes there.
    if (f.datos.departamento && f.datos.departamento !== departamento) return
    f.cambiar('departamento', departamento)
  }
  const { etiquetas, categoria } = alternarEtiqueta(arbol, f.datos, etiqueta)
  if (categoria) f.cambiar('categoria', categoria)
  f.cambiar('etiquetas', categoria ? etiquetasQueSiguen(arbol, { ...f.datos, etiquetas }) : etiquetas)
}

/** The tags after a tap on a whole group: all of it, or nothing of it where it had all. */
export function alternarGrupo(elegidas: readonly string[], grupo: readonly NodoTaxonomia[]): string[] {
  const suyas = grupo.map(etiqueta => etiqueta.idUuid)
  const otras = elegidas.filter(uuid => !suyas.includes(uuid))
  return suyas.every(uuid => elegidas.includes(uuid)) ? otras : [...otras, ...suyas]
}
