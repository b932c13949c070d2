import type { Articulo } from './Articulo'
import { nombreConVariante, type VarianteProducto } from './VarianteProducto'

/** One size or colour where a list takes products: it goes by its own UUID, name, codes and stock. */
export const articuloDeTalla = (articulo: Articulo, variante: VarianteProducto): Articulo => ({
  ...articulo,
  idUuid: variante.idUuid,
  nombre: nombreConVariante(articulo.nombre, variante),
  sku: variante.sku || articulo.sku,
  codigoBarras: variante.codigoBarras,
  precioVenta: variante.precio ?? articulo.precioVenta,
  precioCompra: variante.costo ?? articulo.precioCompra,
  stock: variante.stock,
  stockMinimo: 0,
})
