import { accionesReporte } from '#features/documents/puertas'
import type { AccionEncabezado } from '#ui/pages/accionesEncabezado'
import type { ControladorListaArticulos } from './ControladorListaArticulos'

/** The products that the list shows, on paper or as a table; nothing while there are none, or some are being marked. */
export const exportarArticulos = ({ lista }: ControladorListaArticulos): AccionEncabezado[] =>
  lista.marcando || lista.sinNada
    ? []
    : accionesReporte(async forma =>
        (await import('./exportarInventario')).inventarioDeLista(lista.visibles, forma),
      )
