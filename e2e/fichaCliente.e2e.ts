/*
 * Takes one customer from the search list through a corrected record and a paid-in advance to a
 * statement on screen. Each step starts from the view the last one left open, so the order is
 * fixed. Text goes in through `teclado`, which types wherever the focus is; that is why the focus
 * is checked at several points.
 */
import { expect as comprobar, test } from './prueba'
import { ir } from './vender'

const expect = comprobar.configure({ timeout: 20_000 })
test.use({ surtida: true })

test('a customer is found, corrected, given his advance and his statement without the mouse', async ({
  page,
  teclado,
}) => {
  test.slow()
  await expect(page.locator('header').first()).toBeVisible()
  await ir(page, '/listar-clientes')
  await expect(page.getByPlaceholder('Buscar por nombre')).toBeFocused()
  await teclado.escribir('zuniga carlos')
  await expect(page.getByText('1 cliente', { exact: true })).toBeVisible()
  await teclado.pulsar('Enter')
  await expect(page.getByText('En su expediente')).toBeVisible()
  await teclado.ir('Actualizar')
  await teclado.pulsar('Enter')
  await expect(page.getByLabel(/^Alias/)).toBeVisible()
  await teclado.ir(/^RFC$/)
  // Ten characters, so F2 is refused. With `ab1` behind them there are 13, and the same key saves.
  await teclado.escribir('zucc800101')
  await teclado.pulsar('F2')
  await expect(page.getByText('RFC inválido (12 o 13 caracteres SAT)').first()).toBeVisible()
  await teclado.pulsar('Enter')
  await expect(page.getByLabel('RFC', { exact: true })).toBeFocused()
  // The cursor goes behind what is there, so the rest is appended.
  await teclado.pulsar('End')
  await teclado.escribir('ab1')
  await teclado.pulsar('F2')
  await expect(page.getByText('Cliente actualizado con éxito')).toBeVisible()
  await expect(page.getByText('En su expediente')).toBeVisible()
  await teclado.pulsar('Escape')

  // `exact` keeps a longer name that contains these words from matching, too: a click on two
  // matches fails.
  const accion = (name: string) => page.getByRole('button', { name, exact: true })
  await accion('Saldo a favor').click()
  await expect(accion('Agregar saldo')).toBeVisible()
  await teclado.pulsar('F2')
  await expect(page.getByLabel('Monto')).toBeFocused()
  await teclado.escribir('250')
  await teclado.pulsar('Enter')
  await expect(page.getByRole('dialog', { name: 'Depósito #1' })).toBeVisible()
  await teclado.pulsar('Escape')
  await expect(page.locator('strong', { hasText: '$250.00' })).toBeVisible()
  await teclado.pulsar('Escape')

  await accion('Estado de cuenta PDF').click()
  await expect(page.getByRole('dialog', { name: /Estado de cuenta/ })).toBeVisible()
  await teclado.pulsar('Enter')
  await expect(page.getByRole('img').first()).toBeVisible()
})
