import { exigirBase } from '#data/database/BaseLocal'
import { fechaDeUuid } from '#data/database/ids'
import { esCancelada } from '#data/database/indices'
import { mismoPrecio } from '#data/database/valores'
import { fechaIso } from '#ui/text/formato'
import type { CostoCorregido, DiasVendidos } from './tablasVendidas'
import { uuidDesde } from './ventasEnBase'

interface Ingreso {
  readonly id: string
  /** To the millisecond. */
  readonly fecha: string
  readonly proveedor: string | null
}

interface Cancelado extends Ingreso {
  readonly cancelado: string
  readonly desde: string
  readonly hasta: string
}

interface Linea {
  readonly id: string
  readonly compra: string
  readonly articulo: string
  readonly costo: number | null
}

interface Quitado extends Omit<CostoCorregido, 'bien'> {
  readonly id: string
  readonly cancelado: string
}

interface Hallado extends CostoCorregido {
  /** UUID of its line. */
  readonly id: string
}

const INGRESO = "id, json ->> '$.fecha_compra' fecha, json ->> '$.id_proveedor' proveedor"

/** Few are, and an index knows them. The latest first. */
const CANCELADOS = `SELECT * FROM (SELECT ${INGRESO}, json ->> '$.cancelada_en' cancelado, date(json ->> '$.fecha_compra', 'localtime') desde,
    date(json ->> '$.cancelada_en', 'localtime') hasta
  FROM sync_hecho WHERE +tabla = 'compras' AND ${esCancelada} AND borradoEn IS NULL) WHERE hasta IS NOT NULL AND desde <= ? ORDER BY hasta DESC`

const REPETIDOS = `SELECT ${INGRESO} FROM sync_hecho WHERE tabla = 'compras' AND borradoEn IS NULL
  AND json ->> '$.fecha_compra' IN (SELECT value FROM json_each(?)) AND json ->> '$.cancelada_en' IS NULL ORDER BY id`

const COSTOS = `SELECT id, json ->> '$.id_compra' compra, json ->> '$.id_producto' articulo, json ->> '$.costo_unitario' costo
  FROM sync_hecho WHERE tabla = 'compra_detalle' AND borradoEn IS NULL AND json ->> '$.id_compra' IN (SELECT value FROM json_each(?))`

/**
 * Which cost each of these lines took the place of, by the history that it wrote as it was saved; nothing where the goods had cost as much
 * before, or came again at that cost before it was cancelled: they were sold, too. Between receipt and cancellation may lie months: what
 * came then is read once for all of them. The latest stands last, where it holds: the same mistake may have been made before, when the
 * goods had another cost.
 */
const DE_ANTES = `WITH l AS MATERIALIZED (SELECT value ->> 'id' id, value ->> 'articulo' articulo, value ->> 'mal' mal, value ->> 'desde' desde,
    value ->> 'hasta' hasta, value ->> 'guardado' guardado, value ->> 'cancelado' cancelado FROM json_each(?)),
  otras AS MATERIALIZED (SELECT otra.id, otra.json ->> '$.id_producto' articulo, otra.json ->> '$.costo_unitario' costo
    FROM sync_hecho otra CROSS JOIN sync_hecho c ON c.tabla = 'compras' AND c.id = otra.json ->> '$.id_compra'
    WHERE otra.tabla = 'compra_detalle' AND otra.id BETWEEN (SELECT min(guardado) FROM l) AND (SELECT max(cancelado) FROM l)
      AND otra.json ->> '$.id_producto' IN (SELECT articulo FROM l) AND c.json ->> '$.cancelada_en' IS NULL)
  SELECT l.id, l.articulo, mal, h.json ->> '$.costo_anterior' bien, desde, hasta
  FROM l CROSS JOIN sync_hecho h ON h.tabla = 'historial_precios' AND h.id BETWEEN l.id AND guardado AND h.borradoEn IS NULL
    AND h.json ->> '$.id_producto' = l.articulo AND abs(h.json ->> '$.costo' - mal) < 0.005
    AND NOT EXISTS (SELECT 1 FROM sync_hecho otro WHERE otro.tabla = 'historial_precios' AND otro.id >= l.id AND otro.id < h.id
      AND otro.json ->> '$.id_producto' = l.articulo AND abs(otro.json ->> '$.costo_anterior' - mal) < 0.005)
  WHERE NOT EXISTS (SELECT 1 FROM otras WHERE otras.articulo = l.articulo AND otras.id BETWEEN guardado AND cancelado
    AND abs(otras.costo - mal) < 0.005) ORDER BY l.id`

/** A receipt is saved in one go: its lines, and what its goods cost from then on. */
const GUARDAR_MS = 5000

/**
 * Those that were in force on one of these days, and those before them whose wrong cost they may have found there: they had been cancelled
 * by then, but what came in the meantime holds it for the cost of before.
 */
async function cancelados({ desde, hasta }: DiasVendidos): Promise<Cancelado[]> {
  const todos = await exigirBase().resumir<Cancelado>(CANCELADOS, [fechaIso(hasta)])
  let primero = fechaIso(desde)
  return todos.filter(uno => {
    if (uno.hasta < primero) return false
    if (uno.desde < primero) primero = uno.desde
    return true
  })
}

/**
 * What was sold between a receipt with a wrong cost and its correction still bears that cost: here is the right one. Whoever corrects a
 * receipt cancels it and writes it down again, with the same supplier and date. Without that it is the cost of before, as if the goods
 * had never come.
 */
export async function costosCorregidos(dias: DiasVendidos): Promise<CostoCorregido[]> {
  const leer = <F>(sql: string, ...args: string[]) => exigirBase().resumir<F>(sql, args)
  const malos = await cancelados(dias)
  if (!malos.length) return []
  const repetidos = await leer<Ingreso>(REPETIDOS, JSON.stringify(malos.map(({ fecha }) => fecha)))
  const lineas = await leer<Linea>(COSTOS, JSON.stringify([...malos, ...repetidos].map(({ id }) => id)))
  const costos = new Map(lineas.map(({ compra, articulo, costo }) => [`${compra} ${articulo}`, costo]))
  const deCancelado = ({ id }: Cancelado) => lineas.filter(({ compra, costo }) => compra === id && costo)
  const esDe = (malo: Cancelado) => (bueno: Ingreso) =>
    malo.fecha === bueno.fecha && malo.proveedor === bueno.proveedor
  // Of several the last one counts, as the reports take it.
  const corregidos = repetidos.flatMap(bueno =>
    malos
      .filter(malo => esDe(malo)(bueno))
      .flatMap(malo =>
        deCancelado(malo).flatMap(({ id, articulo, costo }) => {
          const [mal, bien] = [costo!, costos.get(`${bueno.id} ${articulo}`)]
          return bien && !mismoPrecio(bien, mal)
            ? { id, articulo, mal, bien, desde: malo.desde, hasta: malo.hasta }
            : []
        }),
      ),
  )
  const quitados = malos.flatMap(malo => {
    const buenos = repetidos.filter(esDe(malo))
    return deCancelado(malo)
      .filter(({ articulo }) => !buenos.some(({ id }) => costos.get(`${id} ${articulo}`)))
      .map(({ id, articulo, costo }) => ({ ...malo, id, articulo, mal: costo! }))
  })
  return [...(await deAntes(quitados, corregidos)), ...corregidos]
}

async function deAntes(
  quitados: readonly Quitado[],
  corregidos: readonly Hallado[],
): Promise<CostoCorregido[]> {
  if (!quitados.length) return []
  const buscados = quitados.map(({ id, articulo, mal, desde, hasta, cancelado }) => ({
    id,
    articulo,
    mal,
    desde,
    hasta,
    guardado: uuidDesde(fechaDeUuid(id).getTime() + GUARDAR_MS),
    cancelado: uuidDesde(new Date(cancelado)),
  }))
  const hallados = await exigirBase().resumir<Hallado>(DE_ANTES, [JSON.stringify(buscados)])
  /** What another one of them had brought before is no cost, either, nor what was put right since. */
  const bien = ({ id, articulo, bien: costo }: Hallado): number => {
    const esDeOtro = (uno: Hallado) => uno.id < id && uno.articulo === articulo && mismoPrecio(uno.mal, costo)
    const otro = hallados.findLast(esDeOtro)
    return otro ? bien(otro) : (corregidos.findLast(esDeOtro)?.bien ?? costo)
  }
  // Before its first receipt nobody knew what it cost.
  return hallados
    .map(({ id, ...uno }) => ({ ...uno, bien: bien({ id, ...uno }) }))
    .filter(uno => uno.bien > 0)
}
