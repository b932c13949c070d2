import fs from 'node:fs'
import os from 'node:os'
import path from 'node:path'

/** For the set-up of a test run: all its temporary files go into one folder, removed at its end. */
export default function carpetaTemporal() {
  const carpeta = fs.mkdtempSync(path.join(os.tmpdir(), 'tiendora-pruebas-'))
  for (const variable of ['TMPDIR', 'TEMP', 'TMP']) process.env[variable] = carpeta
  return () => fs.rmSync(carpeta, { recursive: true, force: true })
}
