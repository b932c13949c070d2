/*
 * Starts the program five times in a new browser context against one host, waits for the day's
 * figures, then times the way to the page for a new customer. The median of the five is reported.
 */
import { CIFRAS_DEL_DIA } from '../CIFRAS_DEL_DIA'
import { type Medida, ms } from '../Medida'

/** Whoever starts the program and opens a page at once, before it has read its customers and products. */
export default (async ({ host, navegador }) => {
  const { direccion } = await host()
  const abrir = async () => {
    const contexto = await navegador.newContext({ viewport: { width: 1280, height: 800 } })
    const pagina = await contexto.newPage()
    await pagina.goto(direccion)
    await pagina.getByRole('button', { name: CIFRAS_DEL_DIA }).waitFor({ timeout: 60_000 })
    const tiempo = await pagina.evaluate(async () => {
      const inicio = performance.now()
      location.assign('#/agregar-cliente')
      const dibujado = () => new Promise(listo => requestAnimationFrame(() => setTimeout(listo)))
      // At least one frame passes before the first look, because right after the change of address
      // the old page still stands there.
      do await dibujado()
      while (!document.querySelector('input') || document.querySelector('[aria-label="Abriendo"]'))
      return performance.now() - inicio
    })
    await contexto.close()
    return tiempo
  }
  const tiempos: number[] = []
  for (let vez = 0; vez < 5; vez++) tiempos.push(await abrir())
  // Of five sorted times, index 2 is the middle one.
  return [{ nombre: 'Primera página tras el arranque', cifra: ms(tiempos.sort((a, b) => a - b)[2]!) }]
}) satisfies Medida
