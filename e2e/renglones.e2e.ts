import { expect as comprobar, test } from './prueba'
import { articulos } from './surtir'
import { ir } from './vender'

const expect = comprobar.configure({ timeout: 20_000 })
test.use({ surtida: true, actionTimeout: 20_000 })

test('a receipt of thirty lines with different quantities and costs takes no click', async ({
  page,
  teclado,
}) => {
  const recibidos = articulos.filter(({ codigoBarras }) => codigoBarras).slice(0, 30)
  const costo = (lugar: number) => (lugar + 1) * 1.5
  /** Whoever types takes the scanner in his hand again first. */
  const escanear = async (codigo: string) => {
    await page.waitForTimeout(110)
    await teclado.escanear(codigo)
  }
  await ir(page, '/ingreso-mercancia')
  await expect(page.getByPlaceholder('Buscar o escanear artículo')).toBeFocused()
  await teclado.ir('Proveedor')
  await teclado.escribir('ferretera')
  await teclado.pulsar('Enter')

  for (const [lugar, articulo] of recibidos.entries()) {
    await escanear(articulo.codigoBarras)
    await expect(page.getByLabel(`Cantidad de ${articulo.nombre}`)).toBeFocused()
    await teclado.escribir(String(lugar + 2))
    // Most go on with the next one; every third cost is another one.
    if (lugar % 3) continue
    await teclado.pulsar('Enter')
    await teclado.escribir(costo(lugar).toFixed(2))
    await teclado.pulsar('Enter')
    await expect(page.getByPlaceholder('Buscar o escanear artículo')).toBeFocused()
  }
  const piezas = recibidos.reduce((suma, _, lugar) => suma + lugar + 2, 0)
  await expect(page.getByText(`FERRETERA LÓPEZ · ${piezas} piezas`)).toBeVisible()
  await teclado.pulsar('F2')

  await expect(page.getByText('30 artículo(s) recibido(s)')).toBeVisible()
  await expect(page.getByText('Cant: 29')).toBeVisible()
  await expect(page.getByText(`Costo: $${costo(27).toFixed(2)}`)).toBeVisible()
})
