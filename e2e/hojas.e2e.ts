/*
 * Follows two work sheets in a shop that is killed in between. The new one, Cambiar chapa, must
 * come back with its notes and then collects materials; the one already there, Laptop que no
 * enciende, is closed and paid at the till. The test goes back and forth between them, so the
 * totals and tab counts it expects build on the steps before.
 */
import { expect as comprobar, test } from './prueba'
import { ir } from './vender'

const expect = comprobar.configure({ timeout: 20_000 })
test.use({ surtida: true, actionTimeout: 20_000 })

test('work is written down, outlives a dead phone, and ends with its sale', async ({
  page,
  teclado,
  tienda,
}) => {
  await ir(page, '/hojas-trabajo')
  await expect(page.getByText('Laptop que no enciende')).toBeVisible()
  // Whatever somebody was looking through, the new one is there afterwards.
  await page.getByText('Cerradas').click()
  // The filter hides open sheets. The new one is open, too, so it shows up in the list below only
  // if the filter gives way.
  await expect(page.getByText('Laptop que no enciende')).toHaveCount(0)
  await teclado.pulsar('F4')
  await page.getByLabel(/^Título/).fill('Cambiar chapa')
  await teclado.pulsar('F2')
  await expect(page.getByRole('tab', { name: 'Trabajo' })).toBeVisible()
  await page.getByLabel('Observaciones de campo').fill('Puerta trasera')
  // It is saved by itself: nobody is asked on the way out.
  await teclado.pulsar('Escape')
  await expect(page.getByRole('tab', { name: 'Trabajo' })).toHaveCount(0)
  await expect(page.getByRole('grid').getByText('Cambiar chapa')).toBeVisible()
  // SIGKILL can't be caught, so the process has no chance to write anything on its way out. What
  // is found later was on the disk before.
  await tienda.reiniciar('SIGKILL')
  await page.goto(tienda.direccion)

  await ir(page, '/hojas-trabajo')
  await page.getByText('Laptop que no enciende').click()
  await page.getByRole('tab', { name: /Materiales/ }).click()
  await expect(page.getByText('Total materiales: $750.00')).toBeVisible()
  // What was typed with its price belongs to it, also without another Enter.
  await page.getByPlaceholder('Buscar o escanear artículo').fill('Rondana')
  // Left in the entry row on purpose. Closing the sheet takes it in: 750 and 20 make the 770 that
  // the till has to ask for.
  await page.getByPlaceholder('Precio').first().fill('20')
  await page.getByRole('button', { name: 'Cerrar hoja' }).click()
  await expect(page.getByText('Cerrar hoja · materiales por $770.00')).toBeVisible()
  await page.getByText('Cobrar los materiales en la caja').click()
  await expect(page.getByRole('button', { name: 'Cobrar', exact: true })).toBeVisible()
  await expect(page.getByText('MANO DE OBRA').first()).toBeVisible()
  await expect(page.getByText('$770.00').first()).toBeVisible()
  await teclado.pulsar('F2')
  const pago = page.getByRole('dialog', { name: 'VENTA DE CONTADO' })
  await expect(pago).toBeVisible()
  await teclado.pulsar('Enter')
  await expect(pago).toHaveCount(0)
  // The customer wants his report, too.
  await page.getByRole('button', { name: 'Volver a la hoja' }).click()
  // A sheet that can be reopened is closed, so the sale has closed it.
  await expect(page.getByRole('button', { name: 'Reabrir hoja' }).first()).toBeVisible()
  await teclado.pulsar('Escape')

  await ir(page, '/hojas-trabajo')
  await page.getByRole('grid').getByText('Cambiar chapa').click()
  await expect(page.getByLabel('Observaciones de campo')).toHaveValue('Puerta trasera')
  // There is nothing to quote yet: it is entered first.
  await page.getByRole('button', { name: 'Cotizar materiales' }).click()
  await page.getByPlaceholder('Buscar o escanear artículo').fill('Chapa')
  // This row isn't confirmed either. Changing the tab takes it in, and Escape does the same for
  // the next: the count goes from 1 to 2, the sum to 300 + 50 = 350.
  await page.getByPlaceholder('Precio').first().fill('300')
  await page.getByRole('tab', { name: 'Trabajo' }).click()
  await page.getByRole('tab', { name: 'Materiales (1)' }).click()
  await page.getByPlaceholder('Buscar o escanear artículo').fill('Grasa')
  await page.getByPlaceholder('Precio').first().fill('50')
  await teclado.pulsar('Escape')
  await page.getByRole('grid').getByText('Cambiar chapa').click()
  await page.getByRole('tab', { name: 'Materiales (2)' }).click()
  await expect(page.getByText('Total materiales: $350.00')).toBeVisible()

  // What is missing lies in another tab: it comes to the front.
  await page.getByRole('tab', { name: 'Datos y ficha' }).click()
  await page.getByLabel(/^Título/).fill('')
  await page.getByRole('tab', { name: 'Trabajo' }).click()
  await teclado.pulsar('F2')
  // Exactly one message, although the field lies in a tab that wasn't open when F2 was pressed.
  await expect(page.getByText('El título es obligatorio')).toHaveCount(1)
  await expect(page.getByLabel(/^Título/)).toBeFocused()
})
