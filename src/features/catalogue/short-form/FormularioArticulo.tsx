import type { Articulo } from '../Articulo'
import type { PrecargaArticulo } from '../puertas'

export function FormularioArticulo(_: {
  articulo?: Articulo
  precarga?: PrecargaArticulo
  cerrar: (articulo?: Articulo) => void
}) {
  return null
}
