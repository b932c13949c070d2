import { execFileSync } from 'node:child_process'
import path from 'node:path'
import type { Browser, BrowserContext, Page } from '@playwright/test'
import type { ServidorNube } from '#cloud/ServidorNube'
import { ponerBases } from './ponerBases'
import { Teclado } from './Teclado'

const ALTO_TECLADO = 370

/** An iPhone of some years knows less than the browser that stands in for it, and puts a file among the downloads. */
function olvidarLoNuevo() {
  const nuevo: [object, string][] = [
    [window, 'showSaveFilePicker'],
    [window, 'requestIdleCallback'],
    [URL, 'canParse'],
    [URL, 'parse'],
    [Element.prototype, 'checkVisibility'],
    [AbortSignal, 'any'],
    [Promise, 'withResolvers'],
    [Object, 'groupBy'],
  ]
  for (const [dueno, nombre] of nuevo) Reflect.deleteProperty(dueno, nombre)
  // It isn't installed yet.
  Object.defineProperty(navigator, 'standalone', { value: false })
}

const raiz = path.join(import.meta.dirname, '..')

/** The page as plain files, for a browser without a host. */
export const PAGINA = path.join(raiz, 'dist/web')
export const construirPagina = () =>
  execFileSync(process.execPath, ['scripts/construir.mjs', 'web'], { cwd: raiz })

/** A phone with the program as its only company: no host runs beside it. */
export class Telefono {
  errores: string[] = []
  /** An iPhone's keyboard covers the page; others make it shorter. */
  tecladoEncima = false

  private constructor(
    private contexto: BrowserContext,
    private nube: ServidorNube,
    public page: Page,
  ) {}

  /** `carpeta`: the data folder of a shop that the phone has from the start. */
  static async nuevo(browser: Browser, nube: ServidorNube, carpeta = ''): Promise<Telefono> {
    const contexto = await browser.newContext({
      viewport: { width: 390, height: 844 },
      hasTouch: true,
      isMobile: true,
      locale: 'es-MX',
      timezoneId: 'America/Mexico_City',
    })
    await contexto.addInitScript(olvidarLoNuevo)
    const telefono = new Telefono(contexto, nube, await contexto.newPage())
    if (carpeta) {
      await telefono.page.goto(`${nube.url}/nube.json`)
      await ponerBases(carpeta, guion => telefono.page.evaluate(guion))
    }
    await telefono.abrir()
    return telefono
  }

  get teclado() {
    return new Teclado(this.page)
  }

  async abrir(ruta = '') {
    this.page.on('pageerror', error => this.errores.push(error.stack ?? error.message))
    await this.page.goto(`${this.nube.url}/${ruta}`)
  }

  /** What a browser without room does with all that a page keeps; the program starts again afterwards. */
  async borrarTodo() {
    await this.page.goto(`${this.nube.url}/nube.json`)
    const cdp = await this.contexto.newCDPSession(this.page)
    await cdp.send('Storage.clearDataForOrigin', {
      origin: this.nube.url,
      storageTypes: 'file_systems,indexeddb,local_storage,cache_storage,service_workers,storage_buckets',
    })
    await this.abrir()
  }

  /** Ends when the program is on the phone and needs no network to start. */
  guardado() {
    return this.page.evaluate(async () => {
      await navigator.serviceWorker.ready
    })
  }

  /** The version that would start now. */
  edicion = () =>
    this.page
      .evaluate(
        () =>
          new Promise<string>(cumplir => {
            const { port1, port2 } = new MessageChannel()
            port1.onmessage = ({ data }) => cumplir(data.version)
            navigator.serviceWorker.controller?.postMessage('edicion', [port2])
          }),
      )
      // The page may be on its way to the next one.
      .catch(() => '')

  /** Runs with the phone's own keyboard open. Fails where that hides the field that has the cursor. */
  async conTeclado(escribir: () => Promise<unknown>) {
    const { width, height } = this.page.viewportSize()!
    const dejar = (alto: number) =>
      this.tecladoEncima
        ? this.page.evaluate(alto => {
            Object.defineProperty(visualViewport, 'height', { value: alto, configurable: true })
            visualViewport!.dispatchEvent(new Event('resize'))
          }, alto)
        : this.page.setViewportSize({ width, height: alto })
    await dejar(height - ALTO_TECLADO)
    await this.page.waitForFunction(() => {
      const campo = document.activeElement!
      const { top, bottom, left } = campo.getBoundingClientRect()
      const seVe = (y: number) =>
        y < visualViewport!.height && campo.contains(document.elementFromPoint(left + 20, y))
      return campo.matches('input') && seVe(top + 4) && seVe(bottom - 4)
    })
    await escribir()
    await dejar(height)
  }

  async otraVentana() {
    const otra = await this.contexto.newPage()
    await otra.goto(this.nube.url)
    return otra
  }

  /** The names of the files that databases have here; those that begin with `danada` are overwritten. */
  async archivos(danada?: string) {
    const page = await this.contexto.newPage()
    await page.goto(`${this.nube.url}/nube.json`)
    const rutas = page.evaluate(async danada => {
      const raiz = await navigator.storage.getDirectory()
      const carpeta = await raiz.getDirectoryHandle('bases')
      const halladas: string[] = []
      for await (const nombre of carpeta.keys()) {
        const archivo = await carpeta.getFileHandle(nombre)
        const ficha = await (await archivo.getFile()).slice(0, 4096).text()
        const rutas = Array.from(ficha.matchAll(/"ruta":"([^"]+)"/g), ([, ruta]) => ruta!)
        halladas.push(...rutas)
        if (!danada || !rutas.some(ruta => ruta.startsWith(danada))) continue
        const escritura = await archivo.createWritable({ keepExistingData: true })
        await escritura.write({ type: 'write', position: 4096, data: 'x'.repeat(9000) })
        await escritura.close()
      }
      return halladas
    }, danada)
    return rutas.finally(() => page.close())
  }

  async modoAvion(puesto: boolean) {
    await this.contexto.setOffline(puesto)
    // What the browser's own switch doesn't reach.
    if (puesto) this.nube.fallar({ respuesta: 'cortada' })
    else this.nube.sinFallas()
  }

  /** As a phone does with a page that takes too much memory: nothing gets the chance to finish. */
  async matar() {
    // Not in the second in which somebody types on it: what he has just done is still on its way to the disk.
    await this.page.waitForTimeout(1500)
    const lector = await this.contexto.newCDPSession(this.page)
    const muerta = this.page.waitForEvent('crash')
    void lector.send('Page.crash').catch(() => {})
    await muerta
    await this.page.close()
    this.page = await this.contexto.newPage()
    await this.abrir()
  }

  cerrar() {
    return this.contexto.close()
  }
}
