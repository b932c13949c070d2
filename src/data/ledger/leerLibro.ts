import { exigirBase } from '#data/database/BaseLocal'
import { buscarLocalId } from '#data/database/ids'

/** One movement of a product's stock, or of what somebody owes. */
export interface MovimientoLibro {
  /** UUID of the row that counts. */
  readonly id: string
  /** Above 0: more stock, more debt. */
  readonly cantidad: number
  /** After this movement. */
  readonly saldo: number
  /** As "SALIDA_VENTA", "AJUSTE_MAS", "VENTA", "ABONO"; "INICIAL" for what was there before the ledger. */
  readonly tipo: string
  /** UUID of the sale, purchase … */
  readonly documento?: string
  readonly motivo: string
  readonly nota: string
  readonly usuario: string
  readonly fecha?: Date
  /** The cloud doesn't know of it yet. */
  readonly pendiente: boolean
  /** It was cancelled, and counts no longer. */
  readonly anulado: boolean
}

/**
 * When a movement happened, in milliseconds written as in UUIDs. Goods came in when they were received, whatever the date of
 * the invoice that came with them.
 */
const MOMENTO = `max(printf('%012x', CAST(ROUND((julianday(fecha) - 2440587.5) * 86400000) AS INTEGER)),
  iif(tipo = 'INGRESO_COMPRA' AND substr(id, 15, 1) = '7', substr(replace(id, '-', ''), 1, 12), ''))`

async function leer(cuenta: string, quien: number | string): Promise<MovimientoLibro[]> {
  const de = typeof quien === 'string' ? quien : (buscarLocalId(cuenta, quien) ?? String(quien))
  const filas = await exigirBase().consultar<Record<string, string | number | null>>(
    `SELECT *, ROUND(SUM(cantidad * vale) OVER (ORDER BY momento, orden), 6) saldo
     FROM (SELECT *, rowid orden, ${MOMENTO} momento FROM libro WHERE de = ? AND cuenta = ?) ORDER BY momento, orden`,
    [de, cuenta],
  )
  const texto = (valor: unknown) => String(valor ?? '')
  return filas.map(fila => ({
    id: texto(fila.id),
    cantidad: Number(fila.cantidad),
    saldo: Number(fila.saldo),
    tipo: texto(fila.tipo),
    documento: fila.documento ? texto(fila.documento) : undefined,
    motivo: texto(fila.motivo),
    nota: texto(fila.nota),
    usuario: texto(fila.usuario),
    fecha: fila.fecha ? new Date(Number.parseInt(texto(fila.momento), 16)) : undefined,
    pendiente: fila.pendiente === 1,
    anulado: fila.vale === 0,
  }))
}

/** All movements of a product's stock, oldest first. */
export const leerKardex = (idArticulo: number): Promise<MovimientoLibro[]> => leer('articulo', idArticulo)

/** All movements of what a customer ("cliente"), or another one, owes, oldest first. `id` is his number or UUID. */
export const leerEstadoCuenta = (entidad: string, id: number | string): Promise<MovimientoLibro[]> =>
  leer(entidad, id)

/** What there was of each product after each line of a document, by the line's UUID; nothing of a cancelled one. */
export async function leerSaldosDocumento(documento: string): Promise<ReadonlyMap<string, number>> {
  const filas = await exigirBase().consultar<{ id: string; saldo: number }>(
    `SELECT id, saldo FROM (
       SELECT id, documento, vale, ROUND(SUM(cantidad * vale) OVER (PARTITION BY de ORDER BY ${MOMENTO}, rowid), 6) saldo
       FROM libro WHERE cuenta = 'articulo'
         AND de IN (SELECT de FROM libro WHERE documento = ? AND cuenta = 'articulo'))
     WHERE documento = ? AND vale = 1`,
    [documento, documento],
  )
  return new Map(filas.map(({ id, saldo }) => [id, saldo]))
}
