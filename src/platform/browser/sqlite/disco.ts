/**
 * The few functions of `node:fs` that the databases need, on the private files of a browser. Only reading and writing
 * can be done at once there, never opening, naming or deleting. So each file is opened before anybody needs it, and
 * carries its name in itself.
 */
const BYTES_FICHA = 2048
/** A file's name stands in one of two places, so that a new one never destroys the old before it is whole. */
export const INICIO = 2 * BYTES_FICHA
/** What one call may need: a database, what stands beside it, their copies and the folder of these. */
const ARCHIVOS_LIBRES = 12
/** More are kept ready: on a busy phone the browser sometimes never answers who opens one. */
const ARCHIVOS_LISTOS = 20
const MS_SIN_RESPUESTA = 1500

interface Ficha {
  /** Rises with every change of any name: of two files with one name the older has been replaced. */
  vuelta: number
  ruta: string
  modificado: number
  carpeta?: true
}

interface Archivo extends Partial<Ficha> {
  manija: FileSystemSyncAccessHandle
  /** Changes with each new file, also where it takes the place of an old one. */
  nodo: number
  lado: 0 | 1
}

type Datos = Uint8Array<ArrayBuffer>
type Opciones = { recursive?: boolean; force?: boolean; throwIfNoEntry?: boolean; withFileTypes?: boolean }

const porRuta = new Map<string, Archivo>()
const libres: Archivo[] = []
const abiertos = new Map<number, Archivo>()
let raiz: FileSystemDirectoryHandle
let vueltas = 0
let nodos = 0
let nombres = 0
let fds = 0
let espacio = Number.MAX_SAFE_INTEGER
let perdido = false

function falla(code: string, ruta: string): Error {
  return Object.assign(new Error(`${code}: ${ruta}`), { code })
}

/** What a browser says of its storage, in the words of a disk. */
function conDisco<T>(ruta: string, hacer: () => T): T {
  try {
    return hacer()
  } catch (error) {
    const { name } = error as DOMException
    if (name === 'QuotaExceededError') throw falla('ENOSPC', ruta)
    if (name === 'InvalidStateError') perdido = true
    throw name === 'InvalidStateError' || name === 'NoModificationAllowedError' ? falla('EIO', ruta) : error
  }
}

function suma(bytes: Uint8Array): number {
  let valor = 0x811c9dc5
  for (const byte of bytes) valor = Math.imul(valor ^ byte, 0x01000193)
  return valor >>> 0
}

function leerFicha(manija: FileSystemSyncAccessHandle, lado: 0 | 1): (Ficha & { lado: 0 | 1 }) | undefined {
  const bytes = new Uint8Array(BYTES_FICHA)
  if (manija.read(bytes, { at: lado * BYTES_FICHA }) < BYTES_FICHA) return undefined
  const vista = new DataView(bytes.buffer)
  const texto = bytes.subarray(8, 8 + vista.getUint32(0))
  if (!texto.length || suma(texto) !== vista.getUint32(4)) return undefined
  return { ...(JSON.parse(new TextDecoder().decode(texto)) as Ficha), lado }
}

/** What stands at the beginning of a file that has this name. */
export function empacarFicha(ficha: Ficha): Uint8Array<ArrayBuffer> {
  const texto = new TextEncoder().encode(JSON.stringify(ficha))
  if (texto.length > BYTES_FICHA - 8) throw falla('ENAMETOOLONG', ficha.ruta)
  const bytes = new Uint8Array(BYTES_FICHA)
  const vista = new DataView(bytes.buffer)
  vista.setUint32(0, texto.length)
  vista.setUint32(4, suma(texto))
  bytes.set(texto, 8)
  return bytes
}

/** It reaches the disk with the next flush of the file, at once where another one's name depends on it. */
function nombrar(archivo: Archivo, ruta: string, carpeta?: true) {
  const ficha: Ficha = { vuelta: ++vueltas, ruta, modificado: Date.now(), carpeta }
  const bytes = empacarFicha(ficha)
  const lado = archivo.lado ? 0 : 1
  conDisco(ruta, () => {
    if (archivo.manija.getSize() < INICIO) archivo.manija.truncate(INICIO)
    archivo.manija.write(bytes, { at: lado * BYTES_FICHA })
  })
  Object.assign(archivo, ficha, { lado, carpeta })
  porRuta.set(ruta, archivo)
}

function crear(ruta: string, carpeta?: true): Archivo {
  const archivo = libres.pop()
  if (!archivo) throw falla('EMFILE', ruta)
  archivo.nodo = ++nodos
  try {
    nombrar(archivo, ruta, carpeta)
  } catch (error) {
    liberar(archivo)
    throw error
  }
  return archivo
}

function liberar(archivo: Archivo) {
  if (archivo.ruta && porRuta.get(archivo.ruta) === archivo) porRuta.delete(archivo.ruta)
  archivo.ruta = undefined
  conDisco('', () => {
    archivo.manija.truncate(0)
    archivo.manija.flush()
  })
  libres.push(archivo)
}

const hijos = (ruta: string) => [...porRuta.keys()].filter(otra => otra.startsWith(`${ruta}/`))

function hallar(ruta: string): Archivo {
  const archivo = porRuta.get(ruta)
  if (!archivo || archivo.carpeta) throw falla(archivo ? 'EISDIR' : 'ENOENT', ruta)
  return archivo
}

const deFd = (fd: number) => {
  const archivo = abiertos.get(fd)
  if (!archivo) throw falla('EBADF', String(fd))
  return archivo
}

const tamano = ({ manija }: Archivo) => Math.max(0, conDisco('', () => manija.getSize()) - INICIO)

function leerTodo(archivo: Archivo): Datos {
  const bytes = new Uint8Array(tamano(archivo))
  conDisco('', () => archivo.manija.read(bytes, { at: INICIO }))
  return bytes
}

async function abrirManija(nombre: string): Promise<Archivo> {
  const archivo = await raiz.getFileHandle(nombre, { create: true })
  const manija = await archivo.createSyncAccessHandle()
  if (typeof manija.getSize() !== 'number')
    throw new Error('The first browsers with such files answered later.')
  return { manija, nodo: ++nodos, lado: 1 }
}

/** Takes all files of this folder for itself. Fails while another window has them. */
export async function abrirDisco(carpeta: FileSystemDirectoryHandle): Promise<void> {
  raiz = carpeta
  const hallados: string[] = []
  for await (const nombre of raiz.keys()) hallados.push(nombre)
  nombres = Math.max(0, ...hallados.map(Number).filter(Number.isSafeInteger))
  const intentos = await Promise.allSettled(hallados.map(abrirManija))
  const archivos = intentos.flatMap(uno => (uno.status === 'fulfilled' ? [uno.value] : []))
  const fallido = intentos.find(uno => uno.status === 'rejected')
  if (fallido) {
    for (const { manija } of archivos) manija.close()
    throw fallido.reason
  }
  for (const archivo of archivos) reconocer(archivo)
  await prepararDisco()
}

function reconocer(archivo: Archivo) {
  const { manija } = archivo
  const fichas = ([0, 1] as const).flatMap(lado => leerFicha(manija, lado) ?? [])
  const [ficha] = fichas.sort((a, b) => b.vuelta - a.vuelta)
  if (!ficha) {
    // Nobody knows what stood there: it stays, in case somebody can be asked. An empty one is for the next.
    if (manija.getSize() > INICIO) manija.close()
    else liberar(archivo)
    return
  }
  vueltas = Math.max(vueltas, ficha.vuelta)
  const otro = porRuta.get(ficha.ruta)
  Object.assign(archivo, ficha)
  if (otro && otro.vuelta! > ficha.vuelta) return liberar(archivo)
  porRuta.set(ficha.ruta, archivo)
  if (otro) liberar(otro)
}

/** Ends when there are enough for the next call, whatever becomes of the others; and after a while, to try with new ones. */
function abrirLibres(): Promise<void> {
  return new Promise((seguir, fallar) => {
    const reloj = setTimeout(seguir, MS_SIN_RESPUESTA)
    const abrir = async () => {
      try {
        libres.push(await abrirManija(String(++nombres)))
        if (discoListo()) seguir()
      } catch (error) {
        fallar(error)
      }
    }
    const abiertas = Array.from({ length: ARCHIVOS_LISTOS - libres.length }, abrir)
    void Promise.all(abiertas).then(() => clearTimeout(reloj))
  })
}

/** To be called before each piece of work, which can't open files itself. */
export async function prepararDisco(): Promise<void> {
  while (!discoListo()) await abrirLibres()
}

/** The browser has closed our files behind our back, as after a long sleep: only a new start gets them again. */
export const discoPerdido = () => perdido

export const discoListo = () => libres.length >= ARCHIVOS_LIBRES

/** How much room the browser still gives. Others wait meanwhile: without an answer it is what it was. */
export async function medirEspacio(): Promise<void> {
  const sinRespuesta = new Promise<StorageEstimate>(seguir => setTimeout(seguir, MS_SIN_RESPUESTA, {}))
  const { quota, usage = 0 } = await Promise.race([navigator.storage.estimate(), sinRespuesta])
  if (quota) espacio = quota - usage
}

export function cerrarDisco() {
  for (const { manija } of [...porRuta.values(), ...libres]) manija.close()
  porRuta.clear()
  abiertos.clear()
  libres.length = 0
}

const fs = {
  existsSync: (ruta: string) => porRuta.has(ruta) || hijos(ruta).length > 0,

  statSync(ruta: string, { throwIfNoEntry = true }: Opciones = {}) {
    const archivo = porRuta.get(ruta)
    if (!archivo && throwIfNoEntry) throw falla('ENOENT', ruta)
    return archivo && { size: tamano(archivo), ino: archivo.nodo, mtimeMs: archivo.modificado! }
  },

  statfsSync: () => ({ bavail: espacio, bsize: 1 }),

  mkdirSync(ruta: string) {
    if (!fs.existsSync(ruta)) crear(ruta, true).manija.flush()
  },

  readdirSync(ruta: string, { withFileTypes = false }: Opciones = {}) {
    const inicio = ruta.length + 1
    const nombres = new Set(hijos(ruta).map(hijo => hijo.slice(inicio).split('/')[0]!))
    if (!withFileTypes) return [...nombres]
    return [...nombres].map(name => ({
      name,
      isFile: () => porRuta.get(`${ruta}/${name}`)?.carpeta === undefined && porRuta.has(`${ruta}/${name}`),
    }))
  },

  renameSync(de: string, a: string) {
    const archivo = hallar(de)
    const anterior = porRuta.get(a)
    if (anterior === archivo) return
    nombrar(archivo, a)
    porRuta.delete(de)
    conDisco(a, () => archivo.manija.flush())
    if (anterior) liberar(anterior)
  },

  rmSync(ruta: string, { recursive = false, force = false }: Opciones = {}) {
    const borradas = [ruta, ...(recursive ? hijos(ruta) : [])].filter(una => porRuta.has(una))
    if (!borradas.length && !force) throw falla('ENOENT', ruta)
    // What is inside goes first: the folder says that something was there.
    for (const una of borradas.reverse()) liberar(porRuta.get(una)!)
  },

  readFileSync(ruta: string, codificacion?: 'utf8') {
    const bytes = leerTodo(hallar(ruta))
    return codificacion ? new TextDecoder().decode(bytes) : bytes
  },

  writeFileSync(ruta: string, contenido: string | Datos) {
    const fd = fs.openSync(ruta, 'w')
    const bytes = typeof contenido === 'string' ? new TextEncoder().encode(contenido) : contenido
    fs.writeSync(fd, bytes, 0, bytes.length, 0)
    fs.fsyncSync(fd)
    fs.closeSync(fd)
  },

  copyFileSync(de: string, a: string) {
    const origen = hallar(de)
    const fd = fs.openSync(a, 'w')
    const parte = new Uint8Array(1 << 20)
    for (let desde = 0; ; ) {
      const leidos = conDisco(de, () => origen.manija.read(parte, { at: INICIO + desde }))
      if (!leidos) break
      fs.writeSync(fd, parte, 0, leidos, desde)
      desde += leidos
    }
    fs.fsyncSync(fd)
    fs.closeSync(fd)
  },

  /** A file has one name here. */
  linkSync(ruta: string) {
    throw falla('ENOTSUP', ruta)
  },

  openSync(ruta: string, modo: string) {
    const archivo = modo.startsWith('w') && !porRuta.has(ruta) ? crear(ruta) : hallar(ruta)
    if (modo.startsWith('w')) conDisco(ruta, () => archivo.manija.truncate(INICIO))
    abiertos.set(++fds, archivo)
    return fds
  },

  readSync: (fd: number, destino: Datos, desde: number, bytes: number, lugar: number) =>
    conDisco('', () => deFd(fd).manija.read(destino.subarray(desde, desde + bytes), { at: INICIO + lugar })),

  writeSync: (fd: number, origen: Datos, desde: number, bytes: number, lugar: number) =>
    conDisco('', () => deFd(fd).manija.write(origen.subarray(desde, desde + bytes), { at: INICIO + lugar })),

  ftruncateSync: (fd: number, bytes: number) => conDisco('', () => deFd(fd).manija.truncate(INICIO + bytes)),
  fsyncSync: (fd: number) => conDisco('', () => deFd(fd).manija.flush()),
  fstatSync: (fd: number) => ({ size: tamano(deFd(fd)) }),
  closeSync: (fd: number) => void abiertos.delete(fd),
}

export default fs
