import { type ArbolTaxonomia, esGlobales } from './ArbolTaxonomia'
import { LUGARES, type NivelArbol, type NodoTaxonomia } from './NodoTaxonomia'
import { puedeSerSubgrupo } from './ServicioTaxonomia'

/** What becomes of a record that is put on another one: it moves there, or turns into another kind. */
export type Efecto = 'mover' | 'aSubgrupo' | 'aGrupo'

/** Without `destino`: for all departments. Nothing: it can't go there, or is there already. */
export function efectoDe(
  nodo: NodoTaxonomia,
  destino: NodoTaxonomia | undefined,
  arbol: ArbolTaxonomia,
): Efecto | undefined {
  const padre = arbol.padre(nodo)
  if (nodo.nivel === 'subgrupo' && destino && destino === padre)
    return destino.oculto || nodo.oculto ? undefined : 'aGrupo'
  if (destino === padre || destino === nodo) return undefined
  if (!destino) return nodo.nivel === 'grupo' ? 'mover' : undefined
  if (nodo.nivel === 'grupo' && destino.nivel === 'grupo')
    return puedeSerSubgrupo(nodo, destino) ? 'aSubgrupo' : undefined
  return cabeEn(nodo.nivel, destino) ? 'mover' : undefined
}

/** A subcategory hangs in a category, never right in a department; what is for a whole place has tags and no subgroups. */
function cabeEn(nivel: NivelArbol, destino: NodoTaxonomia): boolean {
  if (nivel === 'subcategoria') return destino.nivel === 'categoria'
  if (nivel === 'subgrupo' && esGlobales(destino)) return false
  return LUGARES[nivel].some(lugar => lugar === destino.nivel)
}

export const nombreRuta = (nodo: NodoTaxonomia, arbol: ArbolTaxonomia): string =>
  arbol
    .ruta(nodo)
    .map(otro => otro.nombre)
    .join(' › ')

export const TODOS_LOS_DEPARTAMENTOS = 'Todos los departamentos'

/** Where a record of that level may hang, from the top of the tree to its end; and `actual`, where it hangs, hidden or not. */
export function lugaresPara(
  nivel: NivelArbol,
  arbol: ArbolTaxonomia,
  actual?: NodoTaxonomia,
): NodoTaxonomia[] {
  const recorrer = (nodos: readonly NodoTaxonomia[]): NodoTaxonomia[] =>
    nodos
      .filter(nodo => !nodo.oculto)
      .flatMap(nodo => [...(cabeEn(nivel, nodo) ? [nodo] : []), ...recorrer(arbol.de(nodo))])
  const lugares = recorrer([...arbol.departamentos, ...arbol.gruposDeTodos])
  return actual && !lugares.includes(actual) ? [actual, ...lugares] : lugares
}
