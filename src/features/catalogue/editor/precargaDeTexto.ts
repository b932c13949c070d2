import { partirLectura } from '../search/codigoEntero'
import { pareceCodigo } from '../search/coincidencias'
import { type PrecargaArticulo, QUE_SE_PESA } from './DatosArticulo'
import { pluDeEtiqueta } from './pluDeEtiqueta'

/** What was searched for or scanned in vain, as the beginning of a new product; a label tells name and code. */
export function precargaDeTexto(texto: string): PrecargaArticulo {
  const { codigo, nombre } = partirLectura(texto)
  if (codigo !== nombre) return { ...precargaDeTexto(codigo), nombre }
  const plu = pluDeEtiqueta(codigo)
  if (plu) return { deBolsa: codigo, datos: { ...QUE_SE_PESA, plu } }
  if (/^\d{6,}$/.test(codigo)) return { codigoBarras: codigo }
  // No key of one's own is as long as what stands in other people's QR codes.
  return pareceCodigo(codigo) && codigo.length <= 40 ? { sku: codigo } : { nombre: codigo }
}
