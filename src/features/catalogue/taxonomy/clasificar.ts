/*
 * Brings the department, category and tags that a product carries into line with the taxonomy's
 * records. Records are looked up by number, or the department by name where the product has no
 * number for it, and the tags are rebuilt one by one from their nodes. Where nothing differs the
 * very same product object comes back, so identity tells that nothing changed; otherwise a copy
 * carries the new values and the given product stays untouched.
 */
import type { Articulo, EtiquetaArticulo } from '#business/article/Articulo'
import { type ArbolTaxonomia, compararNatural } from './ArbolTaxonomia'
import { type ListaTaxonomia, numeroDeNodo } from './ListaTaxonomia'
import type { NodoTaxonomia } from './NodoTaxonomia'

/** A tag as a product carries it. */
export function etiquetaDeNodo(nodo: NodoTaxonomia, arbol: ArbolTaxonomia): EtiquetaArticulo {
  const grupo = arbol.arriba(nodo, 'grupo')
  // `oculta` is left out, not set to false, for a tag that is seen: the comparison by JSON in
  // etiquetasAlDia would take an added false for a change.
  return {
    idEtiqueta: numeroDeNodo(nodo),
    nombreEtiqueta: nodo.nombre,
    idGrupoEtiqueta: grupo ? numeroDeNodo(grupo) : 0,
    nombreGrupo: grupo?.nombre,
    ...(!arbol.seVe(nodo) && { oculta: true }),
  }
}

const porGrupo = (a: EtiquetaArticulo, b: EtiquetaArticulo) =>
  compararNatural(a.nombreGrupo ?? '', b.nombreGrupo ?? '') ||
  compararNatural(a.nombreEtiqueta, b.nombreEtiqueta)

function etiquetasAlDia(
  etiquetas: readonly EtiquetaArticulo[],
  taxonomia: ListaTaxonomia,
  enlazadas?: readonly string[],
) {
  // An empty `enlazadas` is still a given list: it goes on and leaves the product without tags.
  if (!enlazadas && etiquetas.length === 0) return etiquetas
  const nodos = enlazadas
    ? enlazadas.map(uuid => taxonomia.porUuid(uuid))
    : etiquetas.map(e => taxonomia.porNumero(e.idEtiqueta))
  // UUIDs or numbers without a record drop out here. The sort is by group name, then tag name, so
  // the same tags come out in the same order however they were linked.
  const nuevas = nodos.flatMap(nodo => (nodo ? [etiquetaDeNodo(nodo, taxonomia.arbol)] : [])).sort(porGrupo)
  // Handing back the old array when the content is equal is what lets clasificar compare tags by
  // identity. The order counts, too: the same tags stored in another order give a new array.
  return JSON.stringify(nuevas) === JSON.stringify(etiquetas) ? etiquetas : nuevas
}

/**
 * The product with its department, category and tags as they are called now. What was deleted is gone from it;
 * `enlazadas` are the UUIDs of its tags where every station knows them.
 */
export function clasificar(
  articulo: Articulo,
  taxonomia: ListaTaxonomia,
  enlazadas?: readonly string[],
): Articulo {
  const { idDepartamento, idCategoriaArticulo, nombreDepartamento = '' } = articulo
  // A department that only a product names may have got a record since.
  const departamento =
    idDepartamento === undefined
      ? nombreDepartamento && taxonomia.departamentoLlamado(nombreDepartamento)
      : taxonomia.porNumero(idDepartamento)
  const categoria = idCategoriaArticulo === undefined ? undefined : taxonomia.porNumero(idCategoriaArticulo)
  const etiquetas = etiquetasAlDia(articulo.etiquetas, taxonomia, enlazadas)
  // A name without number and without record is kept as it is. A number whose record is gone loses
  // both: with idDepartamento 7 and no record 7, name and number become undefined.
  const soloNombre = idDepartamento === undefined && !departamento
  const nombre = soloNombre ? articulo.nombreDepartamento : departamento ? departamento.nombre : undefined
  // The Boolean check catches a deleted category whose name was never stored: both names are
  // undefined then, and only the number left on the product shows the difference.
  const igual =
    nombre === articulo.nombreDepartamento &&
    (departamento ? numeroDeNodo(departamento) : undefined) === idDepartamento &&
    categoria?.nombre === articulo.nombreCategoriaArticulo &&
    Boolean(categoria) === (idCategoriaArticulo !== undefined) &&
    etiquetas === articulo.etiquetas
  if (igual) return articulo
  return {
    ...articulo,
    nombreDepartamento: nombre,
    idDepartamento: departamento ? numeroDeNodo(departamento) : undefined,
    nombreCategoriaArticulo: categoria?.nombre,
    idCategoriaArticulo: categoria && idCategoriaArticulo,
    etiquetas,
  }
}
