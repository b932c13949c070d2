/*
 * Builds the SQL statements that set up the ledger `libro` and carry an older file's counts into
 * it. The triggers come before the rows, so that each later insert lands in `libro_sumas`. Rows
 * still waiting in `outbox` go in first, and opening rows then fill the gap to the stock or debt
 * on record. Only after that may the old figures leave the JSON and the delta tables be dropped,
 * since the opening rows are worked out from both. The later lists keep sums per branch in
 * `libro_sucursales`, again by triggers.
 */
import type { Sentencia } from '#platform/BaseSqlite'
import { enOtra, partes } from './sumarLibro'

/**
 * A random UUID of version 4, made by SQLite so that each row of a SELECT gets its own; one made
 * in TypeScript would be the same for the whole statement and break the primary key at the second
 * row. Two random bytes give four hex digits, of which `substr` keeps three, to leave room for the
 * fixed `4` and `a`.
 */
const uuidAlAzar = `lower(hex(randomblob(4)) || '-' || hex(randomblob(2)) || '-4' || substr(hex(randomblob(2)), 2) || '-a' ||
  substr(hex(randomblob(2)), 2) || '-' || hex(randomblob(6)))`

/** Adds to a sum. Rounded, it comes out the same in whatever order the rows arrive. */
const sumar = (de: string, cantidad: string, signo: string) => `
  INSERT INTO libro_sumas (cuenta, de, suma, tocada)
  VALUES (${de}.cuenta, ${de}.de, ${signo}(${de}.cantidad * ${de}.vale), 1)
  ON CONFLICT (cuenta, de) DO UPDATE SET suma = ROUND(suma + ${cantidad}, 6), tocada = 1;`
/**
 * An old row is taken away by adding its negative, so one upsert serves both ways. Cancelling a
 * row of 5 sets `vale` to 0: OLD adds -5, NEW adds 0, and the sum falls by 5.
 */
const sumarFila = (de: 'NEW' | 'OLD') => sumar(de, 'excluded.suma', de === 'OLD' ? '-' : '')

/** What older files counted apart: rows that wait for their upload, and stock and debts as they stood in the records. */
const deLaCola = (tabla: string, cuenta: string, de: string, cantidad: string, otros: string) => `
  INSERT OR IGNORE INTO libro (id, cuenta, de, cantidad, linea, pendiente, tipo, documento, motivo, nota, usuario, fecha)
  SELECT f.value ->> 'id', '${cuenta}', f.value ->> '$.campos.${de}', ${cantidad}, ${otros}
  FROM outbox o, json_each(o.payloadJson, '$.filas') f
  WHERE o.entityType = 'sync_op' AND json_valid(o.payloadJson) AND f.value ->> 'tabla' = '${tabla}'
    AND f.value ->> '$.campos.${de}' IS NOT NULL AND ${cantidad} <> 0`

/**
 * Writes the difference between what the records say and what the ledger already holds, so it has
 * to run after `deLaCola`. With 10 in the record, a local delta of -2 and a queued sale that
 * already put -2 into `libro_sumas`, the opening row is 10 - 2 + 2 = 10, and the sum ends at 8.
 * Without the last term the sale would count twice. Where nothing differs, no row is written.
 */
const inicial = (cuenta: string, tabla: string, campo: string, deltas: string) => `
  INSERT INTO libro (id, cuenta, de, cantidad, pendiente, tipo, fecha)
  SELECT ${uuidAlAzar}, '${cuenta}', localId, cantidad, 1, 'INICIAL', strftime('%Y-%m-%dT%H:%M:%fZ', 'now')
  FROM (SELECT c.localId, ROUND(COALESCE(c.json ->> '$.${campo}', 0) + COALESCE(d.delta, 0) - COALESCE(s.suma, 0), 6) cantidad
    FROM ${tabla} c LEFT JOIN (${deltas}) d ON d.numero = c.serverId
    LEFT JOIN libro_sumas s ON s.cuenta = '${cuenta}' AND s.de = c.localId WHERE json_valid(c.json))
  WHERE cantidad <> 0`

/** The cloud learns of what it couldn't know. */
const subirInicial = (cuenta: string, tabla: string, campos: string) => `
  INSERT INTO outbox (entityType, localId, op, payloadJson, estado, createdAt, updatedAt, opUuid)
  SELECT 'sync_op', id, 'inventario.ajuste', json_object('opUuid', id, 'tipo', 'inventario.ajuste',
      'descripcion', 'Existencias y saldos iniciales', 'filas', json_array(json_object('tabla', '${tabla}', 'id', id,
      'campos', json_object(${campos})))),
    'pendiente', strftime('%Y-%m-%dT%H:%M:%f', 'now', 'localtime'), strftime('%Y-%m-%dT%H:%M:%f', 'now', 'localtime'), id
  FROM libro WHERE cuenta = '${cuenta}' AND tipo = 'INICIAL'`

/**
 * Relies on the alias `f` that `deLaCola` gives to `json_each`. The parentheses matter: in SQLite
 * a leading minus binds tighter than `->>`, so `-${campo('cantidad')}` would otherwise negate the
 * whole JSON text before looking up the field.
 */
const campo = (nombre: string) => `(f.value ->> '$.campos.${nombre}')`

/**
 * The ledger of stock and debts: each row that counts, under its own UUID, and the sum of each product and customer, which
 * triggers keep. `vale` is 0 for what was cancelled; `linea` marks rows that follow the state of their document.
 */
export const libro: Sentencia[] = [
  `CREATE TABLE libro (id TEXT NOT NULL, cuenta TEXT NOT NULL, de TEXT NOT NULL, cantidad REAL NOT NULL,
    vale INTEGER NOT NULL DEFAULT 1, linea INTEGER NOT NULL DEFAULT 0, pendiente INTEGER NOT NULL DEFAULT 0,
    tipo TEXT, documento TEXT, motivo TEXT, nota TEXT, usuario TEXT, fecha TEXT NOT NULL, PRIMARY KEY (id, cuenta))`,
  'CREATE INDEX idx_libro_documento ON libro (documento) WHERE documento IS NOT NULL',
  `CREATE TABLE libro_sumas (cuenta TEXT NOT NULL, de TEXT NOT NULL, suma REAL NOT NULL,
    tocada INTEGER NOT NULL DEFAULT 1, PRIMARY KEY (cuenta, de)) WITHOUT ROWID`,
  'CREATE INDEX idx_libro_sumas_tocada ON libro_sumas (tocada) WHERE tocada = 1',
  `CREATE TRIGGER libro_entra AFTER INSERT ON libro BEGIN ${sumarFila('NEW')} END`,
  `CREATE TRIGGER libro_sale AFTER DELETE ON libro BEGIN ${sumarFila('OLD')} END`,
  `CREATE TRIGGER libro_cambia AFTER UPDATE OF cuenta, de, cantidad, vale ON libro
    WHEN (OLD.cuenta, OLD.de, OLD.cantidad, OLD.vale) IS NOT (NEW.cuenta, NEW.de, NEW.cantidad, NEW.vale)
    BEGIN ${sumarFila('OLD')} ${sumarFila('NEW')} END`,
  deLaCola(
    'movimientos_inventario',
    'articulo',
    'id_producto',
    campo('cantidad'),
    `0, 1, iif(${campo('cantidad')} >= 0, 'AJUSTE_MAS', 'AJUSTE_MENOS'), NULL, ${campo('motivo')}, ${campo('nota')},
     ${campo('nombre_usuario')}, COALESCE(${campo('fecha_movimiento')}, o.createdAt)`,
  ),
  deLaCola(
    'venta_detalle',
    'articulo',
    'id_producto',
    `-${campo('cantidad')}`,
    `1, 1, 'SALIDA_VENTA', ${campo('id_venta')}, NULL, NULL, NULL, o.createdAt`,
  ),
  deLaCola(
    'ventas',
    'cliente',
    'id_cliente',
    campo('pago_credito'),
    `0, 1, 'VENTA', f.value ->> 'id', NULL, NULL, NULL, COALESCE(${campo('fecha_venta')}, o.createdAt)`,
  ),
  inicial(
    'articulo',
    'articulo_cache',
    'stock',
    'SELECT idArticulo numero, SUM(delta) delta FROM stock_delta_local GROUP BY 1',
  ),
  inicial(
    'cliente',
    'cliente_cache',
    'deudaCliente',
    "SELECT idEntidad numero, SUM(delta) delta FROM saldo_delta_local WHERE entidad = 'cliente' GROUP BY 1",
  ),
  subirInicial(
    'articulo',
    'movimientos_inventario',
    "'id_producto', de, 'cantidad', cantidad, 'motivo', 'CORRECCION', 'nota', 'Existencia inicial', 'fecha_movimiento', fecha",
  ),
  subirInicial(
    'cliente',
    'abonos',
    "'id_cliente', de, 'tipo', 'cargo', 'monto', cantidad, 'nota', 'Saldo inicial', 'fecha_abono', fecha",
  ),
  'UPDATE libro_sumas SET tocada = 0 WHERE tocada = 1',
  "UPDATE articulo_cache SET json = json_remove(json, '$.stock') WHERE json_valid(json)",
  "UPDATE cliente_cache SET json = json_remove(json, '$.deudaCliente') WHERE json_valid(json)",
  'DROP TABLE stock_delta_local',
  'DROP TABLE saldo_delta_local',
].map(sql => ({ sql }))

/**
 * Tests its own side of the change by `enOtra`, because `libro_cambia_de` fires when either side
 * meets the condition, and the other one must then add nothing. A row of 5 that goes from branch A
 * to branch B takes 5 from A and gives 5 to B.
 */
const sumarParte = (de: 'NEW' | 'OLD', cuentas: string) => `
  INSERT INTO libro_sucursales (cuenta, de, sucursal, suma)
  SELECT ${de}.cuenta, ${de}.de, ${de}.sucursal, ${de === 'OLD' ? '-' : ''}(${de}.cantidad * ${de}.vale)
  WHERE ${enOtra(de, cuentas)}
  ON CONFLICT (cuenta, de, sucursal) DO UPDATE SET suma = ROUND(suma + excluded.suma, 6);`

/**
 * The accounts are written into the text of the triggers, so widening the list means dropping all
 * three and creating them again, as `lotesConLugar` does. `IS NOT` compares the row values with
 * NULL as a value of its own, so a branch that is set or cleared counts as a change.
 * `libro_cambia` doesn't listen to `sucursal`, hence the separate update of `tocada`.
 */
const disparadores = (cuentas: string) => [
  `CREATE TRIGGER libro_entra_en AFTER INSERT ON libro WHEN ${enOtra('NEW', cuentas)} BEGIN ${sumarParte('NEW', cuentas)} END`,
  `CREATE TRIGGER libro_sale_de AFTER DELETE ON libro WHEN ${enOtra('OLD', cuentas)} BEGIN ${sumarParte('OLD', cuentas)} END`,
  // Who follows the sums learns of it, too, when a row only changes its branch.
  `CREATE TRIGGER libro_cambia_de AFTER UPDATE OF cuenta, de, cantidad, vale, sucursal ON libro
    WHEN (${enOtra('OLD', cuentas)} OR ${enOtra('NEW', cuentas)}) AND (OLD.cuenta, OLD.de, OLD.cantidad, OLD.vale, OLD.sucursal)
      IS NOT (NEW.cuenta, NEW.de, NEW.cantidad, NEW.vale, NEW.sucursal)
    BEGIN ${sumarParte('OLD', cuentas)} ${sumarParte('NEW', cuentas)}
      UPDATE libro_sumas SET tocada = 1 WHERE cuenta = NEW.cuenta AND de = NEW.de; END`,
]

/**
 * Already quoted for SQL. The triggers and `partes` get the same list. `lotesConLugar` adds 'lote'
 * to the triggers alone, so batch rows have to enter after it, as they do in `lotesEnLibro`.
 */
const PRIMERAS = "'articulo', 'variante'"

/** What of the stock lies in which branch. */
export const libroPorSucursal: Sentencia[] = [
  `CREATE TABLE libro_sucursales (cuenta TEXT NOT NULL, de TEXT NOT NULL, sucursal TEXT NOT NULL, suma REAL NOT NULL,
    PRIMARY KEY (cuenta, de, sucursal)) WITHOUT ROWID`,
  ...disparadores(PRIMERAS),
  partes(PRIMERAS),
].map(sql => ({ sql }))

/** From then on batches have a place, too. */
export const lotesConLugar: Sentencia[] = [
  ...['libro_entra_en', 'libro_sale_de', 'libro_cambia_de'].map(nombre => `DROP TRIGGER ${nombre}`),
  ...disparadores(`${PRIMERAS}, 'lote'`),
].map(sql => ({ sql }))
