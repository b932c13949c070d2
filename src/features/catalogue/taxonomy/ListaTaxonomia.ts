/*
 * Holds the live records of the catalogue's order in memory and offers them as a tree.
 * `leerRegistros` fills the list from `sync_hecho`, and `alCambiarFilas` applies later changes of
 * the same table. Both turn rows into nodes through `leer`, so a record comes out alike whichever
 * way it arrives.
 */
import { computed, makeObservable } from 'mobx'
import { asignarNumero } from '#data/database/ids'
import { leerDocumento } from '#data/database/leerDocumento'
import { leerTexto } from '#data/database/valores'
import type { CambiosTabla } from '#data/sync/Cambios'
import { ListaEnMemoria } from '#data/sync/ListaEnMemoria'
import type { BaseAbierta, FilaSql } from '#platform/BaseSqlite'
import { obtener } from '#registry'
import { ArbolTaxonomia, normalizar } from './ArbolTaxonomia'
import { leerNodo, type NodoTaxonomia, TABLAS_TAXONOMIA, tablaDe } from './NodoTaxonomia'

declare module '#registry' {
  interface Servicios {
    ListaTaxonomia: ListaTaxonomia
  }
}

/** The kind of record under which their numbers are kept. */
export const TIPO_TAXONOMIA = 'taxonomia'

/** By which products know it. */
export const numeroDeNodo = ({ idUuid }: Pick<NodoTaxonomia, 'idUuid'>): number =>
  asignarNumero(TIPO_TAXONOMIA, idUuid)

function leer(tabla: string, id: unknown, json: unknown): NodoTaxonomia | undefined {
  const fila = leerDocumento('sync_hecho', id, json)
  const nodo = fila && leerNodo(tabla, { ...fila, id })
  // Called for its effect, the result isn't used: a record has its number from the moment it is
  // read.
  if (nodo) numeroDeNodo(nodo)
  return nodo
}

/** Departments, categories, groups and tags of the business, whoever made them. */
export class ListaTaxonomia extends ListaEnMemoria<NodoTaxonomia> {
  constructor() {
    super(TIPO_TAXONOMIA, {
      departamento: nodo => (nodo.nivel === 'departamento' ? [normalizar(nodo.nombre)] : []),
    })
    makeObservable(this, { arbol: computed })
    this.seguir('sync_hecho', cambios => this.alCambiarFilas(cambios))
  }

  /**
   * MobX keeps the tree only while something observes it. Elsewhere each read may build it anew,
   * so take it once and reuse it.
   */
  get arbol(): ArbolTaxonomia {
    return new ArbolTaxonomia(this.todos)
  }

  departamentoLlamado(nombre: string): NodoTaxonomia | undefined {
    return this.por('departamento', normalizar(nombre))[0]
  }

  protected async *leerRegistros(base: BaseAbierta) {
    for (const tabla of TABLAS_TAXONOMIA) {
      // The configuration table has other entries as well; `leerNodo` gives nothing for those and
      // they drop out.
      const sql = `SELECT id clave, json FROM sync_hecho
        WHERE tabla = '${tabla}' AND id > ? AND borradoEn IS NULL ORDER BY id`
      // Each page is handed on as a function, so its rows are parsed when the caller runs it.
      for await (const filas of base.recorrer(sql, ''))
        yield () => filas.flatMap(({ clave, json }) => leer(tabla, clave, json) ?? [])
    }
  }

  private alCambiarFilas({ guardadas, borradas }: CambiosTabla) {
    const propias = (filas: FilaSql[]) => filas.filter(f => TABLAS_TAXONOMIA.includes(leerTexto(f.tabla)))
    const [quitadas, vivas] = [[...propias(borradas)], [] as FilaSql[]]
    // A saved row with a deletion time counts as removed.
    for (const fila of propias(guardadas)) (fila.borradoEn ? quitadas : vivas).push(fila)
    const nodos = vivas.flatMap(fila => leer(leerTexto(fila.tabla), fila.id, fila.json) ?? [])
    // The table has to match too, so a row of another table with the same id removes nothing.
    const deAqui = (fila: FilaSql) => {
      const nodo = this.porUuid(leerTexto(fila.id))
      return nodo && tablaDe(nodo.nivel) === fila.tabla ? [nodo.idUuid] : []
    }
    // Removal comes first, so a record that is in both lists of one batch stays.
    this.quitar(quitadas.flatMap(deAqui))
    this.poner(nodos)
  }
}

export const obtenerListaTaxonomia = (): ListaTaxonomia =>
  obtener('ListaTaxonomia', () => new ListaTaxonomia())
