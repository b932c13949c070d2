import { exigirBase } from '#data/database/BaseLocal'
import { sinRenglon } from '#data/database/indices'
import { sumarDias } from '#data/database/tiempo'
import { redondear6 } from '#data/database/valores'
import type { FilaSql } from '#platform/BaseSqlite'
import { fechaIso } from '#ui/text/formato'
import type { DiasVendidos } from './tablasVendidas'

interface VendidoAparte {
  /** UUID. */
  readonly articulo: string
  /** Empty: the first one. */
  readonly sucursal: string
  readonly cantidad: number
  /** The day on which the last ones went. */
  readonly ultimo: string
}

/**
 * How many of each product customers took in kits and on their tapes, less what came back: no line of a sale tells of them. For whoever
 * wants to know what goes, not what it has brought in.
 */
export const vendidoAparte = ({ desde, hasta }: DiasVendidos): Promise<VendidoAparte[]> =>
  exigirBase().resumir<VendidoAparte & FilaSql>(
    `SELECT de articulo, coalesce(sucursal, '') sucursal, round(-sum(cantidad), 6) cantidad,
       max(iif(cantidad < 0, date(fecha, 'localtime'), '')) ultimo
     FROM libro INDEXED BY idx_libro_aparte
     WHERE ${sinRenglon} AND vale = 1 AND fecha >= ? AND date(fecha, 'localtime') BETWEEN ? AND ?
     GROUP BY 1, 2 HAVING sum(cantidad) < -0.000001`,
    [
      // In UTC a day may begin on the one before.
      fechaIso(sumarDias(desde, -1)),
      fechaIso(desde),
      fechaIso(hasta),
    ],
  )

/** The same in all branches together, by product. */
export async function piezasAparte(dias: DiasVendidos): Promise<ReadonlyMap<string, number>> {
  const piezas = new Map<string, number>()
  for (const { articulo, cantidad } of await vendidoAparte(dias))
    piezas.set(articulo, redondear6((piezas.get(articulo) ?? 0) + cantidad))
  return piezas
}
