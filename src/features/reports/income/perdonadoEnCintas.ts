import { exigirBase } from '#data/database/BaseLocal'
import { deCinta } from '#data/database/indices'
import { redondear2 } from '#data/database/valores'
import type { FilaSql } from '#platform/BaseSqlite'

const DE_CINTA = `libro l CROSS JOIN sync_hecho d ON d.tabla = 'abonos' AND d.id = l.id`
const DIA = (fecha: string) => `date(${fecha}, 'localtime')`
const DESCUENTO = "l.cantidad < 0 AND d.json ->> '$.tipo' = 'descuento'"

/** All that stands on the tapes of those to whom something was given in these days: what brought a profit once, and what was given. */
const RENGLONES = `SELECT l.de || ':' || (d.json ->> '$.grupo') cuenta, ${DIA('l.fecha')} dia, l.cantidad monto,
    ${DESCUENTO} perdona
  FROM ${DE_CINTA}
  WHERE l.de IN (SELECT l.de FROM ${DE_CINTA} WHERE ${deCinta} AND l.vale = 1 AND ${DESCUENTO} AND ${DIA('l.fecha')} BETWEEN ? AND ?)
    AND ${deCinta} AND l.vale = 1
    AND (${DESCUENTO} OR (l.cantidad > 0 AND coalesce(d.json ->> '$.id_salida', d.json ->> '$.folio_origen', '') <> ''))
  ORDER BY l.fecha, l.rowid`

/** Notes that had moved to a tape and were taken off it unpaid, see `quitarRenglon`. */
const QUITADAS = `SELECT sum(d.json ->> '$.perdonado') perdonado FROM ${DE_CINTA}
  WHERE ${deCinta} AND l.vale = 0 AND d.json ->> '$.perdonado' IS NOT NULL AND ${DIA("d.json ->> '$.borrado_en'")} BETWEEN ? AND ?`

interface Renglon {
  cuenta: string
  dia: string
  monto: number
  perdona: number
}

/**
 * What customers needn't pay any more of goods and notes on their tapes. What was only typed there was never earned: giving it away
 * costs nothing, so a discount counts up to what the goods and notes of its subgroup had come to.
 */
export async function perdonadoEnCintas(dias: readonly [desde: string, hasta: string]): Promise<number> {
  const base = exigirBase()
  const ganado = new Map<string, number>()
  const [quitadas] = await base.resumir<{ perdonado: number | null }>(QUITADAS, [...dias])
  let suma = quitadas?.perdonado ?? 0
  for (const { cuenta, dia, monto, perdona } of await base.resumir<Renglon & FilaSql>(RENGLONES, [...dias])) {
    const antes = ganado.get(cuenta) ?? 0
    const cambio = perdona ? Math.max(monto, -antes) : monto
    ganado.set(cuenta, antes + cambio)
    if (perdona && dia >= dias[0] && dia <= dias[1]) suma -= cambio
  }
  return redondear2(suma)
}
