import type { Articulo } from '#business/article/Articulo'
import { buscar } from '#registry'
import { obtenerIndiceBusqueda } from './IndiceBusqueda'

/** The best products for a text; without one, the first of the list. */
export function buscarArticulos(consulta: string, limite = 40): readonly Articulo[] {
  return obtenerIndiceBusqueda().buscarYOrdenar(buscar('ListaArticulos').todos, consulta).slice(0, limite)
}
