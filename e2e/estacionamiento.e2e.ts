/*
 * Turns the stocked shop into a car park, then lets one car in and charges another, using only the
 * keyboard. The conversion must come before the page is loaded, and the ticket numbers and the
 * amount due depend on the cars it leaves in the yard.
 */
import { convertirEnPatio } from './convertirEnPatio'
import { expect as comprobar, test } from './prueba'

const expect = comprobar.configure({ timeout: 20_000 })
test.use({ surtida: true })

test('a car comes in and another one pays and leaves, without the mouse', async ({
  page,
  teclado,
  tienda,
}) => {
  await convertirEnPatio(tienda)
  await page.goto(tienda.direccion)
  await page.locator('[data-lugar]').first().waitFor()
  await teclado.pulsar('F2')
  await expect(page.getByPlaceholder('Buscar boleto o placa en patio')).toBeVisible()
  await teclado.pulsar('F4')
  await expect(page.getByLabel('Placa o referencia (opcional)')).toBeFocused()
  await teclado.escribir('nop-77')
  await teclado.pulsar('Enter')
  await expect(page.getByText('#0004', { exact: true })).toBeVisible()
  // The plate typed in lower case is shown in capitals, and the new ticket appears in two places.
  await expect(page.getByText('#0004 · NOP-77')).toHaveCount(2)

  const buscador = page.getByPlaceholder('Buscar boleto o placa en patio')
  await buscador.focus()
  // Part of the plate is enough: 4471 finds TAX-4471.
  await teclado.escribir('4471')
  await teclado.pulsar('Enter')
  const cobrar = page.getByRole('button', { name: 'Cobrar $65.00' })
  await expect(cobrar).toBeFocused()
  await teclado.pulsar('Enter')
  const pago = page.getByRole('dialog', { name: 'VENTA DE CONTADO' })
  await expect(pago).toBeVisible()
  await teclado.escribir('100')
  // Change for the 100 typed: 100 - 65 = 35.
  await expect(pago.getByText('$35.00')).toBeVisible()
  await teclado.pulsar('Enter')
  await expect(page.getByText('Cobrado hoy$65.00')).toBeVisible()
  await expect(page.getByText('#0001 · TAX-4471')).toHaveCount(0)
  // The search box is left empty, ready for the next car.
  await expect(buscador).toHaveValue('')
})
