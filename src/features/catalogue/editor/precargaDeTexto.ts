import { pareceCodigo } from '../search/coincidencias'
import type { PrecargaArticulo } from './DatosArticulo'

/** What was searched for in vain, as the beginning of a new product. */
export function precargaDeTexto(texto: string): PrecargaArticulo {
  const limpio = texto.trim()
  if (/^\d{6,}$/.test(limpio)) return { codigoBarras: limpio }
  return pareceCodigo(limpio) ? { sku: limpio } : { nombre: limpio }
}
