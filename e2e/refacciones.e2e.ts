import { expect, test } from './prueba'
import { surtirRefacciones } from './surtirRefacciones'
import { ir } from './vender'

test.beforeEach(async ({ page, tienda }) => {
  await tienda.detener()
  await surtirRefacciones(tienda.carpeta)
  await tienda.iniciar()
  await page.goto(tienda.direccion)
})

test('a customer asks for his car’s brake pads: what fits, what else there is, and the next one is nobody’s', async ({
  page,
  teclado,
}) => {
  await ir(page, '/crear-venta')
  const campo = page.getByPlaceholder('Buscar pieza, número de parte, VIN o placa')
  const hallados = page.getByRole('list', { name: 'Resultados de búsqueda' }).getByRole('listitem')
  const partidas = page.getByRole('list', { name: 'Partidas' })
  await expect(campo).toBeFocused()
  await teclado.escribir('balata tsuru 2004')
  await page.getByRole('button', { name: 'NISSAN TSURU 1992-2017' }).click()
  await expect(campo).toHaveValue('balata')
  await expect(hallados.filter({ hasText: 'Compatible' })).toHaveCount(3)
  // Sold out: another one goes into the ticket.
  await hallados.filter({ hasText: 'GP1593' }).getByRole('button', { name: 'Sustitutos (2)' }).click()
  await page.getByRole('dialog').getByRole('button', { name: '$190.00' }).click()
  await expect(partidas).toContainText('BALATA DELANTERA ECONOMICA')

  await campo.focus()
  await teclado.escribir('alternador')
  await expect(hallados).toHaveCount(1)
  await teclado.pulsar('Enter')
  const panel = page.getByRole('dialog', { name: 'ALTERNADOR TSURU' })
  await expect(panel).toContainText('$300.00')
  await panel.getByRole('button', { name: 'Agregar con casco' }).click()
  await expect(partidas).toContainText('DEPÓSITO CASCO: ALTERNADOR TSURU')

  await campo.focus()
  await teclado.escribir('filtro')
  await expect(hallados).toContainText('Para otro vehículo')
  await teclado.pulsar('Escape')
  await teclado.pulsar('F7')
  await expect(page.getByRole('button', { name: 'Filtrar por vehículo / placa / VIN' })).toBeVisible()
})

test('the list of vehicles is filled from the common ones, and by hand', async ({ page, teclado }) => {
  await ir(page, '/catalogo-vehicular')
  await page.getByText('Motos').click()
  await page.getByRole('main').getByRole('button', { name: 'Aplicar prelista de motos' }).click()
  await teclado.escribir('pulsar')
  await expect(page.getByText('2 de 2 seleccionados')).toBeVisible()
  await page.getByRole('button', { name: 'Ninguno' }).click()
  await page.getByRole('button', { name: 'Todos' }).click()
  await teclado.pulsar('F2')
  await expect(page.getByText('Se agregaron 2 de la prelista de motos.')).toBeVisible()
  await teclado.pulsar('F4')
  await teclado.escribir('italika')
  await teclado.pulsar('Enter')
  await teclado.escribir('ft125')
  await teclado.pulsar('Enter')
  await teclado.escribir('2015')
  await teclado.pulsar('F2')
  await expect(page.getByText('ITALIKA FT125')).toBeVisible()
})

test('a new part is saved with its number, its drawer and the car that it fits, and found by each of them', async ({
  page,
  teclado,
}) => {
  await ir(page, '/agregar-articulo')
  await page.getByRole('textbox', { name: 'Nombre' }).fill('Bomba de agua')
  await page.getByRole('textbox', { name: /^Precio con IVA/ }).fill('480')
  await page.getByRole('button', { name: /Ficha técnica y gaveta/ }).click()
  await page.getByRole('textbox', { name: 'Número de parte' }).fill('gp1593')
  await page.getByRole('textbox', { name: 'Marca pieza' }).fill('brembo')
  await expect(page.getByText(/misma marca y número de parte: «BALATA/)).toBeVisible()
  await page.getByRole('textbox', { name: 'Número de parte' }).fill('wb-77')
  for (const [lugar, donde] of Object.entries({ Pasillo: '3', Anaquel: 'a12', Gaveta: 'G7' }))
    await page.getByRole('textbox', { name: lugar, exact: true }).fill(donde)
  await expect(page.getByRole('textbox', { name: 'Ubicación en almacén' })).toHaveValue('P3-A12-G7')

  await page.getByRole('button', { name: /Aplicaciones vehiculares/ }).click()
  await page.getByRole('button', { name: 'Agregar vehículo' }).click()
  await expect(page.getByRole('combobox', { name: 'Vehículo / equipo' })).toBeFocused()
  await teclado.escribir('jetta')
  await teclado.pulsar('Enter', 'F2')
  await expect(page.getByText('Esta pieza sirve a (1)')).toBeVisible()
  await teclado.pulsar('F2')
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await teclado.pulsar('F2')
  await expect(page.getByText('El producto Bomba de agua ya está en el inventario.')).toBeVisible()

  await ir(page, '/listar-articulos')
  const campo = page.getByPlaceholder(/Pieza, #parte/)
  for (const busqueda of ['WB77', 'bomba vw jetta 2005', 'bomba p3']) {
    await campo.fill(busqueda)
    await expect(page.getByRole('grid', { name: 'Artículos' }).getByRole('gridcell')).toHaveCount(1)
    await expect(page.getByRole('complementary')).toContainText('WB-77')
  }
})
