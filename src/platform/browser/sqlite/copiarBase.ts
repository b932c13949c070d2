import { dejarCopia } from '#platform/node/sqlite/dejarCopia'
import { ceder } from '../../ceder'
import SqliteWasm, { SqliteError } from './SqliteWasm'
import { sqlite3 } from './vfs'

const { capi } = sqlite3
const paginasPorPaso = 500

/**
 * A copy of a database as it is when the last page has been read, a few pages at a time: only one connection has the
 * file, and what the till saves in between goes into the copy, too.
 */
export const copiarBase = (ruta: string, destino: string): Promise<boolean> =>
  dejarCopia(destino, async provisional => {
    const copia = new SqliteWasm(provisional)
    try {
      // Half a copy is thrown away: nothing in it needs to be undone.
      copia.exec('PRAGMA journal_mode = OFF; PRAGMA synchronous = OFF')
      await pasarPaginas(ruta, copia)
      copia.exec('PRAGMA journal_mode = DELETE')
      return await estaEntera(copia)
    } finally {
      copia.close()
    }
  })

async function pasarPaginas(ruta: string, copia: SqliteWasm) {
  const origen = new SqliteWasm(ruta, { readonly: true })
  try {
    const paso = capi.sqlite3_backup_init(copia.p as never, 'main', origen.p as never, 'main')
    let codigo: number = capi.SQLITE_OK
    while (codigo === capi.SQLITE_OK) {
      codigo = capi.sqlite3_backup_step(paso, paginasPorPaso)
      await ceder()
    }
    capi.sqlite3_backup_finish(paso)
    if (codigo !== capi.SQLITE_DONE)
      throw new SqliteError('The copy was not finished', String(capi.sqlite3_js_rc_str(codigo)))
  } finally {
    origen.close()
  }
}

/** Table by table: a sale doesn't wait for all of them. */
async function estaEntera(copia: SqliteWasm): Promise<boolean> {
  const tablas = copia
    .prepare("SELECT name FROM sqlite_master WHERE type = 'table'")
    .pluck()
    .all() as string[]
  for (const tabla of tablas) {
    if (copia.pragma(`integrity_check("${tabla.replaceAll('"', '""')}")`, { simple: true }) !== 'ok')
      return false
    await ceder()
  }
  return true
}
