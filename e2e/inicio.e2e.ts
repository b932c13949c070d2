/*
 * Drives the served page through the life of its host: a first start, a second window, a stop, and
 * a start that fails on its settings file. The tests steer the host through the `tienda` fixture
 * and read the outcome mostly from the alert dialog in `page`. After each restart the page on
 * screen is still the old one, until a button or a fresh `goto` makes it speak to the new host.
 */
import fs from 'node:fs'
import path from 'node:path'
import { expect, test } from './prueba'

test('the program starts and shows its first page', async ({ page, tienda }) => {
  await expect(page).toHaveTitle('Tiendora')
  await expect(page.locator('#raiz')).not.toBeEmpty()
  // The secret leaves the address bar; the page on screen stands there.
  await expect(page).toHaveURL(`${new URL(tienda.direccion).origin}/#/`, { timeout: 15_000 })
})

test('a second window takes over, and the first one says so', async ({ page, context, tienda }) => {
  await expect(page.locator('#raiz')).not.toBeEmpty()
  const segunda = await context.newPage()
  // A link somewhere leads here: whoever is selling isn't disturbed.
  await segunda.goto(new URL(tienda.direccion).origin)
  await expect(segunda.getByRole('alertdialog')).toContainText('abierta en otra ventana')
  await expect(page.getByRole('alertdialog')).toHaveCount(0)
  // With its full address the second window does take over, so the message changes sides; the bare
  // origin above left the first window alone.
  await segunda.goto(tienda.direccion)
  await expect(segunda.locator('#raiz')).not.toBeEmpty()
  await expect(page.getByRole('alertdialog')).toContainText('abierta en otra ventana')
  // What lies under the message takes no key: the button keeps the cursor.
  for (const tecla of ['F2', 'Escape', 'Escape', 'F9', 'Enter']) await page.keyboard.press(tecla)
  await expect(segunda.getByRole('alertdialog')).toContainText('abierta en otra ventana')
  await expect(page.getByRole('alertdialog')).toHaveCount(0)
})

test('a host that stops is told, and one that starts again is asked for anew', async ({ page, tienda }) => {
  await expect(page.locator('#raiz')).not.toBeEmpty()
  // Read before the stop, so that the host can come back on the same port, the one the open page
  // still calls.
  const puerto = new URL(tienda.direccion).port
  await tienda.detener()
  await expect(page.getByRole('alertdialog')).toContainText('se detuvo en este equipo')
  // As a phone's gesture back does.
  await page.getByRole('alertdialog').evaluate((cuadro: HTMLDialogElement) => cuadro.close())
  await expect(page.getByRole('alertdialog')).toBeVisible()
  await tienda.iniciar('--puerto', puerto)
  await page.getByRole('button', { name: 'Volver a intentar' }).click()
  await expect(page.getByRole('alertdialog')).toContainText('Abre Tiendora de nuevo')
  await page.goto(tienda.direccion)
  await expect(page.getByRole('alertdialog')).toHaveCount(0)
})

test('a start that fails says why, and can be tried again', async ({ page, tienda }) => {
  await expect(page.getByRole('button', { name: 'Nueva Venta', exact: true })).toBeVisible()
  await tienda.detener()
  // A folder under the file's name can't be opened as a database, which makes the start fail while
  // the real file waits beside it.
  const ajustes = path.join(tienda.carpeta, 'bases', '_preferencias.db')
  fs.renameSync(ajustes, `${ajustes}.aparte`)
  fs.mkdirSync(ajustes)
  await tienda.reiniciar()
  await page.goto(tienda.direccion)
  await expect(page.getByRole('alertdialog')).toContainText('El disco de este equipo no respondió')
  // The empty folder has to go first, since a file can't be renamed onto a folder.
  fs.rmdirSync(ajustes)
  fs.renameSync(`${ajustes}.aparte`, ajustes)
  await page.getByRole('button', { name: 'Volver a intentar' }).click()
  await expect(page.getByRole('button', { name: 'Nueva Venta', exact: true })).toBeVisible()
})
