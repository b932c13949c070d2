import type { Articulo } from '#business/article/Articulo'
import { ASPECTO_STOCK, nivelStock } from '#business/article/nivelStock'
import { EtiquetaColor } from '#ui/text/EtiquetaColor'
import { formatearCantidad } from '#ui/text/formato'

/** How much there is of a product, with a badge where that isn't enough. A service has none to show. */
export function ChipStock({ articulo }: { articulo: Articulo }) {
  if (articulo.esServicio) return null
  const [nivel, texto] = [nivelStock(articulo), `stock: ${formatearCantidad(articulo.stock)}`]
  return nivel === 'ok' ? <span>{texto}</span> : <EtiquetaColor {...ASPECTO_STOCK[nivel]} texto={texto} />
}
