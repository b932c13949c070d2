/*
 * Changes settings the way a user would, through the search or on their own page, and then looks
 * for the effect somewhere else: in the colours of the page, on a printed ticket, or after a
 * restart of the host. The theme and the switch are reached by typing into the search and pressing
 * Enter, which has to leave the cursor on the very control. After each restart the address is read
 * again from the shop, since every start gives a new one.
 */
import type { Page } from '@playwright/test'
import { expect as comprobar, test } from './prueba'
import { ir, vender } from './vender'

/**
 * Assertions here wait up to 20 seconds, which leaves time for a host that has just been started
 * again.
 */
const expect = comprobar.configure({ timeout: 20_000 })

const raiz = (page: Page) => page.locator('html')

test('a search leads to the dark theme, which stays after a restart', async ({ page, teclado, tienda }) => {
  await expect(page.locator('header').first()).toBeVisible()
  await teclado.pulsar('Control+k')
  // An option is already chosen when the search opens; waiting for it keeps the first letters from
  // being typed before the search is there.
  const elegida = page.getByRole('option', { selected: true })
  await expect(elegida).toBeVisible()
  await teclado.escribir('tema de la app')
  await expect(elegida).toContainText('Tema de la app')
  await teclado.pulsar('Enter')
  await expect(page.getByRole('radio', { name: 'Claro' })).toBeFocused()
  await expect(raiz(page)).toHaveCSS('color-scheme', 'light')
  await teclado.pulsar('ArrowRight')
  await expect(raiz(page)).toHaveCSS('color-scheme', 'dark')
  await tienda.reiniciar()
  await page.goto(tienda.direccion)
  await expect(raiz(page)).toHaveCSS('color-scheme', 'dark')
})

/** A red picture, larger than a logo needs to be. */
const pintarLogo = (page: Page) =>
  page.evaluate(async () => {
    const lienzo = new OffscreenCanvas(1500, 500)
    const pincel = lienzo.getContext('2d')!
    pincel.fillStyle = '#f00'
    pincel.fillRect(0, 0, 1500, 500)
    // The bytes cross from the page to the test as a plain array of numbers, and the caller makes
    // a Buffer of them. Without a type given, convertToBlob writes PNG, which is what the file is
    // later said to be.
    return [...new Uint8Array(await (await lienzo.convertToBlob()).arrayBuffer())]
  })

test('what the shop says of itself stands on its next ticket, logo included', async ({ page, teclado }) => {
  test.slow()
  await expect(page.locator('header').first()).toBeVisible()
  await ir(page, '/datos-empresa')
  await teclado.ir('Nombre del negocio')
  await teclado.pulsar('Control+a')
  await teclado.escribir('Ferretería Ruiz')
  await teclado.ir('Teléfono')
  await teclado.escribir('222123')
  await teclado.pulsar('F2')
  await expect(page.getByText('El teléfono debe estar vacío o tener 10 dígitos')).toBeVisible()
  await expect(page.getByLabel('Teléfono')).toBeFocused()
  // These digits go behind the 222123 that the refused save left in the field. Together they make
  // 2221234567, the number looked for on the ticket.
  await teclado.escribir('4567')
  await teclado.ir('Dirección')
  await teclado.escribir('Calle 5, Puebla')
  await teclado.pulsar('F2')
  await expect(page.getByText('Datos guardados correctamente')).toBeVisible()

  // The wait starts before the click, or the event could pass with nobody listening.
  const eleccion = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: 'Cargar logotipo' }).click()
  const buffer = Buffer.from(await pintarLogo(page))
  await (await eleccion).setFiles({ name: 'logo.png', mimeType: 'image/png', buffer })
  await expect(page.getByRole('button', { name: 'Cambiar logotipo' })).toBeVisible()

  await teclado.pulsar('Control+1')
  await expect(page.getByRole('heading', { level: 1, name: 'Ferretería Ruiz' })).toBeVisible()
  await expect(page.locator('header img').first()).toBeVisible()

  await vender(page, teclado)
  await page.getByRole('button', { name: 'Opciones', exact: true }).click()
  await page.getByText('Ver el ticket').click()
  const hoja = page.getByRole('img', { name: /TICKET VENTA/ })
  await expect(hoja).toHaveAccessibleName(/Ferretería Ruiz Tel: 2221234567 Calle 5, Puebla/)
  // Each pixel takes four bytes: red, green, blue and opacity. Every fourth byte from 0 is a red
  // one, and it counts if it is above 240 while the green after it is below 20. So pure red (255,
  // 0) counts and white paper (255, 255) doesn't. Only the top third of the ticket is read.
  const rojos = await hoja.evaluate((lienzo: HTMLCanvasElement) => {
    const { data } = lienzo.getContext('2d')!.getImageData(0, 0, lienzo.width, lienzo.height / 3)
    return data.filter((_, i) => i % 4 === 0 && data[i]! > 240 && data[i + 1]! < 20).length
  })
  // A logo printed at 60 by 20 pixels would already give 1200, while a few stray pixels don't
  // pass.
  expect(rojos).toBeGreaterThan(1000)
})

test('a search leads to the very switch, and what it forbids stays forbidden after a restart', async ({
  page,
  teclado,
  tienda,
}) => {
  const llave = page.getByRole('switch', { name: /Permitir vender sin existencia/ })
  // Ends with the cursor on the switch, which is what lets Space turn it. It runs again after the
  // restart, so the search has to lead there both times.
  const buscarAjuste = async () => {
    await expect(page.locator('header').first()).toBeVisible()
    await teclado.pulsar('Control+k')
    await expect(page.getByPlaceholder('Ir a cualquier pantalla')).toBeFocused()
    await teclado.escribir('vender sin existencia')
    await expect(page.getByRole('option', { selected: true })).toContainText('sin existencia')
    await teclado.pulsar('Enter')
    await expect(llave).toBeFocused()
  }
  await buscarAjuste()
  // As long as anybody takes to see where he has come to.
  await page.waitForTimeout(500)
  // One press turns the switch over, so it has to be on when the test starts.
  await teclado.pulsar('Space')
  await expect(llave).not.toBeChecked()
  await expect(page.getByText('No se venderá sin existencia')).toBeVisible()
  await tienda.reiniciar()
  await page.goto(tienda.direccion)
  await buscarAjuste()
  await expect(llave).not.toBeChecked()
})
