import type { Articulo } from '#business/article/Articulo'
import { buscar } from '#registry'

const departamentoDe = ({ nombreDepartamento = '' }: Articulo): string => nombreDepartamento.trim()

/** Those in which there are products, by name. */
export const departamentosConArticulos = (): string[] =>
  [...new Set(buscar('ListaArticulos').todos.map(departamentoDe))]
    .filter(Boolean)
    .sort((uno, otro) => uno.localeCompare(otro, 'es'))

/** Whether a product belongs to the one that was chosen there; to all of them, where none was. */
export const esDeDepartamento = (articulo: Articulo, departamento: string): boolean =>
  !departamento || departamentoDe(articulo) === departamento
