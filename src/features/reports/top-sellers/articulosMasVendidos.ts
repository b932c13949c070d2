import { cuentaComoVendida } from '#business/document/DocumentoVenta'
import { exigirBase } from '#data/database/BaseLocal'
import { asignarNumero } from '#data/database/ids'
import { ventaDeRenglon } from '#data/database/indices'
import { redondear2 } from '#data/database/valores'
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
type FilaNube = Omit<Fila, 'idProducto'> & { uuidProducto: string | null }

/** What a discount on the whole ticket leaves of each line. */
const trasDescuento = (venta: string, descuento: string) =>
  `coalesce(1.0 * (${venta} ->> '$.total') / nullif((${venta} ->> '$.total') + (${venta} ->> '$.${descuento}'), 0), 1)`

// A free line has no product: its text tells it apart.
const LINEAS = `SELECT value ->> '$.idArticulo' idProducto, max(value ->> '$.nombreArticulo') nombre,
    coalesce(max(value ->> '$.sku'), '') sku, sum(value ->> '$.cantidad') cantidad,
    sum((value ->> '$.cantidad') * (value ->> '$.precioUnitario')
      * (1 + coalesce(value ->> '$.tasaIva', payloadJson ->> '$.ivaPorcentaje', 0) / 100.0)
      * ${trasDescuento('payloadJson', 'descuentoMonto')}) importe
  FROM venta_local, json_each(payloadJson, '$.items')
  WHERE localId IN (SELECT value FROM json_each(?)) AND (value ->> '$.cantidad') > 0
  GROUP BY coalesce(value ->> '$.idArticulo', upper(value ->> '$.nombreArticulo'))`

/** What other tills sold. */
const LINEAS_NUBE = `SELECT json ->> '$.id_producto' uuidProducto, max(json ->> '$.nombre') nombre,
    coalesce(max(json ->> '$.sku_linea'), '') sku, sum(json ->> '$.cantidad') cantidad,
    sum((json ->> '$.cantidad') * (json ->> '$.precio_unitario')
      * (1 + coalesce(json ->> '$.tasa_iva', 0) / 100.0)
      * coalesce((SELECT ${trasDescuento('v.json', 'descuento')} FROM sync_hecho v
          WHERE v.tabla = 'ventas' AND v.id = sync_hecho.json ->> '$.id_venta'), 1)) importe
  FROM sync_hecho
  WHERE tabla = 'venta_detalle' AND borradoEn IS NULL AND (json ->> '$.cantidad') > 0
    AND ${ventaDeRenglon} IN (SELECT value FROM json_each(?) WHERE value NOT IN (SELECT localId FROM venta_local))
  GROUP BY coalesce(json ->> '$.id_producto', upper(json ->> '$.nombre'))`

/** One row for each product, the most sold first. */
function juntar(filas: readonly Fila[]): Fila[] {
  const juntas = new Map<number | string, Fila>()
  for (const fila of filas) {
    const clave = fila.idProducto ?? fila.nombre.toUpperCase()
    const { cantidad = 0, importe = 0 } = juntas.get(clave) ?? {}
    juntas.set(clave, { ...fila, cantidad: fila.cantidad + cantidad, importe: fila.importe + importe })
  }
  return [...juntas.values()].sort((a, b) => b.cantidad - a.cantidad || b.importe - a.importe)
}

/** What went over the counter in closed sales since a day, by units; at most `tope` products. */
export async function articulosMasVendidos(desde: Date, tope: number): Promise<ProductoMasVendido[]> {
  const lista = buscar('ListaVentas')
  const primero = new Date(desde).setHours(0, 0, 0, 0)
  await lista.traerPeriodo(new Date(primero), new Date())
  if (!lista.cargada) throw new Error(lista.falla ?? 'Las ventas de este equipo aún no se han leído.')
  const ventas = lista.todos.filter(
    venta => cuentaComoVendida(venta) && Number(venta.fechaDocumento ?? 0) >= primero,
  )
  const uuids = [JSON.stringify(ventas.map(v => v.idUuid))]
  const propias = await exigirBase().consultar<Fila>(LINEAS, uuids)
  const ajenas = await exigirBase().consultar<FilaNube>(LINEAS_NUBE, uuids)
  const conNumero = ajenas.map(({ uuidProducto, ...fila }) => ({
    ...fila,
    idProducto: uuidProducto ? asignarNumero('articulo', uuidProducto) : null,
  }))
  const catalogo = buscar('ListaArticulos')
  return juntar([...propias, ...conNumero])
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
