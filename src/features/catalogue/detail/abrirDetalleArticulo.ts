import type { Articulo } from '#business/article/Articulo'
import { abrirRuta } from '#nav/routes/navegador'

export const abrirDetalleArticulo = (articulo: Articulo) =>
  abrirRuta('/detalle-articulo', {
    consulta: { id: articulo.idUuid },
    argumentos: { articulo },
  })
