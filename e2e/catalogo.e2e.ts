/*
 * Works the product list by keyboard, and by touch on a phone-sized page, against a shop that
 * starts with no products. Each test opens the list with abrirLista, which insists on an empty
 * catalogue, and then fills it with agregar, so the order of those two matters. The keyboard
 * helpers type into whatever has the focus, so many checks of focus or of an open dialog also
 * guard the typing that follows. Counts of grid cells then show what a search, a deletion or an
 * undo has left.
 */
import type { Locator, Page } from '@playwright/test'
import { expect, test } from './prueba'
import type { Teclado } from './Teclado'

async function abrirLista(page: Page, direccion: string) {
  // The app has to have drawn itself and reached its home route before the address is changed.
  // Just the origin of direccion is kept, so a path or query in it is dropped.
  await expect(page.locator('#raiz')).not.toBeEmpty()
  await expect(page).toHaveURL(/#\/$/, { timeout: 15_000 })
  await page.goto(`${new URL(direccion).origin}/#/listar-articulos`)
  await expect(page.getByText('Aún no hay artículos en el catálogo.')).toBeVisible()
}

async function agregar(page: Page, teclado: Teclado, nombre: string, codigo: string, precio: string) {
  await teclado.pulsar('F4')
  await expect(page.getByRole('dialog', { name: 'Agregar artículo' })).toBeVisible()
  // No field is chosen first: the dialog must open with the focus on the name, or the text would
  // land elsewhere.
  await teclado.escribir(nombre)
  // A scanner ends with Enter; the form goes on with the price. A second code takes the place of the first.
  for (const leido of ['7501000000000', codigo]) {
    await teclado.ir('Código de barras')
    await teclado.escribir(leido)
    await teclado.pulsar('Enter')
  }
  // Guards the next step: had Enter left the focus on the code, the price would be typed into it.
  expect(await teclado.enfocado()).toContain('Precio')
  await teclado.escribir(precio)
  await teclado.pulsar('Tab')
  // The field after the price takes the stock. Each product made here has 12 pieces, which the
  // question before a deletion repeats as "hay 12".
  await teclado.escribir('12')
  await teclado.pulsar('Enter')
  await expect(page.getByRole('dialog')).toHaveCount(0)
}

test('a product is added, found and looked at without a mouse', async ({ page, teclado, tienda }) => {
  await abrirLista(page, tienda.direccion)
  await agregar(page, teclado, 'Llave ajustable perico 1/2"', '7501055300075', '7')
  await agregar(page, teclado, 'Martillo de uña', '7501055300082', '120')

  await teclado.pulsar('F3')
  await teclado.escribir('perico 1/2')
  const productos = page.getByRole('grid', { name: 'Artículos' })
  // Of the two products just one has "perico 1/2" in its name, so the slash must be searched as
  // plain text.
  await expect(productos.getByRole('gridcell')).toHaveCount(1)
  // What was typed with VAT is what the customer pays.
  await expect(productos).toContainText('$7.00')

  await teclado.pulsar('ArrowDown')
  // Moving onto the cell is enough to fill the side panel; the Enter that follows opens the
  // product itself.
  await expect(page.getByRole('complementary')).toContainText('7501055300075')
  await teclado.pulsar('Enter')
  await expect(page.getByRole('button', { name: 'Agregar a venta' })).toBeVisible()
  await teclado.pulsar('Escape')
  // The list is as it was left.
  await expect(page.getByPlaceholder(/Buscar por título/)).toHaveValue('perico 1/2')
  await expect(productos.getByRole('gridcell')).toHaveCount(1)

  // What only has something like it begins the new product.
  await teclado.pulsar('F3')
  await teclado.escribir('martillo azul')
  await expect(productos).toContainText('Martillo de uña')
  await teclado.pulsar('F4')
  await expect(page.getByRole('dialog').getByLabel('Nombre')).toHaveValue('martillo azul')
})

test('what was marked by keyboard stays so in another search, is deleted, and comes back', async ({
  page,
  teclado,
  tienda,
}) => {
  await abrirLista(page, tienda.direccion)
  await agregar(page, teclado, 'Martillo de uña', '7501055300082', '120')
  await agregar(page, teclado, 'Pinza', '7501055300099', '80')
  const productos = page.getByRole('grid', { name: 'Artículos' }).getByRole('gridcell')
  const marcados = page.getByRole('toolbar', { name: 'Con los marcados' })

  // press focuses the button and sends the key, so marking begins without a click.
  await page.getByRole('button', { name: 'Marcar varios' }).press('Enter')
  await teclado.pulsar('F3')
  await teclado.escribir('martillo')
  await expect(productos).toHaveCount(1)
  // While marking is on, Enter marks the product under the focus, where in the test before it
  // opened it.
  await teclado.pulsar('ArrowDown', 'Enter')
  await expect(marcados).toContainText('1 artículo')
  // The first Escape is for the search, the next one for the marks, and none for the page.
  await teclado.pulsar('Escape')
  await expect(productos).toHaveCount(2)
  // Both products are listed again and the mark is still there: it belongs to the product, not to
  // the search that found it.
  await expect(marcados).toContainText('1 artículo')
  await marcados.getByRole('button', { name: 'Eliminar' }).press('Enter')
  await expect(page.getByText('Martillo de uña: hay 12')).toBeVisible()
  await teclado.pulsar('Enter')
  await expect(productos).toHaveCount(1)
  await page.getByRole('button', { name: 'Deshacer' }).click()
  await expect(productos).toHaveCount(2)

  await page.getByRole('button', { name: 'Marcar varios' }).press('Enter')
  // The search is empty this time, so one Escape is enough to end the marking; above, the first
  // one was spent on the text.
  await teclado.pulsar('F3', 'Escape')
  await expect(marcados).toHaveCount(0)
  await expect(productos).toHaveCount(2)
})

/** One finger from the left to the right. */
async function empujar(fila: Locator) {
  // The events are sent by hand because page.mouse would report a mouse, not a touch. boundingBox
  // gives null for a row that isn't shown, so the row must be visible.
  const { x, width } = (await fila.boundingBox())!
  const dedo = { pointerType: 'touch', isPrimary: true, clientY: 0 }
  await fila.dispatchEvent('pointerdown', { ...dedo, clientX: x + 10 })
  // A short move comes before the long one, as with a real finger. For a row 390 wide at x = 0 the
  // finger goes 10, 40, 195, with clientY unchanged so that the push is purely sideways.
  await fila.dispatchEvent('pointermove', { ...dedo, clientX: x + 40 })
  await fila.dispatchEvent('pointermove', { ...dedo, clientX: x + width / 2 })
  await fila.dispatchEvent('pointerup', { ...dedo, clientX: x + width / 2 })
}

test('on a phone a push fills the cart, a scan opens the product and an unknown code offers to add it', async ({
  page,
  teclado,
  tienda,
}) => {
  await page.setViewportSize({ width: 390, height: 844 })
  await abrirLista(page, tienda.direccion)
  await agregar(page, teclado, 'Refresco de cola 600 ml', '7501055300075', '18')

  // In this narrow layout a product is an article instead of a grid cell. The locator must match a
  // single element, so this works while the catalogue has one product.
  await empujar(page.getByRole('article'))
  await expect(page.getByTitle('En carrito')).toHaveText('1')

  const campo = page.getByPlaceholder(/Buscar por título/)
  await campo.click()
  await teclado.escribir('7501055300075')
  await teclado.pulsar('Enter')
  await expect(page.getByRole('heading', { name: 'Detalle de artículo' })).toBeVisible()
  await page.getByRole('button', { name: /Volver/ }).click()

  // Emptying the field also focuses it; without this the new digits could be joined to the code
  // searched before.
  await campo.fill('')
  await teclado.escribir('7509999999999')
  await teclado.pulsar('Enter')
  await page.getByRole('button', { name: 'Dar de alta' }).click()
  await expect(page.getByLabel('Código de barras')).toHaveValue('7509999999999')
})
