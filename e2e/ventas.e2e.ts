/*
 * Drives the till by keyboard and mouse through the life of a sale: quoted, charged, paid off in
 * parts, cancelled, joined with others and sorted. Four tests share small helpers that wait for a
 * visible sign before the next key, since a key pressed too early would land in the wrong field.
 * The first test is one long chain in which each amount follows from the steps before it; the last
 * two lean on sales that are already in the shop's data.
 */
import type { Page } from '@playwright/test'
import { expect as comprobar, test } from './prueba'
import type { Teclado } from './Teclado'
import { anotarCliente, ir, vender } from './vender'

const expect = comprobar.configure({ timeout: 20_000 })

test.use({ surtida: true })

const historial = (page: Page) => page.getByPlaceholder('Buscar cliente, folio')
/**
 * The same text may stand in several places at once, and a locator that matches more than one
 * element would make the expectation throw; hence the first.
 */
const aviso = (page: Page, texto: string | RegExp) => expect(page.getByText(texto).first()).toBeVisible()

/**
 * Adds a line that is not in the catalogue to the open ticket. The concept is typed as given but
 * looked for in capitals: 'Afinar motor' has to appear as 'AFINAR MOTOR'. Waiting for that line
 * keeps the caller from charging before it is there.
 */
async function anotar(teclado: Teclado, page: Page, concepto: string, precio: string) {
  await teclado.pulsar('F10')
  await expect(page.getByLabel('Concepto / descripción')).toBeFocused()
  await teclado.escribir(concepto)
  await teclado.ir('Precio unitario')
  await teclado.escribir(precio)
  await teclado.pulsar('Enter')
  await expect(page.getByRole('listitem').filter({ hasText: concepto.toUpperCase() })).toBeVisible()
}

/**
 * Enter is pressed only once the dialog is up; sooner it would go to the ticket behind it.
 */
async function cobrar(page: Page, teclado: Teclado) {
  await expect(page.getByRole('dialog', { name: 'VENTA DE CONTADO' })).toBeVisible()
  await teclado.pulsar('Enter')
}

/** What the menu of the topmost document offers. */
async function pedir(page: Page, accion: string) {
  await page
    .getByRole('button', { name: /^Más de/ })
    .first()
    .click()
  // The menu taken is that of the first document on the page, so callers first wait until their
  // search has brought the right one to the top.
  await page.getByRole('menuitem', { name: accion }).click()
}

test('a quote becomes a sale once, a credit sale is paid in two parts, and one is cancelled', async ({
  page,
  teclado,
}) => {
  test.slow()
  await expect(page.locator('[data-lugar]').first()).toBeVisible()
  await teclado.pulsar('Control+4')
  await expect(page.getByPlaceholder(/Buscar (artículo|pieza)/)).toBeFocused()
  await anotar(teclado, page, 'Afinar motor', '850')
  await page.getByRole('button', { name: 'Más del documento' }).click()
  await page.getByRole('button', { name: 'Guardar cot y abrir PDF' }).click()
  await expect(page.getByRole('img', { name: /AFINAR MOTOR/ })).toBeVisible()
  await teclado.pulsar('Escape')

  await teclado.pulsar('Control+2')
  await expect(historial(page)).toBeFocused()
  await teclado.escribir('afinar')
  // Waiting for exactly one hit makes sure that the first menu on the page belongs to this quote
  // and not to a row that the search is about to remove.
  await expect(page.getByText('1 documento', { exact: true })).toBeVisible()
  await pedir(page, 'Retomar cotización (completa)')
  await expect(page.getByRole('button', { name: 'Actualizar Cotizacion', exact: true })).toBeVisible()
  await teclado.pulsar('F2')
  await cobrar(page, teclado)
  // 850 plus 16 % VAT: 850 × 1.16 = 986.
  await aviso(page, 'recibido $986.00')

  // What is a sale by now can't be one again.
  await teclado.pulsar('Control+2')
  await expect(page.getByText('1 documento', { exact: true })).toBeVisible()
  await page
    .getByRole('button', { name: /^Más de/ })
    .first()
    .click()
  // The menu must be seen open first. Otherwise the check for absence that follows would pass
  // simply because nothing is there yet.
  await expect(page.getByRole('menuitem', { name: 'Cancelar venta' })).toBeVisible()
  await expect(page.getByRole('menuitem', { name: /Retomar cotización/ })).toHaveCount(0)
  await teclado.pulsar('Escape')

  await teclado.pulsar('Control+4')
  await expect(page.getByPlaceholder(/Buscar (artículo|pieza)/)).toBeFocused()
  // Another name takes the place of the first one.
  await teclado.pulsar('F6')
  await teclado.escribir('Don Beto')
  await teclado.pulsar('F3', 'F6')
  await teclado.escribir('Nadie')
  // Escape drops what was being typed, so the field has to show Don Beto again and not Nadie.
  await teclado.pulsar('Escape')
  await expect(page.getByPlaceholder(/Buscar (artículo|pieza)/)).toBeFocused()
  await expect(page.getByLabel('Cliente (alias)')).toHaveValue('Don Beto')
  await anotarCliente(page, teclado, 'Doña Lupe')
  await teclado.ir('Crédito otorgado')
  // Enough credit for the sale below, which comes to 1,160 with VAT.
  await teclado.escribir('5000')
  await teclado.pulsar('F2')
  await expect(page.getByRole('button', { name: 'Credito', exact: true })).toBeVisible()
  // Chosen by mistake: whoever corrects it at once still writes in the field of the name.
  await teclado.pulsar('F6')
  await teclado.escribir('Doña')
  await expect(page.getByRole('option', { name: /DOÑA LUPE/ })).toBeVisible()
  await teclado.pulsar('Enter', 'F6')
  // A late change of focus would slip past an expectation that is met at once, so it gets time to
  // happen before the field is looked at.
  await page.waitForTimeout(300)
  await expect(page.getByLabel('Cliente (alias)')).toBeFocused()
  await teclado.pulsar('Escape')
  await page.getByRole('button', { name: 'Credito', exact: true }).click()
  await anotar(teclado, page, 'Cambio de balatas', '1000')
  // On a phone what was charged comes into sight, however far down the ticket was read.
  await page.setViewportSize({ width: 390, height: 600 })
  // The page is being laid out anew.
  await expect(() =>
    page.getByRole('button', { name: 'Generar Cotizacion' }).scrollIntoViewIfNeeded({ timeout: 2000 }),
  ).toPass()
  await teclado.pulsar('F2')
  await expect(page.getByRole('dialog', { name: 'VENTA DE CREDITO' })).toBeVisible()
  await teclado.pulsar('Enter')
  const papeles = page.getByRole('dialog', { name: 'Comprobante de compra a crédito' })
  await expect(papeles).toBeVisible()
  await teclado.pulsar('1')
  await expect(page.getByRole('heading', { name: /^ticket_.+\.pdf$/ })).toBeVisible()
  // A single Escape has to be enough to leave the dialog of the receipts gone as well.
  await teclado.pulsar('Escape')
  await expect(papeles).toHaveCount(0)
  await expect(page.getByText('A crédito', { exact: true })).toBeInViewport()
  // Back to a wide window for the rest of the test.
  await page.setViewportSize({ width: 1280, height: 800 })

  await ir(page, '/cobranza')
  await expect(page.getByPlaceholder('Buscar cliente o folio')).toBeFocused()
  await teclado.escribir('lupe')
  await expect(page.getByText('1 cliente', { exact: true })).toBeVisible()
  await teclado.pulsar('Enter')
  await expect(page.getByLabel('Monto abono')).toBeFocused()
  // Pressed once too often it doesn't lead to the discount.
  await teclado.pulsar('Enter')
  await teclado.escribir('100')
  await teclado.pulsar('Enter')
  await aviso(page, 'Abono registrado: $100.00')
  // What comes in next is no discount.
  await expect(page.getByLabel('Monto abono')).toBeFocused()
  // More than is owed. The sale was 1,000 × 1.16 = 1,160, and after the first 100 there remain
  // 1,060, which the refusal has to name.
  await teclado.escribir('6000')
  await teclado.pulsar('F2')
  await expect(page.getByText('Esta venta sólo debe $1,060.00')).toBeVisible()
  // What was refused is typed anew, not on.
  await teclado.escribir('60')
  // F2 twice in a row must count once: 1,060 − 60 = 1,000 is what the next button offers, while a
  // payment taken twice would leave 940.
  await teclado.pulsar('F2', 'F2')
  await aviso(page, 'Abono registrado: $60.00')
  await expect(page.getByRole('button', { name: 'Liquidar $1,000.00' })).toBeVisible()
  await page.getByRole('button', { name: 'Liquidar $1,000.00' }).click()
  await page.getByText('Transferencia', { exact: true }).click()
  await teclado.pulsar('F2')
  // The payments of 100, 60 and 1,000 make three movements and add up to the 1,160 that the
  // history shows below.
  await expect(page.getByText('3 movimientos')).toBeVisible()
  await expect(page.getByLabel('Monto abono')).toHaveCount(0)
  // Nobody owes any more, and what was paid is still found.
  await ir(page, '/cobranza')
  await page.getByRole('button', { name: 'Historial de abonos' }).click()
  await expect(page.getByText('Cobrado $1,160.00')).toBeVisible()
  await teclado.pulsar('Escape')

  await teclado.pulsar('Control+2')
  await teclado.escribir('lupe')
  // The menu of the first row is opened next, so the search must have settled on her sale;
  // otherwise another one would be cancelled.
  await expect(page.getByRole('row').first()).toContainText('DOÑA LUPE')
  await pedir(page, 'Cancelar venta')
  const pregunta = page.getByRole('dialog', { name: 'Cancelar venta' })
  await expect(pregunta).toContainText('Tiene $1,160.00 en abonos')
  await pregunta.getByRole('button', { name: 'Sí, cancelar' }).click()
  await aviso(page, 'Venta cancelada; stock y deuda actualizados')
  await expect(page.getByRole('row').first()).toContainText('Cancelada')
  await page.getByText('DOÑA LUPE').first().click()
  await expect(page.getByRole('dialog', { name: /^Venta / })).toContainText('CAMBIO DE BALATAS')
})

// The sale made at the start brings up the notice about the unprinted ticket. Changing pages only
// changes the hash, so the document isn't loaded anew and the same notice can be measured on four
// pages, each at two widths.
test('a notice leaves the search and what stands under it in sight', async ({ page, teclado }) => {
  await expect(page.locator('[data-lugar]').first()).toBeVisible()
  await vender(page, teclado)
  const banda = page.getByRole('status').filter({ hasText: 'Ticket sin imprimir' })
  // Under the mouse it stays.
  await banda.getByText('Ticket sin imprimir').hover()
  for (const width of [1280, 390]) {
    await page.setViewportSize({ width, height: 800 })
    for (const ruta of ['/crear-venta', '/historial-ventas', '/listar-articulos', '/listar-clientes']) {
      await ir(page, ruta)
      const buscador = page.locator('[data-control=buscador]:visible').first()
      await expect(buscador).toBeVisible()
      // Over the header of a wide page, and over the tabs at the foot of a phone.
      const separados = async () => {
        // The notice passes when its lower edge lies above the upper edge of the search field: one
        // that starts at 10 and is 40 high ends at 50 and clears a field at 60. On the narrow
        // window it may instead start below 700 of the 800 pixels.
        const [aviso, campo] = await Promise.all([
          banda.locator('> div').boundingBox(),
          buscador.boundingBox(),
        ])
        return aviso!.y + aviso!.height < campo!.y || (width < 500 && aviso!.y > 700)
      }
      // Measured again and again until it holds, because the layout may still be moving after a
      // change of page or width. The message tells which page and width failed.
      await expect.poll(separados, `${ruta}, ${width}`).toBe(true)
    }
  }
})

test('joined notes stand before whoever joined them, however far below they were', async ({ page }) => {
  await ir(page, '/historial-ventas')
  await page.getByText('Crédito pendiente').first().click()
  await page.getByRole('button', { name: /^Unir/ }).first().click()
  // The locator is looked up anew at each use, so first and last are taken from the rows as they
  // stand at that moment. They are picked for being as far apart as this customer's rows allow.
  const suyas = page.getByRole('row').filter({ hasText: 'Patricia Reyes García' })
  await suyas.first().getByText('Patricia Reyes García').click()
  await suyas.last().getByText('Patricia Reyes García').click()
  await expect(page.getByText('2 documentos', { exact: true })).toBeVisible()
  // The exact name tells this button from others that merely begin with the same word; the dialog
  // that follows has a confirming button of its own.
  await page.getByRole('button', { name: 'Unir', exact: true }).click()
  await page.getByRole('dialog', { name: 'Unir ventas' }).getByRole('button', { name: 'Unir' }).click()
  const unida = page.getByRole('dialog', { name: /^Venta / })
  await unida.getByRole('button', { name: 'Cerrar' }).last().click()
  await expect(unida).toHaveCount(0)
  // Nothing here scrolls the list, so the page itself must have brought the joined sale into
  // sight.
  await expect(page.getByRole('row').filter({ hasText: 'UNIÓN DE VENTAS' })).toBeInViewport()
})

test('put in the order of their folios, sales tell their day themselves', async ({ page }) => {
  await ir(page, '/historial-ventas')
  const fila = page.getByRole('row').filter({ hasText: 'V-000150' })
  // Folio, dot, then a date of two, two and four digits. The same pattern serves both checks: it
  // must be missing in the first order and present once sorted by folio.
  const dia = /V-000150 · \d\d\/\d\d\/\d{4} /
  await expect(fila).toBeVisible()
  await expect(fila).not.toContainText(dia)
  await page.getByText('Más recientes').click()
  await page.getByText('Por folio').click()
  await expect(fila).toContainText(dia)
})
