import { spawnSync } from 'node:child_process'
import fs from 'node:fs'
import { navegadoresInstalados } from '../host/navegadores.mjs'
import { correr } from './correr.mjs'

/** The browser for the tests: the one asked for, one on this machine, else one that is installed now. */
export async function instalarChromium() {
  const { CHROME_PATH } = process.env
  if (CHROME_PATH && !fs.existsSync(CHROME_PATH)) throw new Error(`CHROME_PATH no existe: ${CHROME_PATH}`)
  const encontrado = CHROME_PATH || delEquipo() || (await dePlaywright())
  if (encontrado) return encontrado

  console.log('Instalando Chromium para las pruebas…')
  if (fs.existsSync('/usr/bin/apt-get')) {
    const apt = process.getuid?.() === 0 ? ['apt-get'] : ['sudo', '-n', 'apt-get']
    const orden = (...argumentos) => correr(apt[0], [...apt.slice(1), '-qq', ...argumentos])
    await orden('update')
    await orden('install', '-y', '--no-install-recommends', 'chromium')
    if (delEquipo()) return delEquipo()
  }
  await correr('npx', ['playwright', 'install', 'chromium'])
  const propio = await dePlaywright()
  if (propio) return propio
  throw new Error('no se encontró ni se pudo instalar Chromium. Instálalo, o di dónde está con CHROME_PATH.')
}

/** Some systems only have a stand-in that tells where to get the browser. */
const delEquipo = () =>
  navegadoresInstalados().find(
    ejecutable =>
      process.platform === 'win32' || spawnSync(ejecutable, ['--version'], { timeout: 30_000 }).status === 0,
  )

/** The test tool's own download, when it has one. */
async function dePlaywright() {
  const { chromium } = await import('@playwright/test')
  return fs.existsSync(chromium.executablePath()) ? chromium.executablePath() : undefined
}
