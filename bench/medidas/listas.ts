/*
 * The page reports how long its lists take to load, its longest pause and the time of one
 * operation. Node then does comparable work on the same database with plain SQL: walking three
 * tables, and committing a sale with its stock movements and queue entry. Each pair ends up side
 * by side in the results.
 */
import path from 'node:path'
import Sqlite from 'better-sqlite3'
import { enPagina } from '../enPagina'
import { type Medida, mediana, ms } from '../Medida'

/**
 * What the page is expected to send back; the type is only asserted, so a renamed field would
 * arrive as undefined.
 */
interface Resultado {
  articulos: number
  total: number
  pausa: number
  registros: number
  operacion: number
}

/** The lists that every screen reads, and one operation that changes them, each beside the same as plain SQL. */
export default (async ({ host, carpeta, navegador }) => {
  const pagina = await enPagina(navegador, await host(), 'listas')
  const { articulos, total, pausa, registros, operacion } = await pagina.medir<Resultado>()

  const db = new Sqlite(path.join(carpeta(), 'bases', 'orvan_offline_local.db'))
  db.pragma('journal_mode = WAL')
  // A commit waits for the disk, also in WAL mode, so the direct figure includes that wait.
  db.pragma('synchronous = FULL')
  const tablas = ['articulo_cache', 'cliente_cache', 'venta_local']
  const leer = await mediana(3, () => {
    // The empty loop fetches each row and lets it go, so this is the cost of reading without
    // keeping anything.
    for (const tabla of tablas) for (const _ of db.prepare(`SELECT * FROM ${tabla}`).iterate());
  })
  const venta = db.prepare(
    "INSERT INTO venta_local (localId, folio, tipoDocumento, estadoSync, payloadJson, createdAt, updatedAt) VALUES (?, '', 'VENTA', '', ?, '', '')",
  )
  const existencia = db.prepare(
    "INSERT INTO libro (id, cuenta, de, cantidad, fecha) VALUES (?, 'articulo', ?, -1, '')",
  )
  const cola = db.prepare(
    "INSERT INTO outbox (entityType, localId, op, payloadJson, estado, createdAt, updatedAt) VALUES ('sync_op', ?, '', ?, 'pendiente', '', '')",
  )
  const documento = JSON.stringify({ items: 'x'.repeat(1000) })
  // Five inserts in one commit: a sale, three stock movements and a queue entry. Ids carry the
  // round, so round 7 writes `medida-7` and `medida-7-0` to `medida-7-2`.
  const directo = await mediana(200, vuelta =>
    db.transaction(() => {
      const id = `medida-${vuelta}`
      venta.run(id, documento)
      for (let i = 0; i < 3; i++) existencia.run(`${id}-${i}`, `medida-${i}`)
      cola.run(id, documento)
    })(),
  )
  db.close()
  return [
    { nombre: 'Abrir el negocio: productos listos', cifra: ms(articulos) },
    {
      nombre: `Abrir el negocio: ${registros.toLocaleString('es-MX')} productos, clientes y ventas`,
      cifra: ms(total),
      alternativa: `${ms(leer)} recorrer las tablas con SQLite; límite 3000 ms`,
    },
    { nombre: 'La pausa más larga de la página al abrir', cifra: ms(pausa), alternativa: '50 ms se notan' },
    {
      nombre: 'Registrar una operación, listas al día',
      cifra: ms(operacion),
      alternativa: `${ms(directo)} SQLite sin página; límite 5 ms`,
    },
  ]
}) satisfies Medida
