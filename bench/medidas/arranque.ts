/*
 * Measures three things on an empty shop: how long the host takes to restart, how long a new
 * visitor waits for the first page with text, and how much compressed script has arrived by then.
 * Each opening uses a browser context of its own, so nothing comes from an earlier visit's cache.
 */
import { gzipSync } from 'node:zlib'
import { kb, type Medida, mediana, ms } from '../Medida'

/** From the host's address to the first page, on an empty shop, as on the first day. */
export default (async ({ host, navegador }) => {
  const tienda = await host({ vacio: true })
  // Overwritten by each opening; the table shows the last one.
  let script = 0
  const abrir = async () => {
    const contexto = await navegador.newContext()
    const pagina = await contexto.newPage()
    const guiones: Promise<number>[] = []
    // Registered before the page loads, so the first scripts count too. A body that can't be read
    // counts as 0 instead of failing the measurement.
    pagina.on('response', respuesta => {
      if (!respuesta.url().endsWith('.js')) return
      guiones.push(
        respuesta.body().then(
          codigo => gzipSync(codigo).length,
          () => 0,
        ),
      )
    })
    // Goes on as soon as the answer begins to arrive; the real wait is for the text below.
    await pagina.goto(tienda.direccion, { waitUntil: 'commit' })
    await pagina.waitForFunction(() => {
      const texto = document.getElementById('raiz')?.textContent.trim()
      return texto && !texto.startsWith('Iniciando')
    })
    // The page's clock starts with its navigation, so this is the whole wait.
    const tiempo = await pagina.evaluate(() => performance.now())
    // What loads from here on prepares other pages.
    const cargados = await Promise.all(guiones.slice())
    script = cargados.reduce((suma, bytes) => suma + bytes, 0)
    await contexto.close()
    return tiempo
  }
  const tiempos: number[] = []
  // Only the repeating is wanted here: the median further down is taken from the page's own times.
  await mediana(5, async () => tiempos.push(await abrir()))
  const arranque = await mediana(3, () => tienda.reiniciar())
  return [
    { nombre: 'Iniciar el anfitrión', cifra: ms(arranque) },
    {
      nombre: 'Primera pantalla',
      cifra: ms(tiempos.sort((a, b) => a - b)[Math.floor(tiempos.length / 2)]!),
      alternativa: 'límite 1000 ms',
    },
    {
      nombre: 'Código hasta la primera pantalla (comprimido)',
      cifra: kb(script),
      alternativa: 'límite 250 KB',
    },
  ]
}) satisfies Medida
