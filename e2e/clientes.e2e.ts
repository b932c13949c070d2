/*
 * Drives the sale page by keyboard from an empty ticket to a saved customer and back.
 * `anotarCliente` opens the form with the alias, a phone that is too short is turned down once,
 * and the completed form puts the customer on the ticket. The search in the second half relies on
 * the customer that the first half saved.
 */
import { expect as comprobar, test } from './prueba'
import { anotarCliente } from './vender'

const expect = comprobar.configure({ timeout: 20_000 })

test('a customer is added from the ticket and found again, without the mouse', async ({ page, teclado }) => {
  const articulo = page.getByPlaceholder('Buscar artículo o kit por nombre, SKU o código')
  const cliente = page.getByLabel('Cliente (alias)')
  await expect(page).toHaveURL(url => url.hash === '#/')
  await page.evaluate(() => location.assign('#/crear-venta'))
  await expect(articulo).toBeFocused()

  // What was typed in vain becomes the alias.
  await anotarCliente(page, teclado, 'Doña Lupe')
  await teclado.ir('Teléfono (+52)')
  // Three digits bring up the alert. Focus then returns to the same field, where seven more make
  // ten: 555 and 1234567.
  await teclado.escribir('555')
  await teclado.pulsar('F2')
  await expect(page.getByRole('alertdialog')).toBeVisible()
  await teclado.pulsar('Enter')
  await expect(page.getByLabel('Teléfono (+52)')).toBeFocused()
  await teclado.escribir('1234567')
  await teclado.pulsar('F2')
  await expect(cliente).toHaveValue('DOÑA LUPE')
  await expect(articulo).toBeFocused()

  // F7 puts the general customer back, so the alias at the end can only come from the search.
  await teclado.pulsar('F7')
  await expect(cliente).toHaveValue('PUBLICO GENERAL')
  await teclado.ir('Opciones de cliente')
  await teclado.pulsar('Enter')
  await expect(page.getByRole('dialog', { name: 'Opciones de cliente' })).toBeVisible()
  await teclado.pulsar('ArrowDown', 'Enter')
  await expect(page.getByRole('dialog', { name: 'Seleccionar cliente' })).toBeVisible()
  await teclado.escribir('lupe')
  await expect(page.getByText('1 cliente encontrado')).toBeVisible()
  await teclado.pulsar('Enter')
  await expect(cliente).toHaveValue('DOÑA LUPE')
})
