import fs from 'node:fs'
import Sqlite from 'better-sqlite3'

/**
 * For tests: overwrites pages of one table or index, as a worn-out disk would. The file must be closed. `lugar` is where
 * in it, from 0 to 1.
 */
export function estropear(archivo: string, nombre: string, { lugar = 0, paginas = 1 } = {}) {
  const db = new Sqlite(archivo)
  db.pragma('journal_mode = DELETE')
  const sql = "SELECT pageno FROM dbstat WHERE name = ? AND pagetype = 'leaf' ORDER BY path"
  const hojas = db.prepare(sql).pluck().all(nombre) as number[]
  db.close()
  const bytes = fs.readFileSync(archivo)
  const desde = Math.floor(lugar * hojas.length)
  for (const hoja of hojas.slice(desde, desde + paginas)) bytes.fill(0xff, (hoja - 1) * 4096, hoja * 4096)
  fs.writeFileSync(archivo, bytes)
}
