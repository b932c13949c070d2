import type { Articulo } from '#business/article/Articulo'
import { nombreConVariante, type VarianteProducto } from '#business/article/VarianteProducto'
import { precioHoy } from '#business/price/precioHoy'
import { numeroDePieza } from '#features/autoparts/nombreConClave'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { copiasValidas, type EtiquetaParaImprimir } from './EtiquetaParaImprimir'

/** One label for each piece; 2.4 metres get three. A size or colour has codes and perhaps a price of its own. */
export function etiquetaDeArticulo(
  articulo: Articulo,
  piezas: number,
  variante?: VarianteProducto,
): EtiquetaParaImprimir {
  const codigoBarras = variante?.codigoBarras || articulo.codigoBarras
  return {
    nombre: nombreConVariante(articulo.nombre, variante),
    // Without any code the same part of two makers would have the same label.
    sku: variante?.sku || articulo.sku || (codigoBarras ? '' : numeroDePieza(articulo)),
    codigoBarras,
    precio: precioHoy(articulo, 1, variante).pagado || undefined,
    copias: copiasValidas(Math.ceil(piezas)),
    articulo: (variante ?? articulo).idUuid || undefined,
  }
}

/** One of it; of a product with sizes and colours, one of each. */
export function etiquetasDeArticulo(articulo: Articulo): EtiquetaParaImprimir[] {
  const variantes = moduloEnUso('variantes') ? obtenerListaVariantes().deArticulo(articulo.idUuid) : []
  return variantes.length
    ? variantes.map(variante => etiquetaDeArticulo(articulo, 1, variante))
    : [etiquetaDeArticulo(articulo, 1)]
}
