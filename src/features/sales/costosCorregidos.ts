import { exigirBase } from '#data/database/BaseLocal'
import { fechaIso } from '#ui/text/formato'
import type { CostoCorregido, DiasVendidos } from './tablasVendidas'

/** Receipts that were cancelled and written down again, as whoever typed a cost wrong does it: supplier and date are the same. */
const REPETIDOS = `SELECT mala.id mala, buena.id buena, date(mala.json ->> '$.fecha_compra', 'localtime') desde,
    date(mala.json ->> '$.cancelada_en', 'localtime') hasta
  FROM sync_hecho mala CROSS JOIN sync_hecho buena ON buena.tabla = 'compras' AND buena.borradoEn IS NULL
    AND buena.json ->> '$.fecha_compra' = mala.json ->> '$.fecha_compra'
    AND buena.json ->> '$.id_proveedor' IS mala.json ->> '$.id_proveedor' AND buena.json ->> '$.cancelada_en' IS NULL
  WHERE mala.tabla = 'compras' AND mala.borradoEn IS NULL AND date(mala.json ->> '$.cancelada_en', 'localtime') >= ?
    AND date(mala.json ->> '$.fecha_compra', 'localtime') <= ? ORDER BY buena.id`

const COSTOS = `SELECT json ->> '$.id_compra' compra, json ->> '$.id_producto' articulo, json ->> '$.costo_unitario' costo
  FROM sync_hecho WHERE tabla = 'compra_detalle' AND borradoEn IS NULL AND json ->> '$.id_compra' IN (SELECT value FROM json_each(?))`

/** What was sold between a receipt with a wrong cost and its correction still bears that cost: here is the right one. */
export async function costosCorregidos({ desde, hasta }: DiasVendidos): Promise<CostoCorregido[]> {
  const base = exigirBase()
  const repetidos = await base.resumir<{ mala: string; buena: string; desde: string; hasta: string }>(
    REPETIDOS,
    [fechaIso(desde), fechaIso(hasta)],
  )
  if (!repetidos.length) return []
  const ids = JSON.stringify(repetidos.flatMap(({ mala, buena }) => [mala, buena]))
  const lineas = await base.resumir<{ compra: string; articulo: string; costo: number | null }>(COSTOS, [ids])
  return repetidos.flatMap(({ mala, buena, ...dias }) =>
    lineas
      .filter(({ compra, costo }) => compra === mala && costo)
      .flatMap(({ articulo, costo }) => {
        const bien = lineas.find(otra => otra.compra === buena && otra.articulo === articulo)?.costo
        return bien && Math.abs(bien - costo!) > 0.005 ? [{ ...dias, articulo, mal: costo!, bien }] : []
      }),
  )
}
