import type { Sentencia } from '#platform/BaseSqlite'
import { lotesConLugar } from './esquemaLibro'

const LINEAS = "'venta_detalle', 'movimientos_inventario'"

/** All that went out of a batch, wherever its row stands by now. */
const deLotes = `
  SELECT id, lower(trim(json ->> '$.id_lote')) lote FROM sync_hecho
  WHERE tabla IN (${LINEAS}) AND json_valid(json) AND json ->> '$.id_lote' IS NOT NULL
  UNION SELECT f.value ->> 'id', lower(trim(f.value ->> '$.campos.id_lote'))
  FROM outbox o, json_each(o.payloadJson, '$.filas') f
  WHERE o.entityType = 'sync_op' AND json_valid(o.payloadJson) AND f.value ->> 'tabla' IN (${LINEAS})
    AND f.value ->> '$.campos.id_lote' IS NOT NULL`

const texto = (nombre: string) => `NULLIF(trim(l.json ->> '$.${nombre}'), '')`
const numero = (...nombres: string[]) =>
  `COALESCE(${nombres.map(nombre => `l.json ->> '$.${nombre}'`).join(', ')}, 0)`

/** With what had been sold before it came and with all that was sold out of it since, which counts for itself from now on. */
const inicial = `ROUND(${numero('existencia', 'cantidadEntrada')} + ${numero('vendidoAntes')}
  - COALESCE((SELECT suma FROM libro_sumas WHERE cuenta = 'lote' AND de = lower(l.id)), 0), 6)`

const articulo = `COALESCE(
  (SELECT localId FROM articulo_cache WHERE serverId = l.json ->> '$.idArticulo'),
  (SELECT localId FROM id_map WHERE entityType = 'articulo' AND serverId = l.json ->> '$.idArticulo'))`

const ahora = "strftime('%Y-%m-%dT%H:%M:%f', 'now', 'localtime')"

/**
 * Batches were the affair of the till that received them, which kept what is left of each. From now on all stations know them, and
 * what is left is the sum of what moved: what there was of a batch stays, and an old sale that is cancelled fills it again.
 */
export const lotesEnLibro: Sentencia[] = [
  ...lotesConLugar,
  ...[
    `INSERT OR IGNORE INTO libro (id, cuenta, de, cantidad, vale, linea, pendiente, tipo, documento, motivo, nota, usuario,
       fecha, anulado, costo, sucursal)
     SELECT l.id, 'lote', f.lote, l.cantidad, l.vale, l.linea, l.pendiente, l.tipo, l.documento, l.motivo, l.nota, l.usuario,
       l.fecha, l.anulado, l.costo, l.sucursal
     FROM (${deLotes}) f JOIN libro l ON l.id = f.id AND l.cuenta = 'articulo' WHERE f.lote <> ''`,
    `INSERT OR IGNORE INTO sync_hecho (tabla, id, idSucursal, updatedAt, json)
     SELECT 'lotes', lower(l.id), ${texto('idSucursal')}, ${ahora}, json_object('id', lower(l.id), 'id_producto', ${articulo},
       'costo_unitario', ${numero('costoUnitario')}, 'cantidad_entrada', ${numero('cantidadEntrada')},
       'fecha_entrada', ${texto('fechaEntrada')}, 'caduca_en', ${texto('caducaEn')}, 'calidad', ${texto('calidad')},
       'id_compra', ${texto('idIngreso')}, 'id_consignacion', ${texto('idConsignacion')},
       'id_sucursal', ${texto('idSucursal')}, 'existencia_inicial', ${inicial})
     FROM lotes_local l WHERE json_valid(l.json) AND l.borradoEn IS NULL AND l.estado = 'activo'
       AND ${articulo} IS NOT NULL`,
    `INSERT OR IGNORE INTO libro (id, cuenta, de, cantidad, linea, pendiente, tipo, documento, fecha, costo, sucursal)
     SELECT id, 'lote', id, json ->> '$.existencia_inicial', json ->> '$.id_compra' IS NOT NULL, 1, 'INICIAL',
       json ->> '$.id_compra', COALESCE(json ->> '$.fecha_entrada', strftime('%Y-%m-%dT%H:%M:%fZ', 'now')),
       json ->> '$.costo_unitario', idSucursal
     FROM sync_hecho WHERE tabla = 'lotes' AND json ->> '$.existencia_inicial' <> 0`,
    `INSERT INTO outbox (entityType, localId, op, payloadJson, estado, createdAt, updatedAt, opUuid)
     SELECT 'sync_op', id, 'lote.sync', json_object('opUuid', id, 'tipo', 'lote.sync', 'descripcion', 'Lote de mercancía',
         'filas', json_array(json_object('tabla', 'lotes', 'id', id, 'campos', json_remove(json, '$.id')))),
       'pendiente', ${ahora}, ${ahora}, id
     FROM sync_hecho WHERE tabla = 'lotes'`,
    // A return knows its lines, so that it can take them back.
    `UPDATE libro SET documento = s.json ->> '$.id_devolucion' FROM sync_hecho s
     WHERE s.tabla = 'devoluciones_proveedor' AND s.id = libro.id AND json_valid(s.json)`,
    'UPDATE libro_sumas SET tocada = 0 WHERE tocada = 1',
    'DROP TABLE lotes_local',
  ].map(sql => ({ sql })),
]
