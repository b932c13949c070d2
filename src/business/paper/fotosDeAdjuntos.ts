import { urlMedio } from '#data/cloud/urls'
import { type Adjuntos, esImagen } from '#data/media/Adjuntos'
import { type ImagenPdf, imagenPdf } from './imagenes'

export interface FotoPdf {
  readonly leyenda: string
  readonly imagen: ImagenPdf
}

/** The pictures of a record, wherever they were taken. One that can't be read stops no paper. */
export async function fotosDeAdjuntos(de: Adjuntos, ladoMayor: number): Promise<FotoPdf[]> {
  await de.cargar()
  const lugares = [
    ...de.todos.filter(esImagen).map(({ ruta, leyenda }) => ({ ruta, leyenda })),
    ...de.deOtros
      .filter(({ imagen, papel }) => imagen && !papel)
      .map(({ imagen, leyenda }) => ({ ruta: urlMedio(imagen), leyenda })),
  ]
  const leidas = await Promise.all(
    lugares.map(async ({ ruta, leyenda }) => ({ leyenda, imagen: await imagenPdf(ruta, ladoMayor) })),
  )
  return leidas.flatMap(({ leyenda, imagen }) => (imagen ? [{ leyenda, imagen }] : []))
}
