import type { Articulo } from '#business/article/Articulo'
import { imagenesArticulo } from '#business/article/imagenesArticulo'
import { textoPlanoDescripcion } from '#business/article/textoDescripcion'
import { abrirVisorPantallaCompleta } from '#ui/images/visores'
import { compartirArticulo } from './compartirArticulo'

/** A product's photos as large as the screen, with what it is; from there it goes to a customer, too. */
export const verFotos = (articulo: Articulo, indice = 0): Promise<void> =>
  abrirVisorPantallaCompleta(indice, articulo.nombre, imagenesArticulo(articulo), {
    texto: textoPlanoDescripcion(articulo.descripcion) ? articulo.descripcion : undefined,
    alCompartir: foto => compartirArticulo(articulo, { foto }),
  })
