import { sePesa } from '#business/article/Articulo'
import { buscar } from '#registry'
import { leerEtiquetaBascula, partirLectura } from '../search/codigoEntero'
import { pareceCodigo } from '../search/coincidencias'
import { type PrecargaArticulo, QUE_SE_PESA } from './DatosArticulo'

/** A shop without a scale may have codes of its own that look the same. */
const tieneBascula = () =>
  Boolean(buscar('PreferenciasApp').configBascula.etiqueta) || buscar('ListaArticulos').todos.some(sePesa)

/** By the PLU on its label: the rest of that code is the weight of this one bag. */
function deEtiqueta(codigo: string): PrecargaArticulo | undefined {
  const leida = leerEtiquetaBascula(codigo)
  return leida && tieneBascula() ? { datos: { ...QUE_SE_PESA, plu: String(Number(leida.plu)) } } : undefined
}

/** What was searched for or scanned in vain, as the beginning of a new product; a label tells name and code. */
export function precargaDeTexto(texto: string): PrecargaArticulo {
  const { codigo, nombre } = partirLectura(texto)
  if (codigo !== nombre) return { ...precargaDeTexto(codigo), nombre }
  if (/^\d{6,}$/.test(codigo)) return deEtiqueta(codigo) ?? { codigoBarras: codigo }
  // No key of one's own is as long as what stands in other people's QR codes.
  return pareceCodigo(codigo) && codigo.length <= 40 ? { sku: codigo } : { nombre: codigo }
}
