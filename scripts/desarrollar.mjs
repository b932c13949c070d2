// Like iniciar.mjs, but the page comes straight from its sources: reload the window to see a change.
import path from 'node:path'
import { createServer } from 'vite'
import { construir } from './construir.mjs'

await construir(['host'])
const { principal } = await import('../dist/host/principal.js')
await principal(process.argv.slice(2), async datos => {
  const server = { middlewareMode: true, hmr: false, ws: false }
  const vite = await createServer({ server, cacheDir: path.join(datos, 'vite') })
  return (peticion, respuesta) => vite.middlewares(peticion, respuesta)
})
