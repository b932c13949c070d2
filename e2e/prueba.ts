import { test as base } from '@playwright/test'
import { Teclado } from './Teclado'
import { Tienda } from './Tienda'

export { expect } from '@playwright/test'

interface Piezas {
  tienda: Tienda
  teclado: Teclado
}

/**
 * `page` is the program, just started on an empty data folder. An error that nobody caught fails the test.
 *
 *     test('…', async ({ page, teclado, tienda }) => {
 *       await teclado.pulsar('F2')
 *       await expect(page.getByText('Total')).toBeVisible()
 *       await tienda.reiniciar()
 *       await page.goto(tienda.direccion)
 *     })
 */
export const test = base.extend<Piezas>({
  // biome-ignore lint/correctness/noEmptyPattern: Playwright reads the names from this pattern
  tienda: async ({}, use) => {
    const tienda = new Tienda()
    await tienda.iniciar()
    await use(tienda)
    await tienda.borrar()
  },
  page: async ({ page, tienda }, use) => {
    const errores: string[] = []
    page.on('pageerror', error => errores.push(error.stack ?? error.message))
    // The dialog that asks where to save can't be driven; without it the file is a download.
    await page.addInitScript(() => Reflect.deleteProperty(window, 'showSaveFilePicker'))
    await page.goto(tienda.direccion)
    await use(page)
    if (errores.length) throw new Error(`The page threw:\n${errores.join('\n')}`)
  },
  teclado: async ({ page }, use) => use(new Teclado(page)),
})
