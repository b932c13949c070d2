import type { Sentencia } from '#platform/BaseSqlite'

/**
 * The sale of a line, or of what was in a kit, in `sync_hecho`; as SQL has it here, it is looked up by index. Compared with a
 * column that needs a plus before it (`= +v.id`): as a text by its declaration it would be compared with every row.
 */
export const ventaDeRenglon = "iif(json_valid(json), json ->> '$.id_venta', NULL)"

/** To which version of its sale a row of `sync_hecho` belongs; most sales never had another. */
export const edicionDeFila = "iif(json_valid(json), json ->> '$.edicion', NULL)"

const estadoDeFila = "iif(json_valid(json), json ->> '$.estado', NULL)"

/** Whether a row of `sync_hecho` was cancelled: few are. */
export const esCancelada = `${estadoDeFila} = 'cancelada'`

/** Whether the work of a row of "crm_servicios" in `sync_hecho` goes on: few of a shop's sheets do. */
export const hojaAbierta = `upper(coalesce(${estadoDeFila}, '')) NOT IN ('CERRADA', 'CANCELADA')`

/** When a row of "ventas" in `sync_hecho` was sold, in UTC. */
export const fechaDeVenta = "iif(json_valid(json), json ->> '$.fecha_venta', NULL)"

/** To whom a sale was sold: his number where it was made here, his identity in `sync_hecho`. */
export const clienteDeLocal = "iif(json_valid(payloadJson), payloadJson ->> '$.idCliente', NULL)"
export const clienteDeVenta = "iif(json_valid(json), json ->> '$.id_cliente', NULL)"

/** The name of an entry of the configuration in `sync_hecho` … */
export const claveDeConfiguracion = "iif(json_valid(json), json ->> '$.clave', NULL)"

/** … and whether it is a setting: records of other areas, thousands of them, have their own id in it. */
export const esAjuste = `instr(${claveDeConfiguracion}, id) = 0`

/** What customers owe and paid without a sale, in `libro`. */
export const deCinta = "cuenta = 'cliente' AND documento IS NULL"

/**
 * What somebody needn't pay any more of what he bought, or has to pay beyond it, in `abono_local` and in `sync_hecho`: few rows are
 * that. `sinResultado`: nothing was given away by it, as where a note moves to the tape.
 */
export const perdonadoAqui =
  "iif(json_valid(payloadJson), payloadJson ->> '$.body.tipoMovimiento', NULL) IN ('DESCUENTO', 'AJUSTE')"
export const perdonado = `tabla = 'abonos' AND iif(json_valid(json) AND json ->> '$.id_venta' IS NOT NULL, json ->> '$.tipo', NULL)
  IN ('descuento', 'ajuste', 'cargo')`

const PERDIDO = "'MERMA', 'ROBO_HORMIGA', 'DESECHO', 'NO_SIRVE'"

/** Goods that were lost, stolen or spoilt, in `libro`. */
export const esPerdida = `cuenta = 'articulo' AND motivo IN (${PERDIDO})`

/** Of a batch also what wasn't there when somebody looked: whoever left it here wants to know. */
export const perdidoDeLote = `cuenta = 'lote' AND motivo IN (${PERDIDO}, 'CONTEO')`

/** Corrections that counts have made, in `libro`. */
export const deConteo = "cuenta = 'articulo' AND motivo = 'CONTEO'"

/** What customers took in kits and on their tapes, and what came back like that, in `libro`: no line of a sale tells of it. */
export const sinRenglon = "cuenta = 'articulo' AND motivo IN ('KIT', 'SALIDA_CINTA', 'DEVOLUCION_CINTA')"

/** Goods that were bought, in `libro`. */
export const esCompra = "cuenta = 'articulo' AND tipo = 'INGRESO_COMPRA'"

/** When a vehicle left the car park, in UTC; those that are still there come last. */
export const salidaDeBoleto = "iif(json_valid(json), coalesce(json ->> '$.salida', '9') || id, NULL)"

/** Rows of `sync_hecho` that tell of a sale. */
export const deVentas = "tabla IN ('ventas', 'venta_detalle', 'movimientos_cascos')"

/**
 * By which rows are found while somebody waits. They belong to no version of the tables: a file gets what it lacks
 * when it is opened.
 */
export const indices: readonly Sentencia[] = [
  'idx_outbox_registro ON outbox (localId)',
  // What could still be packed.
  "idx_outbox_larga ON outbox (id) WHERE typeof(payloadJson) = 'text'",
  "idx_lan_operaciones_larga ON lan_operaciones (seq) WHERE typeof(payloadJson) = 'text'",
  'idx_articulo_cache_numero ON articulo_cache (serverId)',
  'idx_articulo_cache_eliminado ON articulo_cache (localId, serverId) WHERE pendingDelete = 1',
  'idx_cliente_cache_numero ON cliente_cache (serverId)',
  'idx_lan_operaciones_fecha ON lan_operaciones (createdAt)',
  'idx_caja_mov_abierto ON caja_mov_local (createdAt) WHERE corte IS NULL',
  // Among a row for each sale.
  "idx_caja_mov_salida ON caja_mov_local (createdAt) WHERE tipo = 'salida'",
  'idx_venta_local_fecha ON venta_local (createdAt, localId)',
  `idx_sync_hecho_venta ON sync_hecho (${fechaDeVenta}, id) WHERE tabla = 'ventas'`,
  `idx_venta_local_cliente ON venta_local (${clienteDeLocal})`,
  `idx_sync_hecho_cliente ON sync_hecho (${clienteDeVenta}) WHERE tabla = 'ventas'`,
  "idx_venta_local_cotizacion ON venta_local (localId) WHERE tipoDocumento = 'COTIZACION'",
  // All that moved of a product, and what there was of it on a past day, without looking at any row.
  'idx_libro_cuentas ON libro (de, cuenta, fecha, cantidad, vale, anulado)',
  'idx_libro_fue ON libro (fue, de) WHERE fue IS NOT NULL',
  // What is owed on each sale, just so.
  "idx_libro_deudas ON libro (documento, cantidad, vale) WHERE cuenta = 'cliente' AND documento IS NOT NULL",
  // The newest lines of all tapes, debts and savings.
  `idx_libro_cinta ON libro (fecha) WHERE ${deCinta}`,
  "idx_libro_proveedor ON libro (fecha) WHERE cuenta = 'proveedor'",
  "idx_libro_ahorro ON libro (fecha) WHERE cuenta = 'ahorro'",
  "idx_libro_traspaso ON libro (fecha) WHERE motivo = 'TRASPASO' AND cuenta = 'articulo'",
  'idx_libro_anulado ON libro (anulado) WHERE anulado IS NOT NULL',
  `idx_libro_compra ON libro (id) WHERE ${esCompra}`,
  `idx_libro_perdida ON libro (fecha) WHERE ${esPerdida}`,
  `idx_libro_conteo ON libro (fecha) WHERE ${deConteo}`,
  `idx_libro_aparte ON libro (fecha, de, cantidad, vale, sucursal) WHERE ${sinRenglon}`,
  `idx_sync_hecho_renglon ON sync_hecho (${ventaDeRenglon}) WHERE tabla = 'venta_detalle'`,
  `idx_sync_hecho_kit ON sync_hecho (${ventaDeRenglon}) WHERE tabla = 'movimientos_inventario' AND ${ventaDeRenglon} IS NOT NULL`,
  `idx_sync_hecho_clave ON sync_hecho (${claveDeConfiguracion}) WHERE tabla = 'configuracion'`,
  `idx_sync_hecho_ajuste ON sync_hecho (id) WHERE tabla = 'configuracion' AND ${esAjuste}`,
  `idx_abono_local_ajustado ON abono_local (uuid) WHERE ${perdonadoAqui}`,
  `idx_sync_hecho_ajustado ON sync_hecho (id) WHERE ${perdonado}`,
  'idx_venta_local_cambio ON venta_local (updatedAt)',
  `idx_sync_hecho_de_ventas ON sync_hecho (updatedAt) WHERE ${deVentas}`,
  `idx_sync_hecho_casco ON sync_hecho (${ventaDeRenglon}) WHERE tabla = 'movimientos_cascos'`,
  `idx_sync_hecho_cancelada ON sync_hecho (${estadoDeFila}) WHERE ${esCancelada}`,
  `idx_sync_hecho_boleto ON sync_hecho (${salidaDeBoleto}) WHERE tabla = 'estac_boletos'`,
  `idx_sync_hecho_hoja ON sync_hecho (id) WHERE tabla = 'crm_servicios' AND ${hojaAbierta}`,
  `idx_sync_hecho_edicion ON sync_hecho (${edicionDeFila}) WHERE ${edicionDeFila} IS NOT NULL`,
]
  .map(indice => ({ sql: `CREATE INDEX IF NOT EXISTS ${indice}` }))
  // Of older files; `idx_libro_cuentas` begins with the same.
  .concat(
    ['idx_libro_de', 'idx_abono_local_perdonado', 'idx_sync_hecho_perdonado', 'idx_sync_hecho_cambio'].map(
      indice => ({ sql: `DROP INDEX IF EXISTS ${indice}` }),
    ),
  )
