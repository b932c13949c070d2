import { abrir, paginas } from '../../e2e/paginas'
import { ejemplos } from '../../e2e/surtir'
import { CIFRAS_DEL_DIA } from '../CIFRAS_DEL_DIA'
import { type Medida, ms } from '../Medida'

const MS_PARA_ABRIR = 10_000

/** Opens every page once with the full shop, and names the slowest. */
export default (async ({ host, navegador }) => {
  const { direccion } = await host()
  const contexto = await navegador.newContext({ viewport: { width: 1280, height: 800 } })
  const pagina = await contexto.newPage()
  await pagina.goto(direccion)
  await pagina.getByRole('button', { name: CIFRAS_DEL_DIA }).waitFor({ timeout: 60_000 })
  pagina.setDefaultTimeout(MS_PARA_ABRIR)
  const tiempos: [string, number][] = []
  // The others show one record, which this shop hasn't got.
  for (const ruta of paginas.filter(una => !ejemplos[una])) {
    // The first time brings its code along.
    const abre = await abrir(pagina, ruta)
      .then(() => abrir(pagina, '/'))
      .then(
        () => true,
        () => false,
      )
    if (!abre) continue
    const tiempo = await pagina.evaluate(
      async ([hash, limite]) => {
        const inicio = performance.now()
        location.assign(hash)
        const dibujado = () => new Promise(listo => requestAnimationFrame(() => setTimeout(listo)))
        // There is one till: its own address leads to the tab.
        const falta = () =>
          ![hash, '#/?tab='].some(inicio => location.hash.startsWith(inicio)) ||
          document.querySelector('[aria-label="Abriendo"]')
        do await dibujado()
        while (falta() && performance.now() - inicio < limite)
        return performance.now() - inicio
      },
      [`#${ruta}`, MS_PARA_ABRIR] as const,
    )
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
