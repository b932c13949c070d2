import type { Articulo } from './Articulo'

/** All photos of a product, the main one first. */
export const imagenesArticulo = (articulo: Articulo): string[] =>
  [articulo.imagenUrl, articulo.imagenUrl2, articulo.imagenUrl3, ...articulo.imagenesExtra.map(i => i.url)]
    .map(url => url?.trim() ?? '')
    .filter(Boolean)
