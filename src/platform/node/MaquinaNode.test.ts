/*
 * Runs the printing class against two shell scripts named lpstat and lp, placed first on PATH, so
 * that listing, raw printing and refusals go through real child processes without a printer.
 */
import fs from 'node:fs'
import path from 'node:path'
import { expect, it, vi } from 'vitest'
import { MaquinaNode } from './MaquinaNode'
import { plataformaDePrueba } from './plataformaDePrueba'

it.skipIf(process.platform === 'win32')('hands a known printer its bytes as they are', async () => {
  const { carpeta } = await plataformaDePrueba()
  const programa = (nombre: string, guion: string) =>
    fs.writeFileSync(path.join(carpeta, nombre), `#!/bin/sh\n${guion}\n`, { mode: 0o755 })
  programa(
    'lpstat',
    `[ "$1" = -e ] && printf 'Mostrador\\nOficina\\n' || echo 'system default destination: Oficina'`,
  )
  // The second argument is the name after -d: Oficina fails with words on stderr, another name
  // leaves its arguments and its input in two files.
  programa(
    'lp',
    `[ "$2" = Oficina ] && echo 'sin papel' >&2 && exit 1\necho "$@" > "${carpeta}/orden"; cat > "${carpeta}/trabajo"`,
  )
  vi.stubEnv('PATH', `${carpeta}:${process.env.PATH}`)

  const maquina = new MaquinaNode()
  expect(await maquina.impresoras()).toEqual([
    { nombre: 'Mostrador', predeterminada: false },
    { nombre: 'Oficina', predeterminada: true },
  ])
  // Values wrap at 256, so each byte value occurs, and 70,000 bytes don't fit a common pipe buffer
  // of 65,536.
  const bytes = Uint8Array.from({ length: 70_000 }, (_, i) => i)
  expect(await maquina.imprimirCrudo('Mostrador', bytes)).toEqual({ impreso: true })
  expect(fs.readFileSync(`${carpeta}/orden`, 'utf8')).toBe('-d Mostrador -o raw\n')
  expect(fs.readFileSync(`${carpeta}/trabajo`).equals(bytes)).toBe(true)
  expect((await maquina.imprimirCrudo('Oficina', bytes)).motivo).toContain('sin papel')
  // A name shaped like an option is refused because lpstat didn't list it; lp isn't started.
  expect((await maquina.imprimirCrudo('-o x', bytes)).motivo).toContain('no está instalada')
  vi.unstubAllEnvs()
})
