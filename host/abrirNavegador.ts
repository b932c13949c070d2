import { spawn } from 'node:child_process'
import { navegadoresInstalados } from './navegadores.mjs'

const delSistema: Partial<Record<NodeJS.Platform, [string, ...string[]]>> = {
  win32: ['rundll32', 'url.dll,FileProtocolHandler'],
  darwin: ['open'],
}

/** False where there is no screen to open a browser on. */
export function abrirNavegador(url: string): boolean {
  const { platform, env } = process
  const conPantalla = platform === 'win32' || platform === 'darwin' || env.DISPLAY || env.WAYLAND_DISPLAY
  if (!conPantalla) return false
  const ventana = navegadoresInstalados()[0]
  const [programa, ...argumentos] = ventana
    ? [ventana, `--app=${url}`]
    : [...(delSistema[platform] ?? ['xdg-open']), url]
  const hijo = spawn(programa!, argumentos, { detached: true, stdio: 'ignore' })
  hijo.on('error', () => console.log('No se pudo abrir el navegador: abre tú la dirección de arriba.'))
  hijo.unref()
  return true
}
