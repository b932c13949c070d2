import { expect as comprobar, test } from './prueba'
import { ir } from './vender'

const expect = comprobar.configure({ timeout: 20_000 })
test.use({ surtida: true })

test('what runs short is ordered, ticked off and kept through a power cut, without the mouse', async ({
  page,
  teclado,
  tienda,
}) => {
  await ir(page, '/pedidos-proveedor')
  await expect(page.getByText('No hay pedidos')).toBeVisible()
  await teclado.pulsar('F4')
  await expect(page.getByLabel('Título (opcional)')).toBeFocused()
  await teclado.escribir('Surtido del lunes')
  await teclado.pulsar('Enter')
  await expect(page.getByRole('checkbox', { name: 'Toda la lista' })).toBeVisible()
  await teclado.pulsar('F4')
  const faltantes = page.getByRole('dialog', { name: 'Agregar faltantes' })
  await expect(faltantes).toBeVisible()
  const cuantos = await faltantes.getByRole('checkbox').count()
  await teclado.pulsar('F2')
  const grupo = page.getByText('palomeados')
  await expect(grupo).toContainText(`0/${cuantos}`)

  await expect(page.getByPlaceholder('Buscar artículo por nombre')).toBeFocused()
  await teclado.ir(/^Toda la lista/)
  await teclado.pulsar('Space')
  await expect(grupo).toContainText(`${cuantos}/${cuantos}`)
  await tienda.reiniciar('SIGKILL')
  await page.goto(tienda.direccion)
  await ir(page, '/pedidos-proveedor')
  await expect(page.getByText('Surtido del lunes')).toBeVisible()
  await expect(page.getByText(`${cuantos}/${cuantos}`, { exact: true })).toBeVisible()
})
