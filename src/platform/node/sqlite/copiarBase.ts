import Sqlite from 'better-sqlite3'
import { dejarCopia, descargar } from './dejarCopia'

const paginasPorPaso = 500
/** What was written so far goes to the disk now and then, so that a sale never waits for a whole copy. */
const pasosPorDescarga = 8
const msDeDescanso = 50

/** A copy of a database as it is at this moment, also while others write to it. */
export const copiarBase = (ruta: string, destino: string): Promise<boolean> =>
  dejarCopia(destino, async provisional => {
    await pasarPaginas(ruta, provisional)
    return estaEntera(provisional)
  })

async function pasarPaginas(ruta: string, copia: string) {
  const origen = new Sqlite(ruta, { readonly: true })
  try {
    // Reading has begun: nothing that others write from now on disturbs the copy.
    origen.exec('BEGIN')
    origen.prepare('SELECT COUNT(*) FROM sqlite_master').get()
    let pasos = 0
    let desde = performance.now()
    await origen.backup(copia, {
      progress: () => {
        if (++pasos % pasosPorDescarga === 0) descargar(copia)
        descansar(Math.min(performance.now() - desde, msDeDescanso))
        desde = performance.now()
        return paginasPorPaso
      },
    })
  } finally {
    origen.close()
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
