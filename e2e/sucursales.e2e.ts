/*
 * Follows three pieces of one article from the main branch to a new one, mostly by keyboard and
 * scanner. The branch has to exist before the transfer, and the transfer before the two stock
 * checks, which together prove that nothing was lost or doubled.
 */
import { expect as comprobar, test } from './prueba'
import { articulos } from './surtir'
import { ir } from './vender'

const expect = comprobar.configure({ timeout: 20_000 })
test.use({ surtida: true, actionTimeout: 20_000 })

const { idUuid, codigoBarras, stock } = articulos[20]!

test('a second branch gets what is sent there, and a till that moves there sees its stock', async ({
  page,
  teclado,
  tienda,
}) => {
  await ir(page, '/sucursales')
  await expect(page.getByRole('row', { name: 'Matriz' })).toContainText('Operativa en este equipo')
  await teclado.pulsar('F4')
  await teclado.escribir('Norte')
  await teclado.pulsar('Enter')
  // Marked: Enter takes it.
  await expect(page.locator('.guiada [data-actual]')).toContainText('Norte')

  await ir(page, '/almacen/traspasos')
  await expect(page.getByPlaceholder('Buscar o escanear artículo')).toBeFocused()
  await teclado.escanear(codigoBarras)
  await expect(page.getByLabel(/^Cantidad de /)).toBeFocused()
  await teclado.escribir('3')
  await teclado.pulsar('F2', 'F2')
  await expect(page.getByText('Traspaso entre sucursales guardado')).toBeVisible()
  // SIGKILL leaves the process no chance to write anything more, so the stock checked below must
  // already have been stored when the notice appeared.
  await tienda.reiniciar('SIGKILL')
  await page.goto(tienda.direccion)

  // The figure on the button and the newest balance in the list must agree, for whichever branch
  // is operating.
  const enKardex = async (hay: number) => {
    await ir(page, `/almacen/kardex?id=${idUuid}`)
    await expect(page.getByRole('button', { name: /Stock/ })).toContainText(`Stock ${hay}`)
    await expect(page.getByText(`Saldo ${hay}`, { exact: true }).first()).toBeVisible()
  }
  // The main branch is short by the three sent; after the switch, the same page must show just
  // those three.
  await enKardex(stock - 3)
  await ir(page, '/')
  await page.getByRole('button', { name: 'Sucursal operativa: Matriz' }).click()
  await page.getByText('Norte').click()
  await expect(page.getByRole('button', { name: 'Sucursal operativa: Norte' })).toBeVisible()
  await enKardex(3)
})
