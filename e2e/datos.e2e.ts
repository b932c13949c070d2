/*
 * Takes a shop's files away while it is stopped and checks what the user is told at the next
 * start, then carries a shop to another device in an encrypted file. Both tests make one sale
 * first and recognise it afterwards by its total, $105.56. The page is sent to a blank address
 * before the shop stops, and has to be opened again after each start.
 */
import fs from 'node:fs'
import path from 'node:path'
import { expect, prepararDatos, test } from './prueba'
import { Teclado } from './Teclado'
import { Tienda } from './Tienda'
import { ir, vender } from './vender'

// Several starts of the program in each.
test.setTimeout(240_000)

test('a shop whose data are gone goes on with its copy, and the user knows', async ({
  page,
  teclado,
  tienda,
}) => {
  const base = path.join(tienda.carpeta, 'bases', 'orvan_offline_local.db')
  const copias = path.join(tienda.carpeta, 'bases-copias', 'orvan_offline_local.db')
  // Waits for exactly one copy, as the shop makes it in its own time after starting. The folder
  // must exist by then, since `readdirSync` throws when it doesn't.
  const hayCopia = () => expect.poll(() => fs.readdirSync(copias), { timeout: 20_000 }).toHaveLength(1)
  await vender(page, teclado)
  await expect(page.getByText('CLAVO DE ACERO')).toHaveCount(0)

  await hayCopia()
  // What the page has under way ends with it.
  await page.goto('about:blank')
  await tienda.detener()
  // Without the earlier copy, the next one found must have been made after this restart, when the
  // sale was already in the database.
  for (const copia of fs.readdirSync(copias)) fs.rmSync(path.join(copias, copia))
  await tienda.reiniciar()
  await page.goto(tienda.direccion)
  await hayCopia()

  await page.goto('about:blank')
  // Killed outright, the shop gets no chance to finish anything, so what it recovers can only come
  // from the copy already on disk.
  await tienda.detener('SIGKILL')
  // SQLite keeps recent writes in the -wal file, so the database is only gone when its companions
  // go too. `force` passes over the ones that don't exist.
  for (const fin of ['', '-wal', '-shm']) fs.rmSync(base + fin, { force: true })
  await tienda.reiniciar()
  await page.goto(tienda.direccion)
  await expect(page.getByRole('alert')).toContainText('ya no están en este equipo')
  await expect(page.getByRole('alert')).toContainText('sale de la copia del')
  await page.getByRole('button', { name: 'Recuperar los datos' }).press('Enter')
  await expect(page.getByRole('alertdialog')).toContainText('La tienda está como en la copia')
  await teclado.pulsar('Enter')
  await expect(page.getByText('$105.56').first()).toBeVisible()

  // Neither data nor copies: nobody takes it for a new device.
  await page.goto('about:blank')
  await tienda.detener()
  for (const carpeta of ['bases', 'bases-copias'])
    fs.rmSync(path.join(tienda.carpeta, carpeta), { recursive: true })
  await tienda.reiniciar()
  await page.goto(tienda.direccion)
  await expect(page.getByRole('alertdialog')).toContainText('En este equipo ya había una tienda')
})

test('a backup file brings the sales of one device to another', async ({
  page,
  teclado,
  tienda,
  browser,
}) => {
  await vender(page, teclado)
  await expect(page.getByText('CLAVO DE ACERO')).toHaveCount(0)
  await ir(page, '/configuracion-general')
  await page.getByRole('button', { name: 'Exportar respaldo cifrado' }).press('Enter')
  await expect(page.getByRole('textbox', { name: /^Contraseña/ })).toBeFocused()
  await teclado.escribir('mi tienda 1')
  await teclado.pulsar('Enter')
  await teclado.escribir('mi tienda 1')
  // Listening starts before the Enter that sets off the download, or a quick one could be missed.
  const descarga = page.waitForEvent('download')
  await teclado.pulsar('Enter')
  const archivo = path.join(tienda.carpeta, 'respaldo.tdra')
  await (await descarga).saveAs(archivo)
  await expect(page.getByRole('alertdialog')).toContainText('Conserva la contraseña')

  // The fixtures know nothing of this second shop, so the test prepares, starts and deletes it
  // itself, closing its page first.
  const otra = new Tienda()
  await prepararDatos(otra.carpeta)
  await otra.iniciar()
  const pagina = await browser.newPage()
  const teclas = new Teclado(pagina)
  await pagina.goto(otra.direccion)
  await expect(pagina.getByRole('button', { name: 'Nueva Venta', exact: true })).toBeVisible()
  await ir(pagina, '/configuracion-general')
  const eleccion = pagina.waitForEvent('filechooser')
  await pagina.getByRole('button', { name: 'Importar respaldo cifrado' }).press('Enter')
  // The file arrives under another name than it was saved with, so the import can't depend on the
  // name.
  await (await eleccion).setFiles({
    name: 'tienda.tdra',
    mimeType: 'application/octet-stream',
    buffer: fs.readFileSync(archivo),
  })
  await expect(pagina.getByRole('textbox', { name: /^Contraseña/ })).toBeFocused()
  await teclas.escribir('mi tienda 1')
  await teclas.pulsar('Enter')
  await expect(pagina.getByText('Trae: 1 venta o cotización')).toBeVisible()
  await pagina.getByRole('button', { name: 'Sobrescribir y restaurar', exact: true }).press('Enter')
  await expect(pagina.getByRole('alertdialog')).toContainText('Datos restaurados')
  await teclas.pulsar('Enter')
  await pagina.goto(otra.direccion)
  await expect(pagina.getByText('$105.56').first()).toBeVisible()
  await pagina.close()
  await otra.borrar()
})
