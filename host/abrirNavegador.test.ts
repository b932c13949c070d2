/*
 * Checks on Linux, with a script in the browser's place, that the command line shows only a file's
 * address and that this file is readable by its owner alone.
 */
import fs from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { expect, test, vi } from 'vitest'
import { abrirNavegador } from './abrirNavegador'

test.skipIf(process.platform !== 'linux')('nobody else reads the secret that opens the program', async () => {
  const carpeta = fs.mkdtempSync(path.join(os.tmpdir(), 'navegador-'))
  const dicho = path.join(carpeta, 'dicho')
  // Stands in for the browser and writes down its command line.
  fs.writeFileSync(path.join(carpeta, 'google-chrome'), `#!/bin/sh\necho "$@" > ${dicho}\n`, { mode: 0o700 })
  // The search path holds nothing but this folder, so no real browser of the machine gets started.
  vi.stubEnv('PATH', carpeta)
  vi.stubEnv('DISPLAY', ':0')
  abrirNavegador('http://127.0.0.1:4000/?arg=</script>#secreto', carpeta)
  vi.unstubAllEnvs()
  const archivo = path.join(carpeta, 'tiendora.html')
  // The program runs detached, so its note appears only some time after the call has returned.
  await vi.waitFor(() => expect(fs.readFileSync(dicho, 'utf8')).toBe(`--app=file://${archivo}\n`))
  expect(fs.statSync(archivo).mode & 0o777).toBe(0o600)
  // The "<" of the address arrives escaped; as it was, "</script>" would end the script early.
  expect(fs.readFileSync(archivo, 'utf8')).toContain(
    '<script>location.replace("http://127.0.0.1:4000/?arg=\\u003c/script>#secreto")</script>',
  )
})
