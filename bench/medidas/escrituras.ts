/*
 * Compares saving a small batch from the page with the same kind of write made straight through
 * SQLite in Node, on the same database file.
 */
import path from 'node:path'
import Sqlite from 'better-sqlite3'
import { enPagina } from '../enPagina'
import { type Medida, mediana, ms } from '../Medida'

const insertar = "INSERT INTO catalogo_local (tipo, id, json) VALUES ('medida', ?, ?)"

/** A small operation, from the page's call until it is safe on the disk. */
export default (async ({ host, carpeta, navegador }) => {
  const pagina = await enPagina(navegador, await host(), 'escrituras')
  const desdePagina = await pagina.medir<number>()

  const db = new Sqlite(path.join(carpeta(), 'bases', 'orvan_offline_local.db'))
  // Each commit waits for the disk, which makes the comparison one between durable writes.
  db.pragma('synchronous = FULL')
  const sentencia = db.prepare(insertar)
  const directo = await mediana(200, vuelta =>
    db.transaction(() => {
      // Ids don't overlap between rounds: round 3 writes 1,000,024 to 1,000,031.
      for (let i = 0; i < 8; i++) sentencia.run(vuelta * 8 + i + 1_000_000, '{}')
    })(),
  )
  db.close()
  return [
    {
      nombre: 'Guardar 8 filas en disco, desde la página',
      cifra: ms(desdePagina),
      alternativa: `${ms(directo)} SQLite sin página`,
    },
  ]
}) satisfies Medida
