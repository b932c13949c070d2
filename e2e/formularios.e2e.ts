/*
 * Checks that forms keep what was typed, lead the focus on and let nothing stray into a text. The
 * first test restarts the shop in the middle of an edit and expects the draft back, then goes
 * through the ways of leaving. The second follows Enter and the calendar. The others work on an
 * article's description in the `.ql-editor` element, where scanned codes, pasted content, links
 * and pictures each have to end up in the right place.
 */
import { expect as comprobar, test } from './prueba'
import { ir } from './vender'

const expect = comprobar.configure({ timeout: 20_000 })

test('what is typed into a form outlives a restart, and leaving it asks first', async ({
  page,
  teclado,
  tienda,
}) => {
  await expect(page.locator('header').first()).toBeVisible()
  await ir(page, '/datos-empresa')
  const nombre = page.getByLabel('Nombre del negocio')
  await teclado.ir('Nombre del negocio')
  // What is typed next replaces the old name instead of being added to it.
  await teclado.pulsar('Control+a')
  await teclado.escribir('La Esquina')
  // No hand is at the switch while the other still types.
  await page.waitForTimeout(500)
  await tienda.reiniciar()
  await page.goto(tienda.direccion)
  await expect(page.locator('header').first()).toBeVisible()
  await ir(page, '/datos-empresa')
  // The power may go out between two keys.
  await expect(nombre).toHaveValue(/^La E/)
  await expect(page.getByText('Sigues donde te quedaste')).toBeVisible()

  await teclado.pulsar('Escape')
  // The focus lies on the choice that loses nothing, so a hasty Escape and Enter leads back into
  // the form with the text still there.
  await expect(page.getByRole('button', { name: 'Seguir editando', exact: true })).toBeFocused()
  await teclado.pulsar('Enter')
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await expect(nombre).toHaveValue(/^La E/)

  await teclado.pulsar('Escape')
  // This drops the draft as well: opened again, the form shows the stored name.
  await page.getByRole('button', { name: 'Salir sin guardar', exact: true }).click()
  await expect(nombre).toHaveCount(0)
  await ir(page, '/datos-empresa')
  await expect(nombre).toHaveValue('Mi negocio')
  // Nothing has been changed this time, so Escape leaves without a question.
  await teclado.pulsar('Escape')
  await expect(nombre).toHaveCount(0)

  // Whoever saves on his way out is out.
  await ir(page, '/datos-empresa')
  await nombre.fill('La Esquina')
  await teclado.pulsar('Escape')
  // Looked up inside the dialog, so that a button of the same name in the form can't be meant.
  await page.getByRole('dialog').getByRole('button', { name: 'Guardar', exact: true }).click()
  await expect(page.getByText('Datos guardados correctamente')).toBeVisible()
  await expect(nombre).toHaveCount(0)
})

test('Enter leads through all fields of a form, a chosen day among them', async ({ page, teclado }) => {
  await ir(page, '/ingreso-mercancia')
  await page.getByLabel('Referencia').focus()
  await teclado.pulsar('Enter')
  await expect(page.getByLabel('Fecha', { exact: true })).toBeFocused()
  await teclado.pulsar('Enter')
  await expect(page.getByLabel('Observaciones')).toBeFocused()
  // Whoever clicks twice or three times on its arrow has the calendar, too.
  const { x, y, width } = (await page.getByLabel('Fecha', { exact: true }).boundingBox())!
  // The arrow lies to the right of the field, outside its box. With a field at x 100 and 200 wide,
  // the pointer goes to 312.
  await page.mouse.move(x + width + 12, y + 20)
  // `clickCount` reaches the page as the event's `detail`, so it sees a single, a double and a
  // triple click on the same spot.
  for (const clickCount of [1, 2, 3]) {
    await page.mouse.down({ clickCount })
    await page.mouse.up({ clickCount })
    await page.waitForTimeout(150)
  }
  // A calendar that closes again with a delay would still pass if it were looked at right away.
  await page.waitForTimeout(500)
  await expect(page.getByRole('dialog', { name: 'Fecha' })).toBeVisible()
  await page.mouse.click(5, 5)
  await expect(page.getByRole('dialog')).toHaveCount(0)
})

test('a code that is scanned while somebody writes the description is no part of it', async ({
  page,
  teclado,
}) => {
  await expect(page.locator('header').first()).toBeVisible()
  await ir(page, '/agregar-articulo')
  await page.getByRole('button', { name: 'Escribir descripción' }).click()
  const texto = page.locator('.ql-editor')
  await expect(texto).toBeFocused()
  await teclado.escribir('Jugo de 1 litro')
  await teclado.escanear('7501055300099')
  // The code has to arrive in its field first. Checked the other way round, the text could pass
  // before the scan was dealt with.
  await expect(page.getByLabel('Código de barras', { exact: true })).toHaveValue('7501055300099')
  await expect(texto).toHaveText('Jugo de 1 litro')
})

test('a formatted text takes the place of the marked one, typing goes on behind it, and a row is a line', async ({
  page,
}) => {
  await expect(page.locator('header').first()).toBeVisible()
  await ir(page, '/agregar-articulo')
  await page.getByRole('button', { name: 'Escribir descripción' }).click()
  const texto = page.locator('.ql-editor')
  await texto.fill('Lo de antes')
  await texto.press('Control+a')
  // The machine's own clipboard belongs to all browsers that run at once.
  await page.evaluate(() => {
    const html = new Blob(['<p>Tuerca <b>M8</b></p>'], { type: 'text/html' })
    navigator.clipboard.read = async () => [new ClipboardItem({ 'text/html': html })]
  })
  await page.getByRole('button', { name: /^Pegar con formato/ }).click()
  await expect(texto.getByText('M8')).toBeVisible()
  // Nothing is clicked in between, so the word lands where the paste has left the cursor: right
  // behind M8.
  await page.keyboard.type('galvanizada')
  await expect(texto).toHaveText('Tuerca M8galvanizada')
  await texto.evaluate(editor => {
    // The browser inserts nothing for an event made by a script. What appears comes from the
    // editor's own handler, which gets its content from this `DataTransfer`.
    const clipboardData = new DataTransfer()
    clipboardData.setData('text/html', '<table><tr><td>Alto</td><td>10 cm</td></tr></table>')
    editor.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }))
  })
  // The two cells become one line with a space between them, and it goes on in the paragraph where
  // the cursor was.
  await expect(texto.locator('p').last()).toHaveText('galvanizadaAlto 10 cm')
})

test('the address of a link is changed and taken away with the cursor in it', async ({ page }) => {
  await expect(page.locator('header').first()).toBeVisible()
  await ir(page, '/agregar-articulo')
  await page.getByRole('button', { name: 'Escribir descripción' }).click()
  const texto = page.locator('.ql-editor')
  // The editor's code is still on its way.
  await page.keyboard.type('Ver el manual')
  await expect(texto).toHaveText('Ver el manual')
  await texto.press('Control+a')
  // Works on the selection or on the link around the cursor; an empty address takes the link away.
  // It waits for the dialog to go, so that the next key reaches the editor.
  const enlazar = async (direccion: string) => {
    await page.getByRole('button', { name: 'Enlace' }).click()
    await page.getByRole('dialog', { name: 'Enlace' }).getByRole('textbox').fill(direccion)
    await page.keyboard.press('Enter')
    await expect(page.getByRole('dialog')).toHaveCount(0)
  }
  await enlazar('https://ejemplo.mx/1')
  // Both keys undo the selection and leave the cursor behind the first letter. The second address
  // must still apply to the whole link, not to one character.
  await texto.press('Home')
  await texto.press('ArrowRight')
  await enlazar('https://ejemplo.mx/2')
  await expect(texto.locator('a[href="https://ejemplo.mx/2"]')).toHaveText('Ver el manual')
  await enlazar('')
  await expect(texto.locator('a')).toHaveCount(0)
  await expect(texto).toHaveText('Ver el manual')
})

test('a photo in a description is cut and pasted to another place', async ({ page }) => {
  await expect(page.locator('header').first()).toBeVisible()
  await ir(page, '/agregar-articulo')
  await page.getByRole('button', { name: 'Escribir descripción' }).click()
  const texto = page.locator('.ql-editor')
  await expect(texto).toBeFocused()
  // The wait begins before the click, or the event could be over before anybody listens.
  const eleccion = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: 'Imagen', exact: true }).click()
  const buffer = Buffer.from('R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7', 'base64')
  await (await eleccion).setFiles({ name: 'foto.gif', mimeType: 'image/gif', buffer })
  const foto = texto.locator('img[src]')
  await expect(foto).toHaveCount(1)
  await texto.press('Control+a')
  // The handle keeps this object in the page. Cut and paste share one `DataTransfer` that way:
  // what the first writes into it, the second reads.
  const conLoCopiado = await page.evaluateHandle(() => ({
    clipboardData: new DataTransfer(),
    bubbles: true,
    cancelable: true,
  }))
  const hacer = (que: 'cut' | 'paste') =>
    texto.evaluate((editor, [que, con]) => editor.dispatchEvent(new ClipboardEvent(que, con)), [
      que,
      conLoCopiado,
    ] as const)
  await hacer('cut')
  // The picture must be gone before it is pasted, or the count at the end could be met by the old
  // one.
  await expect(foto).toHaveCount(0)
  await hacer('paste')
  // Kept like one that was picked, and no part of the text itself.
  await expect(texto.locator('img[data-ruta^="media/productos/"]')).toHaveCount(1)
})

test('a description that loses its formats keeps its pictures', async ({ page }) => {
  await expect(page.locator('header').first()).toBeVisible()
  await ir(page, '/agregar-articulo')
  await page.getByRole('button', { name: 'Escribir descripción' }).click()
  await page.getByRole('tab', { name: 'HTML' }).click()
  const imagen = 'data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7'
  // The picture sits inside a list item, so taking the list away has to lift it out along with its
  // text.
  await page
    .getByRole('textbox', { name: 'Descripción en HTML' })
    .fill(`<h2>Así <b>queda</b></h2><ul><li>Foto <img src="${imagen}"></li></ul>`)
  await page.getByRole('tab', { name: 'Visual' }).click()
  const texto = page.locator('.ql-editor')
  await texto.press('Control+a')
  await page.getByRole('button', { name: 'Quitar formato' }).click()
  await expect(texto.locator('h2, strong, li')).toHaveCount(0)
  // Given a list, `toHaveText` wants exactly these paragraphs in this order. An empty one left
  // over from the list would fail.
  await expect(texto.locator('p')).toHaveText(['Así queda', 'Foto'])
  await expect(texto.locator('img')).toHaveCount(1)
})
