/*
 * Gets the packages and the native database module ready before the program is built or run. It
 * compares versions first and calls npm only on a difference, then opens a database to see whether
 * the native part works here. Each repair is followed by the same check again, and what still
 * fails is thrown as a message for the user.
 */
import fs from 'node:fs'
import { createRequire } from 'node:module'
import path from 'node:path'
import { correr, raiz } from './correr.mjs'

const sinModuloNativo = `falta la parte de la base de datos hecha para este equipo, y no se pudo descargar ni compilar.
  Para compilarla se necesita Python 3 y un compilador de C++:
    Debian o Ubuntu:  sudo apt-get install build-essential python3
    macOS:            xcode-select --install
    Windows:          "Desktop development with C++" de Visual Studio Build Tools
  Después vuelve a intentarlo.`

/** Installs the packages when they are missing or aren't the ones that package-lock.json asks for. */
export async function instalar() {
  const version = Number(process.versions.node.split('.')[0])
  if (version < 20) throw new Error(`se necesita Node 20 o más nuevo, y este es el ${process.versions.node}.`)
  if (!alDia()) {
    console.log('Instalando los paquetes del programa…')
    // Where there are packages already, somebody may be using them: change only what differs.
    const orden = fs.existsSync(path.join(raiz, 'node_modules')) ? 'install' : 'ci'
    const codigo = await correr('npm', [orden, '--no-audit', '--no-fund', '--loglevel=error'])
    if (codigo !== 0 || !alDia())
      throw new Error(
        'npm no pudo instalar los paquetes. Revisa la conexión a internet y vuelve a intentarlo.',
      )
  }
  // Matching versions don't prove that the native part suits this Node and system, so it is tried
  // separately.
  if (!abreBases()) {
    console.log('Preparando la base de datos para este equipo…')
    // The exit code is ignored because the next check decides.
    await correr('npm', ['rebuild', 'better-sqlite3', '--loglevel=error'])
    if (!abreBases()) throw new Error(sinModuloNativo)
  }
}

function alDia() {
  const pedidos = leerPaquetes('package-lock.json')
  const puestos = leerPaquetes('node_modules/.package-lock.json')
  // The root entry '' is the program itself and is skipped. A package that is absent passes only
  // if optional or peer; one that is present must have the exact version, even if optional.
  return Object.entries(pedidos).every(([ruta, { version, optional, peer }]) => {
    const puesto = puestos[ruta]
    return ruta === '' || (puesto ? puesto.version === version : optional || peer)
  })
}

function leerPaquetes(archivo) {
  const ruta = path.join(raiz, archivo)
  // Without the file nothing counts as installed, so required packages are reported missing.
  return fs.existsSync(ruta) ? JSON.parse(fs.readFileSync(ruta, 'utf8')).packages : {}
}

function abreBases() {
  try {
    // Loaded at call time, so that a missing package ends in the catch instead of stopping this
    // module from loading.
    const Sqlite = createRequire(import.meta.url)('better-sqlite3')
    new Sqlite(':memory:').close()
    return true
  } catch {
    return false
  }
}
