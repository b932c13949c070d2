import { IVA_GENERAL } from '#business/document/totales'
import { tasaPropia } from '#business/price/precioConIva'
import { exigirBase } from '#data/database/BaseLocal'
import { deCinta } from '#data/database/indices'
import { redondear2 } from '#data/database/valores'
import { buscar } from '#registry'

/** Of all that left with a line: it may have gone out of several batches. */
const salida = (que: string) =>
  `(SELECT ${que} FROM libro m WHERE (m.id = d.json ->> '$.id_salida' OR m.documento = d.json ->> '$.id_salida')
    AND m.cuenta = 'articulo' AND m.cantidad < 0)`
const parteSinCosto = salida('sum(iif(coalesce(m.costo, 0) = 0, m.cantidad, 0)) / sum(m.cantidad)')
const sinCosto = (que: string) => `sum(${que} * coalesce(${parteSinCosto}, 1))`

/**
 * Goods that customers took on their tapes, by day and product: the ledger knows what was joined to another one since. What was only
 * typed there may be a loan.
 */
const CARGADO = `SELECT date(fecha, 'localtime') dia, coalesce(${salida('max(m.de)')}, d.json ->> '$.id_producto') articulo,
    sum(l.cantidad) monto, sum(${salida('sum(-m.cantidad * m.costo)')}) costo,
    ${sinCosto("d.json ->> '$.piezas'")} piezasSinCosto, ${sinCosto('l.cantidad')} montoSinCosto
  FROM libro l CROSS JOIN sync_hecho d ON d.tabla = 'abonos' AND d.id = l.id
  WHERE ${deCinta} AND vale = 1 AND l.cantidad > 0 AND d.json ->> '$.id_salida' IS NOT NULL
    AND date(fecha, 'localtime') BETWEEN ? AND ?
  GROUP BY 1, 2`

interface Cargado {
  dia: string
  articulo: string
  monto: number
  costo: number | null
  /** Of some of them nobody knew the cost: it may have been entered on that same day, or they were joined to a product that has one. */
  piezasSinCosto: number
  montoSinCosto: number
}

interface GananciaEnCintas {
  /** Without VAT. */
  readonly porDia: ReadonlyMap<string, number>
  /** How much of it is only profit because nobody knows what those goods had cost. */
  readonly sinCosto: number
}

/** What is earned by them. They are in no sales history, and nobody would miss them there. */
export async function gananciaEnCintas(dias: readonly string[]): Promise<GananciaEnCintas> {
  const articulos = buscar('ListaArticulos')
  const porDia = new Map<string, number>()
  let dudoso = 0
  for (const cargado of await exigirBase().resumir<Cargado>(CARGADO, [...dias])) {
    const { dia, articulo, monto, costo, piezasSinCosto, montoSinCosto } = cargado
    const suyo = articulos.porUuid(articulo)
    const tasa = (suyo && tasaPropia(suyo)) ?? IVA_GENERAL
    const sinIva = 1 + tasa / 100
    const cuestaHoy = suyo?.precioCompra ?? 0
    if (!cuestaHoy) dudoso += redondear2(montoSinCosto / sinIva)
    const costaron = (costo ?? 0) + piezasSinCosto * cuestaHoy
    porDia.set(dia, redondear2((porDia.get(dia) ?? 0) + redondear2(monto / sinIva - costaron)))
  }
  return { porDia, sinCosto: dudoso }
}
