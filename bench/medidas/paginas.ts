import { abrir, paginas } from '../../e2e/paginas'
import { type Medida, ms } from '../Medida'

/** Opens every page once with the full shop, and names the slowest. */
export default (async ({ host, navegador }) => {
  const { direccion } = await host()
  const contexto = await navegador.newContext({ viewport: { width: 1280, height: 800 } })
  const pagina = await contexto.newPage()
  await pagina.goto(direccion)
  await pagina.getByRole('button', { name: /último corte · [1-9]/ }).waitFor({ timeout: 60_000 })
  const tiempos: [string, number][] = []
  for (const ruta of paginas) {
    // The first time brings its code along.
    await abrir(pagina, ruta)
    await abrir(pagina, '/')
    const tiempo = await pagina.evaluate(async hash => {
      const inicio = performance.now()
      location.assign(hash)
      const dibujado = () => new Promise(listo => requestAnimationFrame(() => setTimeout(listo)))
      do await dibujado()
      while (!location.hash.startsWith(hash) || document.querySelector('[aria-label="Abriendo"]'))
      return performance.now() - inicio
    }, `#${ruta}`)
    tiempos.push([ruta, tiempo])
  }
  await contexto.close()
  tiempos.sort((a, b) => b[1] - a[1])
  return tiempos.slice(0, 5).map(([ruta, tiempo], i) => ({
    nombre: i ? `  ${ruta}` : `La más lenta de ${tiempos.length} páginas: ${ruta}`,
    cifra: ms(tiempo),
    alternativa: 'límite 200 ms',
  }))
}) satisfies Medida
