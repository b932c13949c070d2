import { leerRealFlexible, leerTexto, mismoMonto, sinHuecos, textoONulo } from '#data/database/valores'

/** One size and colour of a product, with a stock and a code of its own. */
export interface VarianteProducto {
  readonly idUuid: string
  /** UUID of the product. */
  readonly idProducto: string
  readonly talla: string
  readonly color: string
  /** The sum of its movements. */
  readonly stock: number
  readonly sku: string
  readonly codigoBarras: string
  /** Only where they aren't those of the product. */
  readonly costo?: number
  readonly precio?: number
  /** Of the product, where the cloud tells it. */
  readonly nombre: string
}

type Fila = Record<string, unknown>

/** One that costs nothing, or is sold for nothing, has no amount of its own: it follows the product. */
const propio = (monto: unknown) => leerRealFlexible(monto) || undefined

/** From a row of "producto_variantes". Odd values never fail. */
export const leerVariante = (fila: Fila): VarianteProducto => ({
  idUuid: leerTexto(fila.id),
  idProducto: leerTexto(fila.id_producto).trim().toLowerCase(),
  talla: leerTexto(fila.talla),
  color: leerTexto(fila.color),
  stock: 0,
  sku: leerTexto(fila.sku),
  codigoBarras: leerTexto(fila.codigo_barras),
  costo: propio(fila.costo ?? fila.costo_producto),
  precio: propio(fila.precio ?? fila.precio_producto),
  nombre: leerTexto(fila.nombre_producto ?? fila.nombre),
})

export const varianteAFila = (variante: VarianteProducto): Fila => ({
  id_producto: variante.idProducto,
  talla: variante.talla.trim(),
  color: variante.color.trim(),
  activo: true,
  ...sinHuecos({
    sku: textoONulo(variante.sku),
    codigo_barras: textoONulo(variante.codigoBarras),
    costo: variante.costo,
    precio: variante.precio,
  }),
})

/** No size has another price, or cost, than the product: whoever wrote it there may only know cents. */
export const esDelArticulo = (
  tallas: readonly VarianteProducto[],
  campo: 'precio' | 'costo',
  delArticulo: number,
): boolean => tallas.every(({ [campo]: suyo }) => suyo === undefined || mismoMonto(suyo, delArticulo))

/** "M · ROJO". */
export const detalleVariante = (talla?: string, color?: string) =>
  [talla, color].filter(parte => parte?.trim()).join(' · ')

/** "PLAYERA · M · ROJO". */
export const nombreConVariante = (
  nombre: string,
  { talla, color }: Partial<Pick<VarianteProducto, 'talla' | 'color'>> = {},
) => [nombre, detalleVariante(talla, color)].filter(Boolean).join(' · ')
