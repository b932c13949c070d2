import type { Articulo } from '../Articulo'

export function SelectorArticulo(_: { titulo: string; cerrar: (articulo?: Articulo) => void }) {
  return null
}
