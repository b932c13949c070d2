import fs from 'node:fs'

/** What SQLite keeps beside a file while it is in use. */
export const acompanantes = ['-wal', '-shm', '-journal']

export function borrarBase(ruta: string) {
  for (const fin of ['', ...acompanantes]) fs.rmSync(ruta + fin, { force: true })
}
