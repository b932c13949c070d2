/*
 * Builds the page that runs in a browser with no host, by laying its own settings over those of
 * `vite.config.ts`. The plugin first learns the output folder, then changes the HTML before it is
 * bundled, and once the bundle is written adds the manifest, the addresses and the worker script
 * to that folder. Addresses come from the environment at build time, so another address needs
 * another build. The database modules are swapped only inside workers, on top of what the shared
 * settings already put there.
 */
import { createHash } from 'node:crypto'
import fs from 'node:fs'
import path from 'node:path'
import { defineConfig, mergeConfig, type Plugin } from 'vite'
import { CONTENIDO_PERMITIDO } from './host/seguridad.ts'
import paquete from './package.json' with { type: 'json' }
import base, { conMotorWasm } from './vite.config.ts'

/** A plain web server sends no rules of its own. */
const seguridad = [...CONTENIDO_PERMITIDO, "connect-src 'self' https: wss:"].join('; ')

const cabeza = `
    <meta http-equiv="Content-Security-Policy" content="${seguridad}" />
    <meta name="referrer" content="no-referrer" />
    <meta name="theme-color" content="#1565c0" />
    <link rel="manifest" href="./manifest.webmanifest" />
    <link rel="apple-touch-icon" href="./iconos/192.png" />`

/**
 * `start_url`, `scope` and the icons resolve against the manifest's own URL, so the page can live
 * in a subfolder.
 */
const manifiesto = {
  name: 'Tiendora',
  short_name: 'Tiendora',
  description: paquete.description,
  lang: 'es-MX',
  id: './',
  start_url: './',
  scope: './',
  display: 'standalone',
  background_color: '#ffffff',
  theme_color: '#1565c0',
  icons: [
    { src: './iconos/192.png', sizes: '192x192', type: 'image/png' },
    { src: './iconos/512.png', sizes: '512x512', type: 'image/png' },
    { src: './iconos/512-entero.png', sizes: '512x512', type: 'image/png', purpose: 'maskable' },
  ],
}

/**
 * The empty defaults keep every key in `nube.json`: `JSON.stringify` would drop an undefined one.
 */
const { TIENDORA_URL_LOGIN: login = '', TIENDORA_URL_API: api = '' } = process.env
const { TIENDORA_URL_STORAGE: storage = '' } = process.env
const { TIENDORA_URL_LEGAL: legal = '', TIENDORA_URL_CUENTA: cuenta = '' } = process.env
const { TIENDORA_URL_MAPA: mapa = '', TIENDORA_AUTOR_MAPA: autorMapa = '' } = process.env
const { TIENDORA_URL_LUGARES: lugares = '', TIENDORA_URL_LLEGAR: llegar = '' } = process.env

/** The page for a browser alone: it starts without a host, and without a network from the second time on. */
const instalable = (): Plugin => {
  let salida = ''
  return {
    name: 'instalable',
    // Only the resolved settings hold the merged `outDir`, here `dist/web`.
    configResolved(config) {
      salida = path.resolve(config.root, config.build.outDir)
    },
    transformIndexHtml: {
      order: 'pre',
      // Both texts must stand in the HTML exactly so, as `replace` leaves it unchanged without a
      // match. `$&` puts the charset tag back ahead of the policy.
      handler: html =>
        html.replace('/src/main.tsx', '/src/navegador.ts').replace('<meta charset="utf-8" />', `$&${cabeza}`),
    },
    closeBundle() {
      if (!fs.existsSync(salida)) return
      const escribir = (nombre: string, contenido: string) =>
        fs.writeFileSync(path.join(salida, nombre), contenido)
      escribir('manifest.webmanifest', JSON.stringify(manifiesto))
      const direcciones = { login, api, storage, legal, cuenta, mapa, autorMapa, lugares, llegar, google: '' }
      escribir('nube.json', JSON.stringify(direcciones, undefined, 2))
      fs.copyFileSync('src/platform/browser/google.html', path.join(salida, 'google.html'))
      // Taken after the three files above are written, so that they count too, and before
      // `trabajador.js`, which can't contain its own sum.
      const edicion = { version: paquete.version, compilacion: paquete.compilacion, ...contenido(salida) }
      const trabajador = fs.readFileSync('src/platform/browser/trabajador.js', 'utf8')
      escribir('trabajador.js', `self.EDICION = ${JSON.stringify(edicion)}\n${trabajador}`)
    },
  }
}

/** All files, and what changes with any of them. */
function contenido(carpeta: string) {
  const suma = createHash('sha256')
  // Sorted because the sum depends on the order in which files are read.
  const archivos = fs
    .readdirSync(carpeta, { recursive: true, withFileTypes: true })
    .filter(entrada => entrada.isFile())
    .map(entrada => path.join(entrada.parentPath ?? entrada.path, entrada.name))
    .sort()
  for (const archivo of archivos) suma.update(fs.readFileSync(archivo))
  return {
    huella: suma.digest('hex').slice(0, 16),
    archivos: archivos.map(archivo => path.relative(carpeta, archivo).replaceAll(path.sep, '/')),
  }
}

/** In the thread of the databases, files are the browser's private ones. */
const conDisco = () => conMotorWasm({ 'node:fs': 'sqlite/disco', 'node:path': 'sqlite/rutas' })

export default mergeConfig(
  base,
  defineConfig({
    base: './',
    plugins: [instalable()],
    worker: { plugins: () => [conDisco()] },
    build: { outDir: 'dist/web' },
  }),
)
