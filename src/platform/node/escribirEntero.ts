import fs from 'node:fs/promises'
import path from 'node:path'

/** Whole or not at all, also when the machine stops half-way: written beside, flushed, then renamed. */
export async function escribirEntero(
  ruta: string,
  contenido: Uint8Array | string,
  modo = 0o600,
): Promise<void> {
  const provisional = `${ruta}.${process.pid}.tmp`
  try {
    const archivo = await fs.open(provisional, 'w', modo)
    try {
      await archivo.writeFile(contenido)
      await archivo.sync()
    } finally {
      await archivo.close()
    }
    await fs.rename(provisional, ruta)
  } catch (error) {
    await fs.rm(provisional, { force: true })
    throw error
  }
  if (process.platform === 'win32') return
  const carpeta = await fs.open(path.dirname(ruta))
  await carpeta.sync().finally(() => carpeta.close())
}

/** The answer of a look at a file, or `undefined` when there is none. */
export async function siExiste<T>(consulta: Promise<T>): Promise<T | undefined> {
  try {
    return await consulta
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return undefined
    throw error
  }
}
