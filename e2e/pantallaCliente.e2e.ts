/*
 * Opens the customer's window from the till and checks that it follows the sale from greeting to
 * change, while nothing done in it reaches the till. Both windows belong to one browser context,
 * so `bringToFront` decides which of them is in front before the till's keys are pressed.
 */
import { expect as comprobar, test } from './prueba'
import { ir, venderSuelto } from './vender'

const expect = comprobar.configure({ timeout: 20_000 })

test('the customer reads what he buys, the total and his change, and can do nothing else there', async ({
  page,
  teclado,
  tienda,
}) => {
  test.slow()
  // The browser reports `isExtended` as true only with a second screen. The script takes effect in
  // documents loaded later, hence the reload.
  await page.addInitScript(() => Object.defineProperty(screen, 'isExtended', { value: true }))
  await page.reload()
  await expect(page.locator('header').first()).toBeVisible()
  await ir(page, '/crear-venta')
  // Awaited only after the click, so that a window opening at once isn't missed.
  const abierta = page.waitForEvent('popup')
  await page.getByRole('button', { name: 'Pantalla del cliente' }).click()
  const cliente = await abierta
  await expect(cliente.getByRole('heading')).toHaveText('Bienvenido')
  await page.bringToFront()
  await venderSuelto(page, teclado, 'Escoba', '45.50')
  await expect(cliente.getByText('1 × ESCOBA')).toBeVisible()
  // Taken from the till, so the two windows are compared with each other and not with a fixed sum.
  const total = (await page.getByRole('status').getByText('$').last().textContent()) ?? ''
  await expect(cliente.locator('footer')).toHaveText(`Total${total}`)

  // Whatever is typed there: the till goes on working.
  await cliente.goto(`${new URL(tienda.direccion).origin}/#/historial-ventas`)
  await expect(cliente.getByText('1 × ESCOBA')).toBeVisible()
  await cliente.keyboard.press('F2')
  await page.bringToFront()
  await teclado.pulsar('F2')
  await expect(page.getByRole('dialog', { name: 'VENTA DE CONTADO' })).toBeVisible()
  await teclado.escribir('100')
  await teclado.pulsar('Enter')
  await expect(cliente.locator('footer')).toHaveText(/^Cambio\$\d+\.\d\d$/)
  await page.goto('about:blank')
  await expect(cliente.locator('footer')).toBeEmpty()
})
