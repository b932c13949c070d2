import type { AlmacenClaveValor, ValorPreferencia } from './AlmacenClaveValor'
import type { BaseAbierta, BaseSqlite, Sentencia } from './BaseSqlite'

const archivo = '_preferencias.db'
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

  private constructor(
    private base: BaseAbierta,
    private valores: Map<string, ValorPreferencia>,
  ) {}

  static async abrir(bases: BaseSqlite): Promise<PreferenciasSqlite> {
    const base = await bases.abrir(archivo, esquema)
    const filas = await base.consultar<{ clave: string; valor: string }>(
      'SELECT clave, valor FROM preferencia',
    )
    return new PreferenciasSqlite(base, new Map(filas.map(f => [f.clave, JSON.parse(f.valor)])))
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
    return this.base.cerrar()
  }

  /** What changes while a write is under way goes to disk together in the next one. */
  private escribir(clave: string, valor: ValorPreferencia | undefined): Promise<void> {
    this.porEscribir.set(clave, valor)
    this.proxima ??= this.escritura = this.escritura
      .catch(() => {})
      .then(async () => {
        const cambios = [...this.porEscribir]
        this.porEscribir.clear()
        this.proxima = undefined
        await this.base.transaccion(cambios.map(sentencia))
      })
    return this.proxima
  }
}

const sentencia = ([clave, valor]: [string, ValorPreferencia | undefined]): Sentencia =>
  valor === undefined
    ? { sql: 'DELETE FROM preferencia WHERE clave = ?', args: [clave] }
    : { sql: 'INSERT OR REPLACE INTO preferencia VALUES (?, ?)', args: [clave, JSON.stringify(valor)] }
