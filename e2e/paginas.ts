import type { Page } from '@playwright/test'
import '#app/lugares'
import { lugares } from '#nav/routes/lugares'
import { ejemplos } from './surtir'
import { ir } from './vender'

/** Pages that lead on to another one, or that a day never comes back to. */
const APARTE = ['/arranque', '/auth-usuarios', '/asistente-inicial']

/** `PAGINAS=promo,licencia` tries only those whose address holds one of these. */
const elegidas = process.env.PAGINAS?.split(',') ?? ['']

const construidas = lugares().filter(
  ({ ruta, pagina }) => pagina && !APARTE.includes(ruta) && elegidas.some(parte => ruta.includes(parte)),
)
const esDePatio = ({ modulo = '' }: { modulo?: string }) => modulo.endsWith('_estacionamiento')

/** Every page that is built … */
export const paginas = construidas.filter(lugar => !esDePatio(lugar)).map(({ ruta }) => ruta)
/** … and those of a car park, which is no shop: see `convertirEnPatio`. */
export const paginasDePatio = construidas.filter(esDePatio).map(({ ruta }) => ruta)

/** Opens a page and waits until it stands still. */
export async function abrir(page: Page, ruta: string) {
  await ir(page, '/?tab=inicio')
  await page.locator('[data-lugar]').first().waitFor()
  if (ruta === '/') return
  const ejemplo = ejemplos[ruta]
  await ir(page, ejemplo ? `${ruta}?id=${ejemplo}` : ruta)
  await page.waitForFunction(
    // There is one till: its own address leads to the tab.
    hash =>
      [hash, '#/?tab='].some(inicio => location.hash.startsWith(inicio)) &&
      !document.querySelector('[aria-label="Abriendo"]'),
    `#${ruta}`,
  )
  // Until what it reads has been drawn.
  await page.evaluate(
    () =>
      new Promise(listo =>
        setTimeout(() => requestAnimationFrame(() => requestIdleCallback(listo, { timeout: 400 })), 150),
      ),
  )
  // A button that has just been let go of is still between two colours. On a page below this one time stands still.
  await page.evaluate(() => {
    const seVe = ({ effect }: Animation) => (effect as KeyframeEffect).target?.checkVisibility()
    const cambios = document.getAnimations().filter(cambio => cambio instanceof CSSTransition && seVe(cambio))
    return Promise.allSettled(cambios.map(cambio => cambio.finished))
  })
}
