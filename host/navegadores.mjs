import fs from 'node:fs'
import path from 'node:path'

/**
 * Browsers of the Chromium family on this machine: they can show the program as a window of its own, and run
 * the browser tests. Plain JavaScript, because the scripts need it before anything is built.
 * @returns {string[]}
 */
export function navegadoresInstalados({ platform, env } = process) {
  return candidatos(platform, env).filter(archivo => fs.existsSync(archivo))
}

/** @param {NodeJS.ProcessEnv} env */
function candidatos(platform, env) {
  if (platform === 'win32') {
    const programas = ['Google\\Chrome\\Application\\chrome.exe', 'Microsoft\\Edge\\Application\\msedge.exe']
    const raices = [env.ProgramFiles, env['ProgramFiles(x86)'], env.LOCALAPPDATA].filter(Boolean)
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
