import { obtenerLineasVendidas } from '#features/sales/LineasVendidas'
import { buscar } from '#registry'

/** How much of one product was sold. */
export interface ProductoMasVendido {
  readonly idProducto?: number
  readonly nombre: string
  readonly sku: string
  readonly imagen: string
  readonly cantidad: number
  readonly importe: number
}

/** What went over the counter since a day, by units; at most `tope` products. */
export async function articulosMasVendidos(desde: Date, tope: number): Promise<ProductoMasVendido[]> {
  const vendidos = await obtenerLineasVendidas().sumar({ desde, hasta: new Date() }, 'articulo')
  const catalogo = buscar('ListaArticulos')
  return vendidos
    .filter(({ cantidad }) => cantidad > 0)
    .sort((uno, otro) => otro.cantidad - uno.cantidad || otro.pagado - uno.pagado)
    .map(vendido => ({ ...vendido, articulo: catalogo.porUuid(vendido.clave) }))
    .filter(({ articulo }) => !articulo?.excluirMasVendidos)
    .slice(0, tope)
    .map(({ articulo, nombre, sku, cantidad, pagado }) => ({
      idProducto: articulo?.idArticulo,
      nombre: articulo?.nombre ?? nombre,
      sku,
      imagen: articulo?.imagenUrl ?? '',
      cantidad,
      importe: pagado,
    }))
}
