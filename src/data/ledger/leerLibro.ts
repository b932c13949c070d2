import { exigirBase } from '#data/database/BaseLocal'
import { buscarLocalId } from '#data/database/ids'
import { redondear6 } from '#data/database/valores'
import type { ValorSql } from '#platform/BaseSqlite'
import { buscarOpcional } from '#registry'
import { AGREGADA, QUITADA } from './asientosDeFilas'
import { TODO } from './existencias'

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
  /** UUID of the size or colour, where the row names one. */
  readonly variante?: string
  readonly motivo: string
  readonly nota: string
  readonly usuario: string
  readonly fecha?: Date
  /** The cloud doesn't know of it yet. */
  readonly pendiente: boolean
  /** It counts no longer, and no other movement says so. */
  readonly anulado: boolean
}

/** In milliseconds, written as in UUIDs. */
const ms = (fecha: string) =>
  `printf('%012x', CAST(ROUND((julianday(${fecha}) - 2440587.5) * 86400000) AS INTEGER))`

/** Goods came in when they were received, whatever the date of the invoice that came with them. */
const MOMENTO = `max(${ms('fecha')},
  iif(tipo = 'INGRESO_COMPRA' AND substr(id, 15, 1) = '7', substr(replace(id, '-', ''), 1, 12), ''))`

/** Movements with what there was after each. Of a cancelled document there are two: back and forth. */
const conSaldo = (cuales: string) => `
  SELECT *, ROUND(SUM(cantidad * iif(anulado IS NULL, vale, 1)) OVER (PARTITION BY de ORDER BY momento, orden, vuelta), 6) saldo
  FROM (SELECT id, de, cuenta, vale, pendiente, documento, tipo, motivo, nota, usuario, fecha, anulado, vuelta, libro.rowid orden,
      iif(vuelta, linea & ${QUITADA}, linea & ${AGREGADA}) <> 0 cambio,
      iif(vuelta, -cantidad, cantidad) cantidad, iif(vuelta, max(${MOMENTO}, ${ms('anulado')}), ${MOMENTO}) momento
    FROM libro JOIN (SELECT 0 vuelta UNION ALL SELECT 1) ON vuelta = 0 OR anulado IS NOT NULL
    WHERE ${cuales})`

const VUELTAS: Record<string, string> = {
  SALIDA_VENTA: 'CANCELACION_VENTA',
  INGRESO_COMPRA: 'CANCELACION_COMPRA',
}
const texto = (valor: unknown) => String(valor ?? '')
const vueltaDe = ({ tipo, cambio }: Fila) =>
  cambio && tipo === 'SALIDA_VENTA' ? 'CAMBIO_VENTA' : (VUELTAS[texto(tipo)] ?? texto(tipo))

type Fila = Record<string, string | number | null>

/** A note that got other lines moved each of its products once: by what there is more of it in there, or less. */
function juntarCambios(filas: readonly Fila[]): Fila[] {
  const juntas: Fila[] = []
  for (const fila of filas) {
    const anterior = juntas.at(-1)
    const mismo = (['cambio', 'documento', 'momento', 'variante'] as const).every(
      c => fila[c] === anterior?.[c],
    )
    if (!anterior || !fila.cambio || !mismo) juntas.push(fila)
    else {
      const cantidad = redondear6(Number(anterior.cantidad) + Number(fila.cantidad))
      juntas[juntas.length - 1] = { ...fila, tipo: 'CAMBIO_VENTA', cantidad }
    }
  }
  return juntas.filter(({ cambio, cantidad }) => !cambio || cantidad)
}

/** Only what moved in a branch; what names none, or one that is gone, belongs to the first. */
function enSucursal(idSucursal: string | undefined): { sql: string; args: ValorSql[] } {
  const lista = idSucursal === undefined ? undefined : buscarOpcional('ListaSucursales')
  const { todo, sucursales } = lista?.repartoDe(idSucursal!) ?? TODO
  if (!sucursales.length) return { sql: '', args: [] }
  const entre = `COALESCE(sucursal, '') ${todo ? 'NOT IN' : 'IN'} (SELECT value FROM json_each(?))`
  return { sql: `AND ${entre}`, args: [JSON.stringify(sucursales)] }
}

async function leer(cuenta: string, quien: number | string, idSucursal?: string): Promise<MovimientoLibro[]> {
  const de = typeof quien === 'string' ? quien : (buscarLocalId(cuenta, quien) ?? String(quien))
  const lugar = enSucursal(idSucursal)
  const filas = await exigirBase().consultar<Fila>(
    `SELECT *, (SELECT de FROM libro WHERE id = m.id AND cuenta = 'variante') variante
     FROM (${conSaldo(`de = ? AND cuenta = ? ${lugar.sql}`)}) m ORDER BY momento, orden, vuelta`,
    [de, cuenta, ...lugar.args],
  )
  return juntarCambios(filas).map(fila => ({
    id: fila.vuelta ? `${fila.id} cancelado` : texto(fila.id),
    cantidad: Number(fila.cantidad),
    saldo: Number(fila.saldo),
    tipo: fila.vuelta ? vueltaDe(fila) : texto(fila.tipo),
    documento: fila.documento ? texto(fila.documento) : undefined,
    variante: fila.variante ? texto(fila.variante) : undefined,
    motivo: texto(fila.motivo),
    nota: texto(fila.nota),
    usuario: texto(fila.usuario),
    fecha: fila.fecha ? new Date(Number.parseInt(texto(fila.momento), 16)) : undefined,
    pendiente: fila.pendiente === 1,
    anulado: fila.vale === 0 && fila.anulado === null,
  }))
}

/** All movements of a product's stock, or those in one branch, oldest first. */
export const leerKardex = (idArticulo: number | string, idSucursal?: string): Promise<MovimientoLibro[]> =>
  leer('articulo', idArticulo, idSucursal)

/** All movements of what a customer ("cliente"), or another one, owes, oldest first. `id` is his number or UUID. */
export const leerEstadoCuenta = (entidad: string, id: number | string): Promise<MovimientoLibro[]> =>
  leer(entidad, id)

/**
 * What there was of each product in the branch of a document after each of its lines, by the line's UUID; of its size or colour, where
 * the line names one.
 */
export async function leerSaldosDocumento(
  documento: string,
  idSucursal = '',
): Promise<ReadonlyMap<string, number>> {
  const lugar = enSucursal(idSucursal)
  const filas = await exigirBase().consultar<{ id: string; saldo: number }>(
    `SELECT id, saldo FROM (${conSaldo(`cuenta IN ('articulo', 'variante')
       AND de IN (SELECT de FROM libro WHERE documento = ? AND cuenta IN ('articulo', 'variante')) ${lugar.sql}`)})
     WHERE documento = ? AND vuelta = 0 AND (vale = 1 OR anulado IS NOT NULL) ORDER BY cuenta`,
    [documento, ...lugar.args, documento],
  )
  return new Map(filas.map(({ id, saldo }) => [id, saldo]))
}
