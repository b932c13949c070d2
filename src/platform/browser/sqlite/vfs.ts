/*
 * Registers a SQLite VFS that turns the calls of the WebAssembly build into synchronous `node:fs`
 * calls, and makes it the default for databases opened through the exported `sqlite3`. Opening
 * stores a descriptor in a shared map under the address of SQLite's file struct; the file methods
 * find it by that address until closing removes it. Errors thrown by the disk calls in opening,
 * reading, writing and deleting leave as SQLite result codes. Importers wait for the top-level
 * await, so the VFS is installed before their own code runs.
 */
import fs from 'node:fs'
import sqlite3InitModule from '@sqlite.org/sqlite-wasm'

interface Abierto {
  fd: number
  /** Deleted when it is closed. */
  borrar?: string
}

export const sqlite3 = await sqlite3InitModule()
const { capi, wasm } = sqlite3
const abiertos = new Map<number, Abierto>()

const PARA_TEMPORALES = capi.SQLITE_OPEN_DELETEONCLOSE | capi.SQLITE_OPEN_CREATE | capi.SQLITE_OPEN_READWRITE
let temporales = 0

const codigoDe = (error: unknown) => (error as { code?: string }).code

/** `hacer` on an open file; what the disk refuses becomes SQLite's own word for it. */
function conArchivo(pFile: unknown, falla: number, hacer: (abierto: Abierto) => unknown): number {
  try {
    // A callback that returns nothing counts as success; a number goes to SQLite as it is, which
    // is how a short read gets through.
    const codigo = hacer(abiertos.get(pFile as number)!)
    return typeof codigo === 'number' ? codigo : capi.SQLITE_OK
  } catch (error) {
    return codigoDe(error) === 'ENOSPC' ? capi.SQLITE_FULL : falla
  }
}

function abrirArchivo(ruta: string, flags: number): { fd: number; soloLectura: boolean } {
  // 'w+' empties what it opens, so it is kept for a path that doesn't exist yet; an existing
  // database gets 'r+' and keeps its content.
  const crear = flags & capi.SQLITE_OPEN_CREATE && !fs.existsSync(ruta)
  if (!(flags & capi.SQLITE_OPEN_READWRITE)) return { fd: fs.openSync(ruta, 'r'), soloLectura: true }
  try {
    return { fd: fs.openSync(ruta, crear ? 'w+' : 'r+', 0o600), soloLectura: false }
  } catch (error) {
    // A file that may not be written is opened again for reading. One that was to be created has
    // nothing to read, so its error goes on to `xOpen`.
    if (!/EACCES|EPERM|EROFS/.test(codigoDe(error) ?? '') || crear) throw error
    return { fd: fs.openSync(ruta, 'r'), soloLectura: true }
  }
}

const metodosArchivo = {
  xClose: (pFile: unknown) =>
    conArchivo(pFile, capi.SQLITE_IOERR_CLOSE, ({ fd, borrar }) => {
      abiertos.delete(pFile as number)
      fs.closeSync(fd)
      if (borrar) fs.rmSync(borrar, { force: true })
    }),
  xRead: (pFile: unknown, pDestino: number, bytes: number, desde: bigint) =>
    conArchivo(pFile, capi.SQLITE_IOERR_READ, ({ fd }) => {
      // A view straight into SQLite's memory, taken anew on each call: when that memory grows,
      // older views are detached.
      const destino = wasm.heap8u().subarray(pDestino, pDestino + bytes)
      const leidos = fs.readSync(fd, destino, 0, bytes, Number(desde))
      if (leidos === bytes) return
      // SQLite counts on zeros after a short read. Of 100 bytes asked from an empty file, 0 are
      // read, all 100 are zeroed and the short read is reported.
      destino.fill(0, leidos)
      return capi.SQLITE_IOERR_SHORT_READ
    }),
  xWrite: (pFile: unknown, pOrigen: number, bytes: number, desde: bigint) =>
    conArchivo(pFile, capi.SQLITE_IOERR_WRITE, ({ fd }) => {
      const origen = wasm.heap8u().subarray(pOrigen, pOrigen + bytes)
      const escritos = fs.writeSync(fd, origen, 0, bytes, Number(desde))
      return escritos === bytes ? capi.SQLITE_OK : capi.SQLITE_FULL
    }),
  xTruncate: (pFile: unknown, bytes: bigint) =>
    conArchivo(pFile, capi.SQLITE_IOERR_TRUNCATE, ({ fd }) => fs.ftruncateSync(fd, Number(bytes))),
  xSync: (pFile: unknown) => conArchivo(pFile, capi.SQLITE_IOERR_FSYNC, ({ fd }) => fs.fsyncSync(fd)),
  xFileSize: (pFile: unknown, pBytes: number) =>
    conArchivo(pFile, capi.SQLITE_IOERR_FSTAT, ({ fd }) => {
      wasm.poke64(pBytes, BigInt(fs.fstatSync(fd).size))
    }),
  // Nobody else has these files open: only one window works at a time.
  xLock: () => capi.SQLITE_OK,
  xUnlock: () => capi.SQLITE_OK,
  xCheckReservedLock(_: unknown, pHay: number) {
    wasm.poke32(pHay, 0)
    return capi.SQLITE_OK
  },
  // Tells SQLite that the request isn't handled here, so it goes on with its own default.
  xFileControl: () => capi.SQLITE_NOTFOUND,
  xSectorSize: () => 4096,
  xDeviceCharacteristics: () =>
    capi.SQLITE_IOCAP_POWERSAFE_OVERWRITE | capi.SQLITE_IOCAP_UNDELETABLE_WHEN_OPEN,
}

const io = new capi.sqlite3_io_methods()
// Version 1 has no shared-memory methods, so SQLite can use WAL here only in exclusive locking
// mode.
Object.assign(io, { $iVersion: 1 })

const metodosDisco = {
  xOpen(_: unknown, zNombre: number, pFile: number, flags: number, pFlags: number) {
    const ruta = zNombre ? wasm.cstrToJs(zNombre)! : `temporal-${++temporales}`
    try {
      const { fd, soloLectura } = abrirArchivo(ruta, zNombre ? flags : PARA_TEMPORALES)
      // Deletion follows SQLite's own flags, not the ones put in for a nameless file.
      abiertos.set(pFile, { fd, borrar: flags & capi.SQLITE_OPEN_DELETEONCLOSE ? ruta : undefined })
      const archivo = new capi.sqlite3_file(pFile)
      archivo.$pMethods = io.pointer
      archivo.dispose()
      // Tells SQLite when a file asked for writing could only be opened for reading.
      if (pFlags) wasm.poke32(pFlags, soloLectura ? capi.SQLITE_OPEN_READONLY : flags)
      return capi.SQLITE_OK
    } catch (error) {
      return codigoDe(error) === 'ENOSPC' ? capi.SQLITE_FULL : capi.SQLITE_CANTOPEN
    }
  },
  xDelete(_: unknown, zNombre: number) {
    try {
      fs.rmSync(wasm.cstrToJs(zNombre)!)
      return capi.SQLITE_OK
    } catch (error) {
      // SQLite takes a file that was already gone for deleted, so that case needs its own code.
      return codigoDe(error) === 'ENOENT' ? capi.SQLITE_IOERR_DELETE_NOENT : capi.SQLITE_IOERR_DELETE
    }
  },
  xAccess(_: unknown, zNombre: number, _flags: number, pHay: number) {
    const datos = fs.statSync(wasm.cstrToJs(zNombre)!, { throwIfNoEntry: false })
    // An empty one left behind counts for nothing, as everywhere in SQLite.
    wasm.poke32(pHay, datos?.size ? 1 : 0)
    return capi.SQLITE_OK
  },
  xFullPathname(_: unknown, zNombre: number, bytes: number, pRuta: number) {
    // The path is copied as it stands, without resolving it; one that fills the whole buffer is
    // refused.
    return wasm.cstrncpy(pRuta, zNombre, bytes) < bytes ? capi.SQLITE_OK : capi.SQLITE_CANTOPEN
  },
  xGetLastError: () => 0,
  xRandomness(_: unknown, bytes: number, pDestino: number) {
    crypto.getRandomValues(wasm.heap8u().subarray(pDestino, pDestino + bytes) as Uint8Array<ArrayBuffer>)
    return bytes
  },
  xSleep: () => 0,
  xCurrentTime(_: unknown, pHora: number) {
    // SQLite counts time in Julian days: one day after the Unix epoch, 86,400,000 ms, gives
    // 2440588.5.
    wasm.poke64f(pHora, 2440587.5 + Date.now() / 86_400_000)
    return capi.SQLITE_OK
  },
  xCurrentTimeInt64(_: unknown, pHora: number) {
    wasm.poke64(pHora, BigInt(Math.round(2440587.5 * 86_400_000)) + BigInt(Date.now()))
    return capi.SQLITE_OK
  },
}

const disco = new capi.sqlite3_vfs()
const { sizeof } = (capi.sqlite3_file as unknown as { structInfo: { sizeof: number } }).structInfo
// From version 2 on SQLite asks `xCurrentTimeInt64` for the time. The bare struct size is enough
// for each file, as the descriptor lives in `abiertos`.
Object.assign(disco, { $iVersion: 2, $szOsFile: sizeof, $mxPathname: 1024 })

/** SQLite on the files of `node:fs`, of which the build makes the browser's private ones. */
sqlite3.vfs.installVfs({
  io: { struct: io, methods: metodosArchivo },
  vfs: { struct: disco, methods: metodosDisco, name: 'tiendora', asDefault: true },
} as never)
