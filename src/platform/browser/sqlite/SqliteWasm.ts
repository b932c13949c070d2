/*
 * Runs SQL on SQLite's WebAssembly build, for databases opened by path. A connection compiles text
 * into a statement, which copies values into the engine's memory, steps through the rows and
 * copies each one out. Objects opened on the same file share one handle, its transaction and its
 * SQL functions, and the handle closes with its last user. Closing also ends the statements made
 * on it, so using one later throws.
 */
import fs from 'node:fs'
import { sqlite3 } from './vfs'

const { capi, wasm } = sqlite3
// biome-ignore lint/suspicious/noExplicitAny: the functions of the engine as they are, for the thousands of calls a query makes
const c = wasm.exports as Record<string, (...args: any[]) => any>
const decodificador = new TextDecoder()
const codificador = new TextEncoder()
/**
 * Counted in bytes, not letters: up to this length a text is first tried as plain ASCII.
 */
const LETRAS_SUELTAS = 24

type Valor = number | bigint | string | null | Uint8Array
type Fila = Record<string, Valor>

export class SqliteError extends Error {
  override name = 'SqliteError'
  constructor(
    mensaje: string,
    readonly code: string,
  ) {
    super(mensaje)
  }
}

/**
 * A code the engine has no name for keeps its number, so an error always carries some code.
 */
const nombreDe = (codigo: number) => String(capi.sqlite3_js_rc_str(codigo) ?? `SQLITE_ERROR_${codigo}`)

/**
 * An open file. Whoever opens it once more in this thread gets the same one: nothing tells two connections apart that
 * can't lock each other out.
 */
class Archivo {
  /**
   * Starts at one for whoever opened the file; `abrir` adds one per further user and `cerrar`
   * takes one away.
   */
  usos = 1
  /**
   * Statements not yet finalized. Whoever removes a pointer from here finalizes it, so it happens
   * once.
   */
  sentencias = new Set<number>()
  funciones = new Set<string>()

  constructor(
    readonly p: number,
    readonly clave: string,
  ) {}

  /**
   * The error is read from the connection's last failure, not from `codigo`, so check each result
   * before calling the engine again.
   */
  exigir(codigo: number) {
    if (codigo !== capi.SQLITE_OK) throw this.error()
  }

  error() {
    const codigo = c.sqlite3_extended_errcode!(this.p)
    return new SqliteError(wasm.cstrToJs(c.sqlite3_errmsg!(this.p)) ?? '', nombreDe(codigo))
  }

  cerrar() {
    if (--this.usos > 0) return
    abiertos.delete(this.clave)
    // Statements go before the handle: with one still alive, `sqlite3_close_v2` would only put off
    // the closing.
    for (const p of this.sentencias) c.sqlite3_finalize!(p)
    this.sentencias.clear()
    c.sqlite3_close_v2!(this.p)
  }
}

const abiertos = new Map<string, Archivo>()

/** Statements that nobody holds any more give their memory back. */
const olvidadas = new FinalizationRegistry<{ p: number; archivo: Archivo }>(({ p, archivo }) => {
  if (archivo.sentencias.delete(p)) c.sqlite3_finalize!(p)
})

function abrir(ruta: string, readonly: boolean): Archivo {
  const nodo = fs.statSync(ruta, { throwIfNoEntry: false })?.ino
  // The inode is part of the key, so a file that has replaced another under the same path gets a
  // new connection. A read-only request also receives the shared writable connection if there is
  // one; read-only handles have a key of their own that this lookup never finds.
  const abierto = abiertos.get(`${ruta} ${nodo}`)
  if (abierto) {
    abierto.usos++
    return abierto
  }
  const pila = wasm.pstack.pointer
  try {
    const pDb = wasm.pstack.allocPtr(1) as unknown as number
    const modo = readonly ? capi.SQLITE_OPEN_READONLY : capi.SQLITE_OPEN_READWRITE | capi.SQLITE_OPEN_CREATE
    const codigo = capi.sqlite3_open_v2(ruta, pDb as never, modo, null as never)
    const p = wasm.peekPtr(pDb as never) as unknown as number
    if (codigo !== capi.SQLITE_OK) {
      // SQLite usually hands out a handle even when opening fails, and that one must be closed,
      // too.
      if (p) c.sqlite3_close_v2!(p)
      throw new SqliteError('unable to open database file', nombreDe(codigo))
    }
    // Gives precise names such as SQLITE_CONSTRAINT_UNIQUE instead of SQLITE_CONSTRAINT.
    c.sqlite3_extended_result_codes!(p, 1)
    // Its file is there from now on.
    const archivo = new Archivo(p, readonly ? `${ruta} lectura ${p}` : `${ruta} ${fs.statSync(ruta).ino}`)
    abiertos.set(archivo.clave, archivo)
    return archivo
  } finally {
    wasm.pstack.restore(pila)
  }
}

/** The same engine as the host's, with the same face, but made of WebAssembly. */
export default class SqliteWasm {
  private archivo: Archivo
  /**
   * Belongs to this object, not to the shared file: closing twice gives back one use only.
   */
  private abierta = true

  constructor(ruta: string, { readonly = false }: { readonly?: boolean } = {}) {
    this.archivo = abrir(ruta, readonly)
    // Without memory that is shared with others, a write-ahead log takes a connection that has the file for itself.
    if (this.archivo.usos === 1)
      this.exec('PRAGMA locking_mode = exclusive; PRAGMA page_size = 4096; PRAGMA temp_store = memory')
  }

  /**
   * Also true when another object on the same file began the transaction.
   */
  get inTransaction() {
    return this.abierta && !c.sqlite3_get_autocommit!(this.p)
  }

  /** For who calls the engine itself. */
  get p() {
    if (!this.abierta) throw new TypeError('The database connection is not open')
    return this.archivo.p
  }

  prepare(sql: string) {
    return new Sentencia(this.archivo, this.p, sql)
  }

  exec(sql: string) {
    this.archivo.exigir(capi.sqlite3_exec(this.p as never, sql, 0 as never, 0 as never, 0 as never))
    return this
  }

  pragma(texto: string, { simple = false } = {}) {
    const sentencia = this.prepare(`PRAGMA ${texto}`)
    try {
      return simple ? sentencia.pluck().get() : sentencia.all()
    } finally {
      sentencia.soltar()
    }
  }

  /**
   * Gives back a function that runs `hacer` in a transaction. `hacer` has to finish synchronously:
   * a promise would be committed before its work is done.
   */
  transaction<A extends unknown[], T>(hacer: (...args: A) => T) {
    const correr =
      (inicio: string) =>
      (...args: A): T => {
        const dentro = this.inTransaction
        // Decided at each call. Inside a transaction a savepoint is used, so a failure undoes the
        // inner part alone; ROLLBACK TO leaves the savepoint standing, hence the RELEASE after it.
        const [empezar, acabar, deshacer] = dentro
          ? ['SAVEPOINT dentro', 'RELEASE dentro', 'ROLLBACK TO dentro; RELEASE dentro']
          : [inicio, 'COMMIT', 'ROLLBACK']
        this.exec(empezar!)
        try {
          const valor = hacer(...args)
          this.exec(acabar!)
          return valor
        } catch (error) {
          // A full disk and the like have undone everything already.
          if (this.inTransaction) this.exec(deshacer!)
          throw error
        }
      }
    return Object.assign(correr('BEGIN'), { immediate: correr('BEGIN IMMEDIATE') })
  }

  /** What SQL can call by that name, with one value. */
  function(nombre: string, _opciones: { deterministic: true }, hacer: (valor: unknown) => Valor) {
    const { funciones } = this.archivo
    // The first function under a name stays for as long as the shared connection lives.
    if (funciones.has(nombre)) return this
    const modo = capi.SQLITE_UTF8 | capi.SQLITE_DETERMINISTIC
    const llamar = (_: unknown, valor: unknown) => hacer(valor) as never
    const nada = 0 as never
    this.archivo.exigir(
      capi.sqlite3_create_function(this.p as never, nombre, 1, modo as never, nada, llamar, nada, nada),
    )
    funciones.add(nombre)
    return this
  }

  close() {
    if (this.abierta) this.archivo.cerrar()
    this.abierta = false
    return this
  }
}

/**
 * A compiled statement. Each execution binds all values, steps, and resets at the end, also after
 * an error, so that it can run again and holds no lock.
 */
class Sentencia {
  readonly reader: boolean
  readonly readonly: boolean
  private p: number
  private columnas: string[] = []
  /**
   * A row as an object by column name, as an array in column order, or just its first value.
   */
  private modo: 'objeto' | 'lista' | 'primera' = 'objeto'
  /**
   * Without it integers arrive as doubles, exact up to 2^53.
   */
  private enteros = false

  constructor(
    private archivo: Archivo,
    db: number,
    sql: string,
  ) {
    const pila = wasm.pstack.pointer
    const texto = codificador.encode(sql)
    const pSql = wasm.alloc(texto.length + 1) as unknown as number
    try {
      // The view is asked for after `alloc`, because memory that grows leaves older views useless.
      wasm.heap8u().set(texto, pSql)
      wasm.heap8u()[pSql + texto.length] = 0
      const pp = wasm.pstack.allocPtr(1) as unknown as number
      archivo.exigir(c.sqlite3_prepare_v3!(db, pSql, texto.length + 1, capi.SQLITE_PREPARE_PERSISTENT, pp, 0))
      this.p = wasm.peekPtr(pp as never) as unknown as number
    } finally {
      wasm.dealloc(pSql as never)
      wasm.pstack.restore(pila)
    }
    // Empty text or a mere comment compiles without error, but to a null pointer.
    if (!this.p) throw new RangeError('The supplied SQL string contains no statements')
    this.reader = c.sqlite3_column_count!(this.p) > 0
    this.readonly = c.sqlite3_stmt_readonly!(this.p) !== 0
    archivo.sentencias.add(this.p)
    // The registry gets the pointer and the file but never the statement itself, which could
    // otherwise not be collected. The last argument is the key for `soltar`.
    olvidadas.register(this, { p: this.p, archivo }, this)
  }

  pluck() {
    this.modo = 'primera'
    return this
  }

  raw() {
    this.modo = 'lista'
    return this
  }

  safeIntegers() {
    this.enteros = true
    return this
  }

  run(...args: Valor[] | [Valor[]]) {
    this.enlazar(args)
    const { p } = this.archivo
    const antes = c.sqlite3_total_changes!(p)
    try {
      while (this.paso());
      // `sqlite3_changes` keeps the count of the last write. After a CREATE TABLE it would still
      // tell the old one, so an unchanged total means 0.
      const changes = c.sqlite3_total_changes!(p) === antes ? 0 : (c.sqlite3_changes!(p) as number)
      return { changes, lastInsertRowid: Number(c.sqlite3_last_insert_rowid!(p)) }
    } finally {
      c.sqlite3_reset!(this.p)
    }
  }

  get(...args: Valor[] | [Valor[]]): unknown {
    this.enlazar(args)
    try {
      return this.paso() ? this.fila() : undefined
    } finally {
      c.sqlite3_reset!(this.p)
    }
  }

  all(...args: Valor[] | [Valor[]]): unknown[] {
    return [...this.iterate(...args)]
  }

  /**
   * Nothing is bound before the first row is asked for. Leaving the loop early resets the
   * statement; until then another execution of it would disturb this one.
   */
  *iterate(...args: Valor[] | [Valor[]]): IterableIterator<unknown> {
    this.enlazar(args)
    try {
      while (this.paso()) yield this.fila()
    } finally {
      // Between two rows the caller may have closed the connection, and a finalized pointer must
      // not be touched.
      if (this.archivo.sentencias.has(this.p)) c.sqlite3_reset!(this.p)
    }
  }

  /** At once, not when its memory is looked through. */
  soltar() {
    // The engine may give the same address to a later statement, which a forgotten registration
    // would then finalize.
    olvidadas.unregister(this)
    if (this.archivo.sentencias.delete(this.p)) c.sqlite3_finalize!(this.p)
  }

  private paso(): boolean {
    const codigo = c.sqlite3_step!(this.p)
    if (codigo === capi.SQLITE_ROW) return true
    if (codigo === capi.SQLITE_DONE) return false
    throw this.archivo.error()
  }

  private enlazar(args: Valor[] | [Valor[]]) {
    if (!this.archivo.sentencias.has(this.p)) throw new TypeError('The database connection is not open')
    // Both `run(1, 'a')` and `run([1, 'a'])` work. A single Uint8Array is no array here and counts
    // as one value.
    const valores = (Array.isArray(args[0]) ? args[0] : args) as Valor[]
    const esperados = c.sqlite3_bind_parameter_count!(this.p)
    if (valores.length !== esperados)
      throw new RangeError(
        `Too ${valores.length < esperados ? 'few' : 'many'} parameter values were provided`,
      )
    // SQLite counts parameters from 1. As the number must match exactly, no value of an earlier
    // execution stays behind.
    for (let i = 0; i < valores.length; i++) this.archivo.exigir(this.enlazarUno(i + 1, valores[i]!))
  }

  private enlazarUno(lugar: number, valor: Valor): number {
    if (valor === null) return c.sqlite3_bind_null!(this.p, lugar)
    // 5 goes in as 5.0; a column with INTEGER affinity turns it back, others keep a real. A bigint
    // stays an integer.
    if (typeof valor === 'number') return c.sqlite3_bind_double!(this.p, lugar, valor)
    if (typeof valor === 'bigint') return c.sqlite3_bind_int64!(this.p, lugar, valor)
    const esTexto = typeof valor === 'string'
    if (!esTexto && !(valor instanceof Uint8Array))
      throw new TypeError('SQLite3 can only bind numbers, strings, bigints, buffers, and null')
    const bytes = esTexto ? codificador.encode(valor) : valor
    // One byte more: an empty blob isn't "nothing".
    const p = wasm.alloc(bytes.length + 1) as unknown as number
    wasm.heap8u().set(bytes, p)
    const poner = esTexto ? c.sqlite3_bind_text! : c.sqlite3_bind_blob!
    // SQLITE_WASM_DEALLOC hands the memory over: SQLite frees it, even if binding fails.
    return poner(this.p, lugar, p, bytes.length, capi.SQLITE_WASM_DEALLOC)
  }

  private fila(): unknown {
    if (this.modo === 'primera') return this.valor(0)
    const cuantas = c.sqlite3_data_count!(this.p)
    if (this.modo === 'lista') return Array.from({ length: cuantas }, (_, i) => this.valor(i))
    // A table may have got a column since the statement was made.
    if (this.columnas.length !== cuantas)
      this.columnas = Array.from(
        { length: cuantas },
        (_, i) => wasm.cstrToJs(c.sqlite3_column_name!(this.p, i))!,
      )
    const fila: Fila = {}
    for (let i = 0; i < cuantas; i++) fila[this.columnas[i]!] = this.valor(i)
    return fila
  }

  private valor(i: number): Valor {
    const { p } = this
    // SQLite's codes are 1 integer, 2 float, 3 text and 4 blob; null falls to the default.
    switch (c.sqlite3_column_type!(p, i)) {
      case 1:
        return this.enteros ? c.sqlite3_column_int64!(p, i) : c.sqlite3_column_double!(p, i)
      case 2:
        return c.sqlite3_column_double!(p, i)
      case 3:
        // The text is asked for first, since that may convert the value and so change its length
        // in bytes.
        return leerTexto(c.sqlite3_column_text!(p, i), c.sqlite3_column_bytes!(p, i))
      case 4: {
        const desde = c.sqlite3_column_blob!(p, i)
        // Copied, because the engine's memory holds only until the next step. Being a copy,
        // `bytes.buffer` contains the blob and nothing else.
        const bytes = wasm.heap8u().slice(desde, desde + c.sqlite3_column_bytes!(p, i))
        return globalThis.Buffer ? Buffer.from(bytes.buffer) : bytes
      }
      default:
        return null
    }
  }
}

/** Short texts letter by letter, which is several times faster than asking the decoder. */
function leerTexto(desde: number, bytes: number): string {
  const memoria = wasm.heap8u()
  if (bytes <= LETRAS_SUELTAS) {
    let texto = ''
    let i = desde
    for (const hasta = desde + bytes; i < hasta; i++) {
      const letra = memoria[i]!
      // Part of a longer UTF-8 letter. "café" has 5 bytes: the loop stops at the fourth, and the
      // decoder reads the whole text again.
      if (letra > 127) break
      texto += String.fromCharCode(letra)
    }
    if (i === desde + bytes) return texto
  }
  return decodificador.decode(memoria.subarray(desde, desde + bytes))
}
