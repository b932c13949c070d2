/*
 * Walks through the pages listed in `./paginas` and looks for what would get in a person's way:
 * poor contrast, content wider than the screen, tabs under a notice, no way out by keyboard, or a
 * record called missing too early. The long walks gather their findings in `faltas` and compare
 * the list with an empty one at the end, so one run names all failing pages instead of stopping at
 * the first. `abrir` lets a page come to rest before it is measured.
 */
import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import type { AxeResults } from 'axe-core'
import { convertirEnPatio } from './convertirEnPatio'
import { abrir, paginas, paginasDePatio } from './paginas'
import { expect, test } from './prueba'
import { ejemplos } from './surtir'
import { AVISO, dejarAviso, tapados } from './tapados'
import { ir } from './vender'

const REGLAS = {
  runOnly: ['wcag2a', 'wcag2aa', 'wcag21aa', 'wcag22aa'],
  // The browser itself lets the keyboard into a region that scrolls and holds no control.
  rules: { 'scrollable-region-focusable': { enabled: false } },
}
/** On a phone a notice stands over them, and hands on what is meant for them. */
const PESTANAS = 'nav[aria-label=Secciones]'
/**
 * Kept as source text because it has to run inside the page, not in Node. `createRequire` supplies
 * the `resolve` that an ES module lacks.
 */
const AXE = readFileSync(createRequire(import.meta.url).resolve('axe-core/axe.min.js'), 'utf8')

test.use({ surtida: true })
// Each goes through all pages there are.
test.describe.configure({ timeout: 900_000 })

for (const [colorScheme, width, height] of [
  ['light', 1280, 800],
  ['dark', 1280, 800],
  ['light', 820, 1180],
  ['dark', 820, 1180],
  ['light', 390, 844],
  ['dark', 390, 844],
] as const)
  test.describe(`${width} px, ${colorScheme}`, () => {
    // Below 980 px the browser has a touch screen: 820 and 390 get one, 1280 doesn't.
    test.use({ colorScheme, viewport: { width, height }, hasTouch: width < 980 })
    test('every page stands', async ({ page, tienda }) => {
      const faltas: string[] = []
      // By night all of a page can be seen; by day there is a notice on each of them.
      let conAviso = colorScheme === 'light'
      if (conAviso) await dejarAviso(page)
      for (const ruta of [...paginas, ...paginasDePatio]) {
        // The car park's pages come last because the shop is converted on reaching the first of
        // them, and the pages before need it as a shop. The page is then loaded afresh without a
        // notice, so that check is switched off. If `PAGINAS` leaves no car park page,
        // `paginasDePatio[0]` is undefined and nothing is converted.
        if (ruta === paginasDePatio[0]) {
          await convertirEnPatio(tienda)
          await page.goto(tienda.direccion)
          conAviso = false
        }
        await abrir(page, ruta)
        // The notice gets 3 seconds to uncover what lies under it. A failure is caught and noted,
        // so that the walk goes on to the next page.
        if (conAviso)
          await expect
            .poll(() => tapados(page, AVISO, PESTANAS), { timeout: 3000 })
            .toEqual([])
            .catch(async () => faltas.push(`${ruta}: a notice over ${await tapados(page, AVISO, PESTANAS)}`))
        // A change of hash keeps the window and with it axe, while a full load drops it; hence the
        // look before injecting it again.
        if (!(await page.evaluate(() => 'axe' in window))) await page.evaluate(AXE)
        const [ancho, bajada, letra, { violations }] = await page.evaluate(async reglas => {
          const { axe } = window as unknown as { axe: { run(opciones: object): Promise<AxeResults> } }
          // A header that has no room for its buttons pushes the last one off the screen.
          const anchos = [...document.querySelectorAll('main, header .barra')].map(
            parte => parte.scrollWidth - parte.clientWidth,
          )
          // Above zero means that something sticks out: a `main` with 400 px of content in 390 px
          // of room gives 10. The largest excess stands for the page.
          const tope = Math.max(document.documentElement.scrollWidth - innerWidth, ...anchos)
          const faltas = await axe.run(reglas)
          // Without a `main` this is -Infinity, which is not above zero and so reports nothing.
          const bajada = Math.max(...[...document.querySelectorAll('main')].map(main => main.scrollTop))
          const campos = [...document.querySelectorAll('input, textarea, select, [contenteditable]')]
          // The smallest letter decides. A page without fields gives Infinity and passes the test
          // for 16 px.
          const letra = Math.min(...campos.map(campo => Number.parseFloat(getComputedStyle(campo).fontSize)))
          return [tope, bajada, letra, faltas] as const
        }, REGLAS)
        if (await page.getByText('tuvo un problema').count()) faltas.push(`${ruta}: it fails`)
        if (ancho > 0) faltas.push(`${ruta}: ${ancho} px wider than the screen`)
        if (bajada > 0) faltas.push(`${ruta}: opens ${bajada} px below its top`)
        if (width < 980 && letra < 16)
          faltas.push(`${ruta}: a field of ${letra} px, which makes an iPhone zoom`)
        // One entry for each broken rule: the first element serves as the example, and the number
        // in brackets says how many there are.
        for (const { id, nodes } of violations)
          faltas.push(`${ruta}: ${id} ${nodes[0]?.target} (${nodes.length}) ${nodes[0]?.failureSummary}`)
      }
      expect(faltas).toEqual([])
    })
  })

test.describe('on a phone', () => {
  test.use({ viewport: { width: 390, height: 844 }, hasTouch: true })
  test('a finger gets to a tab through the notice over it', async ({ page }) => {
    await dejarAviso(page)
    // Its words are kept to tell this notice from another one that may take its place.
    const dicho = await page.locator(AVISO).innerText()
    const { x, y, width, height } = (await page.locator(PESTANAS).getByText('Historial').boundingBox())!
    // Without this the test could pass with nothing in the way. The tap below goes to bare
    // coordinates because `locator.tap()` would wait for the tab to be uncovered.
    expect(await tapados(page, AVISO)).toContain('Historial')
    await page.touchscreen.tap(x + width / 2, y + height / 2)
    await expect(page.getByRole('heading', { name: 'Historial' })).toBeVisible()
    // At some hours of the day a reminder has waited behind it.
    await expect.poll(() => page.locator(AVISO).allInnerTexts()).not.toContain(dicho)
  })

  test('with letters half as large again, amounts and tabs are still on the screen', async ({ page }) => {
    await abrir(page, '/crear-venta')
    await page.getByPlaceholder(/Buscar/).fill('lenteja')
    await page.keyboard.press('Enter')
    // Larger letters are imitated by a smaller screen: 390 / 1.5 = 260, and 844 / 1.5 is about
    // 560.
    await page.setViewportSize({ width: 260, height: 560 })
    for (const boton of [/^Más opciones de /, 'Pendientes', /^Carrito/])
      await expect(page.getByRole('button', { name: boton })).toBeInViewport({ ratio: 1 })
    await abrir(page, '/configuracion-general')
    await expect(page.getByText('Oscuro', { exact: true })).toBeInViewport({ ratio: 1 })
  })

  test('a notice leaves the buttons of a window as large as a page free', async ({ page }) => {
    await dejarAviso(page)
    await ir(page, '/?tab=inicio')
    await page.locator('[data-etiqueta="Resumen de corte"]').click()
    await expect(page.getByRole('button', { name: 'Realizar corte' })).toBeVisible()
    await expect.poll(() => tapados(page, AVISO)).toEqual([])
  })
})

test('one gets into every page and out of it by keyboard', async ({ page, teclado }) => {
  const faltas: string[] = []
  // The home page is left out because each route's hash starts with `#/`, so the wait below could
  // never end for it.
  for (const ruta of paginas.filter(ruta => ruta !== '/')) {
    await abrir(page, ruta)
    await teclado.pulsar('Tab')
    const dentro = await page.evaluate(() => document.activeElement !== document.body)
    if (!dentro) faltas.push(`${ruta}: Tab finds nothing`)
    // Rejects if the address still starts with this route 6 seconds after Escape. It is tried
    // twice, so a page counts as a dead end after about 12 seconds.
    const salio = async () => {
      await teclado.pulsar('Escape')
      await page.waitForFunction(hash => !location.hash.startsWith(hash), `#${ruta}`, { timeout: 6000 })
    }
    // A half-done page asks first, or closes what is open on it.
    await salio()
      .catch(salio)
      .catch(() => faltas.push(`${ruta}: there is no way back`))
  }
  expect(faltas).toEqual([])
})

test('no page says of its record that it is gone while its list is still being read', async ({ page }) => {
  // Runs anew in each document that loads, before the page's own code, so even words that stand
  // there for a moment are caught.
  await page.addInitScript(() => {
    const dicho: string[] = []
    Object.assign(window, { dicho })
    new MutationObserver(() => {
      const perdido = /.{0,40}(ya no está|no disponible)/i.exec(document.body?.textContent ?? '')
      if (perdido) dicho.push(perdido[0])
    }).observe(document, { childList: true, subtree: true })
  })
  // The first start is over before the processor is slowed down.
  await page.locator('[data-lugar]').first().waitFor()
  const equipo = await page.context().newCDPSession(page)
  // Six times slower, the gap between the first drawing and the finished list grows wide enough to
  // be seen. This protocol session exists only in Chromium.
  await equipo.send('Emulation.setCPUThrottlingRate', { rate: 6 })
  const faltas: string[] = []
  for (const [ruta, id] of Object.entries(ejemplos)) {
    await ir(page, `${ruta}?id=${id}`)
    // Starts the page directly on the record, with no list read yet. It also empties `dicho`, so
    // what was noted for the previous route isn't counted here.
    await page.reload()
    await page.locator('h1').last().waitFor()
    await expect(page.getByText('Cargando…')).toHaveCount(0)
    const dicho = await page.evaluate(() => (window as unknown as { dicho: string[] }).dicho)
    if (dicho.length) faltas.push(`${ruta}: ${dicho[0]}`)
  }
  expect(faltas).toEqual([])
})
