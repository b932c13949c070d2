// Builds the page and the host into dist/, only when their sources changed since the last time.
import { createHash } from 'node:crypto'
import fs from 'node:fs'
import path from 'node:path'
import { fileURLToPath, pathToFileURL } from 'node:url'

const raiz = fileURLToPath(new URL('..', import.meta.url))
const fuentes = [
  'src',
  'host',
  'public',
  'index.html',
  'vite.config.ts',
  'package-lock.json',
  'scripts/construir.mjs',
]

export async function construir() {
  const huella = huellaFuentes()
  const destino = path.join(raiz, 'dist')
  if (leer(path.join(destino, 'huella')) === huella) return false
  console.log('Construyendo Tiendora…')
  const { build } = await import('vite')
  const provisional = path.join(raiz, `dist.${process.pid}`)
  try {
    const comun = { root: raiz, logLevel: 'warn', configFile: path.join(raiz, 'vite.config.ts') }
    await Promise.all([
      build({ ...comun, build: { outDir: path.join(provisional, 'pagina') } }),
      build({
        ...comun,
        publicDir: false,
        build: {
          ssr: true,
          target: 'node20',
          outDir: path.join(provisional, 'host'),
          rolldownOptions: {
            input: ['host/principal.ts', 'host/hiloBases.ts'].map(archivo => path.join(raiz, archivo)),
            output: { entryFileNames: '[name].js', chunkFileNames: '[name]-[hash].js' },
          },
        },
      }),
    ])
    fs.writeFileSync(path.join(provisional, 'huella'), huella)
    fs.rmSync(destino, { recursive: true, force: true })
    fs.renameSync(provisional, destino)
  } finally {
    fs.rmSync(provisional, { recursive: true, force: true })
  }
  return true
}

/** Changes when a file is added, changed or removed; tests don't count. */
function huellaFuentes() {
  const suma = createHash('sha256')
  const mirar = ruta => {
    const datos = fs.statSync(ruta, { throwIfNoEntry: false })
    if (datos?.isDirectory()) for (const nombre of fs.readdirSync(ruta).sort()) mirar(path.join(ruta, nombre))
    else if (datos && !/\.test\.tsx?$/.test(ruta)) suma.update(`${ruta} ${datos.size} ${datos.mtimeMs}\n`)
  }
  for (const fuente of fuentes) mirar(path.join(raiz, fuente))
  return suma.digest('hex')
}

function leer(archivo) {
  return fs.existsSync(archivo) ? fs.readFileSync(archivo, 'utf8') : undefined
}

if (import.meta.url === pathToFileURL(process.argv[1]).href) await construir()
