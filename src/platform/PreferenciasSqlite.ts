import type { AlmacenClaveValor, ValorPreferencia } from './AlmacenClaveValor'
import { type BaseAbierta, type BaseSqlite, ErrorBaseDanada, ErrorDisco, type Sentencia } from './BaseSqlite'
import { Emisor } from './Emisor'

export const ARCHIVO_PREFERENCIAS = '_preferencias.db'
/** The day of the copy from which the preferences had to be taken, for who tells the user. */
export const CLAVE_RECUPERADAS = 'datos.preferencias_recuperadas'
const MS_PARA_REINTENTAR = 5000
const esquema = {
  version: 1,
  crear: [{ sql: 'CREATE TABLE preferencia (clave TEXT PRIMARY KEY, valor TEXT NOT NULL) WITHOUT ROWID' }],
  pasos: {},
}

/** Preferences in a small database of their own: one read at the start, then only what changes is written. */
export class PreferenciasSqlite implements AlmacenClaveValor {
  private porEscribir = new Map<string, ValorPreferencia | undefined>()
  private escritura: Promise<void> = Promise.resolve()
  private proxima?: Promise<void>
  private reintento?: ReturnType<typeof setTimeout>
  falla = new Emisor<string | undefined>(undefined)

  constructor(
    private base: BaseAbierta,
    private valores: Map<string, ValorPreferencia>,
  ) {}

  /** Nobody can be asked before there are preferences: damaged ones are made whole, and the user learns it later. */
  static async abrir(bases: BaseSqlite): Promise<PreferenciasSqlite> {
    try {
      return await leer(bases)
    } catch (error) {
      if (!(error instanceof ErrorBaseDanada)) throw error
      const { copia } = await bases.recuperar(ARCHIVO_PREFERENCIAS)
      const preferencias = await leer(bases)
      await preferencias.guardar(CLAVE_RECUPERADAS, copia?.dia ?? '')
      return preferencias
    }
  }

  leer(clave: string) {
    return this.valores.get(clave)
  }

  claves(prefijo = '') {
    return [...this.valores.keys()].filter(clave => clave.startsWith(prefijo))
  }

  guardar(clave: string, valor: ValorPreferencia) {
    this.valores.set(clave, valor)
    return this.escribir(clave, valor)
  }

  quitar(clave: string) {
    this.valores.delete(clave)
    return this.escribir(clave, undefined)
  }

  cerrar() {
    clearTimeout(this.reintento)
    return this.base.cerrar()
  }

  /** What changes while a write is under way goes to disk together in the next one. */
  private escribir(clave: string, valor: ValorPreferencia | undefined): Promise<void> {
    this.porEscribir.set(clave, valor)
    return this.escribirTodo()
  }

  private escribirTodo(): Promise<void> {
    clearTimeout(this.reintento)
    this.proxima ??= this.escritura = this.escritura
      .catch(() => {})
      .then(async () => {
        const cambios = [...this.porEscribir]
        this.porEscribir.clear()
        this.proxima = undefined
        try {
          await this.base.transaccion(cambios.map(sentencia))
          this.falla.cambiar(undefined)
        } catch (error) {
          this.guardarDespues(cambios, error)
          throw error
        }
      })
    return this.proxima
  }

  private guardarDespues(cambios: [string, ValorPreferencia | undefined][], error: unknown) {
    this.porEscribir = new Map([...cambios, ...this.porEscribir])
    // A window that has lost its line says so itself.
    if (error instanceof ErrorDisco || error instanceof ErrorBaseDanada) this.falla.cambiar(error.message)
    this.reintento = setTimeout(() => this.escribirTodo().catch(() => {}), MS_PARA_REINTENTAR)
  }
}

async function leer(bases: BaseSqlite): Promise<PreferenciasSqlite> {
  const base = await bases.abrir(ARCHIVO_PREFERENCIAS, esquema)
  try {
    const filas = await base.consultar<{ clave: string; valor: string }>(
      'SELECT clave, valor FROM preferencia',
    )
    return new PreferenciasSqlite(base, new Map(filas.flatMap(leerFila)))
  } catch (error) {
    await base.cerrar()
    throw error
  }
}

/** An unreadable value counts as missing: it must not keep a shop closed. */
function leerFila({ clave, valor }: { clave: string; valor: string }): [string, ValorPreferencia][] {
  try {
    return [[clave, JSON.parse(valor)]]
  } catch {
    console.warn(`Preferencia ilegible: ${clave}`)
    return []
  }
}

const sentencia = ([clave, valor]: [string, ValorPreferencia | undefined]): Sentencia =>
  valor === undefined
    ? { sql: 'DELETE FROM preferencia WHERE clave = ?', args: [clave] }
    : { sql: 'INSERT OR REPLACE INTO preferencia VALUES (?, ?)', args: [clave, JSON.stringify(valor)] }
