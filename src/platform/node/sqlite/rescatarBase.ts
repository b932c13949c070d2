/*
 * Builds a new database out of a damaged one, table by table, and fills the gaps from a backup
 * copy. Tables are created and filled first; a `Tabla` notes in `huecos` the key ranges it
 * couldn't read, and only those are then read from the copy. Indexes, triggers and views follow
 * once the rows are in. If the damaged file doesn't even give its list of tables, the copy is
 * taken whole.
 */
import fs from 'node:fs'
import Sqlite, { type Database } from 'better-sqlite3'
import type { Recuperacion, ValorSql } from '#platform/BaseSqlite'
import { esDano } from '../fallaDisco'
import { leerTrasDano } from './leerTrasDano'

interface Objeto {
  type: string
  name: string
  sql: string
}

/** Rows missing between two keys; without an end, all that would follow. */
type Hueco = [tras: number, hasta: number]

/**
 * Writes a whole database with everything that a damaged one still gives; rows in its damaged parts come from the
 * copy. Where neither has anything, no file is written.
 */
export function rescatarBase(
  danada: string,
  copia: string | undefined,
  nueva: string,
): Omit<Recuperacion, 'copia'> {
  const origen = abrirSiSeLee(danada)
  const respaldo = copia ? new Sqlite(copia, { readonly: true }) : undefined
  try {
    const objetos = origen && leerObjetos(origen)
    // Nothing to rescue: all rows count as coming from the copy, or as none without one.
    if (!origen || !objetos?.length) {
      if (copia) fs.copyFileSync(copia, nueva)
      return { leidas: 0, deCopia: respaldo ? contarFilas(respaldo) : 0, incompletas: [] }
    }
    return pasarTodo(origen, respaldo, nueva, objetos)
  } finally {
    origen?.close()
    respaldo?.close()
  }
}

function pasarTodo(origen: Database, respaldo: Database | undefined, nueva: string, objetos: Objeto[]) {
  const destino = new Sqlite(nueva)
  const esTabla = ({ type }: Objeto) => type === 'table'
  const filas = { leidas: 0, deCopia: 0, incompletas: [] as string[] }
  try {
    // One transaction, so an error rolls back every table, and the rows don't each wait for a
    // commit of their own.
    destino.transaction(() => {
      for (const { name, sql } of objetos.filter(esTabla)) {
        destino.exec(sql)
        const tabla = new Tabla(origen, name)
        // `huecos` is filled while `pasar` draws the rows, so it can be looked at only after this
        // line.
        filas.leidas += tabla.pasar(destino, tabla.todas())
        if (!tabla.huecos.length) continue
        filas.incompletas.push(name)
        const antes = respaldo && new Tabla(respaldo, name)
        if (antes?.columnas.length) filas.deCopia += antes.pasar(destino, antes.entre(tabla.huecos))
      }
      // Created any earlier, triggers would fire for each rescued row.
      for (const { sql } of objetos.filter(objeto => !esTabla(objeto))) destino.exec(sql)
      destino.pragma(`user_version = ${origen.pragma('user_version', { simple: true })}`)
    })()
    return filas
  } finally {
    destino.close()
  }
}

/** A row with the place it has in its table, by which others may know it. */
interface FilaConLugar {
  /**
   * Only means something where there is a rowid; otherwise it is just the first column as a
   * number, which `pasar` ignores.
   */
  clave: number
  valores: unknown[]
}

class Tabla {
  readonly columnas: string[]
  huecos: Hueco[] = []
  private conLugar: boolean

  constructor(
    private db: Database,
    private nombre: string,
  ) {
    const columnas = db.pragma(`table_info(${citar(nombre)})`) as { name: string }[]
    this.columnas = columnas.map(({ name }) => citar(name))
    const { wr } = db.prepare('SELECT wr FROM pragma_table_list WHERE name = ?').get(nombre) as { wr: number }
    // `wr` is 1 for a WITHOUT ROWID table. The others get their rowid as first column, so rows
    // keep it and the copy's rows can be matched by it.
    this.conLugar = !wr
    if (this.conLugar) this.columnas.unshift('rowid')
  }

  /** Every row that can be read; `huecos` tells afterwards where some are missing. */
  *todas(): Iterable<FilaConLugar> {
    // If rowid 120 was the last one read and reading works again behind 180, the gap is [120, 180]
    // and `entre` fetches 121 to 180.
    const saltar = (tras: ValorSql, hasta: ValorSql = Number.MAX_SAFE_INTEGER) =>
      this.huecos.push([Number(tras), Number(hasta)])
    if (this.conLugar)
      return yield* leerTrasDano(this.leer('rowid > ? ORDER BY rowid LIMIT ?'), -1, 1e15, saltar)
    // Without a rowid there is nothing to resume from: the condition is merely true for every row,
    // and damage makes the whole table one gap. Rows read before it stay, and the copy's
    // duplicates are ignored.
    try {
      yield* this.leer('? < ?')(0, 1)
    } catch (error) {
      if (!esDano(error)) throw error
      saltar(-1)
    }
  }

  *entre(huecos: readonly Hueco[]): Iterable<FilaConLugar> {
    const leer = this.leer(this.conLugar ? 'rowid > ? AND rowid <= ?' : '? < ?')
    for (const [tras, hasta] of huecos) yield* leer(tras, hasta)
  }

  /** Puts these rows there, but none whose key is there already; answers how many. */
  pasar(destino: Database, filas: Iterable<FilaConLugar>): number {
    const huecos = this.columnas.map(() => '?').join()
    const insertar = destino.prepare(
      `INSERT OR IGNORE INTO ${citar(this.nombre)} (${this.columnas.join()}) VALUES (${huecos})`,
    )
    let puestas = 0
    // A row that is ignored has 0 changes and isn't counted.
    for (const { valores } of filas) puestas += insertar.run(valores).changes
    return puestas
  }

  /**
   * With safe integers, values beyond 2^53 are carried over exactly, as BigInt.
   */
  private leer(condicion: string) {
    const sentencia = this.db
      .prepare(`SELECT ${this.columnas.join()} FROM ${citar(this.nombre)} WHERE ${condicion}`)
      .raw()
      .safeIntegers()
    return function* (a: ValorSql, b: number): Iterable<FilaConLugar> {
      for (const valores of sentencia.iterate(BigInt(a as number), BigInt(b)) as Iterable<unknown[]>)
        yield { clave: Number(valores[0]), valores }
    }
  }
}

function abrirSiSeLee(ruta: string): Database | undefined {
  // Opening a path that doesn't exist would create an empty database there.
  if (!fs.statSync(ruta, { throwIfNoEntry: false })?.size) return undefined
  const db = new Sqlite(ruta)
  try {
    // SQLite reads nothing on opening, so it takes a query to find out whether the file is a
    // database.
    db.prepare('SELECT COUNT(*) FROM sqlite_master').get()
    return db
  } catch (error) {
    db.close()
    if (esDano(error)) return undefined
    throw error
  }
}

/**
 * Automatic indexes have no sql and come back with their table; names with sqlite_ are reserved
 * and can't be created.
 */
const leerObjetos = (db: Database) =>
  db
    .prepare("SELECT type, name, sql FROM sqlite_master WHERE sql IS NOT NULL AND name NOT LIKE 'sqlite_%'")
    .all() as Objeto[]

const citar = (nombre: string) => `"${nombre.replaceAll('"', '""')}"`

const contarFilas = (db: Database) =>
  leerObjetos(db)
    .filter(({ type }) => type === 'table')
    .reduce(
      (suma, { name }) =>
        suma + (db.prepare(`SELECT COUNT(*) n FROM ${citar(name)}`).get() as { n: number }).n,
      0,
    )
