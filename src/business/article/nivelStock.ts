/*
 * Grades a product's stock against its minimum and gives each grade a colour and an icon.
 */
import type { Articulo } from './Articulo'

/** How a product's stock stands. */
type NivelStock = 'ok' | 'bajo' | 'agotado' | 'negativo'

export function nivelStock({ stock, stockMinimo }: Pick<Articulo, 'stock' | 'stockMinimo'>): NivelStock {
  if (stock < 0) return 'negativo'
  if (stock === 0) return 'agotado'
  // A minimum of 0 turns the low warning off. With a minimum of 5, 5 left is 'bajo' and 6 is 'ok'.
  return stockMinimo > 0 && stock <= stockMinimo ? 'bajo' : 'ok'
}

/** The colour and the sign of each. */
export const ASPECTO_STOCK: Record<NivelStock, { color: string; icono: string }> = {
  ok: { color: '#4CAF50', icono: 'check_circle' },
  bajo: { color: '#FFA000', icono: 'warning_amber' },
  agotado: { color: '#FF5252', icono: 'block' },
  negativo: { color: '#FF5722', icono: 'remove_circle_outline' },
}
