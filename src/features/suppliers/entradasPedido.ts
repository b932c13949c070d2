import type { Articulo } from '#business/article/Articulo'
import { detalleVariante } from '#business/article/VarianteProducto'
import { type LineaDocumento, SKU_LIBRE } from '#business/document/LineaDocumento'
import { textoVisibleLinea } from '#business/document/textosDocumento'
import { codigoDeArticulo } from '#features/autoparts/nombreConClave'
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
  // No supplier brings the shop's own work, whatever its key is.
  if (articulo?.esServicio) return { cantidad, sku: '', skuProveedor: '' }
  const variante = idVariante ? obtenerListaVariantes().porUuid(idVariante) : undefined
  return {
    cantidad,
    sku: articulo ? codigoDeArticulo(articulo) : (anotado.sku ?? ''),
    skuProveedor: articulo?.skuProveedor ?? anotado.skuProveedor ?? '',
    codigoBarras: variante?.codigoBarras || articulo?.codigoBarras,
    nombre: articulo ? articulo.nombre : anotado.nombre,
    talla: detalleVariante(variante?.talla, variante?.color),
  }
}

type Pieza = Pick<LineaDocumento, 'idArticulo' | 'cantidad' | 'idVariante' | 'sku'> & {
  readonly nombre?: string
}

/** What the catalogue lacks has but its name. */
const piezasDe = (linea: LineaDocumento): readonly Pieza[] => {
  if (linea.componentesKit?.length) return linea.componentesKit
  return [linea.sku === SKU_LIBRE ? { ...linea, sku: '', nombre: textoVisibleLinea(linea) } : linea]
}

/**
 * The goods of a sale or quote, and no deposits for old ones; of a kit its parts, since no supplier knows what the shop calls it.
 */
export function entradasDeLineas(lineas: readonly LineaDocumento[]): EntradaPedido[] {
  const articulos = buscar('ListaArticulos')
  return lineas
    .filter(({ cascoDe }) => !cascoDe)
    .flatMap(piezasDe)
    .map(({ idArticulo, cantidad, idVariante, sku, nombre }) =>
      entradaPedido({
        articulo: idArticulo === undefined ? undefined : articulos.porNumero(idArticulo),
        cantidad,
        idVariante,
        sku,
        nombre,
      }),
    )
}
