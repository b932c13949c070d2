/*
 * Builds the route to a product's page: the id finds it, the copy serves if it is gone.
 */
import type { Articulo } from '#business/article/Articulo'
import { abrirRuta } from '#nav/routes/navegador'

export const rutaDetalle = (articulo: Articulo) => ({
  consulta: { id: articulo.idUuid },
  argumentos: { articulo },
})

export const abrirDetalleArticulo = (articulo: Articulo) =>
  abrirRuta('/detalle-articulo', rutaDetalle(articulo))
