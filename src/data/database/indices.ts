import type { Sentencia } from '#platform/BaseSqlite'

/** The sale of a row of "venta_detalle" in `sync_hecho`; as SQL has it here, it is looked up by index. */
export const ventaDeRenglon = "iif(json_valid(json), json ->> '$.id_venta', NULL)"

/**
 * By which rows are found while somebody waits. They belong to no version of the tables: a file gets what it lacks
 * when it is opened.
 */
export const indices: readonly Sentencia[] = [
  'idx_outbox_registro ON outbox (localId)',
  'idx_articulo_cache_numero ON articulo_cache (serverId)',
  'idx_cliente_cache_numero ON cliente_cache (serverId)',
  `idx_sync_hecho_renglon ON sync_hecho (${ventaDeRenglon}) WHERE tabla = 'venta_detalle'`,
].map(indice => ({ sql: `CREATE INDEX IF NOT EXISTS ${indice}` }))
