import type { Articulo } from '#business/article/Articulo'
import { nombreConVariante, type VarianteProducto } from '#business/article/VarianteProducto'
import { precioHoy } from '#business/price/precioHoy'
import { copiasValidas, type EtiquetaParaImprimir } from './EtiquetaParaImprimir'

/** One label for each piece; 2.4 metres get three. A size or colour has codes and perhaps a price of its own. */
export function etiquetaDeArticulo(
  articulo: Articulo,
  piezas: number,
  variante?: VarianteProducto,
): EtiquetaParaImprimir {
  return {
    nombre: nombreConVariante(articulo.nombre, variante),
    sku: variante?.sku || articulo.sku,
    codigoBarras: variante?.codigoBarras || articulo.codigoBarras,
    precio: precioHoy(articulo, 1, variante).pagado || undefined,
    copias: copiasValidas(Math.ceil(piezas)),
    // The table of articles has no row for it.
    articulo: variante ? undefined : articulo.idUuid || undefined,
  }
}
