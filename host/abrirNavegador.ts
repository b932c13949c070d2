import { spawn } from 'node:child_process'
import fs from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { pathToFileURL } from 'node:url'
import { navegadoresInstalados } from './navegadores.mjs'

const delSistema: Partial<Record<NodeJS.Platform, [string, ...string[]]>> = {
  win32: ['rundll32', 'url.dll,FileProtocolHandler'],
  darwin: ['open'],
}

/**
 * Shows the program in a window of its own, where there is a screen. Its address holds a secret, and every user of
 * this machine can read command lines: the browser gets a file that only this user can read, and goes on from there.
 */
export function abrirNavegador(direccion: string, carpeta: string): void {
  const destino = JSON.stringify(direccion).replaceAll('<', '\\u003c')
  abrirPagina(`<script>location.replace(${destino})</script>`, carpeta)
}

/** Says in a window why there is no program. Its own folder may be what it can't write to. */
export function mostrarFalla(mensaje: string): void {
  const texto = mensaje.replaceAll('&', '&amp;').replaceAll('<', '&lt;')
  const estilo = 'font:18px/1.5 system-ui,sans-serif;max-width:34em;margin:15vh auto;padding:0 24px'
  abrirPagina(
    `<body style="${estilo}"><h1 style="font-size:24px">Tiendora no pudo iniciar</h1><p>${texto}</p></body>`,
    fs.mkdtempSync(path.join(os.tmpdir(), 'tiendora-')),
  )
}

function abrirPagina(contenido: string, carpeta: string): void {
  const { platform, env } = process
  const conPantalla = platform === 'win32' || platform === 'darwin' || env.DISPLAY || env.WAYLAND_DISPLAY
  if (!conPantalla) return
  const ventana = navegadoresInstalados()[0]
  const url = pathToFileURL(escribirPagina(contenido, carpetaLegible(ventana) ?? carpeta)).href
  const [programa, ...argumentos] = ventana
    ? [ventana, `--app=${url}`]
    : [...(delSistema[platform] ?? ['xdg-open']), url]
  const hijo = spawn(programa!, argumentos, { detached: true, stdio: 'ignore' })
  hijo.on('error', () => console.log('No se pudo abrir el navegador: abre tú la dirección de arriba.'))
  hijo.unref()
}

/** Browsers that Linux keeps in a box ("snap") read no hidden folder, but this one. */
function carpetaLegible(ventana = '/snap/bin/firefox'): string | undefined {
  if (process.platform !== 'linux' || !ventana.startsWith('/snap/')) return undefined
  const carpeta = path.join(os.homedir(), 'snap', path.basename(ventana), 'common')
  return fs.existsSync(carpeta) ? carpeta : undefined
}

function escribirPagina(contenido: string, carpeta: string): string {
  const archivo = path.join(carpeta, 'tiendora.html')
  // A new file: one that is there may have other rights.
  fs.rmSync(archivo, { force: true })
  const pagina = `<!doctype html><meta charset="utf-8"><title>Tiendora</title>${contenido}`
  fs.writeFileSync(archivo, pagina, { mode: 0o600, flag: 'wx' })
  return archivo
}
