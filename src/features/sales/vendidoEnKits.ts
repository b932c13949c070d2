import { exigirBase } from '#data/database/BaseLocal'
import { deKit } from '#data/database/indices'
import { redondear6 } from '#data/database/valores'
import type { FilaSql } from '#platform/BaseSqlite'
import { fechaIso } from '#ui/text/formato'
import type { DiasVendidos } from './tablasVendidas'

interface VendidoEnKits {
  /** UUID. */
  readonly articulo: string
  /** Empty: the first one. */
  readonly sucursal: string
  readonly cantidad: number
  /** The day on which the last ones went. */
  readonly ultimo: string
}

/**
 * How many of each product went out as parts of kits, less what came back: a kit is one line of its sale, which doesn't tell of them. For
 * whoever wants to know what goes, not what it has brought in.
 */
export const vendidoEnKits = ({ desde, hasta }: DiasVendidos): Promise<VendidoEnKits[]> =>
  exigirBase().resumir<VendidoEnKits & FilaSql>(
    `SELECT de articulo, coalesce(sucursal, '') sucursal, round(-sum(cantidad), 6) cantidad,
       max(iif(cantidad < 0, date(fecha, 'localtime'), '')) ultimo
     FROM libro INDEXED BY idx_libro_kit
     WHERE ${deKit} AND vale = 1 AND fecha >= ? AND date(fecha, 'localtime') BETWEEN ? AND ?
     GROUP BY 1, 2 HAVING sum(cantidad) < -0.000001`,
    [
      // In UTC a day may begin on the one before.
      fechaIso(new Date(desde.getFullYear(), desde.getMonth(), desde.getDate() - 1)),
      fechaIso(desde),
      fechaIso(hasta),
    ],
  )

/** The same in all branches together, by product. */
export async function piezasEnKits(dias: DiasVendidos): Promise<ReadonlyMap<string, number>> {
  const piezas = new Map<string, number>()
  for (const { articulo, cantidad } of await vendidoEnKits(dias))
    piezas.set(articulo, redondear6((piezas.get(articulo) ?? 0) + cantidad))
  return piezas
}
