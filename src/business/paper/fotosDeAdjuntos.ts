import { urlAdjunto } from '#data/cloud/urls'
import { type Adjuntos, esImagen } from '#data/media/Adjuntos'
import { type ImagenPdf, imagenPdf } from './imagenes'
import type { Pieza } from './motor'

export interface FotoPdf {
  readonly leyenda: string
  /** Missing where it can't be read, or waits on the device that took it. */
  readonly imagen?: ImagenPdf
}

/** One that is missing is named as such: whoever reads the paper would take it for never taken. */
export const fotoPdf = ({ imagen }: FotoPdf, fit: [number, number]): Pieza =>
  imagen ? { image: imagen, fit } : { text: '(Sin imagen)', fontSize: 7 }

/** The pictures of a record, wherever they were taken. */
export async function fotosDeAdjuntos(de: Adjuntos, ladoMayor: number): Promise<FotoPdf[]> {
  await de.cargar()
  const lugares = [
    ...de.todos.filter(esImagen).map(({ ruta, leyenda }) => ({ ruta, leyenda })),
    ...de.deOtros
      .filter(({ papel }) => !papel)
      .map(({ imagen, leyenda }) => ({ ruta: imagen && urlAdjunto(imagen), leyenda })),
  ]
  return Promise.all(
    lugares.map(async ({ ruta, leyenda }) => ({
      leyenda,
      imagen: ruta ? await imagenPdf(ruta, ladoMayor) : undefined,
    })),
  )
}
