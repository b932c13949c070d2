import { normalizarTexto } from '#business/article/textosBusqueda'
import { compararNombres } from '#ui/text/compararNombres'
import { LUGARES, NIVELES, type NivelArbol, type NodoTaxonomia } from './NodoTaxonomia'

export const compararNatural = (a: string, b: string): number => compararNombres(a.trim(), b.trim())

/** Each kind together, by their order, then by name; tags and departments have no order of their own. */
const porOrden = (a: NodoTaxonomia, b: NodoTaxonomia) =>
  NIVELES.indexOf(a.nivel) - NIVELES.indexOf(b.nivel) ||
  a.orden - b.orden ||
  compararNatural(a.nombre, b.nombre)

/** As names are compared: "LACTEOS" is "Lácteos". */
export const normalizar = (nombre: string) => normalizarTexto(nombre).replace(/\s+/g, ' ')

/** Tags that are for a whole department, category or subcategory stand in a group of this name. */
export const GLOBALES = 'Globales'
export const esGlobales = ({ nombre }: NodoTaxonomia): boolean => normalizar(nombre) === 'globales'

/** What gives its content back to the place above when it is hidden. */
const CEDE: readonly NivelArbol[] = ['subcategoria', 'subgrupo']
const NADA: readonly NodoTaxonomia[] = []

/** The records of the taxonomy as a tree, at one moment. */
export class ArbolTaxonomia {
  private porId: ReadonlyMap<string, NodoTaxonomia>
  private padres = new Map<string, NodoTaxonomia>()
  private hijos = new Map<string, NodoTaxonomia[]>()

  constructor(nodos: readonly NodoTaxonomia[]) {
    this.porId = new Map(nodos.map(nodo => [nodo.idUuid, nodo]))
    for (const nodo of nodos) {
      const padre = this.buscarPadre(nodo)
      if (padre) this.padres.set(nodo.idUuid, padre)
      const clave = padre?.idUuid ?? nodo.nivel
      const hermanos = this.hijos.get(clave)
      if (hermanos) hermanos.push(nodo)
      else this.hijos.set(clave, [nodo])
    }
    for (const hermanos of this.hijos.values()) hermanos.sort(porOrden)
  }

  nodo(idUuid: string | undefined): NodoTaxonomia | undefined {
    return idUuid === undefined ? undefined : this.porId.get(idUuid)
  }

  get departamentos(): readonly NodoTaxonomia[] {
    return this.hijos.get('departamento') ?? NADA
  }

  /** Groups that belong to no department. */
  get gruposDeTodos(): readonly NodoTaxonomia[] {
    return this.hijos.get('grupo') ?? NADA
  }

  /** What was put into a place while another till deleted that: nobody would find it again. */
  get sueltos(): readonly NodoTaxonomia[] {
    return (['categoria', 'subcategoria', 'subgrupo', 'etiqueta'] as const).flatMap(
      nivel => this.hijos.get(nivel) ?? NADA,
    )
  }

  /** What hangs in it, in order. */
  de(padre: NodoTaxonomia, nivel?: NivelArbol): readonly NodoTaxonomia[] {
    const hijos = this.hijos.get(padre.idUuid) ?? NADA
    return nivel ? hijos.filter(hijo => hijo.nivel === nivel) : hijos
  }

  padre(nodo: NodoTaxonomia): NodoTaxonomia | undefined {
    return this.padres.get(nodo.idUuid)
  }

  /** From the top down to the record itself. */
  ruta(nodo: NodoTaxonomia): NodoTaxonomia[] {
    const padre = this.padre(nodo)
    return padre ? [...this.ruta(padre), nodo] : [nodo]
  }

  /** The record itself, or the one above it, that is of that level. */
  arriba(nodo: NodoTaxonomia, nivel: NivelArbol): NodoTaxonomia | undefined {
    return this.ruta(nodo).find(otro => otro.nivel === nivel)
  }

  /** Neither hidden nor in anything hidden. */
  seVe = (nodo: NodoTaxonomia): boolean => this.ruta(nodo).every(otro => !otro.oculto)

  /** Everything below it. */
  bajo(nodo: NodoTaxonomia): NodoTaxonomia[] {
    return this.de(nodo).flatMap(hijo => [hijo, ...this.bajo(hijo)])
  }

  etiquetas(nodo: NodoTaxonomia): NodoTaxonomia[] {
    return this.bajo(nodo).filter(hijo => hijo.nivel === 'etiqueta')
  }

  /** The group for tags of the place as a whole. */
  globales(lugar: NodoTaxonomia): NodoTaxonomia | undefined {
    return this.de(lugar, 'grupo').find(esGlobales)
  }

  /** Another one of that name in the same place, where two can't be told apart. */
  repetido(nodo: NodoTaxonomia): NodoTaxonomia | undefined {
    const padre = this.buscarPadre(nodo)
    const hermanos = this.hijos.get(padre?.idUuid ?? nodo.nivel) ?? NADA
    return hermanos.find(
      otro =>
        otro.idUuid !== nodo.idUuid &&
        otro.nivel === nodo.nivel &&
        normalizar(otro.nombre) === normalizar(nodo.nombre),
    )
  }

  /** The nearest place that there is: one that is gone, or hidden and gives its content back, is passed over. */
  private buscarPadre({ nivel, en }: NodoTaxonomia): NodoTaxonomia | undefined {
    const lugares = LUGARES[nivel].flatMap(lugar => this.nodo(en[lugar]) ?? [])
    return lugares.find((lugar, i) => !(lugar.oculto && CEDE.includes(lugar.nivel) && lugares[i + 1]))
  }
}
