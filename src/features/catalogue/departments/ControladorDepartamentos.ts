/*
 * Supplies the departments screen with a searchable list taken from the shared taxonomy tree and
 * with the number of products in each department, counted from the registered product list.
 */
import { makeAutoObservable } from 'mobx'
import { buscar } from '#registry'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { numeroDeNodo, obtenerListaTaxonomia } from '../taxonomy/ListaTaxonomia'
import type { NodoTaxonomia } from '../taxonomy/NodoTaxonomia'
import { obtenerServicioTaxonomia } from '../taxonomy/ServicioTaxonomia'

/** The departments, and how many products each holds. */
export class ControladorDepartamentos {
  readonly lista = new ListaFiltrada<NodoTaxonomia>({
    fuente: () => {
      const { cargada, falla, arbol } = obtenerListaTaxonomia()
      // A loaded tree is not enough: until the service is `completa` the list counts as still
      // loading.
      return { cargada: cargada && obtenerServicioTaxonomia().completa, falla, todos: arbol.departamentos }
    },
    clave: departamento => departamento.idUuid,
    texto: departamento => [departamento.nombre],
    oculto: departamento => departamento.oculto,
  })

  constructor() {
    makeAutoObservable(this, { lista: false }, { autoBind: true })
    void obtenerServicioTaxonomia().adoptarDepartamentos()
  }

  /**
   * A MobX computed value, so one pass over the products serves the rows of a whole drawing.
   * Products without a department are left out.
   */
  private get cuentas(): ReadonlyMap<number, number> {
    const cuentas = new Map<number, number>()
    for (const { idDepartamento } of buscar('ListaArticulos').todos)
      if (idDepartamento !== undefined) cuentas.set(idDepartamento, (cuentas.get(idDepartamento) ?? 0) + 1)
    return cuentas
  }

  articulosDe(departamento: NodoTaxonomia): number {
    // A department without products has no entry in the map, hence the 0.
    return this.cuentas.get(numeroDeNodo(departamento)) ?? 0
  }
}
