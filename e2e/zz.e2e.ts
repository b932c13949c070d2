/*
 * Walks through the first day of a shop, from the welcome and the questions about the business to
 * a first search at the till, and takes a picture at each stage. Few steps are checked; the fixed
 * pauses let the screen come to rest before it is photographed.
 */
import { expect, test } from './prueba'
import { ir } from './vender'

test.use({ configurada: false })
test('primer dia', async ({ page, teclado }) => {
  test.setTimeout(240_000)
  let n = 0
  // The counter goes up with each picture and is padded to two digits, a01-giro before
  // a02-modulos, so the files sort in the order they were taken.
  const foto = async (nombre: string) => {
    await page.waitForTimeout(500)
    await page.screenshot({ path: `/tmp/w5/a${String(++n).padStart(2, '0')}-${nombre}.png` })
  }
  await expect(page.getByRole('heading', { name: '¡Bienvenido a Tiendora!' })).toBeVisible()
  await teclado.ir('Acepto los Términos')
  await teclado.pulsar('Space', 'F4')
  for (const dato of ['Abarrotes Lupita', 'Calle 5, Puebla', '2221234567', '2227654321', 'ana@correo.mx']) {
    await teclado.escribir(dato)
    await teclado.pulsar('Enter')
  }
  await expect(page.getByRole('radio', { name: /^Abarrotes/ })).toBeFocused()
  await foto('giro')
  await teclado.pulsar('Enter')
  await page.waitForTimeout(600)
  await foto('modulos')
  await teclado.pulsar('F2')
  await page.waitForTimeout(1500)
  await foto('listo')
  await teclado.pulsar('Enter')
  await expect(page).toHaveURL(url => url.hash === '#/')
  await page.waitForTimeout(2500)
  await foto('inicio')
  await ir(page, '/crear-venta')
  await page.waitForTimeout(1500)
  await foto('venta-recorrido')
  await teclado.escribir('coca')
  await page.waitForTimeout(600)
  await foto('busca')
  await teclado.pulsar('Enter')
  await page.waitForTimeout(900)
  await foto('tras-enter')
  await teclado.pulsar('F2')
  await page.waitForTimeout(900)
  await foto('f2')
})
