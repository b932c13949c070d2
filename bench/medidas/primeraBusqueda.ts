/*
 * Measures from navigation until a product can be found, once through the till's search and once
 * through F9. Each run gets a browser context of its own, so nothing cached by an earlier run
 * helps it. The end is read from the page's clock, which starts at zero with the navigation, so no
 * start time is kept.
 */
import { ir } from '../../e2e/vender'
import { type Medida, ms } from '../Medida'

/** From the start of the page until a search answers from all there is, for whoever asks at once. */
export default (async ({ datos, host, navegador }) => {
  const { direccion } = await host()
  // The last product of the list serves both searches.
  const { nombre, codigoBarras } = datos.articulos.at(-1)!
  const abrir = async () => {
    const contexto = await navegador.newContext({ viewport: { width: 1280, height: 800 } })
    const pagina = await contexto.newPage()
    await pagina.goto(direccion)
    await pagina.locator('[data-lugar]').first().waitFor({ timeout: 120_000 })
    const cerrar = async () => {
      const tiempo = await pagina.evaluate(() => performance.now())
      await contexto.close()
      return tiempo
    }
    return { pagina, cerrar }
  }
  const enCaja = async () => {
    const { pagina, cerrar } = await abrir()
    await ir(pagina, '/crear-venta')
    await pagina.getByPlaceholder(/Buscar (artículo|pieza)/).fill(nombre)
    await pagina.getByRole('list', { name: 'Resultados de búsqueda' }).waitFor({ timeout: 120_000 })
    // Results may show while the catalogue is still opening; the search counts as complete once
    // this notice is gone.
    await pagina.getByText('Abriendo el catálogo').waitFor({ state: 'detached', timeout: 120_000 })
    return cerrar()
  }
  const deTodo = async () => {
    const { pagina, cerrar } = await abrir()
    await pagina.keyboard.press('F9')
    await pagina.getByPlaceholder('Ir a cualquier pantalla').fill(codigoBarras)
    await pagina.getByText(/Producto · .* · Stock/).waitFor({ timeout: 120_000 })
    return cerrar()
  }
  // The first opening of a copy also warms the disk.
  await enCaja()
  // One after the other: run together, the two pages would compete for the machine and slow each
  // other.
  const [caja, todo] = [await enCaja(), await deTodo()]
  const alternativa = 'límite 3000 ms'
  return [
    { nombre: 'Del arranque a la búsqueda de productos completa', cifra: ms(caja), alternativa },
    { nombre: 'Del arranque a encontrar un producto con F9', cifra: ms(todo), alternativa },
  ]
}) satisfies Medida
