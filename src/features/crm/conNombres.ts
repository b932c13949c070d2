import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { obtenerListaSucursalesCliente } from '#features/customers/ListaSucursalesCliente'
import { buscar } from '#registry'

interface Fuente<T> {
  readonly todos: readonly T[]
  readonly cargada: boolean
  readonly falla?: string
  readonly primeros?: { readonly filtro: string; readonly todos: readonly T[] }
}

/** Records that are found and grouped by the names of people: there once those are known, too. */
export function conNombres<T>({ todos, cargada, falla, primeros }: Fuente<T>): Fuente<T> {
  const listas = [
    buscar('ListaClientes'),
    buscar('ListaProveedores'),
    obtenerListaUsuarios(),
    obtenerListaSucursalesCliente(),
  ]
  // All are asked for, so that all are read.
  const listos = listas.map(lista => lista.cargada || lista.falla !== undefined).every(Boolean)
  return { todos: listos ? todos : [], cargada: cargada && listos, falla, ...(listos && { primeros }) }
}
