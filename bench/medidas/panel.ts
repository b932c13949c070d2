import { CIFRAS_DEL_DIA } from '../CIFRAS_DEL_DIA'
import { type Medida, mediana, ms } from '../Medida'

/** From a key to the tab of the shell that it shows, on a shop with all its sales read. */
export default (async ({ host, navegador }) => {
  const { direccion } = await host()
  const contexto = await navegador.newContext({ viewport: { width: 1280, height: 800 } })
  const pagina = await contexto.newPage()
  await pagina.addInitScript(() => addEventListener('keydown', () => performance.mark('tecla'), true))
  await pagina.goto(direccion)
  // The figures are there once the sales have been read.
  await pagina.getByRole('button', { name: CIFRAS_DEL_DIA }).waitFor({ timeout: 60_000 })

  const mostrar = async (tecla: string, visible: string) => {
    await pagina.keyboard.press(tecla)
    await pagina.locator(visible).first().waitFor()
    // Until the frame after the one that drew it.
    return pagina.evaluate(
      () =>
        new Promise<number>(listo =>
          requestAnimationFrame(() =>
            listo(performance.now() - performance.getEntriesByName('tecla').at(-1)!.startTime),
          ),
        ),
    )
  }
  const inicio: number[] = []
  const historial: number[] = []
  await mediana(9, async () => {
    historial.push(await mostrar('Control+2', '[role=gridcell]'))
    inicio.push(await mostrar('Control+1', '[data-lugar]'))
  })
  await contexto.close()
  const mitad = (tiempos: number[]) => tiempos.sort((a, b) => a - b)[Math.floor(tiempos.length / 2)]!
  return [
    { nombre: 'Mostrar el inicio con sus cifras', cifra: ms(mitad(inicio)), alternativa: 'límite 200 ms' },
    { nombre: 'Mostrar el historial de ventas', cifra: ms(mitad(historial)), alternativa: 'límite 200 ms' },
  ]
}) satisfies Medida
