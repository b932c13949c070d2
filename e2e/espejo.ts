import fs from 'node:fs/promises'
import os from 'node:os'
import path from 'node:path'
import { test as base } from '@playwright/test'
import { build, preview } from 'vite'

export { expect } from '@playwright/test'

/** `abrir('campos')` shows a group of the page with every piece of the kit; an error that nobody caught fails the test. */
export const test = base.extend<
  { abrir: (consulta: string) => Promise<void> },
  { espejo: { direccion: string } }
>({
  espejo: [
    // biome-ignore lint/correctness/noEmptyPattern: Playwright reads the names from this pattern
    async ({}, use) => {
      const outDir = await fs.mkdtemp(path.join(os.tmpdir(), 'tiendora-piezas-'))
      const comun = { configFile: 'vite.config.ts', logLevel: 'warn', publicDir: false } as const
      await build({ ...comun, build: { outDir, rolldownOptions: { input: 'kit.html' } } })
      const servidor = await preview({ ...comun, build: { outDir }, preview: { host: '127.0.0.1' } })
      await use({ direccion: `${servidor.resolvedUrls?.local[0]}kit.html` })
      await servidor.close()
      await fs.rm(outDir, { recursive: true, force: true })
    },
    { scope: 'worker', timeout: 60_000 },
  ],
  abrir: async ({ page, espejo }, use) => {
    const errores: string[] = []
    page.on('pageerror', error => errores.push(error.stack ?? error.message))
    await use(async consulta => {
      await page.goto(`${espejo.direccion}?grupo=${consulta}`)
      await page.locator('#raiz main').waitFor()
    })
    if (errores.length) throw new Error(`The page threw:\n${errores.join('\n')}`)
  },
})
