import type { Page } from '@playwright/test'
import { expect as comprobar, test } from './prueba'
import { articulos } from './surtir'
import { ir } from './vender'

const expect = comprobar.configure({ timeout: 20_000 })
test.use({ surtida: true })

const { idUuid, codigoBarras, stock } = articulos[20]!
/** The stock that each page tells of. */
async function veStock(page: Page, esperado: number) {
  await ir(page, `/almacen/kardex?id=${idUuid}`)
  await expect(page.getByRole('button', { name: /Stock/ })).toContainText(`Stock ${esperado}`)
  await expect(page.getByText(`Saldo ${esperado}`, { exact: true }).last()).toBeVisible()
}

test('what is scanned is received, owed and counted, and every page tells the same', async ({
  page,
  teclado,
  tienda,
}) => {
  await ir(page, '/ingreso-mercancia')
  await expect(page.getByPlaceholder('Buscar artículo por nombre')).toBeFocused()
  await teclado.escanear(codigoBarras)
  await page.getByRole('combobox', { name: 'Proveedor' }).click()
  await page.getByRole('option', { name: 'FERRETERA LÓPEZ' }).click()
  for (let i = 0; i < 4; i++) await teclado.escanear(codigoBarras)
  await expect(page.getByRole('button', { name: /^Cantidad de .*: 5$/ })).toBeVisible()
  await expect(page.getByRole('option')).toHaveCount(0)
  await page.getByText('Compra a crédito').click()
  await page.getByPlaceholder('Costo unitario de').fill('1,250')
  await teclado.pulsar('F2', 'F2')
  await expect(page.getByText('Detalle de ingreso')).toBeVisible()
  await tienda.reiniciar('SIGKILL')
  await page.goto(tienda.direccion)

  await ir(page, '/listar-proveedores')
  await expect(page.getByRole('row', { name: 'FERRETERA LÓPEZ' })).toContainText('$6,250.00')
  await veStock(page, stock + 5)

  await ir(page, '/almacen/conteos')
  await page.getByText('Conteo #1').click()
  await page.getByText('Escaneo suma 1').click()
  await teclado.escanear(codigoBarras)
  await teclado.escanear(codigoBarras)
  await expect(page.getByText('Contados 1 de')).toBeVisible()
  await teclado.pulsar('F2')
  await expect(page.getByText('Se ajustará el stock de 1 artículo(s)')).toBeVisible()
  await teclado.pulsar('Enter')
  await expect(page.getByText('Conteo cerrado: solo lectura.')).toBeVisible()
  // The count began before the goods came, but what is scanned is there now.
  await veStock(page, 2)
})
