/*
 * Goes through the first-run assistant in the browser, from the terms of use to the start page
 * with its first steps. One test takes the four steps with keys alone and then restarts the shop,
 * to see that what was set up is kept. Another takes them with double clicks, and the last one
 * skips them after the terms and comes back later. They start from a shop that is not set up yet.
 */
import { expect as comprobar, test } from './prueba'

const expect = comprobar.configure({ timeout: 20_000 })

test.use({ configurada: false })

test('a new hardware shop is ready to sell in four steps, without the mouse, and stays so', async ({
  page,
  teclado,
  tienda,
}) => {
  test.slow()
  await expect(page.getByRole('heading', { name: '¡Bienvenido a Tiendora!' })).toBeVisible()
  // Leaving isn't possible yet, and neither is going on.
  await teclado.pulsar('Escape', 'F4')
  // With the terms accepted F4 does answer: it names the missing trade name and puts the cursor
  // into that field, which is where the typing below begins.
  await teclado.ir('Acepto los Términos')
  await teclado.pulsar('Space', 'F4')
  await expect(page.getByText('Escribe el nombre comercial de tu negocio.').first()).toBeVisible()
  await expect(page.getByRole('textbox', { name: 'Nombre comercial' })).toBeFocused()
  // The order is that of the fields on screen. Enter goes from one to the next, and after the
  // fifth to the second step, so a value moved here would land in another field.
  const datos = ['Ferretería Ruiz', 'Calle 5, Puebla', '2221234567', '2227654321', 'ana@correo.mx']
  for (const dato of datos) {
    await teclado.escribir(dato)
    await teclado.pulsar('Enter')
  }

  await expect(page.getByRole('radio', { name: /^Abarrotes/ })).toBeFocused()
  await teclado.pulsar('2')
  await expect(page.getByRole('radio', { name: /^Tiendita/ })).toBeFocused()
  // The digit 2 has led to the second trade; the arrow goes on to its neighbour and ticks it as
  // well.
  await teclado.pulsar('ArrowRight')
  await expect(page.getByRole('radio', { name: /^Ferretería/ })).toBeChecked()
  await teclado.pulsar('Enter')

  await expect(page.getByText('8 de 8 seleccionados')).toBeVisible()
  await teclado.pulsar('F2')
  await expect(page.getByRole('heading', { name: '¡Todo listo, Ferretería Ruiz!' })).toBeVisible()
  await expect(page.getByText('8 productos sugeridos')).toBeVisible()
  await teclado.pulsar('Enter')
  await expect(page).toHaveURL(url => url.hash === '#/')
  await expect(page.getByRole('region', { name: 'Primeros pasos' })).toBeVisible()

  const buscarProducto = async () => {
    await page.evaluate(() => location.assign('#/listar-articulos'))
    await expect(page.getByText('VARILLA CORRUGADA 3/8" TRAMO 12 M')).toBeVisible()
    await expect(page.getByText('CEMENTO GRIS 50 KG').first()).toBeVisible()
  }
  await buscarProducto()
  await tienda.reiniciar()
  // The address is read anew after the restart, not kept from before.
  await page.goto(tienda.direccion)
  await expect(page).toHaveURL(url => url.hash === '#/')
  await expect(page.getByText('Ferretería Ruiz')).toBeVisible()
  await buscarProducto()
})

test('a double click on the way on takes no step that nobody has seen', async ({ page }) => {
  await page.getByText('Acepto los Términos').click()
  for (const [campo, dato] of Object.entries({
    'Nombre comercial': 'Ferretería Ruiz',
    Dirección: 'Calle 5, Puebla',
    'Teléfono de la empresa': '2221234567',
    'Teléfono del dueño (avisos)': '2227654321',
    'Correo del dueño (avisos)': 'ana@correo.mx',
  }))
    await page.getByRole('textbox', { name: campo }).fill(dato)
  await page.getByRole('button', { name: 'Continuar' }).dblclick()
  // The second click may fall when step two is already under the pointer. Were it taken there,
  // this would not stay at two.
  await expect(page.getByText('Paso 2 de 4')).toBeVisible()
  await page.getByRole('radio', { name: /^Ferretería/ }).click()
  await page.getByRole('button', { name: 'Continuar' }).dblclick()
  await page.getByRole('button', { name: 'Aplicar y continuar' }).dblclick()
  await page.getByRole('button', { name: 'Empezar a vender' }).dblclick()
  await expect(page.getByRole('region', { name: 'Primeros pasos' })).toBeVisible()
  await expect(page).toHaveURL(url => url.hash === '#/')
})

test('whoever wants to sell at once skips the rest, and loses nothing that he types there later', async ({
  page,
  teclado,
}) => {
  const omitir = page.getByRole('button', { name: 'Omitir y empezar directo' })
  await expect(omitir).toBeDisabled()
  await page.getByText('Acepto los Términos').click()
  await omitir.click()
  await expect(page).toHaveURL(url => url.hash === '#/')
  await page.reload()
  await expect(page.getByRole('region', { name: 'Primeros pasos' })).toBeVisible()
  // An empty page has no such heading either, so this comes after the region has been seen.
  await expect(page.getByRole('heading', { name: /Bienvenido/ })).toHaveCount(0)
  await page.evaluate(() => location.assign('#/asistente-inicial'))
  await page.getByRole('textbox', { name: 'Dirección' }).fill('Calle 9')
  const pregunta = page.getByRole('dialog', { name: 'Hay cambios sin guardar' })
  await teclado.pulsar('Escape')
  await expect(pregunta).toBeVisible()
  // Enter takes the answer that stays: the question goes, and the address is still there. To leave
  // takes a second Escape and the button named for it.
  await teclado.pulsar('Enter')
  await expect(pregunta).toHaveCount(0)
  await expect(page.getByRole('textbox', { name: 'Dirección' })).toHaveValue('Calle 9')
  await teclado.pulsar('Escape')
  await pregunta.getByRole('button', { name: 'Salir sin guardar', exact: true }).click()
  await expect(page).toHaveURL(url => url.hash === '#/')
})
