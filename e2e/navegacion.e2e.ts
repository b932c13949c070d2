/*
 * Checks what going back, reloading and restarting the host leave of an open page and of a form
 * that is half filled in. `ir` and the keyboard move between pages, and `enRuta` waits for the
 * address before the next step counts on it. Drafts are looked for in the sheet that F12 opens,
 * first in the running page and then after `tienda.reiniciar()` and a fresh load.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './prueba'
import { ir } from './vender'

/**
 * Compares the whole hash, so an address with a query behind the route doesn't pass. It is tried
 * again for up to 15 seconds.
 */
const enRuta = (page: Page, ruta: string) =>
  expect(page).toHaveURL(url => url.hash === `#${ruta}`, { timeout: 15_000 })

test('the browser goes back one page at a time, and a reload stays where it was', async ({ page }) => {
  await enRuta(page, '/')
  await ir(page, '/ayuda')
  await ir(page, '/perfil')
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('Perfil de usuario')
  await page.goBack()
  await enRuta(page, '/ayuda')
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('Ayuda')
  await page.reload()
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('Ayuda')
  // The reload may not add a step to the history: one more step back from Ayuda has to reach the
  // home page.
  await page.goBack()
  await enRuta(page, '/')
})

test('a half-filled form left for another tab waits in the background, also over a restart', async ({
  page,
  teclado,
  tienda,
}) => {
  await enRuta(page, '/')
  await ir(page, '/agregar-cliente')
  const alias = page.getByRole('textbox', { name: 'Alias', exact: true })
  await expect(alias).toBeFocused()
  await teclado.escribir('Don Chuy')
  // The form is left without saving, so what the sheet lists next is a draft and not a stored
  // customer.
  await teclado.pulsar('Control+1')
  await enRuta(page, '/')
  await teclado.pulsar('F12')
  const hoja = page.getByRole('dialog', { name: 'Pantallas en segundo plano' })
  await expect(hoja).toBeVisible()
  await expect(hoja).toContainText('Agregar cliente')
  await teclado.pulsar('Escape')
  await expect(hoja).toHaveCount(0)
  await tienda.reiniciar()
  await page.goto(tienda.direccion)
  await enRuta(page, '/')
  await teclado.pulsar('F12')
  await expect(hoja).toBeVisible()
  await teclado.pulsar('Enter')
  await enRuta(page, '/agregar-cliente')
  // Typed as "Don Chuy", the alias stands in the field in capitals, and the draft brings it back
  // that way.
  await expect(alias).toHaveValue('DON CHUY')
})

test.describe('with products', () => {
  test.use({ surtida: true })

  test('what is typed in a dialog waits too, through a restart, and is gone once thrown away', async ({
    page,
    teclado,
    tienda,
  }) => {
    await enRuta(page, '/')
    await teclado.pulsar('Control+3')
    await expect(page.getByRole('button', { name: 'F4 Nuevo artículo' })).toBeVisible()
    await teclado.pulsar('F4')
    const nombre = page.getByRole('textbox', { name: /^Nombre/ })
    await expect(nombre).toBeFocused()
    await teclado.escribir('Pala redonda')
    // A customer is waiting.
    await teclado.pulsar('Control+4')
    await expect(page.getByPlaceholder(/Buscar (artículo|pieza)/)).toBeFocused()
    await teclado.escribir('x')
    // The letter has to land in the till's search field; had the dialog kept the keyboard, it
    // would have ended up in the article's name.
    await expect(page.getByPlaceholder(/Buscar (artículo|pieza)/)).toHaveValue('x')

    const hoja = page.getByRole('dialog', { name: 'Pantallas en segundo plano' })
    await teclado.pulsar('F12')
    await expect(hoja).toContainText('Pala redonda')
    await teclado.pulsar('Enter')
    await expect(nombre).toHaveValue('Pala redonda')
    await expect(nombre).toBeFocused()

    await tienda.reiniciar()
    await page.goto(tienda.direccion)
    await enRuta(page, '/')
    await teclado.pulsar('F12')
    await expect(hoja).toContainText('Pala redonda')
    await teclado.pulsar('Delete')
    // More than one button may carry this name, so the last in document order is taken.
    await page.getByRole('button', { name: 'Descartar', exact: true }).last().press('Enter')
    await expect(hoja).toContainText('No hay pantallas')
    await ir(page, '/agregar-articulo')
    await expect(nombre).toBeVisible()
    // Opened by its address instead of from the sheet, the form must not bring the discarded name
    // back.
    await expect(nombre).toHaveValue('')
  })
})
