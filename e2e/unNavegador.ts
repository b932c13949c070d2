import { chromium } from '@playwright/test'
import { navegadoresInstalados } from '../host/navegadores.mjs'

/** One Chromium for the whole run; each test gets a profile of its own in it. */
export default async function unNavegador() {
  const executablePath = process.env.CHROME_PATH || navegadoresInstalados()[0]
  const navegador = await chromium.launchServer({ executablePath })
  process.env.TIENDORA_NAVEGADOR = navegador.wsEndpoint()
  return () => navegador.close()
}
