/*
 * Follows a note from the counter to the till: articles are scanned, the note gets a code and a
 * folio, and the folio is typed at the till to charge it. The folio read from the dialog is the
 * only link between the two halves.
 */
import { expect as comprobar, test } from './prueba'
import { articulos } from './surtir'
import { ir } from './vender'

const expect = comprobar.configure({ timeout: 20_000 })
test.use({ surtida: true })

test('a note is gathered at the counter and paid at the till, without the mouse', async ({
  page,
  teclado,
}) => {
  await ir(page, '/despachador')
  const buscador = page.getByPlaceholder('Buscar o escanear artículo')
  await expect(buscador).toBeFocused()
  await teclado.escanear(articulos[0]!.sku)
  await expect(page.getByText(articulos[0]!.nombre).first()).toBeVisible()
  await teclado.escribir('3')
  await teclado.pulsar('Enter')
  await teclado.pulsar('F2')
  const codigo = page.getByRole('img', { name: /Código de la nota/ })
  await expect(codigo).toBeVisible()
  // The code has to be drawn more than 400 pixels wide, not merely be there.
  expect((await codigo.boundingBox())!.width).toBeGreaterThan(400)
  // Takes the eight characters after "Nota ", which are then typed into the search at the till.
  const folio = /Nota (\w{8})/.exec((await page.getByRole('dialog').textContent())!)![1]!
  await teclado.pulsar('Escape')
  await expect(page.getByText('0 piezas')).toBeVisible()

  await ir(page, '/por-cobrar')
  await expect(page.getByPlaceholder('Buscar folio, despachador o cliente')).toBeFocused()
  await teclado.escribir(folio)
  await teclado.pulsar('Enter')
  await expect(page.getByRole('dialog', { name: /VENTA DE CONTADO/ })).toBeVisible()
  await teclado.pulsar('Enter')
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await expect(page.getByRole('button', { name: /Cobradas\s*1/ })).toBeVisible()
})
