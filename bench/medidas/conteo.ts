/*
 * Starts a new stock count in the page and scans 40 products one by one. The page keeps the delay
 * between the latest keydown and the change of the counted text in a window property; Node waits
 * for it, reads it and deletes it before the next scan. The figure is the median of those delays.
 */
import { Teclado } from '../../e2e/Teclado'
import { type Medida, ms } from '../Medida'

const escaneos = 40

type ConHora = { contada?: number }

/** Counting the whole shop with a scanner: from the Enter of a scan until the counted figure has changed. */
export default (async ({ datos: { articulos }, host, navegador }) => {
  const { direccion } = await host()
  const contexto = await navegador.newContext({ viewport: { width: 1280, height: 800 } })
  const pagina = await contexto.newPage()
  const teclado = new Teclado(pagina)
  await pagina.addInitScript(() => addEventListener('keydown', () => performance.mark('tecla'), true))
  await pagina.goto(direccion)
  await pagina.waitForURL('**/#/')
  await pagina.evaluate(() => location.assign('#/almacen/conteos'))
  await pagina.getByRole('button', { name: 'Nuevo conteo', exact: true }).first().click()
  await pagina.getByRole('button', { name: 'Crear conteo', exact: true }).click()
  // The footer names the full number of products only once the new count holds them all, so
  // scanning starts after that.
  await pagina
    .getByText(`Contados 0 de ${articulos.length.toLocaleString('es-MX')}`)
    .waitFor({ timeout: 120_000 })
  await pagina.getByRole('switch', { name: 'Escaneo suma 1' }).click()
  const pie = await pagina.getByText(/^Contados/).elementHandle()
  await pie!.evaluate(texto => {
    // Several changes after one key overwrite each other, so the value read is that of the latest
    // change so far.
    new MutationObserver(() => {
      ;(window as ConHora).contada =
        performance.now() - performance.getEntriesByName('tecla').at(-1)!.startTime
    }).observe(texto, { subtree: true, characterData: true, childList: true })
  })
  const tiempos: number[] = []
  for (let i = 0; i < escaneos; i++) {
    // Steps of 997 spread the scans over the list; the last reads index 39 * 997 = 38883, so
    // 38,884 products are needed.
    await teclado.escanear(articulos[i * 997]!.codigoBarras)
    await pagina.waitForFunction(() => (window as ConHora).contada !== undefined)
    tiempos.push(
      await pagina.evaluate(() => {
        const { contada = 0 } = window as ConHora
        // Without this the next wait would end at once with the old figure.
        delete (window as ConHora).contada
        return contada
      }),
    )
  }
  await contexto.close()
  tiempos.sort((uno, otro) => uno - otro)
  return [
    {
      nombre: `Contar un código escaneado entre ${articulos.length.toLocaleString('es-MX')} productos`,
      cifra: ms(tiempos[escaneos / 2]!),
      alternativa: 'límite 50 ms',
    },
  ]
}) satisfies Medida
