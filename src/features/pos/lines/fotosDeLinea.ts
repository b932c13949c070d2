import { imagenesArticulo } from '#business/article/imagenesArticulo'
import { articuloDeLinea } from '#business/document/articuloDeLinea'
import type { LineaDocumento } from '#business/document/LineaDocumento'

/** The photos that a line can show: its own first, where the article hasn't got it. */
export function fotosDeLinea(linea: LineaDocumento): readonly string[] {
  const articulo = articuloDeLinea(linea)
  const fotos = articulo ? imagenesArticulo(articulo) : []
  const propia = linea.imagenUrl?.trim()
  return [...new Set(propia && !fotos.includes(propia) ? [propia, ...fotos] : fotos)]
}
