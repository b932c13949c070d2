import type { Articulo } from '#business/article/Articulo'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import { buscar } from '#registry'
import { compararNombres } from '#ui/text/compararNombres'

let nombres: readonly string[] = []
let enOrden: readonly number[] = []

/** The whole catalogue by name. Sorting 50,000 takes longer than all the rest of a report: a sale moves none of them. */
export function articulosPorNombre(): Articulo[] {
  const { todos, falla } = buscar('ListaArticulos')
  // A report of none would say that the shop has nothing.
  if (falla) throw new ErrorExplicado(falla)
  if (todos.length !== nombres.length || todos.some(({ nombre }, i) => nombre !== nombres[i])) {
    nombres = todos.map(({ nombre }) => nombre)
    enOrden = nombres.map((_, i) => i).sort((uno, otro) => compararNombres(nombres[uno]!, nombres[otro]!))
  }
  return enOrden.map(i => todos[i]!)
}
