import type { Articulo } from '#business/article/Articulo'
import { imagenesArticulo } from '#business/article/imagenesArticulo'
import { CarruselImagenes } from '#ui/images/CarruselImagenes'
import { verFotos } from './share/verFotos'

/** The photos of a product; a tap shows them as large as the screen. Give it the product's key. */
export function GaleriaArticulo({ articulo, alto }: { articulo: Articulo; alto: number }) {
  const fotos = imagenesArticulo(articulo)
  return (
    <CarruselImagenes
      imagenes={fotos}
      alto={alto}
      titulo={articulo.nombre}
      mostrarPie={fotos.length > 1}
      alTocar={indice => verFotos(articulo, indice)}
    />
  )
}
