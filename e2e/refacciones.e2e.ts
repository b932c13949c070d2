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
