import { makeAutoObservable, observableRef } from 'mobx'
import { contar } from '#ui/lists/NombreRegistros'
import { sinAcentos } from '#ui/text/sinAcentos'
import type { ArbolTaxonomia } from '../ArbolTaxonomia'
import { efectoDe } from '../destinos'
import { obtenerListaTaxonomia } from '../ListaTaxonomia'
import { NIVELES, type NodoTaxonomia } from '../NodoTaxonomia'
import { obtenerServicioTaxonomia } from '../ServicioTaxonomia'
import { TEXTOS } from '../textosTaxonomia'

/** One line of the tree as it is drawn; without a record it is the one over groups of all departments. */
export interface FilaArbol {
  readonly clave: string
  readonly nodo?: NodoTaxonomia
  readonly nivel: number
  readonly hijos: number
  readonly abierta: boolean
}

const RAIZ = 'todos'

/** The catalogue's order as a tree: what is open, what is sought and what is being dragged. */
export class ControladorJerarquiaEtiquetas {
  mostrarOcultos = false
  texto = ''
  arrastrado: NodoTaxonomia | undefined
  /** The department that was opened last: of several open ones the one at hand. */
  departamento = ''
  private abiertos: ReadonlySet<string> = new Set()

  constructor() {
    makeAutoObservable<this, 'abiertos'>(
      this,
      { abiertos: observableRef, arrastrado: observableRef },
      { autoBind: true },
    )
    void obtenerServicioTaxonomia().adoptarDepartamentos()
  }

  get arbol(): ArbolTaxonomia {
    return obtenerListaTaxonomia().arbol
  }

  get vacio(): boolean {
    return obtenerServicioTaxonomia().completa && obtenerListaTaxonomia().todos.length === 0
  }

  get hayAbiertos(): boolean {
    const { arbol } = this
    const hijosDe = (clave: string) => {
      const nodo = arbol.nodo(clave)
      return nodo ? arbol.de(nodo) : clave === RAIZ ? arbol.gruposDeTodos : []
    }
    // An open one with nothing in it looks like any other.
    return [...this.abiertos].some(clave => this.aLaVista(hijosDe(clave)).length > 0)
  }

  get filas(): readonly FilaArbol[] {
    const { arbol } = this
    const buscado = sinAcentos(this.texto.trim())
    const coincide = (nodo: NodoTaxonomia) => sinAcentos(nodo.nombre).includes(buscado)
    const aLaVista = (nodos: readonly NodoTaxonomia[]) => this.aLaVista(nodos)
    /** With what was found below it; all of it where the record itself was found. */
    const filasDe = (nodo: NodoTaxonomia, nivel: number, entero: boolean): FilaArbol[] => {
      const todo = entero || coincide(nodo)
      const hijos = aLaVista(arbol.de(nodo))
      const abierta = buscado ? !todo || this.abiertos.has(nodo.idUuid) : this.abiertos.has(nodo.idUuid)
      const debajo = abierta || !todo ? hijos.flatMap(hijo => filasDe(hijo, nivel + 1, todo)) : []
      if (!todo && debajo.length === 0) return []
      return [{ clave: nodo.idUuid, nodo, nivel, hijos: hijos.length, abierta }, ...debajo]
    }
    const gruposDeTodos = aLaVista(arbol.gruposDeTodos)
    const deTodos = gruposDeTodos.flatMap(grupo => filasDe(grupo, 1, buscado === ''))
    const abierta = buscado !== '' || this.abiertos.has(RAIZ)
    const raiz: FilaArbol = { clave: RAIZ, nivel: 0, hijos: gruposDeTodos.length, abierta }
    return [
      ...(buscado && deTodos.length === 0 ? [] : [raiz, ...(abierta ? deTodos : [])]),
      ...aLaVista([...arbol.departamentos, ...arbol.sueltos]).flatMap(uno => filasDe(uno, 0, buscado === '')),
    ]
  }

  private aLaVista(nodos: readonly NodoTaxonomia[]) {
    return this.mostrarOcultos ? nodos : nodos.filter(nodo => !nodo.oculto)
  }

  /** "2 categorías · 1 grupo"; a group counts the tags of its subgroups, too. */
  contenidoDe({ nodo }: FilaArbol): string {
    const { arbol } = this
    const enGrupo = nodo?.nivel === 'grupo'
    const dentro = this.aLaVista(
      !nodo ? arbol.gruposDeTodos : enGrupo ? arbol.etiquetas(nodo) : arbol.de(nodo),
    )
    if (!dentro.length && (enGrupo || nodo?.nivel === 'subgrupo')) return 'Sin etiquetas'
    return NIVELES.flatMap(nivel => {
      const cuantos = dentro.filter(otro => otro.nivel === nivel).length
      const { etiqueta, plural } = TEXTOS[nivel]
      return cuantos ? contar(cuantos, [etiqueta.toLowerCase(), plural]) : []
    }).join(' · ')
  }

  buscar(texto: string) {
    this.texto = texto
  }

  alternarOcultos() {
    this.mostrarOcultos = !this.mostrarOcultos
  }

  abrir(clave: string, abierta = true) {
    if (abierta && this.arbol.nodo(clave)?.nivel === 'departamento') this.departamento = clave
    if (this.abiertos.has(clave) === abierta) return
    const abiertos = new Set(this.abiertos)
    if (abierta) abiertos.add(clave)
    else abiertos.delete(clave)
    this.abiertos = abiertos
  }

  alternarTodos() {
    this.abiertos = this.hayAbiertos
      ? new Set()
      : new Set([RAIZ, ...obtenerListaTaxonomia().todos.map(nodo => nodo.idUuid)])
  }

  /** Opens all that is above it; a search that doesn't find it ends. */
  mostrar(nodo: NodoTaxonomia) {
    const ruta = this.arbol.ruta(nodo)
    if (ruta[0]?.nivel === 'grupo') this.abrir(RAIZ)
    for (const lugar of ruta.slice(0, -1)) this.abrir(lugar.idUuid)
    if (!this.filas.some(({ clave }) => clave === nodo.idUuid)) this.texto = ''
  }

  arrastrar(nodo: NodoTaxonomia | undefined) {
    this.arrastrado = nodo
  }

  /** What letting go over this line would do. */
  efectoSobre({ nodo }: FilaArbol) {
    return this.arrastrado && efectoDe(this.arrastrado, nodo, this.arbol)
  }
}
