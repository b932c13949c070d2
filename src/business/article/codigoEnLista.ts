import type { Articulo } from './Articulo'

/** By what one finds it on the shelf with a list in hand: most of what a grocery sells has only the code that is printed on it. */
export const codigoEnLista = ({ sku, codigoBarras }: Pick<Articulo, 'sku' | 'codigoBarras'>): string =>
  sku.trim() || codigoBarras.trim()
