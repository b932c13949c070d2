import { type ArbolTaxonomia, compararNatural, esGlobales } from '../taxonomy/ArbolTaxonomia'
import type { NodoTaxonomia } from '../taxonomy/NodoTaxonomia'
import type { DatosArticulo } from './DatosArticulo'

type Lugar = Pick<DatosArticulo, 'departamento' | 'categoria' | 'etiquetas'>

interface GrupoOfrecido {
  /** A group, or one of its subgroups. */
  grupo: NodoTaxonomia
  titulo: string
  etiquetas: readonly NodoTaxonomia[]
}

function tituloDe(grupo: NodoTaxonomia, arbol: ArbolTaxonomia): string {
  const lugar = arbol.padre(grupo)
  if (grupo.nivel === 'subgrupo') return `${lugar?.nombre} › ${grupo.nombre}`
  if (esGlobales(grupo)) return lugar ? `Todo ${lugar.nombre}` : grupo.nombre
  return lugar?.nivel === 'subcategoria' ? `${lugar.nombre} › ${grupo.nombre}` : grupo.nombre
}

/** The groups whose tags a product of that place may have: those for all, of its department and of its category. */
export function gruposAplicables(arbol: ArbolTaxonomia, { departamento, categoria, etiquetas }: Lugar) {
  const lugares = [arbol.nodo(departamento || undefined), arbol.nodo(categoria || undefined)].filter(
    lugar => lugar !== undefined,
  )
  const subcategorias = lugares.flatMap(lugar => arbol.de(lugar, 'subcategoria'))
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
        etiquetas: arbol
          .de(grupo, 'etiqueta')
          .filter(uno => !uno.oculto || etiquetas.includes(uno.idUuid))
          .toSorted((a, b) => compararNatural(a.nombre, b.nombre)),
      }),
    )
}

/** The tags after a tap on one; in a group for one at a time it takes the place of the other. */
export function alternarEtiqueta(arbol: ArbolTaxonomia, datos: Lugar, etiqueta: NodoTaxonomia) {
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

/** The tags after a tap on a whole group: all of it, or nothing of it where it had all. */
export function alternarGrupo(elegidas: readonly string[], grupo: readonly NodoTaxonomia[]): string[] {
  const suyas = grupo.map(etiqueta => etiqueta.idUuid)
  const otras = elegidas.filter(uuid => !suyas.includes(uuid))
  return suyas.every(uuid => elegidas.includes(uuid)) ? otras : [...otras, ...suyas]
}
