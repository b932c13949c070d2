import { type Articulo, leerArticuloJson } from '#features/catalogue/Articulo'

/** For tests: an article that holds what the case is about. */
export const articuloDePrueba = (campos: Partial<Articulo>): Articulo => ({
  ...leerArticuloJson({ idArticulo: 1, nombre: 'Tornillo', precioVenta: 10, stock: 100 }),
  ...campos,
})
