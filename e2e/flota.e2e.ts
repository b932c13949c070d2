/*
 * Takes a vehicle through a working day: it is entered, gets a driver, has its sheet opened and a
 * fault reported, and is then looked up in the overviews and the PDF reports. The test counts on
 * data it doesn't create, a Camioneta de reparto with a driver and a fault, and a Moto.
 */
import { expect, test } from './prueba'
import { ir } from './vender'

test.use({ surtida: true })

test('a shop adds a vehicle, gives it a driver, opens its sheet and reports what broke', async ({
  page,
  teclado,
}) => {
  // This limit is for actions such as `click` and `fill`; assertions keep their own.
  page.setDefaultTimeout(30_000)
  await ir(page, '/flota')
  await page.getByRole('button', { name: 'Nueva unidad', exact: true }).click()
  await page.getByRole('textbox', { name: 'Nombre', exact: true }).fill('Camioneta blanca')
  await page.getByLabel('Placas', { exact: true }).fill('abc-123')
  await page.getByLabel('Odómetro (km)').fill('12,500')
  await page.keyboard.press('F2')
  await expect(page.getByText('12,500 km')).toBeVisible()

  await page.getByRole('tab', { name: 'Asignaciones' }).click()
  await page.getByRole('combobox', { name: /Camioneta blanca/ }).click()
  // Counted from 0, so this is the second option. The message expected next shows that this driver
  // had the other vehicle until now.
  await page.getByRole('option').nth(1).click()
  // Nobody drives two.
  await expect(page.getByText('Camioneta de reparto queda sin chofer')).toBeVisible()
  // Which isn't to say that it stays in.
  const deReparto = page.getByRole('combobox', { name: /Camioneta de reparto/ })
  await expect(deReparto).toHaveText(/Sin chofer/)
  await deReparto.click()
  // The option only chooses; the button of the same name confirms it.
  await page.getByRole('option', { name: 'Dejar libre' }).click()
  await page.getByRole('button', { name: 'Dejar libre', exact: true }).click()
  await expect(deReparto).toHaveText(/Libre \(taller/)
  await page.getByRole('tab', { name: 'Hoja del día' }).click()
  await page.getByRole('button', { name: 'Ver hoja de Camioneta blanca' }).click()
  await page.getByRole('button', { name: 'Iniciar ruta / abrir hoja' }).click()
  await page.getByRole('button', { name: 'Agregar fallo' }).click()
  await page.getByLabel('Título del fallo').fill('Llanta ponchada')
  // The line break matters further down: `innerText` gives it back, while `toHaveText` would fold
  // it into a space and pass on a single line, too.
  await page.getByLabel('Descripción').fill('La trasera derecha\nFalta el gato')
  await page.keyboard.press('F2')
  await expect(page.getByText('Llanta ponchada')).toBeVisible()
  // As he wrote it: line by line.
  expect(await page.getByText('La trasera derecha').innerText()).toContain('\nFalta el gato')

  // The one that has driven today.
  await page.getByRole('button', { name: 'Flotilla' }).click()
  await page.getByRole('button', { name: 'Ver hoja de Camioneta de reparto' }).click()
  await page.getByRole('button', { name: 'PDF reporte de unidad' }).click()
  // The preview may be drawn as either element, and `first` keeps several pages from being an
  // ambiguous match.
  await expect(
    page
      .getByRole('dialog', { name: /^flota_Camioneta/ })
      .locator('canvas, img')
      .first(),
  ).toBeVisible()

  // The office sees at once what broke today, and where each vehicle was.
  await teclado.pulsar('Escape')
  await page.getByRole('tab', { name: 'Detalle' }).click()
  await page.getByRole('button', { name: 'Ver Camioneta blanca' }).click()
  await expect(page.getByText('Llanta ponchada')).toBeVisible()
  // The count is part of the button's name, so this also checks that one fault is counted for
  // today.
  await page.getByRole('button', { name: 'Camioneta de reparto · 1 fallo hoy' }).click()
  await expect(page.getByText('Llanta trasera baja')).toBeVisible()
  await teclado.pulsar('Escape')
  await expect(page.getByRole('button', { name: 'Ver Camioneta blanca' })).toBeVisible()
  await page.getByRole('tab', { name: 'Recorridos' }).click()
  const unidad = page.getByRole('combobox', { name: 'Unidad' })
  const elegir = async (nombre: RegExp) => {
    await unidad.click()
    await page.getByRole('option', { name: nombre }).click()
  }
  await elegir(/Moto/)
  // Away to another tab and back: the chosen vehicle has to be remembered.
  await page.getByRole('tab', { name: 'Unidades' }).click()
  await page.getByRole('tab', { name: 'Recorridos' }).click()
  await expect(unidad).toHaveText(/Moto/)
  // Its driver took it over from the other one just now.
  await elegir(/Camioneta blanca/)
  await page.getByRole('button', { name: /^Reporte PDF del/ }).click()
  // The name starts with the vehicle, its space turned into an underscore, so a report on another
  // one would not match.
  await expect(page.getByRole('dialog', { name: /^flota_Camioneta_blanca/ })).toBeVisible()
})
