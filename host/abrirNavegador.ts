import { spawn } from 'node:child_process'
import fs from 'node:fs'
import path from 'node:path'

/** Browsers that can show a page as a window of its own, where every key reaches the program. */
function navegadoresDeVentana(): string[] {
  const { platform, env } = process
  if (platform === 'win32') {
    const programas = ['Google\\Chrome\\Application\\chrome.exe', 'Microsoft\\Edge\\Application\\msedge.exe']
    const raices = [env.ProgramFiles, env['ProgramFiles(x86)'], env.LOCALAPPDATA].filter(r => r !== undefined)
    return programas.flatMap(programa => raices.map(raiz => path.join(raiz, programa)))
  }
  if (platform === 'darwin')
    return ['Google Chrome', 'Microsoft Edge', 'Chromium'].map(
      n => `/Applications/${n}.app/Contents/MacOS/${n}`,
    )
  const nombres = ['google-chrome', 'google-chrome-stable', 'chromium', 'chromium-browser', 'microsoft-edge']
  const carpetas = (env.PATH ?? '').split(path.delimiter).filter(Boolean)
  return nombres.flatMap(nombre => carpetas.map(carpeta => path.join(carpeta, nombre)))
}

const delSistema: Partial<Record<NodeJS.Platform, [string, ...string[]]>> = {
  win32: ['rundll32', 'url.dll,FileProtocolHandler'],
  darwin: ['open'],
}

/** False where there is no screen to open a browser on. */
export function abrirNavegador(url: string): boolean {
  const { platform, env } = process
  const conPantalla = platform === 'win32' || platform === 'darwin' || env.DISPLAY || env.WAYLAND_DISPLAY
  if (!conPantalla) return false
  const ventana = navegadoresDeVentana().find(archivo => fs.existsSync(archivo))
  const [programa, ...argumentos] = ventana
    ? [ventana, `--app=${url}`]
    : [...(delSistema[platform] ?? ['xdg-open']), url]
  const hijo = spawn(programa!, argumentos, { detached: true, stdio: 'ignore' })
  hijo.on('error', () => console.log('No se pudo abrir el navegador: abre tú la dirección de arriba.'))
  hijo.unref()
  return true
}
