// Builds the host and the page into dist/, each only when its sources changed since the last time.
import { createHash } from 'node:crypto'
import fs from 'node:fs'
import path from 'node:path'
import { fileURLToPath, pathToFileURL } from 'node:url'

const raiz = fileURLToPath(new URL('..', import.meta.url))
const enRaiz = ruta => path.join(raiz, ruta)
const comunes = ['vite.config.ts', 'package.json', 'package-lock.json', 'scripts/construir.mjs', '.env']

const paraNode = (...entradas) => ({
  publicDir: false,
  build: {
    ssr: true,
    target: 'node20',
    rolldownOptions: {
      input: entradas.map(enRaiz),
      output: { entryFileNames: '[name].js', chunkFileNames: '[name]-[hash].js' },
    },
  },
})

/** The program, and what faces the customer. */
const paginas = ['index.html', 'pantalla-cliente.html']

const partes = {
  host: {
    fuentes: ['host', 'src/data', 'src/platform', ...comunes],
    opciones: paraNode('host/principal.ts', 'host/hiloBases.ts', 'host/hiloCopias.ts'),
  },
  pagina: {
    fuentes: ['src', 'public', ...paginas, ...comunes],
    opciones: { build: { rolldownOptions: { input: paginas.map(enRaiz) } } },
  },
  web: {
    fuentes: ['src', 'public', 'index.html', 'vite.navegador.config.ts', ...comunes],
    opciones: { configFile: enRaiz('vite.navegador.config.ts') },
  },
  nube: { fuentes: ['cloud', 'host/carpetaDatos.ts', ...comunes], opciones: paraNode('cloud/principal.ts') },
}

export async function construir(nombres = ['host', 'pagina']) {
  const cambiadas = nombres.filter(nombre => leer(archivoHuella(nombre)) !== huella(partes[nombre].fuentes))
  if (!cambiadas.length) return
  console.log('Construyendo Tiendora…')
  borrarRestos()
  await Promise.all(cambiadas.map(construirParte))
}

/** Built beside and then put in place, so that a failed or parallel build never leaves half a program. */
async function construirParte(nombre) {
  const { fuentes, opciones } = partes[nombre]
  const marca = huella(fuentes)
  const provisional = enRaiz(`dist/${nombre}.${process.pid}`)
  const vieja = `${provisional}.vieja`
  const { build, mergeConfig } = await import('vite')
  const base = {
    root: raiz,
    logLevel: 'warn',
    configFile: enRaiz('vite.config.ts'),
    build: { outDir: provisional },
  }
  try {
    await build(mergeConfig(base, opciones))
    fs.writeFileSync(path.join(provisional, 'huella'), marca)
    const destino = enRaiz(`dist/${nombre}`)
    if (fs.existsSync(destino)) fs.renameSync(destino, vieja)
    fs.renameSync(provisional, destino)
  } finally {
    for (const sobra of [provisional, vieja]) fs.rmSync(sobra, { recursive: true, force: true })
  }
}

/** What builds that were cut off have left: "pagina.4711", of a process that is gone. */
function borrarRestos() {
  if (!fs.existsSync(enRaiz('dist'))) return
  for (const nombre of fs.readdirSync(enRaiz('dist'))) {
    const proceso = Number(/^\w+\.(\d+)(\.vieja)?$/.exec(nombre)?.[1])
    if (proceso && !corre(proceso)) fs.rmSync(enRaiz(`dist/${nombre}`), { recursive: true, force: true })
  }
}

function corre(proceso) {
  try {
    return process.kill(proceso, 0)
  } catch (error) {
    return error.code === 'EPERM'
  }
}

const archivoHuella = nombre => enRaiz(`dist/${nombre}/huella`)

/** What is built in besides the sources, as the key of whoever helps shops. */
const deFuera = () => Object.entries(process.env).filter(([nombre]) => nombre.startsWith('VITE_'))

/** Changes when a source is added, changed or removed, or what is built in with them; tests don't count. */
function huella(fuentes) {
  const suma = createHash('sha256').update(JSON.stringify(deFuera().sort()))
  const mirar = ruta => {
    const datos = fs.statSync(ruta, { throwIfNoEntry: false })
    if (datos?.isDirectory()) for (const nombre of fs.readdirSync(ruta).sort()) mirar(path.join(ruta, nombre))
    else if (datos && !/\.test\.tsx?$/.test(ruta)) suma.update(`${ruta} ${datos.size} ${datos.mtimeMs}\n`)
  }
  for (const fuente of fuentes) mirar(enRaiz(fuente))
  return suma.digest('hex')
}

function leer(archivo) {
  return fs.existsSync(archivo) ? fs.readFileSync(archivo, 'utf8') : undefined
}

if (import.meta.url === pathToFileURL(process.argv[1]).href) {
  const nombres = process.argv.slice(2)
  await construir(nombres.length ? nombres : undefined)
}
