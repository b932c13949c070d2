/*
 * Packs one module into a single script with Vite, opens a page on the host's origin and evaluates
 * the script there, giving back what the module's default export returns. The page is driven
 * through a bare protocol session instead of Playwright's own page object. `medir` disposes of the
 * page after its one run, so each measurement needs a new call of `enPagina`.
 */
import path from 'node:path'
import type { Browser } from '@playwright/test'
import { build } from 'vite'
import type { Tienda } from '../e2e/Tienda'

/** Runs `bench/pagina/<name>.ts` in a browser page of the host, without the program itself. */
export async function enPagina(navegador: Browser, tienda: Tienda, nombre: string) {
  const { origin, hash } = new URL(tienda.direccion)
  // An image of the same origin: the module can reach the host as the program would, yet none of
  // the program's code runs in the page.
  const pagina = await abrirSinObservar(navegador, `${origin}/icono.svg`)
  const codigo = await empaquetar(nombre)
  return {
    medir: async <T>(datos?: unknown): Promise<T> => {
      const llave = JSON.stringify(hash.slice(1))
      // The function around the code keeps `medida` out of the page's globals. Without `datos`,
      // the template writes the word undefined, which is a valid argument.
      const resultado = await pagina.evaluar(
        `(() => { ${codigo}; return medida.default(${llave}, ${JSON.stringify(datos)}) })()`,
      )
      await pagina.cerrar()
      return resultado as T
    },
  }
}

/** A page of which nobody records what it loads: recording takes as long as the loading itself. */
async function abrirSinObservar(navegador: Browser, url: string) {
  const protocolo = await navegador.newBrowserCDPSession()
  // A context of its own shares no storage with other pages, and disposing of it closes the page
  // as well.
  const { browserContextId } = await protocolo.send('Target.createBrowserContext')
  const { targetId } = await protocolo.send('Target.createTarget', { url, browserContextId })
  const { sessionId } = await protocolo.send('Target.attachToTarget', { targetId })
  const evaluar = async (expression: string): Promise<unknown> => {
    // Listens before sending. It takes the next message whatever its number, and each request has
    // the id 1, so calls must follow one another and never overlap.
    const respuesta = new Promise<string>(cumplir =>
      protocolo.once('Target.receivedMessageFromTarget', ({ message }) => cumplir(message)),
    )
    const params = { expression, awaitPromise: true, returnByValue: true }
    const message = JSON.stringify({ id: 1, method: 'Runtime.evaluate', params })
    await protocolo.send('Target.sendMessageToTarget', { sessionId, message })
    const { result } = JSON.parse(await respuesta)
    if (result?.exceptionDetails) throw new Error(JSON.stringify(result.exceptionDetails))
    return result?.result.value
  }
  // The address counts too, because the blank page a target may start with is also "complete".
  while ((await evaluar('document.readyState + location.href')) !== `complete${url}`);
  return { evaluar, cerrar: () => protocolo.send('Target.disposeBrowserContext', { browserContextId }) }
}

async function empaquetar(nombre: string): Promise<string> {
  // Nothing is written to disk. `process` doesn't exist in a browser, hence the `define`; named
  // exports keep the function at `medida.default`.
  const resultado = await build({
    logLevel: 'error',
    publicDir: false,
    define: { 'process.env.NODE_ENV': '"production"' },
    build: {
      write: false,
      lib: { entry: path.join('bench/pagina', `${nombre}.ts`), formats: ['iife'], name: 'medida' },
      rolldownOptions: { output: { exports: 'named' } },
    },
  })
  // Vite gives one result or a list of them; flattening makes both a list.
  const [salida] = [resultado].flat() as { output: { code: string }[] }[]
  return salida!.output[0]!.code
}
