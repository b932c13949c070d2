/*
 * Photographs the pages of a filled shop in Chromium, in light and dark, at a desk-sized and a
 * phone-sized window, and gathers the pictures in one HTML page. One browser and one shop serve
 * the whole run, and the shop is filled before it starts. The ordinary pages go first, because the
 * shop is then converted for the yard pages and is not turned back. Browser and shop are given up
 * even when a step throws, but the HTML page is then not written.
 */
import fs from 'node:fs'
import path from 'node:path'
import { chromium } from '@playwright/test'
import { navegadoresInstalados } from '../host/navegadores.mjs'
import { convertirEnPatio } from './convertirEnPatio'
import { abrir, paginas, paginasDePatio } from './paginas'
import { surtir } from './surtir'
import { Tienda } from './Tienda'

/** Saves a picture of each page whose address holds one of `elegidas` (of all, without any), and one page with all. */
export async function retratar(carpeta: string, elegidas: readonly string[]) {
  // The whole folder goes, so it must hold nothing but pictures of an earlier run.
  fs.rmSync(carpeta, { recursive: true, force: true })
  fs.mkdirSync(carpeta, { recursive: true })
  const elegir = (rutas: readonly string[]) =>
    rutas.filter(ruta => !elegidas.length || elegidas.some(parte => ruta.includes(parte)))
  const navegador = await chromium.launch({
    executablePath: process.env.CHROME_PATH || navegadoresInstalados()[0],
  })
  const tienda = new Tienda()
  const fotos: string[] = []
  try {
    await surtir(tienda.carpeta)
    await tienda.iniciar()
    const retratarTodas = async (rutas: readonly string[]) => {
      for (const [tema, colorScheme] of [['claro', 'light'] as const, ['oscuro', 'dark'] as const])
        for (const [width, height] of [
          [1280, 800],
          [390, 844],
        ] as const) {
          const contexto = await navegador.newContext({
            colorScheme,
            viewport: { width, height },
            // What is made for fingers shows only there.
            hasTouch: width < 600,
            locale: 'es-MX',
            timezoneId: 'America/Mexico_City',
          })
          const page = await contexto.newPage()
          await page.goto(tienda.direccion)
          for (const ruta of rutas) {
            // At 390 in dark, '/almacen/kardex' becomes almacen_kardex-390-oscuro.png; '/' is left
            // empty by the slice and takes inicio.
            const foto = `${ruta.slice(1).replaceAll('/', '_') || 'inicio'}-${width}-${tema}.png`
            // A page that does not open is only logged, and is still photographed as it stands, so
            // one failure does not end the run.
            await abrir(page, ruta).catch(error => console.error(`${ruta}: ${error.message}`))
            await page.screenshot({ path: path.join(carpeta, foto) })
            fotos.push(foto)
          }
          await contexto.close()
        }
    }
    await retratarTodas(elegir(paginas))
    const dePatio = elegir(paginasDePatio)
    if (dePatio.length) await convertirEnPatio(tienda)
    await retratarTodas(dePatio)
  } finally {
    await navegador.close()
    await tienda.borrar()
  }
  const marcos = fotos
    .sort()
    .map(foto => `<figure><img src="${foto}"><figcaption>${foto}</figcaption></figure>`)
  const estilo =
    'body{display:flex;flex-wrap:wrap;gap:12px;font:12px sans-serif}img{height:420px}figure{margin:0}'
  fs.writeFileSync(path.join(carpeta, 'index.html'), `<style>${estilo}</style>${marcos.join('')}`)
  console.log(`${fotos.length} retratos`)
}
