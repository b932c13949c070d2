import { expect as comprobar, test } from './prueba'
import { ir, vender } from './vender'

/** The wait for a page that starts on a busy machine. */
const expect = comprobar.configure({ timeout: 20_000 })

test('the cash of one day: sales, a mixed payment, an expense, a delivery, the cut, and the next one at zero', async ({
  page,
  teclado,
}) => {
  test.slow()
  await expect(page.locator('header').first()).toBeVisible()
  // $105.56 each with VAT; of the second one half is paid by card.
  await vender(page, teclado)
  await expect(page.getByText('recibido $105.56')).toBeVisible()
  await vender(page, teclado, { efectivo: '55.56' })

  await ir(page, '/')
  const tarjeta = page.getByRole('button', { name: /Ventas del último corte/ })
  await expect(tarjeta).toContainText('2 doc.')
  await expect(tarjeta).toContainText('$211.12')
  await expect(tarjeta).toContainText('A entregar $161.12')
  await expect(tarjeta).toContainText('Tarjeta $50.00')

  await tarjeta.click()
  const cifra = (nombre: string) => page.locator('dt', { hasText: nombre }).locator('+ dd').first()
  await expect(cifra('A entregar (efectivo)')).toHaveText('$161.12')

  await page.getByRole('button', { name: 'Gasto' }).click()
  await expect(page.getByLabel('Monto')).toBeFocused()
  await teclado.escribir('1112')
  await teclado.pulsar('F2')
  const pregunta = page.getByRole('dialog', { name: 'El gasto es mayor que la caja' })
  await expect(pregunta).toContainText('debe haber $161.12 en la caja, y el gasto es de $1,112.00')
  await teclado.pulsar('Escape')
  await expect(page.getByLabel('Monto')).toBeFocused()
  await teclado.pulsar('Control+a')
  await teclado.escribir('11,12')
  await teclado.pulsar('F2')
  await expect(page.getByRole('dialog', { name: 'Gasto de caja' })).toHaveCount(0)
  await expect(cifra('Gastos')).toHaveText('$11.12')

  await page.getByRole('button', { name: 'Entregar dinero' }).click()
  await expect(page.getByLabel('Monto a entregar')).toHaveValue('150.00')
  await teclado.escribir('100')
  await teclado.pulsar('F2')
  await expect(page.getByRole('dialog', { name: 'Entregar dinero' })).toHaveCount(0)
  const esperadas = {
    'Real (cobrado)': '$211.12',
    'Con tarjeta': '$50.00',
    'En efectivo': '$161.12',
    Gastos: '$11.12',
    Entregado: '$100.00',
    'A entregar (efectivo)': '$50.00',
  }
  for (const [nombre, monto] of Object.entries(esperadas)) await expect(cifra(nombre)).toHaveText(monto)

  await page.getByRole('button', { name: 'Realizar corte' }).click()
  const corte = page.getByRole('dialog', { name: 'Realizar corte' })
  for (const [nombre, monto] of Object.entries(esperadas))
    await expect(corte.locator('dt', { hasText: nombre }).locator('+ dd').first()).toHaveText(monto)
  await teclado.pulsar('Enter')
  const papel = page.getByRole('img', { name: /CORTE DE DINERO/ })
  await expect(papel).toHaveAccessibleName(/Con tarjeta \$50\.00.*A entregar \(efectivo\) \$50\.00/s)
  await teclado.pulsar('Escape')
  await expect(cifra('Real (cobrado)')).toHaveText('$0.00')

  await ir(page, '/historial-cortes')
  await expect(page.getByText('Corte #1', { exact: true })).toBeVisible()
  await expect(page.getByText('$211.12').first()).toBeVisible()
  await ir(page, '/')
  await expect(tarjeta).toContainText('0 doc.')
  await expect(tarjeta).toContainText('A entregar $0.00')
})
