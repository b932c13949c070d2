import { partirLectura } from '../search/codigoEntero'
import { pareceCodigo } from '../search/coincidencias'
import type { PrecargaArticulo } from './DatosArticulo'

/** What was searched for or scanned in vain, as the beginning of a new product; a label tells name and code. */
export function precargaDeTexto(texto: string): PrecargaArticulo {
  const { codigo, nombre } = partirLectura(texto)
  if (codigo !== nombre) return { ...precargaDeTexto(codigo), nombre }
  if (/^\d{6,}$/.test(codigo)) return { codigoBarras: codigo }
  // No key of one's own is as long as what stands in other people's QR codes.
  return pareceCodigo(codigo) && codigo.length <= 40 ? { sku: codigo } : { nombre: codigo }
}
