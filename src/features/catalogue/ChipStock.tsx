import type { Articulo } from '#business/article/Articulo'
import { EtiquetaColor } from '#ui/text/EtiquetaColor'
import { formatearCantidad } from '#ui/text/formato'
import { type NivelStock, nivelStock } from './consultaLista'

export const ASPECTO_STOCK: Record<NivelStock, { color: string; icono: string }> = {
  ok: { color: '#4CAF50', icono: 'check_circle' },
  bajo: { color: '#FFA000', icono: 'warning_amber' },
  agotado: { color: '#FF5252', icono: 'block' },
  negativo: { color: '#FF5722', icono: 'remove_circle_outline' },
}

/** How much there is of a product, with a badge where that isn't enough. A service has none to show. */
export function ChipStock({ articulo }: { articulo: Articulo }) {
  if (articulo.esServicio) return null
  const [nivel, texto] = [nivelStock(articulo), `stock: ${formatearCantidad(articulo.stock)}`]
  return nivel === 'ok' ? <span>{texto}</span> : <EtiquetaColor {...ASPECTO_STOCK[nivel]} texto={texto} />
}
