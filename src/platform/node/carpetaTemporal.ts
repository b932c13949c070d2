import fs from 'node:fs'
import os from 'node:os'
import path from 'node:path'

/** Vitest's global set-up: all temporary files of a test run go into one folder, removed at its end. */
export default function carpetaTemporal() {
  const carpeta = fs.mkdtempSync(path.join(os.tmpdir(), 'tiendora-pruebas-'))
  for (const variable of ['TMPDIR', 'TEMP', 'TMP']) process.env[variable] = carpeta
  return () => fs.rmSync(carpeta, { recursive: true, force: true })
}
