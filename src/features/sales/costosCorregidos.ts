import { exigirBase } from '#data/database/BaseLocal'
import { esCancelada } from '#data/database/indices'
import { fechaIso } from '#ui/text/formato'
import type { CostoCorregido, DiasVendidos } from './tablasVendidas'

interface Ingreso {
  readonly id: string
  /** To the millisecond. */
  readonly fecha: string
  readonly proveedor: string | null
}

const INGRESO = "id, json ->> '$.fecha_compra' fecha, json ->> '$.id_proveedor' proveedor"

/** Few are, and an index knows them. */
const CANCELADOS = `SELECT * FROM (SELECT ${INGRESO}, date(json ->> '$.fecha_compra', 'localtime') desde,
    date(json ->> '$.cancelada_en', 'localtime') hasta
  FROM sync_hecho WHERE +tabla = 'compras' AND ${esCancelada} AND borradoEn IS NULL) WHERE hasta >= ? AND desde <= ?`

const REPETIDOS = `SELECT ${INGRESO} FROM sync_hecho WHERE tabla = 'compras' AND borradoEn IS NULL
  AND json ->> '$.fecha_compra' IN (SELECT value FROM json_each(?)) AND json ->> '$.cancelada_en' IS NULL ORDER BY id`

const COSTOS = `SELECT json ->> '$.id_compra' compra, json ->> '$.id_producto' articulo, json ->> '$.costo_unitario' costo
  FROM sync_hecho WHERE tabla = 'compra_detalle' AND borradoEn IS NULL AND json ->> '$.id_compra' IN (SELECT value FROM json_each(?))`

/**
 * What was sold between a receipt with a wrong cost and its correction still bears that cost: here is the right one. Whoever corrects a
 * receipt cancels it and writes it down again, with the same supplier and date.
 */
export async function costosCorregidos({ desde, hasta }: DiasVendidos): Promise<CostoCorregido[]> {
  const leer = <F>(sql: string, ...args: string[]) => exigirBase().resumir<F>(sql, args)
  const cancelados = await leer<Ingreso & { desde: string; hasta: string }>(
    CANCELADOS,
    fechaIso(desde),
    fechaIso(hasta),
  )
  if (!cancelados.length) return []
  const repetidos = await leer<Ingreso>(REPETIDOS, JSON.stringify(cancelados.map(({ fecha }) => fecha)))
  // Of several the last one counts, as the reports take it.
  const pares = repetidos.flatMap(bueno =>
    cancelados
      .filter(malo => malo.fecha === bueno.fecha && malo.proveedor === bueno.proveedor)
      .map(malo => ({ malo, bueno })),
  )
  if (!pares.length) return []
  const ids = JSON.stringify(pares.flatMap(({ malo, bueno }) => [malo.id, bueno.id]))
  const lineas = await leer<{ compra: string; articulo: string; costo: number | null }>(COSTOS, ids)
  const costos = new Map(lineas.map(({ compra, articulo, costo }) => [`${compra} ${articulo}`, costo]))
  return pares.flatMap(({ malo, bueno }) =>
    lineas.flatMap(({ compra, articulo, costo: mal }) => {
      const bien = costos.get(`${bueno.id} ${articulo}`)
      if (compra !== malo.id || !mal || !bien || Math.abs(bien - mal) < 0.005) return []
      return [{ articulo, mal, bien, desde: malo.desde, hasta: malo.hasta }]
    }),
  )
}
