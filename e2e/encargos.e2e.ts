/*
 * Follows one piece through its whole life at the till: put aside with a deposit, handed over
 * against the rest, exchanged, and the exchange annulled. Each stage works on what the one before
 * it left in the shop, so the steps can't be reordered or run alone. Most steps go by keyboard,
 * and the test waits for the dialog or text a key depends on before pressing it.
 */
import { expect as comprobar, test } from './prueba'
import { ir } from './vender'

/**
 * Assertions made through this `expect` may wait up to 20 seconds; `comprobar` itself keeps the
 * usual limit.
 */
const expect = comprobar.configure({ timeout: 20_000 })
test.use({ surtida: true })

test('goods are put aside, handed over for the rest, and exchanged the day after', async ({
  page,
  teclado,
}) => {
  test.slow()
  await expect(page.locator('[data-lugar]').first()).toBeVisible()
  await ir(page, '/apartados/nuevo')
  const buscador = page.getByPlaceholder('Buscar o escanear artículo')
  await expect(buscador).toBeFocused()
  await teclado.escribir('mole poblano')
  await expect(page.getByText('Mole poblano San Lázaro 500 g').first()).toBeVisible()
  await teclado.pulsar('Enter')
  await expect(page.getByText('1 pieza', { exact: false }).first()).toBeVisible()
  await page.getByRole('textbox', { name: 'Cliente', exact: true }).click()
  await expect(page.getByRole('dialog')).toBeVisible()
  await teclado.escribir('gutierrez')
  await expect(page.getByText('Fonda Gutiérrez').first()).toBeVisible()
  await teclado.pulsar('Enter')
  // The customer dialog has to be gone before the deposit field is clicked, or it could still
  // cover the field and take the keys.
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await page.getByLabel('Anticipo (mín. 20 %)').click()
  await teclado.escribir('20')
  await teclado.pulsar('F2')
  const anticipo = page.getByRole('dialog', { name: 'Anticipo' })
  await expect(anticipo).toBeVisible()
  await teclado.pulsar('Enter')
  await expect(page.getByText('Apartado de Fonda Gutiérrez guardado')).toBeVisible()

  await ir(page, '/apartados')
  // The 20 typed as deposit comes back here as $20.00, which shows that it was stored with the
  // goods put aside.
  await expect(page.getByText('Anticipo $20.00', { exact: false })).toBeVisible()
  await page.getByRole('button', { name: 'Acciones de Fonda Gutiérrez' }).first().click()
  await page.getByRole('menuitem', { name: 'Entregar' }).click()
  await expect(page.getByText('RESTA', { exact: true }).first()).toBeVisible()
  // At the till the deposit stands as a line of its own, so that only the rest is left to pay.
  await expect(page.getByText('Anticipo · Apartado de Fonda Gutiérrez')).toBeVisible()
  await teclado.pulsar('F2')
  await expect(page.getByRole('dialog', { name: 'VENTA DE CONTADO' })).toBeVisible()
  await teclado.pulsar('Enter')
  // A notice may give way to another one; the change stays.
  await expect(page.getByText(/recibido \$/)).toBeVisible()

  await teclado.pulsar('Control+2')
  await page
    .getByRole('button', { name: /^Más de/ })
    .first()
    .click()
  await page.getByRole('menuitem', { name: 'Cambio o devolución' }).click()
  // The exchange opens with the piece just sold already filled in; nobody searches for it here.
  await expect(page.getByRole('textbox', { name: 'Pieza devuelta' })).toHaveValue(/MOLE POBLANO/)
  await expect(page.getByText('A favor del cliente')).toBeVisible()
  await teclado.pulsar('F2')
  await expect(page.getByText('Operación de cambio/devolución aplicada.')).toBeVisible()

  // It was a slip: he keeps what he had bought.
  await ir(page, '/cambios-devoluciones')
  // This counts on the stocked shop holding two exchanges beforehand: the new one makes three, and
  // annulling it leaves two at the end. Changing that stock of data changes both numbers.
  await expect(page.getByText('3 cambios')).toBeVisible()
  await page
    .getByText(/^Entró MOLE/)
    .first()
    .click()
  const detalle = page.getByRole('dialog', { name: /^CAM-/ })
  await expect(detalle.getByText('Diferencia')).toBeVisible()
  await teclado.pulsar('Escape')
  // The details must be closed before the row's own menu is used, since an open dialog would be in
  // its way.
  await expect(detalle).toHaveCount(0)
  await page
    .getByRole('button', { name: /^Acciones de Entró MOLE/ })
    .first()
    .click()
  await page.getByRole('menuitem', { name: 'Anular' }).click()
  await expect(page.getByRole('dialog', { name: /^Anular CAM-/ })).toBeVisible()
  await teclado.pulsar('Enter')
  await expect(page.getByText('2 cambios')).toBeVisible()
})
