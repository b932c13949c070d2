import type { Articulo } from '#business/article/Articulo'
import type { Renglon } from '#features/catalogue/lines/Renglon'
import { buscar } from '#registry'

/** The first product of which more goes out than there is, all its lines together. */
export function excedido(renglones: readonly Renglon[]): Articulo | undefined {
  const salen = new Map<string, number>()
  for (const { articulo = '', cantidad } of renglones) {
    const piezas = (salen.get(articulo) ?? 0) + cantidad
    salen.set(articulo, piezas)
    const enCatalogo = buscar('ListaArticulos').porUuid(articulo)
    if (enCatalogo && piezas > enCatalogo.stock) return enCatalogo
  }
  return undefined
}
