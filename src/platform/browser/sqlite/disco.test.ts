/*
 * Tests the file functions of `disco` on a browser folder kept in memory. A restart loads the
 * module afresh on the same folder, so what is found afterwards comes from the stored bytes alone.
 * Writes can be made to break off midway or to find no room.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type fsTipo from './disco'

/** The private files of a browser: what stays is what was written, whatever runs on them. */
class CarpetaSimulada {
  archivos = new Map<string, Uint8Array<ArrayBuffer>>()
  /** So many bytes the next writes take before the phone dies. */
  aguanta = Number.POSITIVE_INFINITY

  async *keys() {
    yield* this.archivos.keys()
  }

  async getFileHandle(nombre: string) {
    if (!this.archivos.has(nombre)) this.archivos.set(nombre, new Uint8Array())
    return { createSyncAccessHandle: async () => this.manija(nombre) }
  }

  private manija(nombre: string): FileSystemSyncAccessHandle {
    // Looked up at each use, because `medir` puts a new array in the place of the old.
    const leer = () => this.archivos.get(nombre)!
    // Cuts the file or fills it up with zeros, as the real `truncate` does.
    const medir = (bytes: number) => {
      const nuevo = new Uint8Array(bytes)
      nuevo.set(leer().subarray(0, bytes))
      this.archivos.set(nombre, nuevo)
    }
    return {
      getSize: () => leer().length,
      truncate: medir,
      read(destino, { at }) {
        const parte = leer().subarray(at, at + destino.length)
        destino.set(parte)
        return parte.length
      },
      write: (origen, { at }) => {
        // With 300 bytes left, a write of 2048 stores its first 300 and then throws; later ones
        // store nothing.
        const escrito = origen.subarray(0, this.aguanta)
        this.aguanta -= escrito.length
        if (leer().length < at + escrito.length) medir(at + escrito.length)
        leer().set(escrito, at)
        if (escrito.length < origen.length) throw new Error('sin batería')
        return escrito.length
      },
      flush() {},
      close() {},
    }
  }
}

let carpeta: CarpetaSimulada
let fs: typeof fsTipo

/** As the next start finds it. */
async function reiniciar() {
  // Names and free files live in variables of the module, which a second import would otherwise
  // find unchanged.
  vi.resetModules()
  const disco = await import('./disco')
  carpeta.aguanta = Number.POSITIVE_INFINITY
  await disco.abrirDisco(carpeta as unknown as FileSystemDirectoryHandle)
  fs = disco.default
}

beforeEach(async () => {
  carpeta = new CarpetaSimulada()
  await reiniciar()
})

const leer = (ruta: string) => (fs.existsSync(ruta) ? fs.readFileSync(ruta, 'utf8') : undefined)

test('files, names and folders are there after a restart', async () => {
  fs.mkdirSync('copias/tienda.db')
  fs.writeFileSync('bases/a.db', new TextEncoder().encode('uno'))
  fs.copyFileSync('bases/a.db', 'bases/b.db')
  fs.renameSync('bases/a.db', 'bases/c.db')
  fs.writeFileSync('bases/c.db', 'dos')
  fs.rmSync('bases/falta.db', { force: true })
  expect(() => fs.rmSync('bases/falta.db')).toThrow('ENOENT')
  await reiniciar()
  expect([leer('bases/a.db'), leer('bases/b.db'), leer('bases/c.db')]).toEqual([undefined, 'uno', 'dos'])
  expect(fs.readdirSync('bases')).toEqual(expect.arrayContaining(['b.db', 'c.db']))
  expect([fs.existsSync('copias/tienda.db'), fs.readdirSync('copias/tienda.db')]).toEqual([true, []])
})

test('a phone that dies while a file takes the place of another leaves one of them, whole', async () => {
  // A name is one write of 2048 bytes: up to 2000 it breaks off, at 2100 it fits. Below that
  // either file may win, but never a mixture.
  for (let aguanta = 0; aguanta <= 2100; aguanta += 100) {
    carpeta = new CarpetaSimulada()
    await reiniciar()
    fs.writeFileSync('tienda.db', 'vieja')
    fs.writeFileSync('nueva.tmp', 'nueva')
    carpeta.aguanta = aguanta
    try {
      fs.renameSync('nueva.tmp', 'tienda.db')
    } catch {}
    await reiniciar()
    // The file carries a single name, so the new one has won once the temporary name is gone.
    const hecho = leer('nueva.tmp') === undefined
    expect(leer('tienda.db')).toBe(hecho ? 'nueva' : 'vieja')
    if (aguanta > 2048) expect(hecho).toBe(true)
  }
})

test('a phone without room says so as a disk does', () => {
  const lleno = Object.assign(new Error('lleno'), { name: 'QuotaExceededError' })
  // Every change of size ends in `set`, so making room for the name already fails.
  vi.spyOn(carpeta.archivos, 'set').mockImplementation(() => {
    throw lleno
  })
  expect(() => fs.writeFileSync('tienda.db', 'x')).toThrow(expect.objectContaining({ code: 'ENOSPC' }))
})
