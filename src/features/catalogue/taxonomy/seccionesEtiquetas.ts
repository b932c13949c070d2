import { sinAcentos } from '#ui/text/sinAcentos'
import type { ArbolTaxonomia } from './ArbolTaxonomia'
import { nombreRuta, TODOS_LOS_DEPARTAMENTOS } from './destinos'
import type { NodoTaxonomia } from './NodoTaxonomia'

interface GrupoFiltro {
  readonly clave: string
  readonly titulo: string
  readonly etiquetas: readonly NodoTaxonomia[]
}

/** A department, a category or a subcategory with the groups of tags that belong to it. */
export interface SeccionFiltro {
  readonly clave: string
  readonly titulo: string
  readonly grupos: readonly GrupoFiltro[]
  /** Its own, and those of all places in it. */
  readonly etiquetas: readonly NodoTaxonomia[]
}

interface Opciones {
  /** Name of the only department that counts; empty: of none, only what is for all. */
  departamento?: string
  texto?: string
  /** Groups that have no tag yet, too, for whoever may add one. */
  conVacios?: boolean
}

/** The tags by which a list can be narrowed, where they belong; a search finds places, groups and tags. */
export function seccionesEtiquetas(
  arbol: ArbolTaxonomia,
  { departamento, texto = '', conVacios = false }: Opciones = {},
) {
  const buscado = sinAcentos(texto.trim())
  const coincide = (nombre: string) => sinAcentos(nombre).includes(buscado)

  const gruposDe = (grupos: readonly NodoTaxonomia[], todos: boolean): GrupoFiltro[] =>
    grupos.filter(arbol.seVe).flatMap(grupo => {
      const entero = todos || coincide(grupo.nombre)
      const etiquetas = arbol.etiquetas(grupo).filter(e => arbol.seVe(e) && (entero || coincide(e.nombre)))
      return etiquetas.length || (conVacios && entero)
        ? [{ clave: grupo.idUuid, titulo: grupo.nombre, etiquetas }]
        : []
    })
  const seccionesDe = (lugar: NodoTaxonomia, todos: boolean): SeccionFiltro[] => {
    if (lugar.oculto) return []
    const entero = todos || coincide(lugar.nombre)
    const grupos = gruposDe(arbol.de(lugar, 'grupo'), entero)
    const debajo = [...arbol.de(lugar, 'categoria'), ...arbol.de(lugar, 'subcategoria')].flatMap(otro =>
      seccionesDe(otro, entero),
    )
    const etiquetas = [...new Set([...grupos, ...debajo].flatMap(uno => uno.etiquetas))]
    const propia = { clave: lugar.idUuid, titulo: nombreRuta(lugar, arbol), grupos, etiquetas }
    // Without groups of its own it stands for all of its places at once.
    return [...(grupos.length || debajo.length > 1 ? [propia] : []), ...debajo]
  }

  const elegido = departamento?.trim().toLowerCase()
  const departamentos = arbol.departamentos.filter(
    d => elegido === undefined || d.nombre.trim().toLowerCase() === elegido,
  )
  const deTodos = gruposDe(arbol.gruposDeTodos, coincide(TODOS_LOS_DEPARTAMENTOS))
  return [
    ...departamentos.flatMap(lugar => seccionesDe(lugar, false)),
    ...(deTodos.length
      ? [
          {
            clave: 'todos',
            titulo: TODOS_LOS_DEPARTAMENTOS,
            grupos: deTodos,
            etiquetas: deTodos.flatMap(({ etiquetas }) => etiquetas),
          },
        ]
      : []),
  ]
}
