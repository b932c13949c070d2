import type { Sentencia } from '#platform/BaseSqlite'
import { claveDeConfiguracion } from './indices'

/** What the keys of the entries begin with that tell which records were joined, see `ListaUniones`. */
export const ENTRADA_UNION = 'catalogo.union'

const valor = (columna: string) => `iif(json_valid(json), json ->> '$.${columna}', NULL)`

/** The entries that hold, in `sync_hecho`. "/" comes right after ".". */
const ENTRADAS = `tabla = 'configuracion' AND ${claveDeConfiguracion} > '${ENTRADA_UNION}.' AND ${claveDeConfiguracion} < '${ENTRADA_UNION}/'
  AND borradoEn IS NULL AND ${valor('queda')} <> ''`

/** What became of each joined record, through however many others. */
const HALLAR = `INSERT OR REPLACE INTO libro_uniones (de, queda)
  WITH RECURSIVE union_de (de, a) AS MATERIALIZED (SELECT id, ${valor('queda')} FROM sync_hecho WHERE ${ENTRADAS}),
    camino (de, queda, paso) AS (
      SELECT de, a, 1 FROM union_de
      UNION ALL SELECT c.de, u.a, paso + 1 FROM camino c JOIN union_de u ON u.de = c.queda WHERE paso < 100)
  SELECT de, queda FROM camino ORDER BY paso`

const QUEDA = 'SELECT u.queda FROM libro_uniones u WHERE u.de'
const UNIDAS = 'SELECT de FROM libro_uniones'

/**
 * Puts each row of the ledger under the record that its own became. `fue` is what the row itself says, so that the outcome is the
 * same in whatever order rows and unions come, and whoever joined the same record to another one meanwhile.
 */
export const rehacerUniones: readonly string[] = [
  'DELETE FROM libro_uniones',
  HALLAR,
  `UPDATE libro SET de = fue, fue = NULL WHERE fue IS NOT NULL AND fue NOT IN (${UNIDAS})`,
  `UPDATE libro SET de = (${QUEDA} = fue) WHERE fue IS NOT NULL AND de <> (${QUEDA} = fue)`,
  `UPDATE libro SET fue = de, de = (${QUEDA} = libro.de) WHERE fue IS NULL AND de IN (${UNIDAS})`,
]

const PRODUCTO = valor('id_producto')

/** Batches, numbered pieces and sizes. */
export const DE_PRODUCTO: readonly string[] = ['lotes', 'series', 'producto_variantes']

/** What came under a joined record belongs to the one that stayed. */
export const moverSuyas = `UPDATE sync_hecho SET json = json_set(json, '$.id_producto', (${QUEDA} = ${PRODUCTO}))
  WHERE tabla IN (${DE_PRODUCTO.map(tabla => `'${tabla}'`).join(', ')}) AND ${PRODUCTO} IN (${UNIDAS})`

/** All of it, for a file that came whole from elsewhere. Nobody follows its sums yet: the first sale needn't tell of each. */
export const ponerUniones: readonly Sentencia[] = [
  ...rehacerUniones,
  moverSuyas,
  'UPDATE libro_sumas SET tocada = 0 WHERE tocada = 1',
].map(sql => ({ sql }))

const RECUPERADA = `${ENTRADAS} AND id IN (SELECT localId FROM articulo_cache WHERE pendingDelete = 0)`
const ahora = (como: string) => `strftime('%Y-%m-%dT%H:%M:%f${como})`

/**
 * Whoever had joined two products by mistake took the deleted one back, and has counted, bought and sold it by itself since: it is no
 * part of the other one any more. The cloud learns of it, so that no new till joins them again.
 */
const separarRecuperadas: Sentencia[] = [
  `INSERT INTO outbox (entityType, localId, op, payloadJson, estado, createdAt, updatedAt, opUuid)
   SELECT 'sync_op', id, 'articulo.actualizar', json_object('opUuid', id, 'tipo', 'articulo.actualizar',
       'descripcion', 'Artículo recuperado', 'filas', json_array(json_object('tabla', 'configuracion', 'id', id,
       'campos', json_object('borrado_en', ${ahora("Z', 'now'")})))),
     'pendiente', ${ahora("', 'now', 'localtime'")}, ${ahora("', 'now', 'localtime'")}, id
   FROM sync_hecho WHERE ${RECUPERADA}`,
  `UPDATE sync_hecho SET borradoEn = ${ahora("Z', 'now'")}, json = json_set(json, '$.borrado_en', ${ahora("Z', 'now'")})
   WHERE ${RECUPERADA}`,
].map(sql => ({ sql }))

/**
 * What is done with a product after it was joined to another one, at a till that didn't know it yet, counts for the one that stayed.
 * Until then the pieces went over by a movement each way: both stand under one record now, and come to nothing.
 */
export const unionesEnLibro: Sentencia[] = [
  { sql: 'CREATE TABLE libro_uniones (de TEXT PRIMARY KEY, queda TEXT NOT NULL) WITHOUT ROWID' },
  { sql: 'ALTER TABLE libro ADD COLUMN fue TEXT' },
  ...separarRecuperadas,
  ...ponerUniones,
]
