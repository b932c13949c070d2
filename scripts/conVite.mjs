import { createServer } from 'vite'
import { construir } from './construir.mjs'
import { raiz } from './correr.mjs'
import { instalar } from './instalar.mjs'

/** The built program, and the way to TypeScript modules that drive it from outside. */
export async function conVite() {
  await instalar()
  await construir()
  const vite = await createServer({
    root: raiz,
    server: { middlewareMode: true, hmr: false, ws: false },
    optimizeDeps: { noDiscovery: true, include: [] },
  })
  return modulo => vite.ssrLoadModule(modulo)
}
