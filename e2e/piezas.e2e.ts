/*
 * Tries the building blocks of the pages on their own, in the sample groups that `abrir` from
 * `./espejo` opens by name. The first tests run axe over each group in two looks; the rest use one
 * block each the way a person would, mostly by keyboard: list, table, drop-down, money field,
 * pictures and map. Each test opens the group it needs, so none relies on what another left
 * behind.
 */
import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import type { AxeResults } from 'axe-core'
import { expect, test } from './espejo'

// One build of the page serves all of these.
test.describe.configure({ mode: 'default' })

const AXE = readFileSync(createRequire(import.meta.url).resolve('axe-core/axe.min.js'), 'utf8')

for (const grupo of [
  'botones',
  'campos',
  'clientes',
  'listas',
  'tablas',
  'imagenes',
  'textos',
  'dialogos',
  'mapas',
]) {
  test(`${grupo}: everything has a name and enough contrast, by day and by night`, async ({
    page,
    abrir,
  }) => {
    // Two rounds cover both themes and both widths, with day on the wide screen and night on the
    // narrow one.
    for (const [tema, width] of [
      ['claro', 1280],
      ['oscuro', 390],
    ] as const) {
      await page.setViewportSize({ width, height: 900 })
      await abrir(`${grupo}&tema=${tema}`)
      // Injected in each round, because a page load drops what was put into the window before.
      await page.evaluate(AXE)
      // As a string the call needs no type for the global `axe`, and `evaluate` waits for the
      // promise it returns.
      const { violations } = await page.evaluate<AxeResults>(
        'axe.run({ runOnly: ["wcag2a", "wcag2aa", "wcag21aa", "wcag22aa"] })',
      )
      const faltas = violations.flatMap(({ id, nodes }) =>
        nodes.map(({ target, failureSummary }) => `${id} ${target}: ${failureSummary}`),
      )
      expect(faltas, `${tema} ${width}`).toEqual([])
    }
  })
}

test('a list of 50,000 is walked with the arrow keys, and the search field guides it', async ({
  page,
  abrir,
}) => {
  await abrir('listas')
  // Matches whichever cell has the focus at the moment of asking, so one locator follows the whole
  // walk.
  const actual = page.locator('[role=gridcell]:focus')
  const buscador = page.getByPlaceholder('Buscar artículo')
  await buscador.press('Tab')
  await expect(actual).toHaveAccessibleName('Tornillo 1/4 1')
  await page.keyboard.press('End')
  await expect(actual).toHaveAccessibleName('Aceite 10 mm 50000')
  // Having the focus isn't enough: the list must also have scrolled its 50,000th element into
  // view.
  await expect(actual).toBeInViewport()
  await page.keyboard.press('Home')
  await page.keyboard.press('ArrowRight')
  await expect(actual).toHaveAccessibleName('Martillo grande 2')
  // The controls of the current element are the next stops, then the list is over.
  await page.keyboard.press('Tab')
  // Counted from zero, so this is the button of the second element, where the arrow key has just
  // led.
  const compartir = page.getByRole('button', { name: 'Compartir' }).nth(1)
  await expect(compartir).toBeFocused()
  await page.keyboard.press('Tab')
  await expect(page.getByRole('button', { name: 'Al carrito' }).nth(1)).toBeFocused()
  await page.keyboard.press('Tab')
  await expect(page.locator('[role=grid] :focus')).toHaveCount(0)
  // From the second element's first button, one Shift+Tab should lead back to its cell and the
  // next one out of the list, not through the buttons of the first element.
  await compartir.focus()
  await page.keyboard.press('Shift+Tab')
  await page.keyboard.press('Shift+Tab')
  await expect(page.getByRole('button', { name: 'Compartir' }).first()).not.toBeFocused()

  // The arrow and Enter are pressed in the field and act on the list, while the cursor stays where
  // one types.
  await buscador.fill('martillo 1')
  await buscador.press('ArrowDown')
  await buscador.press('Enter')
  await expect(page.getByText('Martillo 1/4 11').last()).toBeVisible()
  await expect(buscador).toBeFocused()
  await buscador.press('Escape')
  await expect(buscador).toHaveValue('')
})

test('a table marks rows from one to the other', async ({ page, abrir }) => {
  await abrir('tablas')
  const tabla = page.getByRole('grid', { name: 'Artículos' })
  const marcadas = tabla.locator('[role=row][aria-selected=true]')
  await tabla.getByRole('row', { name: 'Tornillo 1/4 1', exact: true }).focus()
  await page.keyboard.press(' ')
  // The arrows only move on, from row 1 to row 5. Shift and space then mark everything from the
  // row marked first: 1 to 5, five rows.
  for (let n = 0; n < 4; n++) await page.keyboard.press('ArrowDown')
  await page.keyboard.press('Shift+ ')
  await expect(marcadas).toHaveCount(5)
})

test('a drop-down of thousands finds what is typed', async ({ page, abrir }) => {
  await abrir('campos')
  const campo = page.getByRole('combobox', { name: 'Artículo (20,000)' })
  await campo.focus()
  // Typed without its accent, "jabon" still has to find "Jabón".
  await page.keyboard.type('jabon 99')
  await page.keyboard.press('Enter')
  await expect(campo).toHaveText(/Jabón chico 99/)
  await expect(campo).toBeFocused()
})

test('a drop-down as narrow as its field shows its options whole', async ({ page, abrir }) => {
  await abrir('campos')
  await page.getByRole('combobox', { name: 'País' }).first().click()
  // A ratio of 1 asks for the whole option; one cut off at the edge of the screen fails.
  await expect(page.getByRole('option', { name: 'MX' })).toBeInViewport({ ratio: 1 })
})

test('a money field takes a comma and a paste from anywhere', async ({ page, abrir }) => {
  await abrir('campos')
  const precio = page.getByLabel('Precio', { exact: true })
  await precio.click()
  await page.keyboard.type('12,5')
  await precio.press('Tab')
  // The amount is put into shape on leaving the field: the comma becomes a point and the second
  // decimal is filled in.
  await expect(precio).toHaveValue('12.50')
  // What stood there is marked, so that typing replaces it.
  await page.keyboard.press('Shift+Tab')
  await page.keyboard.type('7')
  // The field still has the cursor, so it reads 7 and not 7.00.
  await expect(precio).toHaveValue('7')
})

test('HTML from outside can do nothing', async ({ page, abrir }) => {
  await abrir('textos')
  const escrito = page.getByLabel('Texto de fuera')
  // A function, since the markup has to be read again after each `fill`.
  const html = () => page.locator('[data-prueba=html] > div').innerHTML()
  // Each pair holds what goes in and what may be left. Text and harmless tags stay, while
  // handlers, scripts, forms and drawings go. In the fourth pair a space, mixed case and an
  // encoded line feed hide the scheme, which browsers would still read as `javascript:`. A picture
  // keeps its path in `data-ruta` instead of `src`, so the browser doesn't fetch it by itself.
  for (const [sucio, limpio] of [
    ['<p onclick="x()">Hola</p>', '<p>Hola</p>'],
    ['<p>a</p><script>x()</script>', '<p>a</p>'],
    ['<a href="javascript:x()">a</a>', '<a>a</a>'],
    ['<a href=" JaVa&#x0A;script:x()">a</a>', '<a>a</a>'],
    ['<a href="data:text/html,x">a</a>', '<a>a</a>'],
    ['<a href="https://x.mx">a</a>', '<a href="https://x.mx">a</a>'],
    ['<a href="tel:5512345678">a</a>', '<a href="tel:5512345678">a</a>'],
    ['<iframe src="https://x.mx"></iframe><b>b</b>', '<a href="https://x.mx">▶ Ver video</a><b>b</b>'],
    ['<iframe src="javascript:x()"></iframe><b>b</b>', '<b>b</b>'],
    ['<form action="https://x.mx"><input name="clave"></form><b>b</b>', '<b>b</b>'],
    ['<img src="foto.png" onerror="x()">', '<img alt="" data-ruta="foto.png">'],
    ['<b style="color: red; position: fixed">b</b>', '<b style="color: red">b</b>'],
    ['<svg onload="x()"><a xlink:href="javascript:x()">a</a></svg><i>i</i>', '<i>i</i>'],
  ] as const) {
    await escrito.fill(sucio)
    // Passing `sucio` as the message names the pair that failed.
    expect(await html(), sucio).toBe(limpio)
  }
})

test('the pictures of an article are turned, grown and left by keyboard', async ({ page, abrir }) => {
  await abrir('imagenes')
  await page.getByAltText('Imagen 1 de 3').click()
  const visor = page.getByRole('dialog', { name: 'Martillo de uña' })
  await expect(visor).toContainText('Imagen 1 de 3')
  await page.keyboard.press('ArrowRight')
  await expect(visor).toContainText('Imagen 2 de 3')
  // Looks for the scale in the inline style: one press of + has to lead to exactly 1.4.
  const crecida = visor.locator('[style*="scale(1.4)"]')
  await page.keyboard.press('+')
  await expect(crecida).toBeVisible()
  // Zoomed, the arrow moves the picture.
  await page.keyboard.press('ArrowRight')
  await expect(visor).toContainText('Imagen 2 de 3')
  // Back at its normal size, the picture gives the arrow its first meaning again, and the next
  // press leads from 2 to 3.
  await page.keyboard.press('0')
  await expect(crecida).toHaveCount(0)
  await page.keyboard.press('ArrowRight')
  await expect(visor).toContainText('Imagen 3 de 3')
  await page.keyboard.press('Escape')
  await expect(visor).toHaveCount(0)
})

test('a place is chosen on the map with the keyboard alone, small and large', async ({ page, abrir }) => {
  await page.context().grantPermissions(['geolocation'])
  // Set before the group opens, so that the button finds an answer waiting.
  await page.context().setGeolocation({ latitude: 20.5888, longitude: -100.3899 })
  await abrir('mapas')
  const campo = page.getByRole('group', { name: 'Ubicación destino' })
  await campo.getByRole('button', { name: 'Mi ubicación' }).press('Enter')
  await expect(campo.getByText('Mi ubicación · 20.58880, -100.38990')).toBeVisible()
  await campo.getByRole('application').focus()
  await page.keyboard.press('ArrowRight')
  // The arrow moves the place east, so the longitude gets less negative: -100.38500 passes,
  // -100.39100 doesn't. The pattern starts at the number, so the words "Mi ubicación" must be gone
  // as well.
  await expect(campo.getByText(/^20\.588\d\d, -100\.3[78]\d+$/)).toBeVisible()

  await campo.getByRole('button', { name: 'Ampliar mapa' }).press('Enter')
  const grande = page.getByRole('dialog', { name: 'Ubicación destino' })
  const buscador = grande.getByRole('textbox', { name: 'Buscar lugar' })
  // Coordinates are accepted in place of a name, and shown with five decimals.
  await buscador.fill('19.5, -99.5')
  await buscador.press('Enter')
  await expect(grande.getByText('19.50000, -99.50000')).toBeVisible()
  await grande.getByRole('button', { name: 'Listo' }).press('Enter')
  await expect(grande).toBeHidden()
  // What was chosen on the large map has to arrive in the small field once the dialog closes.
  await expect(campo.getByText('19.50000, -99.50000')).toBeVisible()
  await campo.getByRole('button', { name: 'Quitar' }).press('Enter')
  await expect(campo.getByText(/^Sin destino/)).toBeVisible()
})
