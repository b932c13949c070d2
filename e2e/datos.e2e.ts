import fs from 'node:fs'
import path from 'node:path'
import { expect, test } from './prueba'
import { ir, vender } from './vender'

test('a shop whose data are gone goes on with its copy, and the user knows', async ({
  page,
  teclado,
  tienda,
}) => {
  const base = path.join(tienda.carpeta, 'bases', 'orvan_offline_local.db')
  const copias = path.join(tienda.carpeta, 'bases-copias', 'orvan_offline_local.db')
  const hayCopia = () => expect.poll(() => fs.readdirSync(copias), { timeout: 20_000 }).toHaveLength(1)
  await vender(page, teclado)
  await expect(page.getByText('CLAVO DE ACERO')).toHaveCount(0)

  await hayCopia()
  await tienda.detener()
  for (const copia of fs.readdirSync(copias)) fs.rmSync(path.join(copias, copia))
  await tienda.iniciar()
  await page.goto(tienda.direccion)
  await hayCopia()

  await tienda.detener('SIGKILL')
  for (const fin of ['', '-wal', '-shm']) fs.rmSync(base + fin, { force: true })
  await tienda.iniciar()
  await page.goto(tienda.direccion)
  await expect(page.getByRole('alert')).toContainText('ya no están en este equipo')
  await expect(page.getByRole('alert')).toContainText('sale de la copia del')
  await page.getByRole('button', { name: 'Recuperar los datos' }).press('Enter')
  await expect(page.getByRole('alertdialog')).toContainText('La tienda está como en la copia')
  await teclado.pulsar('Enter')
  await ir(page, '/historial-ventas')
  await expect(page.getByText('$105.56').first()).toBeVisible()
})
