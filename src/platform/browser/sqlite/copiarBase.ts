import fs from 'node:fs'
import { borrarBase } from '#platform/node/sqlite/archivosBase'
import { ceder } from '../../ceder'
import { esDano } from '../../node/fallaDisco'
import SqliteWasm, { SqliteError } from './SqliteWasm'
import { sqlite3 } from './vfs'

const { capi } = sqlite3
const paginasPorPaso = 500

/**
 * A copy of a database as it is when the last page has been read, a few pages at a time: only one connection has the
 * file, and what the till saves in between goes into the copy, too. False when it isn't whole: then there is none.
 */
export async function copiarBase(ruta: string, destino: string): Promise<boolean> {
  const provisional = `${destino}.tmp`
  borrarBase(provisional)
  const origen = new SqliteWasm(ruta, { readonly: true })
  try {
    const copia = new SqliteWasm(provisional)
    try {
      // Half a copy is thrown away: nothing in it needs to be undone.
      copia.exec('PRAGMA journal_mode = OFF; PRAGMA synchronous = OFF')
      await pasarPaginas(origen, copia)
      copia.exec('PRAGMA journal_mode = DELETE')
      if (!(await estaEntera(copia))) return false
    } finally {
      copia.close()
    }
    descargar(provisional)
    fs.renameSync(provisional, destino)
    return true
  } catch (error) {
    if (esDano(error)) return false
    throw error
  } finally {
    origen.close()
    borrarBase(provisional)
  }
}

async function pasarPaginas(origen: SqliteWasm, copia: SqliteWasm) {
  const paso = capi.sqlite3_backup_init(copia.p as never, 'main', origen.p as never, 'main')
  let codigo: number = capi.SQLITE_OK
  while (codigo === capi.SQLITE_OK) {
    codigo = capi.sqlite3_backup_step(paso, paginasPorPaso)
    await ceder()
  }
  capi.sqlite3_backup_finish(paso)
  if (codigo !== capi.SQLITE_DONE)
    throw new SqliteError('The copy was not finished', String(capi.sqlite3_js_rc_str(codigo)))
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

function descargar(ruta: string) {
  const archivo = fs.openSync(ruta, 'r+')
  try {
    fs.fsyncSync(archivo)
  } finally {
    fs.closeSync(archivo)
  }
}
