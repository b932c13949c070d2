import { imagenesArticulo } from '#business/article/imagenesArticulo'
import { articuloDeLinea } from '#business/document/articuloDeLinea'
import type { LineaDocumento } from '#business/document/LineaDocumento'
import { imagenPartidaPdf } from '#business/paper/base'
import type { ImagenPdf } from '#business/paper/imagenes'

/** Only the till that wrote a document knows the photo chosen for a line: elsewhere it is the article's own, as on the screen. */
function fotoDe(linea: LineaDocumento): string | undefined {
  const articulo = linea.imagenUrl?.trim() ? undefined : articuloDeLinea(linea)
  return articulo ? imagenesArticulo(articulo)[0] : linea.imagenUrl
}

/** The photos that could be had, by the place of their line. */
export async function fotosDePartidas(
  lineas: readonly LineaDocumento[],
): Promise<ReadonlyMap<number, ImagenPdf>> {
  const fotos = await Promise.all(lineas.map(linea => imagenPartidaPdf(fotoDe(linea))))
  return new Map(fotos.flatMap((foto, i) => (foto ? [[i, foto] as const] : [])))
}
