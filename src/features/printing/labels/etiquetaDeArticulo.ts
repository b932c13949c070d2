import type { Articulo } from '#business/article/Articulo'
import { precioHoy } from '#business/price/precioHoy'
import type { EtiquetaParaImprimir } from './EtiquetaParaImprimir'

export const etiquetaDeArticulo = (articulo: Articulo, copias: number): EtiquetaParaImprimir => ({
  nombre: articulo.nombre,
  sku: articulo.sku,
  codigoBarras: articulo.codigoBarras,
  precio: precioHoy(articulo).pagado || undefined,
  copias,
  articulo: articulo.idUuid || undefined,
})
