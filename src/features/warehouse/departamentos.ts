import { buscar } from '#registry'

/** Those in which there are products, by name. */
export const departamentosConArticulos = (): string[] =>
  [...new Set(buscar('ListaArticulos').todos.map(articulo => articulo.nombreDepartamento?.trim() ?? ''))]
    .filter(Boolean)
    .sort((uno, otro) => uno.localeCompare(otro, 'es'))
