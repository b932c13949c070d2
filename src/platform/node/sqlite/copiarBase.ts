import fs from 'node:fs'
import Sqlite from 'better-sqlite3'
import { esDano } from '../fallaDisco'
import { borrarBase } from './archivosBase'

const paginasPorPaso = 500
/** What was written so far goes to the disk now and then, so that a sale never waits for a whole copy. */
const pasosPorDescarga = 8
const msDeDescanso = 50

/**
 * A copy of a database as it is at this moment, also while others write to it. False when it isn't whole: then there
 * is none.
 */
export async function copiarBase(ruta: string, destino: string): Promise<boolean> {
  const provisional = `${destino}.tmp`
  borrarBase(provisional)
  const origen = new Sqlite(ruta, { readonly: true })
  try {
    // Reading has begun: nothing that others write from now on disturbs the copy.
    origen.exec('BEGIN')
    origen.prepare('SELECT COUNT(*) FROM sqlite_master').get()
    let pasos = 0
    let desde = performance.now()
    await origen.backup(provisional, {
      progress: () => {
        if (++pasos % pasosPorDescarga === 0) descargar(provisional)
        descansar(Math.min(performance.now() - desde, msDeDescanso))
        desde = performance.now()
        return paginasPorPaso
      },
    })
    if (!estaEntera(provisional)) return false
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

/** The disk belongs to the till; half of its time must do for a copy. */
const descansar = (ms: number) => void Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, ms)

function estaEntera(ruta: string): boolean {
  const copia = new Sqlite(ruta)
  try {
    // One file without companions.
    copia.pragma('journal_mode = DELETE')
    return copia.pragma('integrity_check(1)', { simple: true }) === 'ok'
  } finally {
    copia.close()
  }
}

function descargar(ruta: string) {
  const archivo = fs.openSync(ruta, 'r+')
  try {
    fs.fsyncSync(archivo)
  } finally {
    fs.closeSync(archivo)
  }
}
