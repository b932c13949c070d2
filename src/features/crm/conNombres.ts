import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { obtenerListaSucursalesCliente } from '#features/customers/ListaSucursalesCliente'
import { buscar } from '#registry'

interface Fuente<T> {
  readonly todos: readonly T[]
  readonly cargada: boolean
  readonly falla?: string
  readonly primeros?: { readonly filtro: string; readonly todos: readonly T[] }
}

const deHojas = () => [buscar('ListaClientes'), obtenerListaUsuarios(), obtenerListaSucursalesCliente()]

/** Ends when it is known who did the work, for whom and where: no paper goes without their names. */
export const cargarNombres = () => Promise.all(deHojas().map(({ carga }) => carga))

/** Records that are found and grouped by the names of people: there once those are known, too. */
export function conNombres<T>({ todos, cargada, falla, primeros }: Fuente<T>): Fuente<T> {
  const listas = [...deHojas(), buscar('ListaProveedores')]
  // All are asked for, so that all are read.
  const listos = listas.map(lista => lista.cargada || lista.falla !== undefined).every(Boolean)
  return { todos: listos ? todos : [], cargada: cargada && listos, falla, ...(listos && { primeros }) }
}
