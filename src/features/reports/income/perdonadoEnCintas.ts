import { IVA_GENERAL } from '#business/document/totales'
import { tasaPropia } from '#business/price/precioConIva'
import { exigirBase } from '#data/database/BaseLocal'
import { deCinta } from '#data/database/indices'
import { redondear2 } from '#data/database/valores'
import type { FilaSql } from '#platform/BaseSqlite'
import { buscar } from '#registry'
import { parteSinIva } from './parteSinIva'

const DE_CINTA = `libro l CROSS JOIN sync_hecho d ON d.tabla = 'abonos' AND d.id = l.id`
const DIA = (fecha: string) => `date(${fecha}, 'localtime')`
const DESCUENTO = "l.cantidad < 0 AND d.json ->> '$.tipo' = 'descuento'"

/** All that stands on the tapes of those to whom something was given in these days: what brought a profit once, and what was given. */
const RENGLONES = `SELECT l.de || ':' || (d.json ->> '$.grupo') cuenta, ${DIA('l.fecha')} dia, l.cantidad monto,
    ${DESCUENTO} perdona, d.json ->> '$.id_producto' articulo, coalesce(d.json ->> '$.id_origen', '') nota
  FROM ${DE_CINTA}
  WHERE l.de IN (SELECT l.de FROM ${DE_CINTA} WHERE ${deCinta} AND l.vale = 1 AND ${DESCUENTO} AND ${DIA('l.fecha')} BETWEEN ? AND ?)
    AND ${deCinta} AND l.vale = 1
    AND (${DESCUENTO} OR (l.cantidad > 0 AND coalesce(d.json ->> '$.id_salida', d.json ->> '$.folio_origen', '') <> ''))
  ORDER BY l.fecha, l.rowid`

/** Notes that had moved to a tape and were taken off it unpaid, see `quitarRenglon`. */
const QUITADAS = `SELECT d.json ->> '$.perdonado' monto, coalesce(d.json ->> '$.id_origen', '') nota FROM ${DE_CINTA}
  WHERE ${deCinta} AND l.vale = 0 AND d.json ->> '$.perdonado' IS NOT NULL AND ${DIA("d.json ->> '$.borrado_en'")} BETWEEN ? AND ?`

interface Renglon {
  cuenta: string
  dia: string
  monto: number
  perdona: number
  articulo: string | null
  /** The sale (UUID) that it stands for. */
  nota: string
}

/**
 * What customers needn't pay any more of goods and notes on their tapes. What was only typed there was never earned: giving it away
 * costs nothing, so a discount counts up to what the goods and notes of its subgroup had come to. Without VAT.
 */
export async function perdonadoEnCintas(dias: readonly [desde: string, hasta: string]): Promise<number> {
  const base = exigirBase()
  const articulos = buscar('ListaArticulos')
  const quitadas = await base.resumir<Pick<Renglon, 'monto' | 'nota'> & FilaSql>(QUITADAS, [...dias])
  const renglones = await base.resumir<Renglon & FilaSql>(RENGLONES, [...dias])
  const articuloDe = ({ articulo }: Renglon) => (articulo ? articulos.porUuid(articulo) : undefined)
  const deNotas = renglones.filter(renglon => !articuloDe(renglon))
  const deNota = await parteSinIva([...quitadas, ...deNotas].map(({ nota }) => nota))
  const parteDe = (renglon: Renglon) => {
    const suyo = articuloDe(renglon)
    return suyo ? 1 / (1 + (tasaPropia(suyo) ?? IVA_GENERAL) / 100) : deNota(renglon.nota)
  }
  let suma = quitadas.reduce((suma, { monto, nota }) => suma + monto * deNota(nota), 0)
  const ganado = new Map<string, { con: number; sin: number }>()
  for (const renglon of renglones) {
    const { cuenta, dia, monto, perdona } = renglon
    const { con, sin } = ganado.get(cuenta) ?? { con: 0, sin: 0 }
    const cambio = perdona ? Math.max(monto, -con) : monto
    const neto = perdona ? (con ? (cambio * sin) / con : 0) : monto * parteDe(renglon)
    ganado.set(cuenta, { con: con + cambio, sin: sin + neto })
    if (perdona && dia >= dias[0] && dia <= dias[1]) suma -= neto
  }
  return redondear2(suma)
}
