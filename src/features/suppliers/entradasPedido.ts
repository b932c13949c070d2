import type { Articulo } from '#business/article/Articulo'
import { detalleVariante } from '#business/article/VarianteProducto'
import type { LineaDocumento } from '#business/document/LineaDocumento'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { buscar } from '#registry'
import type { EntradaPedido } from './textoPedido'

interface PorPedir {
  readonly articulo: Articulo | undefined
  readonly cantidad: number
  /** UUID of the size or colour. */
  readonly idVariante?: string
  /** As it was called when it was noted, for when the product is gone. */
  readonly nombre?: string
  readonly sku?: string
  readonly skuProveedor?: string
}

/** What to order of one product, by the codes that it has now. */
export function entradaPedido({ articulo, cantidad, idVariante, ...anotado }: PorPedir): EntradaPedido {
  const variante = idVariante ? obtenerListaVariantes().porUuid(idVariante) : undefined
  return {
    cantidad,
    sku: articulo?.sku ?? anotado.sku ?? '',
    skuProveedor: articulo?.skuProveedor ?? anotado.skuProveedor ?? '',
    codigoBarras: variante?.codigoBarras || articulo?.codigoBarras,
    nombre: articulo ? (articulo.esServicio ? '' : articulo.nombre) : anotado.nombre,
    talla: detalleVariante(variante?.talla, variante?.color),
  }
}

type Pieza = Pick<LineaDocumento, 'idArticulo' | 'cantidad' | 'idVariante' | 'sku'>

/** The goods of a sale or quote; of a kit its parts, since no supplier knows what the shop calls it. */
export function entradasDeLineas(lineas: readonly LineaDocumento[]): EntradaPedido[] {
  const articulos = buscar('ListaArticulos')
  return lineas
    .flatMap((linea): readonly Pieza[] => (linea.componentesKit?.length ? linea.componentesKit : [linea]))
    .map(({ idArticulo, cantidad, idVariante, sku }) =>
      entradaPedido({
        articulo: idArticulo === undefined ? undefined : articulos.porNumero(idArticulo),
        cantidad,
        idVariante,
        sku,
      }),
    )
}
