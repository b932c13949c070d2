import { uuidONulo } from '#data/database/ids'
import { leerRealFlexible, leerTexto } from '#data/database/valores'

/** One size and colour of a product, with a stock and a code of its own. */
export interface VarianteProducto {
  readonly id?: string
  /** UUID of the product. */
  readonly idProducto: string
  readonly talla: string
  readonly color: string
  readonly stock: number
  readonly sku: string
  readonly codigoBarras: string
  readonly costo?: number
  readonly precio?: number
  readonly nombre: string
}

/** From a row of "producto_variantes". Odd values never fail. */
export const leerVariante = (fila: Record<string, unknown>): VarianteProducto => ({
  id: uuidONulo(fila.id),
  idProducto: leerTexto(fila.id_producto).trim().toLowerCase(),
  talla: leerTexto(fila.talla),
  color: leerTexto(fila.color),
  stock: leerRealFlexible(fila.stock) ?? 0,
  sku: leerTexto(fila.sku),
  codigoBarras: leerTexto(fila.codigo_barras),
  costo: leerRealFlexible(fila.costo ?? fila.costo_producto),
  precio: leerRealFlexible(fila.precio ?? fila.precio_producto),
  nombre: leerTexto(fila.nombre_producto ?? fila.nombre),
})

/** "M · ROJO", with what there is of it. */
export const detalleVariante = (talla?: string, color?: string) =>
  [talla, color].filter(parte => parte?.trim()).join(' · ')
