import { cargarNumeros, type NumeroAsignado } from '#data/database/ids'
import { clienteDeLocal, clienteDeVenta, fechaDeVenta } from '#data/database/indices'
import { isoLocal, isoUtc } from '#data/database/tiempo'
import type { BaseAbierta, ValorSql } from '#platform/BaseSqlite'

/** What no list shows, or the row says anyway: most of a document. */
const sobra = [
  ...['items', 'notas', 'idVenta', 'idUuid', 'folio', 'tipoDocumento', 'estadoCobro', 'saldoPendiente'],
  ...['subtotal', 'ivaPorcentaje', 'ivaMonto', 'descuentoMonto'],
].map(clave => `'$.${clave}'`)

/** Of each sale what a list needs, as one text: `FilaBreve`. */
const breve = `iif(json_valid(payloadJson), json_array(localId, nullif(uuid, localId), serverId, folio, tipoDocumento,
    estadoSync, iif(payloadJson ->> '$.fechaDocumento' IS NULL, createdAt, NULL), json_remove(payloadJson, ${sobra})), localId)`

export interface FilaClave {
  clave: ValorSql
  fila: ValorSql
}

/** Which sales: identities begin with the moment of their birth, so a stretch of them is a stretch of time. */
export interface Tramo {
  /** After this one … */
  desde: string
  /** … up to this one; without it, to the newest. */
  hasta?: string
}

/** Greater than every identity. */
const FIN = '\uffff'

export const ventasLocales = (base: BaseAbierta, { desde, hasta = FIN }: Tramo) =>
  base.recorrer<FilaClave>(
    `SELECT localId clave, ${breve} fila FROM venta_local
     WHERE localId > ? AND localId <= ? ORDER BY localId`,
    desde,
    [hasta],
  )

/** Which numbers sales of other stations have; those made here carry theirs. */
async function leerNumeros(base: BaseAbierta, filas: readonly FilaClave[]): Promise<void> {
  if (!filas.length) return
  cargarNumeros(
    await base.consultar<NumeroAsignado>(
      `SELECT entityType tipo, localId id, serverId numero FROM id_map
       WHERE entityType = 'venta' AND localId IN (SELECT value FROM json_each(?))`,
      [JSON.stringify(filas.map(({ clave }) => clave))],
    ),
  )
}

/** Sales as the cloud has them. */
export async function* ventasNube(base: BaseAbierta, tramo: Tramo): AsyncGenerator<FilaClave[]> {
  for await (const filas of filasNube(base, 'ventas', tramo)) {
    await leerNumeros(base, filas)
    yield filas
  }
}

/** What the cloud mirrors here of one table. */
export const filasNube = (base: BaseAbierta, tabla: string, { desde, hasta = FIN }: Tramo) =>
  base.recorrer<FilaClave>(
    `SELECT id clave, json fila FROM sync_hecho WHERE tabla = '${tabla}' AND id > ? AND id <= ?
       AND (borradoEn IS NULL OR tabla = 'abonos' AND json ->> '$.anulacion' IS NOT NULL) ORDER BY id`,
    desde,
    [hasta],
  )

export const abonosLocales = (base: BaseAbierta, { desde, hasta = FIN }: Tramo) =>
  base.recorrer(`SELECT uuid clave, * FROM abono_local WHERE uuid > ? AND uuid <= ? ORDER BY uuid`, desde, [
    hasta,
  ])

/** Sales by identity, wherever they were made. */
export const ventasPorUuid = async (base: BaseAbierta, uuids: readonly string[]) => {
  const ids = [JSON.stringify(uuids)]
  const [locales, nube] = await Promise.all([
    base.consultar<FilaClave>(
      `SELECT localId clave, ${breve} fila FROM venta_local WHERE localId IN (SELECT value FROM json_each(?))`,
      ids,
    ),
    base.consultar<FilaClave>(
      `SELECT id clave, json fila FROM sync_hecho
       WHERE tabla = 'ventas' AND id IN (SELECT value FROM json_each(?)) AND borradoEn IS NULL`,
      ids,
    ),
  ])
  await leerNumeros(base, nube)
  return { locales, nube }
}

/** The first identity that could have been given at that moment. */
export function uuidDesde(fecha: Date | number): string {
  const ms = Math.max(0, Number(fecha)).toString(16).padStart(12, '0')
  return `${ms.slice(0, 8)}-${ms.slice(8, 12)}`
}

/** The sale behind which `cuantas` newer ones lie, before `hasta`; "" where there are fewer. */
export async function inicioDeUltimas(base: BaseAbierta, cuantas: number, hasta = FIN): Promise<string> {
  const [fila] = await base.consultar<{ id: string }>(
    `SELECT max(
       coalesce((SELECT localId FROM venta_local WHERE localId <= ? ORDER BY localId DESC LIMIT 1 OFFSET ?), ''),
       coalesce((SELECT id FROM sync_hecho WHERE tabla = 'ventas' AND id <= ? ORDER BY id DESC LIMIT 1 OFFSET ?), '')) id`,
    [hasta, cuantas, hasta, cuantas],
  )
  return fila?.id ?? ''
}

const identidades = async (base: BaseAbierta, sql: string, args: readonly ValorSql[] = []) =>
  (await base.consultar<{ id: string }>(sql, args)).map(({ id }) => id)

/** The sales of some days. A quote may be older than the sale that it became: `hasta` asks only for such ones. */
export const ventasDeFechas = (base: BaseAbierta, desde: Date, fin: Date, hasta = FIN) =>
  identidades(
    base,
    `SELECT localId id FROM venta_local WHERE createdAt >= ? AND createdAt < ? AND localId <= ?
     UNION SELECT id FROM sync_hecho INDEXED BY idx_sync_hecho_venta
       WHERE tabla = 'ventas' AND ${fechaDeVenta} >= ? AND ${fechaDeVenta} < ? AND id <= ?`,
    [isoLocal(desde), isoLocal(fin), hasta, isoUtc(desde), isoUtc(fin), hasta],
  )

/** Sales on which a customer still owes something. */
export const ventasConDeuda = (base: BaseAbierta) =>
  identidades(
    base,
    `SELECT documento id FROM libro WHERE cuenta = 'cliente' AND documento IS NOT NULL
     GROUP BY documento HAVING SUM(cantidad * vale) > 0.009`,
  )

/** All that a customer bought, by his number here and his UUID in the cloud. */
export const ventasDeCliente = (base: BaseAbierta, numero: number, uuid: string) =>
  identidades(
    base,
    `SELECT localId id FROM venta_local WHERE ${clienteDeLocal} = ?
     UNION SELECT id FROM sync_hecho INDEXED BY idx_sync_hecho_cliente
       WHERE tabla = 'ventas' AND ${clienteDeVenta} = ?`,
    [numero, uuid],
  )

/**
 * The sales with this folio, or with this number behind their series, by looking at each one: a million take some seconds, in which
 * nobody waits for the database.
 */
export const ventasDeFolio = async (base: BaseAbierta, folio: string) => {
  const filas = await base.resumir<{ id: string }>(
    `WITH pedido (suyo, fin) AS (SELECT value, '-' || value FROM json_each(?))
     SELECT localId id FROM pedido CROSS JOIN venta_local
       WHERE folio = suyo COLLATE NOCASE OR substr(folio, -length(fin)) = fin
     UNION ALL SELECT id FROM pedido CROSS JOIN sync_hecho WHERE tabla = 'ventas' AND borradoEn IS NULL
       AND instr(json, suyo || '"') AND json_valid(json)
       AND (json ->> '$.folio' = suyo OR substr(json ->> '$.folio', -length(fin)) = fin)`,
    [JSON.stringify([folio])],
  )
  return filas.map(({ id }) => id)
}

/** The sales with these folios, whole: all of them by looking at each sale once. */
export const ventasDeFolios = async (base: BaseAbierta, folios: readonly string[]) => {
  const filas = await base.resumir<{ id: string }>(
    `WITH pedidos AS MATERIALIZED (SELECT value FROM json_each(?))
     SELECT localId id FROM venta_local WHERE folio IN pedidos
     UNION SELECT id FROM sync_hecho WHERE tabla = 'ventas' AND borradoEn IS NULL
       AND iif(json_valid(json), json ->> '$.folio', NULL) IN pedidos`,
    [JSON.stringify(folios)],
  )
  return filas.map(({ id }) => id)
}

/** Of these customers (number and UUID) those to whom something was ever sold or quoted. */
export const quienesCompraron = (base: BaseAbierta, clientes: readonly (readonly [number, string])[]) =>
  identidades(
    base,
    `SELECT value ->> 1 id FROM json_each(?) WHERE
       EXISTS (SELECT 1 FROM venta_local WHERE ${clienteDeLocal} = value ->> 0)
       OR EXISTS (SELECT 1 FROM sync_hecho INDEXED BY idx_sync_hecho_cliente
         WHERE tabla = 'ventas' AND ${clienteDeVenta} = value ->> 1)`,
    [JSON.stringify(clientes)],
  )

export const cotizacionesAbiertas = (base: BaseAbierta) =>
  identidades(
    base,
    `SELECT localId id FROM venta_local WHERE tipoDocumento = 'COTIZACION'
     AND coalesce(iif(json_valid(payloadJson), payloadJson ->> '$.estadoDocumento', NULL), 'ABIERTA') = 'ABIERTA'`,
  )
