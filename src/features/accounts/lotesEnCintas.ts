import { exigirBase } from '#data/database/BaseLocal'
import { deCinta } from '#data/database/indices'
import type { FilaSql } from '#platform/BaseSqlite'

/** Pieces of a batch that a customer took on his tape, and what he owes for them. */
interface LoteEnCinta {
  readonly lote: string
  readonly cantidad: number
  readonly pagado: number
}

/** What customers have of these batches (UUID) by their tapes. What they brought back stands on none any more. */
export async function lotesEnCintas(lotes: readonly string[]): Promise<readonly LoteEnCinta[]> {
  const base = exigirBase()
  const salieron = await base.consultar<FilaSql & { salida: string; lote: string; cantidad: number }>(
    `SELECT coalesce(documento, id) salida, de lote, -cantidad cantidad FROM libro
     WHERE cuenta = 'lote' AND de IN (SELECT value FROM json_each(?)) AND motivo = 'SALIDA_CINTA' AND vale = 1`,
    [JSON.stringify(lotes)],
  )
  if (!salieron.length) return []
  const renglones = await base.consultar<FilaSql & { salida: string; precio: number }>(
    `SELECT d.json ->> '$.id_salida' salida, l.cantidad / (d.json ->> '$.piezas') precio
     FROM libro l CROSS JOIN sync_hecho d ON d.tabla = 'abonos' AND d.id = l.id
     WHERE ${deCinta} AND vale = 1 AND l.cantidad > 0 AND d.json ->> '$.id_salida' IN (SELECT value FROM json_each(?))`,
    [JSON.stringify(salieron.map(({ salida }) => salida))],
  )
  const precios = new Map(renglones.map(({ salida, precio }) => [salida, precio]))
  return salieron.flatMap(({ salida, lote, cantidad }) => {
    const precio = precios.get(salida)
    return precio === undefined ? [] : { lote, cantidad, pagado: precio * cantidad }
  })
}
