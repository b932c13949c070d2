/*
 * Exercises a customer's running tape, where a typed line starts with an amount and goes on with
 * words, and a negative amount is a payment. The tests take customers by position: the last starts
 * with nothing on the tape, so totals can be checked exactly, while the first owes notes. The
 * field's label names the group that the next line goes to, so finding it focused proves both the
 * focus and the group. Since typing goes to the focused element, those checks also have to pass
 * before the next text is typed.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './prueba'
import { clientes } from './surtir'
import { ir } from './vender'

test.use({ surtida: true })

const totalDe = (page: Page) => page.locator('main output')

test('a tape is typed with keys alone: one line for two presses, kept while its place is chosen, put right, paid', async ({
  page,
  teclado,
}) => {
  const nuevo = (grupo: string) => page.getByRole('textbox', { name: `Nuevo renglón en «${grupo}»` })
  await ir(page, `/cobranza/cinta?id=${clientes.at(-1)!.idUuid}`)
  await expect(nuevo('Otros')).toBeFocused()
  // Left without Enter on purpose: the text has to outlive the making of a subgroup and the move
  // of the field from "Otros" to "Local".
  await teclado.escribir('1,250 renta')
  await page.getByRole('button', { name: 'Subgrupo' }).click()
  await expect(page.getByRole('dialog', { name: 'Nuevo subgrupo' })).toBeVisible()
  await teclado.escribir('Local')
  await teclado.pulsar('Enter')
  await expect(nuevo('Local')).toBeFocused()
  await expect(nuevo('Local')).toHaveValue('1,250 renta')
  // Both presses are sent in one go inside the page, with no wait between them, so the second
  // arrives before a reply to the first can. A total of $1,250.00 and not $2,500.00 shows that one
  // line was made.
  await nuevo('Local').evaluate(campo => {
    const enter = () => new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true })
    for (let vez = 0; vez < 2; vez++) campo.dispatchEvent(enter())
  })
  await expect(nuevo('Local')).toHaveValue('')
  await expect(totalDe(page)).toHaveText('$1,250.00')

  await page.getByRole('button', { name: /^Más de renta/ }).click()
  await page.getByRole('menuitem', { name: 'Corregir' }).click()
  await expect(page.getByRole('textbox', { name: 'Corregir renglón' })).toBeFocused()
  await teclado.pulsar('Escape')
  await expect(nuevo('Local')).toBeFocused()
  // Clicking the words of the line is a second way into the same correction as the menu above.
  await page.getByText('renta', { exact: true }).click()
  await expect(page.getByRole('textbox', { name: 'Corregir renglón' })).toBeFocused()
  await teclado.pulsar('Control+a')
  await teclado.escribir('1,300 renta')
  await teclado.pulsar('Enter')
  // The correction takes the place of the old amount: 1,300, not 1,250 + 1,300.
  await expect(totalDe(page)).toHaveText('$1,300.00')

  await expect(nuevo('Local')).toBeFocused()
  // A payment larger than the debt is refused, 2,000 against 1,300, and the text stays in the
  // field. That is why Control+a comes before the next try.
  await teclado.escribir('-2000 abono')
  await teclado.pulsar('Enter')
  await expect(page.getByText('Sólo debe $1,300.00')).toBeVisible()
  await teclado.pulsar('Control+a')
  await teclado.escribir('-300 abono')
  await teclado.pulsar('Enter')
  const comoPago = page.getByRole('dialog', { name: '¿Cómo pagó $300.00?' })
  await expect(comoPago).toBeVisible()
  // It came by itself: until it can have been read, Enter chooses nothing.
  await expect(async () => {
    // Enter is pressed just while the question is open, as otherwise it would go to the field
    // behind it. If the dialog is still there after 400 ms, toPass runs the block again.
    if (await comoPago.isVisible()) await teclado.pulsar('Enter')
    await expect(comoPago).toBeHidden({ timeout: 400 })
  }).toPass()
  // 1,300 − 300 = 1,000: the payment counts once the way of paying is chosen, however many times
  // Enter was pressed.
  await expect(totalDe(page)).toHaveText('$1,000.00')
  await page.getByRole('button', { name: 'Comprobante' }).click()
  await expect(page.getByRole('dialog')).toContainText('Imprimir')
  await teclado.pulsar('Escape')
  await expect(nuevo('Local')).toBeFocused()

  // Who owes notes pays them on their own page.
  await ir(page, `/cobranza/cinta?id=${clientes[0]!.idUuid}`)
  await expect(nuevo('Otros')).toBeFocused()
  // This customer has notes, so the same kind of line that worked above is turned down and a way
  // to the payments page is offered.
  await teclado.escribir('-50 abono')
  await teclado.pulsar('Enter')
  await expect(page.getByText('Las notas se pagan en «Abonar»')).toBeVisible()
  await page.getByRole('button', { name: 'Abonar' }).click()
  await expect(page.getByRole('heading', { name: 'Abonos a Notas de Clientes' })).toBeVisible()
  await teclado.pulsar('Escape')
  await expect(nuevo('Otros')).toBeFocused()
})

test('goods are found by what is typed, and lines change places by mouse and by keys', async ({
  page,
  teclado,
}) => {
  // Lines are told from other list items by the amount they show.
  const renglones = page.getByRole('listitem').filter({ hasText: /\$/ })
  await ir(page, `/cobranza/cinta?id=${clientes.at(-1)!.idUuid}`)
  await expect(page.getByRole('textbox', { name: /Nuevo renglón/ })).toBeFocused()
  for (const texto of ['200 recarga', '50 renta']) {
    await teclado.escribir(texto)
    await page.getByRole('button', { name: 'Anotar', exact: true }).click()
    // The next text is typed without a click, so the field has to be empty and focused again after
    // the button was used.
    await expect(page.getByRole('textbox', { name: /Nuevo renglón/ })).toHaveValue('')
    await expect(page.getByRole('textbox', { name: /Nuevo renglón/ })).toBeFocused()
  }
  await expect(totalDe(page)).toHaveText('$250.00')
  await page.getByRole('button', { name: 'Producto', exact: true }).click()
  await expect(page.getByRole('textbox', { name: /Nuevo renglón/ })).toBeFocused()
  // The number before the asterisk is the quantity and the rest is the search: two pieces, which
  // the line then shows as −2 in stock. That sign is a true minus, not the hyphen typed for
  // payments.
  await page.keyboard.type('2* termostato')
  await page.getByRole('group', { name: 'Productos' }).getByRole('button').first().click()
  await expect(renglones).toHaveCount(3)
  await expect(renglones.last()).toContainText('−2 en inventario')

  await page.getByRole('button', { name: 'Otros', exact: true }).click()
  // Both places are measured before the drag starts, since rows may shift once one is held.
  const [desde, hasta] = [await renglones.first().boundingBox(), await renglones.nth(1).boundingBox()]
  await page.mouse.move(desde!.x + 40, desde!.y + 10)
  await page.mouse.down()
  // Six steps give the page moves in between, as a hand would, instead of one jump.
  await page.mouse.move(hasta!.x + 40, hasta!.y + 10, { steps: 6 })
  await page.mouse.up()
  // A list given to toContainText is compared in order and in number, so this also shows that no
  // line was lost or doubled.
  await expect(renglones).toContainText(['renta', 'recarga', 'Termostato'])
  await page.getByRole('button', { name: /^Más de renta/ }).focus()
  // The focus is on a button within the line, and the keys move that whole line one place down,
  // which undoes the drag.
  await teclado.pulsar('Shift+ArrowDown')
  await expect(renglones).toContainText(['recarga', 'renta', 'Termostato'])
})

test('on a long tape what was typed last is in view, above the field, and so is what he owes', async ({
  page,
  teclado,
}) => {
  const campo = page.getByRole('textbox', { name: /Nuevo renglón/ })
  await ir(page, `/cobranza/cinta?id=${clientes.at(-1)!.idUuid}`)
  await expect(campo).toBeFocused()
  for (let n = 1; n <= 14; n++) {
    // The full stop keeps the numbers apart when searched as text: "vuelta 1." isn't found inside
    // "vuelta 14.".
    await teclado.escribir(`10 vuelta ${n}.`)
    await teclado.pulsar('Enter')
    await expect(campo).toHaveValue('')
  }
  // Fourteen lines of 10 make 140, so none was dropped or joined with the next.
  await expect(totalDe(page)).toHaveText('$140.00')
  await expect(totalDe(page)).toBeInViewport()
  const ultimo = page.getByRole('listitem').filter({ hasText: 'vuelta 14.' })
  await expect(ultimo).toBeInViewport({ ratio: 1 })
  // Being in the viewport doesn't rule out being covered by the field, so the top of the line must
  // also lie more than 50 pixels above the top of the field.
  expect((await ultimo.boundingBox())!.y).toBeLessThan((await campo.boundingBox())!.y - 50)
})

test('on a phone one sees which subgroup or note one is looking at, also past the edge of their row', async ({
  page,
}) => {
  await page.setViewportSize({ width: 390, height: 844 })
  await ir(page, `/cobranza/cinta?id=${clientes[0]!.idUuid}`)
  const fichas = page.getByRole('toolbar', { name: 'Subgrupos' }).getByRole('button')
  const nota = page.getByRole('button', { name: /^Ver venta #/ }).last()
  // Without "Ver " the button's label is the very text of the note's chip, such as "venta #" and
  // its number. The last note on the tape is thus matched with the first chip of that kind.
  const folio = (await nota.getAttribute('aria-label'))!.replace('Ver ', '')
  // The newest comes first.
  await expect(fichas.filter({ hasText: /^venta #/ }).first()).toHaveText(folio)
  await nota.click()
  const elegida = fichas.filter({ hasText: folio })
  await expect(elegida).toHaveAttribute('aria-pressed', 'true')
  // A ratio of 1 asks for the whole chip: one cut off by the edge of the row would fail.
  await expect(elegida).toBeInViewport({ ratio: 1 })
})
