import { exigirBase } from '#data/database/BaseLocal'
import { redondear2 } from '#data/database/valores'
import { listarDocumentosVenta } from '#features/sales/consultasVentas'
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

type Fila = Omit<ProductoMasVendido, 'idProducto' | 'imagen'> & { idProducto: number | null }

// A free line has no product: its text tells it apart.
const LINEAS = `SELECT value ->> '$.idArticulo' idProducto, max(value ->> '$.nombreArticulo') nombre,
    coalesce(max(value ->> '$.sku'), '') sku, sum(value ->> '$.cantidad') cantidad,
    sum((value ->> '$.cantidad') * (value ->> '$.precioUnitario')
      * (1 + coalesce(payloadJson ->> '$.ivaPorcentaje', 0) / 100.0)) importe
  FROM venta_local, json_each(payloadJson, '$.items')
  WHERE localId IN (SELECT value FROM json_each(?)) AND (value ->> '$.cantidad') > 0
  GROUP BY coalesce(value ->> '$.idArticulo', upper(value ->> '$.nombreArticulo'))
  ORDER BY cantidad DESC, importe DESC`

/** What went over the counter in closed sales since a day, by units; at most `tope` products. */
export async function articulosMasVendidos(desde: Date, tope: number): Promise<ProductoMasVendido[]> {
  const ventas = await listarDocumentosVenta({ tipoDocumento: 'VENTA', estadoDocumento: 'CERRADA', desde })
  const filas = await exigirBase().consultar<Fila>(LINEAS, [JSON.stringify(ventas.map(v => v.idUuid))])
  const catalogo = buscar('ListaArticulos')
  return filas
    .map(({ idProducto, ...fila }) => ({
      ...fila,
      articulo: idProducto ? catalogo.porNumero(idProducto) : undefined,
    }))
    .filter(({ articulo }) => !articulo?.excluirMasVendidos)
    .slice(0, tope)
    .map(({ articulo, importe, ...fila }) => ({
      ...fila,
      idProducto: articulo?.idArticulo,
      nombre: articulo?.nombre ?? fila.nombre,
      imagen: articulo?.imagenUrl ?? '',
      importe: redondear2(importe),
    }))
}
