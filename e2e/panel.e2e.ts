/*
 * Follows a shop's day on the home screen: a sale by keyboard, tiles put in another order,
 * shortcuts pinned and removed, sections reached by thumb, and new terms to accept. `mosaicos` and
 * `seccion` find the tiles and the shortcut bar for all of it. Where something has to outlast a
 * restart, the host is restarted through `tienda` and the page loaded again before the same check
 * is repeated.
 */
import path from 'node:path'
import { devices, type Page } from '@playwright/test'
import Database from 'better-sqlite3'
import { expect as comprobar, test } from './prueba'

/** The wait for a page that starts on a busy machine. */
const expect = comprobar.configure({ timeout: 20_000 })

/**
 * A locator looks again at each use, so after a move `first()` and `nth(2)` mean the tiles that
 * stand there now.
 */
const mosaicos = (page: Page) => page.locator('[data-lugar]')
const seccion = (page: Page, nombre: string) =>
  page.getByRole('navigation', { name: 'Secciones' }).getByRole('button', { name: nombre })

test('a sale made by keyboard shows on the home screen and in the history, and prints again', async ({
  page,
  teclado,
}) => {
  await expect(mosaicos(page).first()).toBeVisible()
  await teclado.pulsar('Control+4')
  await expect(page.getByPlaceholder('Buscar artículo')).toBeFocused()
  await teclado.pulsar('F10')
  await expect(page.getByRole('dialog')).toBeVisible()
  for (const [nombre, valor] of [
    ['Concepto', 'Afilar un cuchillo'],
    ['Precio unitario', '35'],
  ] as const) {
    await teclado.ir(nombre)
    await teclado.escribir(valor)
  }
  await teclado.pulsar('Enter')
  await expect(page.getByRole('listitem')).toContainText(/afilar/i)
  await teclado.pulsar('F2')
  await expect(page.getByRole('dialog', { name: 'VENTA DE CONTADO' })).toBeVisible()
  await teclado.pulsar('Enter')
  await expect(page.getByRole('dialog')).toHaveCount(0)

  await teclado.pulsar('Control+1')
  // The space after the 1 keeps "11 doc." from passing: exactly one sale may be counted.
  await expect(page.getByRole('button', { name: /Cobrado · 1 doc\./ })).toContainText('A entregar $')
  await teclado.pulsar('Control+2')
  await expect(page.getByPlaceholder('Buscar cliente, folio')).toBeFocused()
  // The arrow leads from the search field into the list, and Enter opens the sale found there.
  await teclado.pulsar('ArrowDown', 'Enter')
  const detalle = page.getByRole('dialog', { name: /^Venta / })
  await expect(detalle).toContainText(/afilar un cuchillo/i)
  await teclado.pulsar('Enter')
  await expect(page.getByRole('button', { name: 'Guardar' })).toBeVisible()
})

test('tiles stay where they were put, by key or by mouse, also after a restart', async ({
  page,
  teclado,
  tienda,
}) => {
  await expect(mosaicos(page).first()).toBeVisible()
  // The order is read from the screen, so the test holds whatever order the tiles start in.
  const antes = await mosaicos(page).allInnerTexts()
  const [uno, dos, tres] = antes
  await mosaicos(page).first().getByRole('button').focus()
  await teclado.pulsar('Shift+ArrowRight')
  // From A, B, C, D the key makes B, A, C, D; dragging the third tile onto the first then gives C,
  // B, A, D, which is `orden` below.
  await expect(mosaicos(page)).toHaveText([dos!, uno!, tres!, ...antes.slice(3)])
  // The keyboard has to stay with the tile that moved, so that a second press moves the same one
  // on.
  expect(await teclado.enfocado()).toBe(uno)

  await mosaicos(page).nth(2).dragTo(mosaicos(page).first())
  const orden = [tres!, dos!, uno!, ...antes.slice(3)]
  await expect(mosaicos(page)).toHaveText(orden)
  // Letting a tile go doesn't open it.
  await expect(page).toHaveURL(url => url.hash === '#/')
  await tienda.reiniciar()
  await page.goto(tienda.direccion)
  await expect(mosaicos(page)).toHaveText(orden)
})

test('a shortcut is pinned, used and taken off again', async ({ page }) => {
  await seccion(page, 'Agregar').click()
  const editor = page.getByRole('dialog', { name: 'Accesos rápidos' })
  await editor.getByRole('button', { name: 'Módulos' }).click()
  // One of five places is taken.
  await expect(editor).toContainText('1 / 5')
  await editor.getByRole('button', { name: 'Listo' }).click()
  await seccion(page, 'Módulos').click()
  await expect(page.getByRole('heading', { name: 'Módulos del negocio' })).toBeVisible()

  await page.getByRole('switch', { name: 'Nueva Venta' }).click()
  await page.goBack()
  // Looking for a tile that must be there comes first: on a home screen not yet drawn, the count
  // of zero below would pass at once.
  await expect(mosaicos(page).filter({ hasText: 'Historial de ventas' })).toBeVisible()
  await expect(mosaicos(page).filter({ hasText: 'Nueva Venta' })).toHaveCount(0)

  await seccion(page, 'Módulos').click({ button: 'right' })
  await page.getByRole('menuitem', { name: 'Quitar «Módulos»' }).click()
  await expect(seccion(page, 'Módulos')).toHaveCount(0)
})

test.describe('on a phone', () => {
  // Only these four are taken from the device, since Playwright refuses its `defaultBrowserType`
  // inside a `describe`.
  const { viewport, isMobile, hasTouch, userAgent } = devices['Pixel 7']
  test.use({ viewport, isMobile, hasTouch, userAgent })

  test('a thumb reaches every section, and each is as it was left', async ({ page }) => {
    await seccion(page, 'Productos').tap()
    await page.getByPlaceholder('Buscar por título').fill('clavo')
    await seccion(page, 'Crear').tap()
    await expect(page.getByRole('button', { name: 'Cobrar' })).toBeInViewport()
    await seccion(page, 'Productos').tap()
    await expect(page.getByPlaceholder('Buscar por título')).toHaveValue('clavo')
    // Three changes of section lie behind, yet a single step back has to end at Inicio: sections
    // don't pile up in the history.
    await page.goBack()
    await expect(seccion(page, 'Inicio')).toHaveAttribute('aria-current', 'page')
  })
})

test('whoever accepted older terms is asked for the new ones, once', async ({ page, teclado, tienda }) => {
  await expect(mosaicos(page).first()).toBeVisible()
  // With the host down, nothing else writes to the file, and the changed value is read at the next
  // start.
  await tienda.detener()
  const preferencias = new Database(path.join(tienda.carpeta, 'bases/_preferencias.db'))
  // The inner double quotes belong to the value, which makes it a JSON string and not the number
  // 2025.
  preferencias.exec(
    `UPDATE preferencia SET valor = '"2025"' WHERE clave = 'legal.terminos_aceptados_version'`,
  )
  preferencias.close()
  await tienda.reiniciar()
  await page.goto(tienda.direccion)

  const dialogo = page.getByRole('dialog', { name: 'Términos de uso' })
  await expect(dialogo.getByRole('button', { name: 'Continuar' })).toBeDisabled()
  // Neither key may get round the dialog: its checkbox must still be there to tick afterwards.
  await teclado.pulsar('Escape', 'Alt+ArrowLeft')
  await dialogo.getByRole('checkbox').check()
  await dialogo.getByRole('button', { name: 'Continuar' }).click()
  await expect(dialogo).toHaveCount(0)
  await page.reload()
  // Once tiles are drawn the start is over, and only then does the missing dialog mean anything.
  await expect(mosaicos(page).first()).toBeVisible()
  await expect(dialogo).toHaveCount(0)
})
