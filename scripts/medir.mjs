// Measures the program on a large generated shop:
//   npm run bench                        everything
//   npm run bench -- filas               the measurements whose name holds "filas"
//   npm run bench -- --llenar CARPETA    only fills a data folder, to try the program with
import path from 'node:path'
import { createServer } from 'vite'
import { construir } from './construir.mjs'
import { raiz } from './correr.mjs'
import { instalar } from './instalar.mjs'

await instalar()
await construir()
const vite = await createServer({
  root: raiz,
  server: { middlewareMode: true, hmr: false, ws: false },
  optimizeDeps: { noDiscovery: true, include: [] },
})
const { llenarCarpeta, medir } = await vite.ssrLoadModule('/bench/medir.ts')
const [opcion, carpeta, ...resto] = process.argv.slice(2)
if (opcion === '--llenar') {
  if (!carpeta) throw new Error('--llenar pide una carpeta')
  await llenarCarpeta(path.resolve(process.env.INIT_CWD ?? '.', carpeta))
  console.log(`Lista. Ábrela con: npm start -- --datos ${carpeta}`)
} else await medir([opcion, carpeta, ...resto].filter(Boolean))
process.exit()
