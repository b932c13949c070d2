export type ValorSql = string | number | null | Uint8Array
export type FilaSql = Record<string, ValorSql>

export interface Sentencia {
  sql: string
  args?: readonly ValorSql[]
  /** Runs only when this query gives a row; the answer of a skipped statement is empty. */
  si?: { sql: string; args?: readonly ValorSql[] }
  /** Fails the transaction with this text when the statement changed no row. */
  exigirCambio?: string
}

/** A savepoint: when one of its statements fails, only these are undone and the transaction goes on. */
export interface Punto {
  punto: readonly Sentencia[]
}

export interface RespuestaSentencia {
  cambios: number
  ultimoId: number
  /** The rows of a statement that reads or has RETURNING. */
  filas: FilaSql[]
  /** Why a savepoint was undone. */
  error?: string
}

/** How a file gets its tables. Creation, or all missing steps, run in one transaction with the version. */
export interface EsquemaSqlite {
  version: number
  /** For a new file: everything, in order. */
  crear: readonly Sentencia[]
  /** `pasos[k]` leads from version k - 1 to k. */
  pasos: Readonly<Record<number, readonly Sentencia[]>>
}

/** How many rows of a long query are read at once: other questions, and sales, find their turn in between. */
export const FILAS_POR_LOTE = 5000

/** An open database file. Every confirmed write survives a crash of page, host or machine. */
export interface BaseAbierta {
  readonly archivo: string
  consultar<F = FilaSql>(sql: string, args?: readonly ValorSql[]): Promise<F[]>
  /**
   * The rows of a long query a few at a time, so that neither the page nor a sale waits for all of them. `sql` gives
   * one column the name `clave`, asks for rows with `clave > ?`, `desde` at first, and orders by it.
   */
  recorrer<F = FilaSql>(sql: string, desde: ValorSql, args?: readonly ValorSql[]): AsyncIterable<F[]>
  ejecutar(sql: string, args?: readonly ValorSql[]): Promise<RespuestaSentencia>
  /** All or nothing; travels as one message, so nothing slips in between and nothing stays half open. */
  transaccion(pasos: readonly (Sentencia | Punto)[]): Promise<RespuestaSentencia[]>
  cerrar(): Promise<void>
}

/** The database files of this program. Names are plain file names, never paths. */
export interface BaseSqlite {
  /** Fails with `ErrorBaseNueva` when the file is newer than the schema, and leaves it untouched. */
  abrir(archivo: string, esquema: EsquemaSqlite): Promise<BaseAbierta>
  listar(): Promise<{ archivo: string; bytes: number }[]>
  /** Takes what is still in the write-ahead log along. False when the target already holds data. */
  mover(origen: string, destino: string): Promise<boolean>
  borrar(archivo: string): Promise<void>
}

export class ErrorBaseNueva extends Error {
  override name = 'ErrorBaseNueva'
}
