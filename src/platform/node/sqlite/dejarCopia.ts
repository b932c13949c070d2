import fs from 'node:fs'
import { esDano } from '../fallaDisco'
import { borrarBase } from './archivosBase'

/**
 * What `escribir` copies into a file of its own takes its place only once it is whole and on the disk. False when it
 * isn't whole: then there is no copy.
 */
export async function dejarCopia(
  destino: string,
  escribir: (provisional: string) => Promise<boolean>,
): Promise<boolean> {
  const provisional = `${destino}.tmp`
  borrarBase(provisional)
  try {
    if (!(await escribir(provisional))) return false
    descargar(provisional)
    fs.renameSync(provisional, destino)
    return true
  } catch (error) {
    if (esDano(error)) return false
    throw error
  } finally {
    borrarBase(provisional)
  }
}

/** Waits until all of a file is on the disk. */
export function descargar(ruta: string) {
  const archivo = fs.openSync(ruta, 'r+')
  try {
    fs.fsyncSync(archivo)
  } finally {
    fs.closeSync(archivo)
  }
}
