/*
 * Drives the program by its keys in a real browser and checks where the focus, the route and the
 * typed text end up. The tests start on the home screen and mostly wait for its bar of keys first,
 * since a key pressed before the screen listens would be lost. Two of them hold back the code of a
 * dialog on purpose, to type ahead of it. `letrasDe` reads from the page which letters press a
 * control, so no test depends on how they are given out.
 */
import type { Locator, Page } from '@playwright/test'
import { expect, test } from './prueba'
import { ir } from './vender'

/**
 * The route lives in the hash of the address, so the whole hash is compared and the host doesn't
 * matter.
 */
const enRuta = (page: Page, ruta: string) => expect(page).toHaveURL(url => url.hash === `#${ruta}`)
const barra = (page: Page) => page.getByRole('navigation', { name: 'Teclas de esta pantalla' })

/** The home screen is there, and takes its keys. */
const enInicio = (page: Page) => expect(barra(page)).toContainText('F3Buscar opción')

/** The letters that stand on a control. */
async function letrasDe(page: Page, nombre: string, dentro: Page | Locator = page) {
  // A control that isn't displayed has no box, so `nombre` must be visible by now.
  const control = (await dentro.getByRole('button', { name: nombre }).first().boundingBox())!
  // One or two capitals and nothing else: the caps of keys such as F3 or Esc don't match.
  const letras = page.locator('kbd').filter({ hasText: /^[A-Z]{1,2}$/ })
  for (const letra of await letras.all()) {
    const { x, y } = (await letra.boundingBox())!
    // The letters are tied to their control by place alone: the two left edges less than 3 pixels
    // apart, the two top edges less than 10. A control at (100, 200) owns letters at (102, 195),
    // but not those at (104, 200).
    if (Math.abs(x - control.x) < 3 && Math.abs(y - control.y) < 10) return letra.innerText()
  }
  throw new Error(`"${nombre}" has no letters`)
}

test('from the first page to the settings and back, without a mouse', async ({ page, teclado }) => {
  await enInicio(page)
  await teclado.pulsar('F9')
  const paleta = page.getByRole('dialog', { name: 'Paleta de comandos' })
  await expect(paleta.getByRole('option').first()).toContainText('Inicio')
  await teclado.escribir('conf')
  // Enter takes the selected option, so the right one must be selected before it is pressed.
  await expect(paleta.getByRole('option', { selected: true })).toContainText('Configuración general')
  await teclado.pulsar('Enter')
  await enRuta(page, '/configuracion')
  await expect(page.getByRole('heading', { name: 'Configuración' })).toBeVisible()
  await teclado.pulsar('1')
  // The digit opened some page below the settings; which one doesn't matter, as long as Escape
  // leads back from it.
  await expect(page).not.toHaveURL(/configuracion$/)
  await teclado.pulsar('Escape')
  await enRuta(page, '/configuracion')
  await teclado.pulsar('Escape')
  await enInicio(page)
})

test('the first letters of a word find a page on the home screen', async ({ page, teclado }) => {
  await enInicio(page)
  await teclado.pulsar('F3')
  await teclado.escribir('impr')
  await expect(page.getByRole('option', { selected: true })).toContainText(/impresoras/i)
  await teclado.pulsar('Enter')
  await expect(page.getByRole('heading', { name: 'Impresoras' })).toBeVisible()
  await teclado.pulsar('Escape')
  await enInicio(page)
})

test('what is typed while a dialog is still on its way stands in its field', async ({ page, teclado }) => {
  await enInicio(page)
  // The promise gives its resolver away, so the test decides when the held request may go on.
  let soltar = () => {}
  const yaEscrito = new Promise<void>(resolver => {
    soltar = resolver
  })
  // Set before the reload, because the page may have fetched this code already; after it, the
  // first F9 has to ask for it and waits here.
  await page.route(/PaletaComandos/, async ruta => {
    await yaEscrito
    await ruta.continue()
  })
  await page.reload()
  await enInicio(page)
  await teclado.pulsar('F9')
  await teclado.escribir('impre')
  // Five letters were typed with no field on the screen. The rest follows once the dialog is
  // visible, and the value shows that both halves arrived, in order.
  soltar()
  await expect(page.getByRole('dialog', { name: 'Paleta de comandos' })).toBeVisible()
  await teclado.escribir('soras')
  await expect(page.getByRole('dialog').getByRole('textbox')).toHaveValue('impresoras')
})

test('fields are filled with Tab while their dialog is still on its way', async ({ page, teclado }) => {
  let soltar = () => {}
  const yaEscrito = new Promise<void>(resolver => {
    soltar = resolver
  })
  // The same gate for another dialog: name, quantity, price and the closing Enter are all pressed
  // before its code arrives.
  await page.route(/DialogoProductoLibre/, async ruta => {
    await yaEscrito
    await ruta.continue()
  })
  await page.reload()
  await ir(page, '/crear-venta')
  await expect(page.getByPlaceholder('Buscar artículo')).toBeFocused()
  await teclado.pulsar('F10')
  await teclado.escribir('bolsa')
  await teclado.pulsar('Tab')
  await teclado.escribir('3')
  await teclado.pulsar('Tab')
  await teclado.escribir('2.50')
  await teclado.pulsar('Enter')
  soltar()
  await expect(page.getByText('BOLSA', { exact: true })).toBeVisible()
  // 3 pieces at 2.50 make 7.50, so each Tab led to the next field even though none was on the
  // screen yet.
  await expect(page.getByText('$7.50').first()).toBeVisible()
})

test('letters press any control, and let a scanner through', async ({ page, teclado }) => {
  await enInicio(page)
  // The tiles come a moment after the keys; only what is there gets letters.
  await expect(page.locator('[data-lugar]').first()).toBeVisible()
  await teclado.pulsar('F8')
  // The letters are read after F8, since they stand on the controls only while that mode is on.
  await teclado.escribir(await letrasDe(page, 'Nueva Venta'))
  const campo = page.getByPlaceholder('Buscar artículo')
  await expect(campo).toBeFocused()
  await teclado.pulsar('F8')
  await expect(page.getByText(/^Modo teclas/)).toBeVisible()
  // As close together as a scanner types them. Events made here type nothing: what arrives is what was held back.
  await campo.evaluate(elemento => {
    // Both events are sent within one call in the page, with no round trip between them that would
    // make them as slow as a person.
    const teclas = ['A', '7'].map(
      key => new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }),
    )
    for (const tecla of teclas) elemento.dispatchEvent(tecla)
  })
  // The mode had kept the A for itself and hands it to the field when the 7 follows at once. The
  // mode is over then, too.
  await expect(campo).toHaveValue('A')
  await expect(page.getByText(/^Modo teclas/)).toHaveCount(0)

  await teclado.pulsar('F10')
  await expect(page.getByLabel('Concepto / descripción')).toBeFocused()
  // In its first half second a dialog takes no press.
  await page.waitForTimeout(700)
  await teclado.pulsar('F8')
  await expect(page.getByText(/^Modo teclas/)).toBeVisible()
  // Searched inside the dialog, as the page behind may have a button of that name.
  await teclado.escribir(await letrasDe(page, 'Cancelar', page.getByRole('dialog')))
  await expect(page.getByRole('dialog')).toHaveCount(0)
})

test('F1 tells the keys of the screen in front', async ({ page, teclado }) => {
  await enInicio(page)
  await teclado.pulsar('F2')
  await expect(page.getByPlaceholder('Buscar artículo')).toBeFocused()
  await teclado.pulsar('F1')
  const guia = page.getByRole('dialog', { name: 'Atajos de teclado' })
  await expect(guia).toContainText('Cobrar')
  await expect(guia).toContainText('Ctrl+K / F9')
  await teclado.pulsar('Escape')
  await expect(guia).toHaveCount(0)
  // Closing the guide must give the focus back, or the next scan would go nowhere.
  await expect(page.getByPlaceholder('Buscar artículo')).toBeFocused()
})

test.describe('on a tablet', () => {
  test.use({ viewport: { width: 820, height: 1180 }, hasTouch: true, isMobile: true })

  test('there is no bar of keys until a keyboard is there', async ({ page, teclado }) => {
    await expect(page.getByRole('button', { name: 'Nueva Venta' })).toBeVisible()
    // Checked after a button of the home screen is visible: on a page still empty, the count would
    // be zero for no reason.
    await expect(barra(page)).toHaveCount(0)
    await teclado.pulsar('Tab')
    await expect(barra(page)).toBeVisible()
  })
})

test('a long dialog is read to its end without a mouse, and a notice leaves the way back free', async ({
  page,
  teclado,
}) => {
  await enInicio(page)
  // So low a window that the list of keys can't fit, and End has something to scroll.
  await page.setViewportSize({ width: 390, height: 400 })
  await teclado.pulsar('F1')
  const ultima = page.getByRole('dialog').locator('dl > div').last()
  await expect(page.getByRole('button', { name: 'Cerrar (Esc)' })).toBeFocused()
  await expect(ultima).not.toBeInViewport()
  await teclado.pulsar('End')
  await expect(ultima).toBeInViewport()
  await teclado.pulsar('Escape')

  // Changes the hash without loading the page anew.
  await page.evaluate(() => location.assign('#/configuracion'))
  await expect(page.getByRole('heading', { name: 'Configuración' })).toBeVisible()
  await teclado.pulsar('Control+Shift+L')
  await expect(page.getByText('no tiene PIN')).toBeVisible()
  // A real click fails if something lies over the button, so this shows that the notice leaves it
  // free.
  await page.getByRole('button', { name: 'Volver (Esc)' }).click()
  await enRuta(page, '/')
})
